/*
 * Checks what the player sees after a word is submitted: its flight to the score, the crumbling
 * tiles, stars, hints and badges. The rules change the state at once and the animations follow, so
 * most tests spell a word, run an exact number of milliseconds and compare the state with the
 * screen. Several then wait for seconds to make sure that nothing is left over, such as particles,
 * scaled tiles or lit effects. Two others concern cost: one measures allocations while drawing,
 * and one fills the particles beyond their limit.
 */
using System.Numerics;
using SkiaSharp;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Levels.Play;

public sealed class WordMomentTests : MomentTest
{
    /// <summary>
    /// The two times enclose the arrival of the points. Longer words take longer: TEA arrives
    /// between 440 and 500 milliseconds, CHANDLER between 840 and 920.
    /// </summary>
    [Theory]
    [InlineData("TEA", 440, 500)]
    [InlineData("FLAME", 580, 660)]
    [InlineData("CHANDLER", 840, 920)]
    public void The_shown_score_rises_when_the_word_has_flown_there(string word, int before, int after)
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell(word);
        // Read before any more time passes, because the rules count the word at once while the
        // header still shows 0.
        var counted = State.getCounter("levelScore");
        Milliseconds(before);
        Assert.True(counted > 0);
        Assert.Equal("0", Score);
        Milliseconds(after - before);
        Assert.Equal($"{counted}", Score);
        Milliseconds(3000);   // some words are announced for the spellbook
        Assert.False(Layer.IsPlaying);
        Assert.Equal((0, 1), (Layer.Particles.Count, Screen.ScoreGameModifier!.CounterTextController!.Transform.LocalScale.X));
    }

    [Theory]
    [InlineData(0, 1, 1)]
    [InlineData(138, .6f, .8f)]   // the board has scrolled by a row
    public void A_word_is_as_large_as_the_room_between_header_and_ribbon_allows(float ribbonUp, float smallest, float largest)
    {
        // The space the word needs above and below its centre at full size. At a scale of .7 it
        // would reach 79.8 up and 72.8 down.
        const float above = 114, below = 104;
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR", "FLAME", "CHAND", "TEALR", "FLAME");
        var (moments, ribbon) = (Screen._moments, Screen._ribbon.Transform);
        ribbon.AnchoredPosition = new(0, 452 + ribbonUp);
        var (place, scale) = moments.PlaceWord(above, below);
        Assert.InRange(scale, smallest, largest);
        // The lower edge of the header. In the layer Y grows downwards, so half the height is
        // added here and subtracted below for the upper edge of the ribbon.
        var header = Layer.PlaceOf(Screen.ScoreGameModifier!.Transform).Y + Screen.ScoreGameModifier.Transform.Size.Y / 2;
        Assert.InRange(place.Y - above * scale, header, place.Y);
        Assert.InRange(place.Y + below * scale, place.Y, Layer.PlaceOf(ribbon).Y - ribbon.Size.Y / 2);
    }

    [Fact]
    public void Stars_that_need_a_saved_flame_wait_until_the_level_is_won()
    {
        // The counter allDepth makes the stars depend on a flame as well as on points, which is
        // why each need has a picture of its own.
        Begin("e_rules_words", ["FLAME", "CHAND"], ("wordsLeft", 9), ("allDepth", 3));
        var bar = Screen._stars;
        Assert.Equal((Things.StoneStar, Things.Flame, true), (bar._stars[0].Sprite, bar._needs[0].Sprite, bar._needs[0].Object.IsActive));
        State.setCounter("levelScore", 500);
        Milliseconds(3000);
        Assert.All(bar._stars, static star => Assert.Same(Things.WaitingStar, star.Sprite));
        // Set by hand, so that only winning can explain the change of the stars. The score has
        // been high enough for three seconds.
        State.setCounter("level.won", 1);
        Milliseconds(40);
        Assert.All(bar._stars, static star => Assert.Same(Things.Star, star.Sprite));
        Assert.DoesNotContain(bar._needs, static need => need.Object.IsActive);
    }

    [Fact]
    public void The_next_word_ends_the_flight_of_the_one_before()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell("CHANDLER");
        var first = State.getCounter("levelScore");
        Milliseconds(300);
        Spell("FLAME");
        Milliseconds(80);
        // After 380 milliseconds CHANDLER would still be flying, as it needs more than 840. Its
        // points are shown because the second word ended its flight, and those of the second word
        // are not yet among them.
        Assert.Equal($"{first}", Score);
        Screen.Object.SetActive(false);   // as when the player leaves the level
        Assert.Equal(0, Screen._moments.Score.Flying);
    }

    [Fact]
    public void Tiles_that_the_rules_have_removed_stay_visible_until_they_crumble()
    {
        Begin("e_rules_treasure", "FLAME", "CHAND", "TEALR");
        var tiles = Spell("CHANDLER");
        Milliseconds(260);
        Assert.All(tiles, static tile => Assert.False(tile.GetSceneObject().Exists()));
        var pieces = Screen._moments._pieces.Transform;
        // The rules have already removed the scene objects of all eight tiles, so the pictures
        // that are left have to live under a parent of their own.
        Assert.Equal(3, pieces.ChildCount);   // five have crumbled
        Milliseconds(120);
        Assert.Equal(0, pieces.ChildCount);
    }

    [Fact]
    public void After_a_word_the_tiles_return_to_their_place_and_size()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Choose("LMAF");
        // Presses, drags and releases on one and the same cell, which nudges the tile while
        // letters that form no accepted word are chosen.
        Screen._dragSelection.OnGridDown(0, 0, 0, 0);
        Screen._dragSelection.OnGridDragOver(0, 0, 0, 0);
        Screen._dragSelection.OnGridDragEnd(0, 0);
        Milliseconds(40);
        Assert.True(Layer.IsPlaying);
        State.ForEachRow(0, 2, static tile => Assert.Equal(Vector3.One, tile.GetSceneObject()!.Transform.LocalScale));   // the nudge of a pressed tile ends when a refused word is shaded
        Spell("FLAME");
        Milliseconds(3000);
        Assert.False(Layer.IsPlaying);
        State.ForEachRow(0, 2, static tile =>
        {
            var view = (TileController)tile.GetTileController()!;
            Assert.Equal((0, 1, false), (view._body!.Transform.AnchoredPosition.Y, view._body.Transform.LocalScale.X, view._lastLook!.Enabled));
            Assert.Equal(1, view.TextLabel!.Transform.LocalScale.X);
            // The label has a position of its own and is checked apart from the body. It rests 10
            // units from its tile, within a tolerance for rounding.
            Assert.Equal(view.Transform.LocalPosition.Y + 10, view.TextLabel.Transform.LocalPosition.Y, .01);
        });
    }

    /// <summary>
    /// The number is that of the tiles still lit a second after the event. A word ends the whole
    /// hint, even on T, which LAME does not use, and another hint leaves only its own tile lit.
    /// </summary>
    [Theory]
    [InlineData("a word", 0)]
    [InlineData("another hint", 1)]
    [InlineData("a new letter", 0)]
    [InlineData("nothing", 3)]
    public void A_hint_stays_lit_until_a_word_another_hint_or_a_new_letter_ends_it(string what, int lit)
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        var tiles = "TEA".Select(static letter => State.FindTile(letter.ToString(), 0, -1)!).ToList();
        Hint(tiles);
        Seconds(60);
        Assert.Equal(3, Lit());
        if (what == "a word") Spell("LAME");
        else if (what == "another hint") Hint([State.FindTile("D", 0, -1)!]);
        else if (what == "a new letter") tiles[1].SetNewCharacter("O", null);
        Seconds(1);
        Assert.Equal(lit, Lit());

        void Hint(List<TileObject> letters)
        {
            // Links the letters into a chain: the first one starts from the spell button and each
            // other one from the letter before it. For TEA this is button to T, T to E, E to A.
            for (var i = 0; i < letters.Count; i++) letters[i].GetTileController()!.sparkle(i, i == 0 ? Screen._spell.Object : letters[i - 1].GetSceneObject());
        }

        int Lit()
        {
            var count = 0;
            // Finds the effect by its name among the direct children of each tile, so three lit
            // letters give 3.
            State.ForEachRow(0, 2, tile => { foreach (var part in tile.GetSceneObject()!.Transform) count += part.Object.Name == "e_fx_hint" ? 1 : 0; });
            return count;
        }
    }

    [Fact]
    public void The_badge_of_a_multiplier_lies_above_the_letters_and_disappears_with_its_tile()
    {
        Begin("e_rules_treasure", "FLAME", "CHAND", "TEALR");
        var tile = State.GetTile(1, 0);
        var view = (TileController)tile.GetTileController()!;
        tile.SetMultiplier(2, Screen._spell.Object);
        Seconds(1.5);
        var badge = view._badgePlace!;
        Assert.Equal((true, badge.Parent), (view._multiplierContainer!.IsActive, view.TextLabel!.Object.Parent));
        // The badge does not lie inside the tile, so it has to take on the tile's scale itself. On
        // a tile of half the default size it would need a scale of .5.
        Assert.Equal((1, false), (badge.Transform.LocalScale.X / (view.Transform.Size.X / TileController.DefaultSize), view._lastLook!.Enabled));
        Spell("FLAME");
        Seconds(.5);
        Assert.False(badge.Exists());
    }

    [Fact]
    public void Nothing_is_allocated_while_a_word_burns()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        using var surface = SKSurface.Create(new SKImageInfo(540, 960));
        // Keeps the smallest result of five words, so that something created just once, in the
        // first use of some code, does not fail the test. One word without allocations is enough.
        var least = long.MaxValue;
        foreach (var word in new[] { "FLAME", "CLAM", "LAME", "MEAL", "HAND" })
        {
            Choose(word);
            Show(60);
            Screen.SpellWord();
            Show(14);   // until its pictures are painted and the ribbon is at rest
            // Counts only what this thread allocates, and only in the 12 frames that follow.
            var before = GC.GetAllocatedBytesForCurrentThread();
            Show(12);
            least = Math.Min(least, GC.GetAllocatedBytesForCurrentThread() - before);
            Show(60);
        }
        Assert.Equal(0, least);

        void Show(int frames)
        {
            for (; frames > 0; frames--)
            {
                Frames();
                Scene.Draw(surface.Canvas, 540, 960);
            }
        }
    }

    [Fact]
    public void New_sparks_are_dropped_when_there_are_too_many()
    {
        var sparks = new MomentParticles();
        // Asks for 140 sparks, 20 times 7, which has to be more than the limit or equal to it for
        // the test to hold.
        for (var i = 0; i < 20; i++) sparks.Burst(default, 7);
        Assert.Equal(MomentParticles.Most, sparks.Count);
    }
}
