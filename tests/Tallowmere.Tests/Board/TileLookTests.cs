/*
 * Checks what a single tile shows and plays: its sprite, letter, points, multiplier badge,
 * highlight, falling motion and sounds. The constructor lays a small board and keeps the view and
 * the state object of the "S" at (0, 0), which is worth one point, so that its points equal its
 * multiplier. Tests that clear the tileset's prefabs see changes at once, while the others let
 * time pass until the effects have run.
 */
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Vessel.Drawing;
using static Tallowmere.Board.TileController;

namespace Tallowmere.Tests.Board;

public class TileLookTests : BoardTest
{
    readonly TileController view;
    readonly TileObject tile;

    /// <summary>
    /// xUnit creates a new instance for each case, so each one begins with a newly laid board.
    /// </summary>
    public TileLookTests()
    {
        Lay(["SEATIN", "*E-$ST"]);
        (view, tile) = (ViewOf(0, 0), State.GetTile(0, 0));
    }

    /// <summary>The points that the tile shows as digits, or null if it shows none.</summary>
    int? Points
    {
        get
        {
            // A digit's value is the index of its sprite in the dictionary's numbers. The pictures
            // are read from left to right, so the sprites for 1 and 0 give 0 * 10 + 1 = 1 and then
            // 1 * 10 + 0 = 10. Without pictures the number stays null, which differs from a shown
            // 0.
            int? number = null;
            view._pointImageListController!.ForEach<Picture>(digit =>
                number = (number ?? 0) * 10 + Array.IndexOf(view.CurrentLetterImageDictionary!.numbers, digit.Sprite));
            return number;
        }
    }

    [Theory]
    [InlineData(1, ColorState.DEFAULT, nameof(TilesetController.Default))]
    [InlineData(2, ColorState.DEFAULT, nameof(TilesetController.Multiplied))]
    [InlineData(1, ColorState.VALID, nameof(TilesetController.Valid))]
    [InlineData(2, ColorState.VALID, nameof(TilesetController.Valid))]
    [InlineData(3, ColorState.INVALID, nameof(TilesetController.Invalid))]
    public void The_look_of_a_tile_depends_on_its_multiplier_and_on_the_selected_word(int multiplier, ColorState state, string look)
    {
        // Without prefabs there are no effects to wait for, so the multiplier is visible
        // immediately.
        Tileset.prefabs.Clear();
        if (multiplier > 1) tile.SetMultiplier(multiplier, Engine.Object);
        view.recolor(state);
        // Attributes accept only constants, so the cases pass the name of the look and reflection
        // fetches it. The cases show that valid and invalid take precedence over the multiplied
        // look.
        var expected = (TileLook)typeof(TilesetController).GetProperty(look)!.GetValue(Tileset)!;
        Assert.Equal(expected, new(view._image!.Sprite, view.TextLabel!.Tint, view.TextLabel.Font));
        Assert.Equal(multiplier, Points);
        Assert.Equal(multiplier > 1, view._multiplierContainer!.IsActiveSelf);
    }

    [Theory]
    [InlineData(true, 1.55, 1.7)]
    [InlineData(false, 0, 0)]   // a tileset without the effect changes it at once
    public void A_new_letter_and_its_points_appear_together(bool hasEffects, double stillOld, double changed)
    {
        if (!hasEffects) Tileset.prefabs.Clear();
        State.SetNewCharacterOnTileObject(tile, "Q", Engine.Object);
        if (hasEffects)
        {
            Seconds(stillOld);
            // Shortly before the change both the old letter and its old points must still be
            // there; neither may run ahead of the other.
            Assert.Equal(("S", 1), (view.TextLabel!.Content, Points));
            Seconds(changed - stillOld);
        }
        Assert.Equal(("Q", 10), (view.TextLabel!.Content, Points));
        // After the effect has ended, nothing of it may remain in the overlay.
        Seconds(5);
        Assert.Equal(0, App.UIManager.OverlayViewport!.ChildCount);
    }

    /// <summary>
    /// Points drop the fraction, so 1.5 gives 1 and 3.5 gives 3, while the badge for 1.5 is already
    /// "x2".
    /// </summary>
    [Theory]
    [InlineData(true, 2, "x2", 2)]
    [InlineData(false, 2, "x2", 2)]
    [InlineData(false, 3.5, "x3", 3)]
    [InlineData(false, 1.5, "x2", 1)]
    [InlineData(true, 1, null, 1)]    // there is no badge for these two multipliers, but the points are shown
    [InlineData(true, 9, null, 9)]
    public void A_multiplier_shows_its_badge_and_multiplies_the_points(bool hasEffects, float multiplier, string? badge, int points)
    {
        if (!hasEffects) Tileset.prefabs.Clear();
        tile.SetMultiplier(multiplier, Engine.Object);
        Seconds(hasEffects ? 1.1 : 0);
        Assert.Equal(badge is not null, view._multiplierContainer!.IsActiveSelf);
        // The second character of the badge gives the index: '2' - '2' is 0 for "x2", and '3' -
        // '2' is 1 for "x3".
        if (badge is not null) Assert.Same(view._multiplierSprites[badge[1] - '2'], view._multiplier!.Sprite);
        Assert.Equal(points, Points);
    }

