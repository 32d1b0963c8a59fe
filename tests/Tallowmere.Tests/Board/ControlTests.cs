/*
 * Drives the controls around the board through the level's state and checks what they show. A test
 * typically adds the component under test to a bare scene object, sets its fields in the callback
 * of Add, changes counters, letters or tiles, and then reads labels, tints, scales and running
 * tweens. Where a control follows the state, a frame must run between the change and the
 * assertion. Sounds and flying items are not played; the recorders of the base class collect them
 * in lists.
 */
using System.Numerics;
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.Levels.Play;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Tooltips;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.Board;

/// <summary>Tests what surrounds the board and lies on it: counters, buttons, and tiles with items.</summary>
public class ControlTests : BoardTest
{
    /// <summary>
    /// Bare object that carries the components under test. The test framework constructs the class
    /// anew for each test, so no component or tween is left over from another one.
    /// </summary>
    readonly SceneObject shown;

    public ControlTests()
    {
        // The treasure lies in column 0 of row 1; the tests of tooltips and of flying items
        // address it as 0,1.
        Lay(["SEATIN", "$EATIN"]);
        shown = Scene.Create("Shown");
    }

    /// <summary>
    /// With a threshold of 10, the values cover each transition: 12 and 11 lie above it and grow
    /// from 0 and 8, so they bounce; 9 and 8 are low and sound once each. The second 9 is no
    /// change, so the count of sounds stays at 1.
    /// </summary>
    [Fact]
    public void A_counter_warns_while_it_is_low_and_bounces_when_it_grows()
    {
        var label = shown.Add<Text>();
        label.Tint = Color.Black;
        shown.Add<CounterTextController>(static c =>
        {
            c.counterName = "coins";
            c.template = "{0} coins";
            c.LowerThreshold = 10;
            c.LowerThresholdColor = new(1, 0, 0);
            c.LowerThresholdSoundETID = "e_sfx_time_low";
        });
        foreach (var (value, isLow, bounces, sounds) in new[] { (12, false, true, 0), (9, true, false, 1), (9, true, false, 1), (8, true, false, 2), (11, false, true, 2) })
        {
            State.setCounter("coins", value);
            Frames(2);
            Assert.Equal(($"{value} coins", sounds), (label.Content, AudioCalls.Sounds.Count));
            Assert.Equal(bounces, Scene.Tweens.IsRunning(shown.Transform));
            if (isLow) Assert.Equal(new(1, 0, 0), label.Tint);
            else Assert.True(label.Tint.G > .5f);   // it flashes
            Seconds(value == 12 ? .1 : .6);          // the first flash is cut short by the warning
            // The warning colour must outlast the flash and stay while the value is low.
            if (isLow) Assert.Equal(new(1, 0, 0), label.Tint);
            // After .1 seconds the bounce of 12 is still under way. Left running, it would be
            // taken for a bounce of the 9 that follows, which must have none.
            if (bounces && value == 12) Scene.Tweens.Complete(shown.Transform);
        }
        // Black is the tint the label had before the controller was added, so the controller has
        // to give back the colour it found.
        Assert.Equal(Color.Black, label.Tint);
    }

    [Fact]
    public void One_text_can_show_several_counters()
    {
        var label = shown.Add<Text>();
        var counter = shown.Add<CounterTextController>(c => (c.counterNames, c.template) = (["coins", "gems"], "{0}/{1}"));
        State.setCounter("gems", 3);
        Frames(1);
        Assert.Equal("0/3", label.Content);
        // Placeholders are numbered by the order of counterNames: {1} is gems with 3, {0} is
        // coins, which was not set and shows as 0. No counter changes here, so the new template
        // alone must cause the text to be written again.
        counter.template = "{1} of {0}";
        Frames(1);
        Assert.Equal("3 of 0", label.Content);
    }

    /// <summary>
    /// With a maxTime of 60, the steps 12, 10, 10, 9, 0 pulse at 10, 9 and 0: 12 is too early, and
    /// the second 10 is no new value. With a maxTime of 0, the same steps give no pulse.
    /// </summary>
    [Theory]
    [InlineData(60, "10 9 0")]
    [InlineData(0, "")]   // a level without a clock
    public void The_clock_pulses_in_the_last_ten_seconds(int maxTime, string pulses)
    {
        State.setCounter("maxTime", maxTime);
        shown.Add<TimerPuncher>();
        var pulsed = new List<int>();
        foreach (var left in new[] { 12, 10, 10, 9, 0 })
        {
            GameState.GetGameState().setCounter("level.time_remaining", left);
            Scene.Step(TimeSpan.Zero);   // with more time, the rules' own clock would tick
            if (Scene.Tweens.IsRunning(shown.Transform)) pulsed.Add(left);
            // Ends the pulse, so that a tween found running after the next step was started by
            // that step.
            Scene.Tweens.Complete(shown.Transform);
        }
        Assert.Equal(pulses, string.Join(' ', pulsed));
    }

