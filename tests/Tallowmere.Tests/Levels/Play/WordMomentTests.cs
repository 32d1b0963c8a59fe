using System.Numerics;
using SkiaSharp;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Levels.Play;

public sealed class WordMomentTests : MomentTest
{
    [Theory]
    [InlineData("TEA", 440, 500)]
    [InlineData("FLAME", 580, 660)]
    [InlineData("CHANDLER", 840, 920)]
    public void The_score_rises_when_the_word_lands(string word, int before, int after)
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell(word);
        var counted = State.getCounter("levelScore");
        Milliseconds(before);
        Assert.True(counted > 0);
        Assert.Equal("0", Score);
        Milliseconds(after - before);
        Assert.Equal($"{counted}", Score);
        Milliseconds(3000);   // some words are announced for the spellbook
        Assert.False(Layer.IsPlaying);
        Assert.Equal((0, 1), (Layer.Flying.Count, Screen.ScoreGameModifier!.CounterTextController!.Transform.LocalScale.X));
    }

    [Fact]
    public void The_next_word_makes_the_one_before_land()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Spell("CHANDLER");
        var first = State.getCounter("levelScore");
        Milliseconds(300);
        Spell("FLAME");
        Milliseconds(80);
        Assert.Equal($"{first}", Score);
        Screen.Object.SetActive(false);   // as when it is left
        Assert.Equal(0, Screen._moments.Score.Flying);
    }

    [Fact]
    public void Removed_tiles_are_seen_until_they_crumble_whatever_the_rules_do()
    {
        Begin("e_rules_treasure", "FLAME", "CHAND", "TEALR");
        var tiles = Spell("CHANDLER");
        Milliseconds(260);
        Assert.All(tiles, static tile => Assert.False(tile.GetSceneObject().Exists()));
        var pieces = Screen._moments._pieces.Transform;
        Assert.Equal(3, pieces.ChildCount);   // five have crumbled
        Milliseconds(120);
        Assert.Equal(0, pieces.ChildCount);
    }

    [Fact]
    public void Tiles_come_to_rest_as_they_were()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        Choose("LMAF");
        Screen._habits.OnGridDown(0, 0, 0, 0);
        Screen._habits.OnGridDragOver(0, 0, 0, 0);
        Screen._habits.OnGridDragEnd(0, 0);
        Milliseconds(40);
        Assert.True(Layer.IsPlaying);
        State.ForEachRow(0, 2, static tile => Assert.Equal(Vector3.One, tile.GetSceneObject()!.Transform.LocalScale));   // no nudge below the shade
        Spell("FLAME");
        Milliseconds(3000);
        Assert.False(Layer.IsPlaying);
        State.ForEachRow(0, 2, static tile =>
        {
            var view = (TileController)tile.GetTileController()!;
            Assert.Equal((0, 1, false), (view._body!.Transform.AnchoredPosition.Y, view._body.Transform.LocalScale.X, view._lastLook!.Enabled));
            Assert.Equal(1, view.TextLabel!.Transform.LocalScale.X);
            Assert.Equal(view.Transform.LocalPosition.Y + 10, view.TextLabel.Transform.LocalPosition.Y, .01);
        });
    }

    [Theory]
    [InlineData("a word", 0)]
    [InlineData("another hint", 1)]
    [InlineData("a new letter", 0)]
    [InlineData("nothing", 3)]
    public void A_hint_stays_lit_until_it_is_over(string what, int lit)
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
            for (var i = 0; i < letters.Count; i++) letters[i].GetTileController()!.sparkle(i, i == 0 ? Screen._spell.Object : letters[i - 1].GetSceneObject());
        }

        int Lit()
        {
            var count = 0;
            State.ForEachRow(0, 2, tile => { foreach (var part in tile.GetSceneObject()!.Transform) count += part.Object.Name == "e_fx_hint" ? 1 : 0; });
            return count;
        }
    }

    [Fact]
    public void The_badge_of_a_multiplier_lies_above_the_letters_and_goes_with_its_tile()
    {
        Begin("e_rules_treasure", "FLAME", "CHAND", "TEALR");
        var tile = State.GetTile(1, 0);
        var view = (TileController)tile.GetTileController()!;
        tile.SetMultiplier(2, Screen._spell.Object);
        Seconds(1.5);
        var badge = view._badgePlace!;
        Assert.Equal((true, badge.Parent), (view._multiplierContainer!.IsActive, view.TextLabel!.Object.Parent));
        Assert.Equal((1, false), (badge.Transform.LocalScale.X / (view.Transform.Size.X / TileController.UsualSize), view._lastLook!.Enabled));
        Spell("FLAME");
        Seconds(.5);
        Assert.False(badge.Exists());
    }

    [Fact]
    public void Nothing_is_allocated_once_a_word_burns()
    {
        Begin("e_rules_words", "FLAME", "CHAND", "TEALR");
        using var surface = SKSurface.Create(new SKImageInfo(540, 960));
        var least = long.MaxValue;
        foreach (var word in new[] { "FLAME", "CLAM", "LAME", "MEAL", "HAND" })
        {
            Choose(word);
            Show(60);
            Screen.SpellWord();
            Show(14);   // its pictures are painted, and the ribbon is at rest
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
    public void Beyond_the_most_new_sparks_are_left_out()
    {
        var sparks = new FlyingPictures();
        for (var i = 0; i < 20; i++) sparks.Burst(default, 7);
        Assert.Equal(FlyingPictures.Most, sparks.Count);
    }
}