    [Fact]
    public void A_tileset_can_hide_the_points()
    {
        // This setting hides only a score of one, so the points come back once the multiplier
        // makes them 2. SetCharacter is repeated after each change to draw the points again.
        Tileset.disableOneScoreLetterPoints = true;
        view.SetCharacter("S");
        Assert.Null(Points);
        tile.SetMultiplier(2, null);
        view.SetCharacter("S");
        Assert.Equal(2, Points);
        Tileset.disableTileLetterPoints = true;
        view.SetCharacter("S");
        Assert.Null(Points);
    }

    [Fact]
    public void A_tile_changes_its_look_when_it_is_selected_and_back_when_it_is_deselected()
    {
        // The first toggle selects the tile, and a single "S" is no valid word, so it looks
        // invalid; the second toggle brings the default look back.
        foreach (var look in new[] { Tileset.Invalid, Tileset.Default })
        {
            view.toggleSelected();
            Assert.Same(look.Sprite, view._image!.Sprite);
        }
        var treasure = ViewOf(3, 1);
        var before = treasure._image!.Sprite;
        treasure.isValid();
        Assert.Same(before, treasure._image.Sprite);
    }

    [Fact]
    public void Each_letter_of_a_word_sounds_higher_than_the_one_before()
    {
        // Nine taps give eight pitches, as the one that takes a letter back adds none, and
        // selecting that letter again repeats its step of 2. The seven letters then sound at 0, 2,
        // 4, 7, 9, 12 and 12, so the pitch stops rising after the sixth.
        foreach (var (x, y) in new[] { (0, 0), (1, 0), (1, 0), (1, 0), (2, 0), (3, 0), (4, 0), (5, 0), (1, 1) })
        {
            Engine.submitAction("tapLetter", ViewOf(x, y).Object);   // the third tap takes a letter back
            Frames(2);
        }
        // An octave doubles the pitch and has twelve semitones, so a pitch of 1 becomes 0 and a
        // pitch of 2 becomes 12.
        Assert.Equal([0, 2, 2, 4, 7, 9, 12, 12], AudioCalls.Pitches.Select(static pitch => (int)MathF.Round(12 * MathF.Log2(pitch))));   // in semitones
    }

    [Fact]
    public void Only_letters_dealt_at_random_are_highlighted_as_wildcards()
    {
        State.DebugHighlightWildcards(true);
        Assert.True(ViewOf(0, 1).WildcardHighlight!.IsActiveSelf);
        Assert.False(ViewOf(1, 1).WildcardHighlight!.IsActiveSelf);
    }

    [Fact]
    public void A_falling_tile_moves_from_its_previous_position()
    {
        var treasure = ViewOf(3, 1);
        // The tile itself takes its new position at once, and only this inner container lags
        // behind, so the motion has to be measured here.
        var seen = treasure._gravityAnimationContainer!.Transform;
        var (place, from) = (treasure.Transform.LocalPosition, seen.Position.Y);
        treasure.OnTilePositionChanged(place with { Y = place.Y - Pitch });
        Assert.Equal(from, seen.Position.Y, .001);
        Seconds(.5);
        // One row is 1 unit in these coordinates, and half of it has been covered after half a
        // second.
        Assert.InRange(seen.Position.Y, from - .6, from - .4);
        treasure.OnTilePositionChanged(place with { Y = place.Y - 2 * Pitch });   // while it still falls
        Seconds(1);
        Assert.Equal(from - 2, seen.Position.Y, .001);
    }

    [Fact]
    public void Hinted_letters_sparkle_one_after_another()
    {
        for (var i = 0; i < 3; i++) ViewOf(i, 0).sparkle(i, Engine.Object);
        foreach (var count in new[] { 1, 2, 3 })
        {
            // The pings are due one at a time: the first within .75 seconds, and another after
            // each further 1.03 seconds.
            Seconds(count == 1 ? .75 : 1.03);
            Assert.Equal(Enumerable.Repeat("e_sfx_hint_ping", count), AudioCalls.Sounds);
        }
    }

    [Fact]
    public void Only_actions_that_select_are_counted_with_the_details_of_their_tile()
    {
        var rules = Engine.CurrentRules!;
        Assert.Equal(["", "", "", """{"tile":"S","coord":"[0,0]","score":1,"scoreMultiplier":1.0,"selected":false}"""],
            view.GetActionSuccessStatsCountParams(rules.getRuleByName("tapLetter")!)!);
        Assert.Null(view.GetActionSuccessStatsCountParams(rules.getRuleByName("useLetterBag")!));
    }
}