    [Fact]
    public void The_score_swells_when_it_grows()
    {
        shown.Add<ScorePuncher>();
        // The score is compared with the previous one, not with the highest: 4 swells after 3,
        // although 5 came before.
        foreach (var (score, swells) in new[] { (5, true), (5, false), (3, false), (4, true) })
        {
            State.setCounter("level.levelScore", score);
            Frames(1);
            Assert.Equal(swells, Scene.Tweens.IsRunning(shown.Transform));
            Scene.Tweens.Complete(shown.Transform);
        }
    }

    [Fact]
    public void An_action_button_shows_whether_the_letters_are_a_word()
    {
        var button = shown.Add<UIButton>();
        var action = shown.Add<GameActionButtonController>(static b =>
        {
            b.actionName = "spellWord";
            b.type = GameActionButtonController.recolorType.TINT;
            b.validColorHex = "#ff8000";
            b.invalidColorHex = "0080ff";
            b.validSfxId = "yes";
            b.invalidSfxId = "no";
        });
        Frames(1);
        // Nothing has been marked as valid yet, so the invalid look applies. Its colour is
        // accepted without a leading #.
        Assert.Equal((Color.Hex("#0080ff"), "no"), (button.Looks.Normal, button.SfxEtid));
        State.setValid("tea");
        Frames(1);
        Assert.Equal((Color.Hex("#ff8000"), Color.Hex("#ff8000"), "yes"), (button.Looks.Normal, button.Looks.Pressed, button.SfxEtid));
        State.setInvalid();
        // The state is invalid now, but a colour that cannot be read is not applied, so the button
        // keeps the #ff8000 of the valid state.
        action.invalidColorHex = "#abc";   // three digits are no colour here
        Frames(1);
        Assert.Equal(Color.Hex("#ff8000"), button.Looks.Normal);

        // A click blocks the button while it gives its answer. Half a second later it can be
        // pressed again, and angle and scale must be back at rest.
        action.OnClick();   // nothing is selected
        Frames(1);
        Assert.False(button.Interactable);
        Seconds(.5);
        Assert.True(button.Interactable);
        Assert.Equal((0, Vector3.One), (shown.Transform.LocalAngle, shown.Transform.LocalScale));
    }

    /// <summary>
    /// The body starts at scale 2, and being chosen gives 2 x 1.2 = 2.4. The later rows expect 2
    /// again, so the scale must follow from the initial one and not pile up. With null, no power-up
    /// is chosen, and the button is neither enlarged nor dimmed.
    /// </summary>
    [Fact]
    public void The_chosen_power_up_is_enlarged_and_the_others_are_dimmed()
    {
        PowerupItem mine = ModelDatabase.GetModel<PowerupItem>("e_item_hint")!, other = ModelDatabase.GetModel<PowerupItem>("e_item_letter_bag")!;
        SceneObject active = new("Active", shown), locked = new("Locked", shown), body = new("Body", shown);
        active.Add<Picture>();
        body.Transform.LocalScale = new(2);
        var button = shown.Add<PowerupActionButtonController>(b => (b._activeView, b._disabledView, b._body) = (active, locked, body));
        var clicks = 0;
        button.Setup(mine, 3, _ => clicks++, App);
        Assert.Equal((mine.GameAction, true, false), (button.actionName, active.IsActiveSelf, locked.IsActiveSelf));

        foreach (var (chosen, tint, scale) in new[] { (mine, Color.White, 2.4f), (other, button._dimColor, 2f), (null, Color.White, 2f) })
        {
            button.OnPowerupToggled(chosen);
            Assert.Equal((tint, new Vector3(scale)), (active.Get<Picture>()!.Tint, body.Transform.LocalScale));
        }
        button.OnClick();
        // SetupLocked replaces the callback: the first click adds 1 and the second 10, which makes
        // 11. Were the earlier callback still attached, the sum would be 12.
        button.SetupLocked(other, _ => clicks += 10);
        button.OnClick();
        Assert.Equal((11, false, true), (clicks, active.IsActiveSelf, locked.IsActiveSelf));
    }

    [Fact]
    public void The_button_of_a_power_up_is_registered_for_tutorials_by_its_item()
    {
        PowerupItem first = ModelDatabase.GetModel<PowerupItem>("e_item_hint")!, second = ModelDatabase.GetModel<PowerupItem>("e_item_letter_bag")!;
        var focus = App.FocusElementManager;
        var element = shown.Add<FocusElement>();
        var button = shown.Add<PowerupActionButtonController>(b => b.FocusElement = element);
        // The second round sets up the same button for the other item. That must withdraw the
        // registration under the first name, or the element would be found under both.
        foreach (var (item, other) in new[] { (first, second), (second, first) })
        {
            button.Setup(item, 1, static _ => { }, App);
            Assert.Equal((true, false), (focus.GetIsRegistered(item.Name!, element), focus.GetIsRegistered(other.Name!, element)));
        }
        shown.DestroyNow();
        Assert.False(focus.GetIsRegistered(second.Name!, element));
    }

    [Fact]
    public void Tapping_a_treasure_shows_its_tooltip()
    {
        // The order counts: SetUp receives the container, so it has to be assigned first, and the
        // manager is initialized once its templates are in place.
        App.UIManager.TooltipContainer = App.UIManager.OverlayViewport!.Object;
        App.TooltipManager = App.Object.Add<TooltipManager>(t => TooltipTemplates.SetUp(t, App.UIManager.TooltipContainer));
        App.TooltipManager.Initialize(App);
        Scene.Input.Tap(MiddleOf(0, 1), () => Frames(1));
        var tooltip = Scene.Find<DooberTooltipController>()!;
        Assert.Equal("x1", tooltip._itemIconLabel!._amount!.Content);
    }

    [Fact]
    public void A_collectible_tile_shows_its_amount()
    {
        var label = new SceneObject("Label", shown).Add<Text>();
        var picture = shown.Add<Picture>();
        var tile = shown.Add<ItemTile>(t => (t._label, t._icon, t.itemId) = (label, picture, "e_item_gem"));
        Assert.False(label.Object.IsActiveSelf);
        var icon = picture.Sprite;
        Assert.NotNull(icon);
        // The JSON brings an amount and another itemId. The amount makes the label visible, but
        // the icon must stay as it was.
        tile.SetupFromJSON("""{"value":3,"itemId":"e_item_nothing"}""");
        Assert.Equal((true, "x3", icon), (label.Object.IsActiveSelf, label.Content, picture.Sprite));
    }

    /// <summary>
    /// In these cases a piece holds the value divided by the pieces, rounded down but at least 1,
    /// and a remainder flies as an extra piece: 7 in 3 gives 2 2 2 1, and 2 in 5 gives 1 1. One
    /// piece alone makes no fan, and a value of 0 still gives one entry.
    /// </summary>
    [Theory]
    [InlineData(7, "3", "0.00: 2 2 2 1 fan")]
    [InlineData(5, "1", "0.00: 5")]
    [InlineData(2, "5", "0.00: 1 1 fan")]
    [InlineData(0, "1", "0.00: 0")]
    public void Items_fly_out_of_a_tile_in_the_given_number_of_pieces(long value, string pieces, string popped)
    {
        Tileset.TileSettings["$"]["value"] = value;
        VisualActions.Visualize(["TileDoober", State.GetTile(0, 1), "'player.inventory.e_item_gem'", pieces]);
        Assert.Equal([popped], ItemCalls.Items);
    }

    [Fact]
    public void Points_fly_out_of_letters_one_after_another()
    {
        State.removeTile(1, 0);
        Seconds(.5);
        State.GetTile(1, 0).GetSceneObject()!.DestroyNow();
        // The list mixes two letters with a tile whose view has been destroyed and a treasure.
        // Just two entries may come out, with delays of 0.00 and 0.30, and the missing view must
        // not stop the action.
        VisualActions.Visualize(["TileDoober", new List<TileObject> { State.GetTile(0, 0), State.GetTile(1, 0), State.GetTile(0, 1), State.GetTile(2, 0) }, "e_item_point"]);
        Assert.Equal(["0.00: 1", "0.30: 1"], ItemCalls.Items);
    }

    /// <summary>
    /// Five words are spelled but three lines allowed: word1 to word3 stay, the latest of them on
    /// top, and word4 and word5 are left out.
    /// </summary>
    [Fact]
    public void The_first_spelled_words_are_listed_in_reverse_order()
    {
        var label = shown.Add<Text>();
        shown.Add<SpelledWordsController>(w => w.maxLines = 3);
        Frames(1);
        Assert.Equal("Words\n\n", label.Content);
        for (var i = 1; i < 6; i++) State.addToPreviouslySpelled($"word{i}", i);
        Frames(1);
        Assert.Equal("Words\n\nword3 - 3\nword2 - 2\nword1 - 1\n", label.Content);
    }
}
