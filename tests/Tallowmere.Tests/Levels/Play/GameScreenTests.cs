/*
 * Plays the test level on the real game screen and checks what the screen shows and when its clock
 * runs. Begin opens the level; the tests then act through Engine.submitAction, button clicks, the
 * drag handler or counters in State, wait a moment with Seconds, and read the controls of Screen.
 * Texts that float over the board are looked up below UI.OverlayViewport, where a missing one
 * reads as null. Power-ups depend on counters named after the item: one for its unlocking and one
 * for the number owned.
 */
using Tallowmere.App.Events;
using Tallowmere.HUD;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel.Drawing;

namespace Tallowmere.Tests.Levels.Play;

public sealed class GameScreenTests : GameScreenTest
{
    /// <summary>
    /// Gives null if no active button carries the item, as for a power-up that is still locked.
    /// </summary>
    PowerupActionButtonController Button(string item) => Screen._powerupButtonlistController!.FindActive<PowerupActionButtonController>(button => button.PowerUp?.ModelId == item)!;

    /// <summary>
    /// Includes locked buttons, which Button cannot find by their item.
    /// </summary>
    PowerupActionButtonController[] Buttons => [.. Screen.Object.GetAllBelow<PowerupActionButtonController>().Where(static button => button.Object.IsActive)];

    [Fact]
    public void The_ribbon_shows_the_selected_letters_and_their_score()
    {
        Begin();
        Assert.Equal(("", false), (Screen._selectedTray!.Content, Screen._pointAmount!.Object.IsActive));
        // Columns 0 and 1 of row 1 hold Q and U.
        foreach (var x in new[] { 0, 1 }) Engine.submitAction("tapLetter", State.GetTile(x, 1).GetSceneObject()!);
        Seconds(.1);
        var worth = State.GetTile(0, 1).GetCalculatedScore() + State.GetTile(1, 1).GetCalculatedScore();
        Assert.Equal(("QU", $"+{worth}", true), (Screen._selectedTray.Content, Screen._pointAmount.Content, Screen._pointAmount.Object.IsActive));
        // The same action toggles a letter, so tapping both again, the last one first, empties the
        // selection.
        foreach (var x in new[] { 1, 0 }) Engine.submitAction("tapLetter", State.GetTile(x, 1).GetSceneObject()!);
        Seconds(.1);
        Assert.Equal(("", false), (Screen._selectedTray.Content, Screen._pointAmount.Object.IsActive));
    }

    /// <summary>
    /// Between 1920 and 2400 the margins grow evenly: 2160 is halfway, so the top gains 25 of its
    /// 50 and the foot 20 of its 40. Beyond 2400 they stay the same.
    /// </summary>
    [Theory]
    [InlineData(1920, 100, 200)]
    [InlineData(2160, 125, 220)]
    [InlineData(2400, 150, 240)]
    [InlineData(2640, 150, 240)]   // higher windows add nothing to the margins
    [InlineData(1500, 100, 200)]   // wide: the canvas is scaled to the height
    public void Header_and_buttons_keep_to_the_edges_of_a_tall_window(int height, float fromTop, float fromFoot)
    {
        // The size is set before Begin, so that the screen is laid out for it from the start.
        Scene.ScreenSize = new(1080, height);
        Begin();
        // At a height of 1500 the scale is 1500 / 1920 = .78, so a margin of 100 takes up about 78
        // pixels. Dividing by the scale below turns pixels back into canvas units.
        var scale = Math.Min(1, height / 1920f);
        var (header, buttons) = (Scene.FindByName("Panels")!.PlaceOnScreen().Y, Scene.FindByName("Spell")!.PlaceOnScreen().Y);
        // Screen positions count upwards from the foot, hence the subtraction for the header only.
        Assert.Equal((fromTop, fromFoot), (MathF.Round((height - header) / scale), MathF.Round(buttons / scale)));
    }

    [Theory]
    [InlineData(2, "words")]
    [InlineData(1, "word")]
    public void The_label_is_singular_when_one_word_is_left(int left, string label)
    {
        Begin(new { initialCounters = new { wordsLeft = 3 } });
        // The count changes during play, so the label has to follow the counter and not just the
        // level's initial value.
        State.setCounter("level.wordsLeft", left);
        Seconds(.1);
        Assert.Equal(label, Screen.TimerGameModifier!.LabelText!.Content);
    }

    /// <summary>
    /// Row 0 spells CAT. An earlier "cat" matches regardless of case, while "tac", the same letters
    /// in another order, does not.
    /// </summary>
    [Theory]
    [InlineData("cat", "You lit that one already")]
    [InlineData("tac", null)]
    public void A_text_appears_when_a_drag_spells_a_word_that_has_already_counted(string before, string? says)
    {
        Begin();
        State.addToPreviouslySpelled(before, 5);
        foreach (var x in new[] { 0, 1, 2 }) Engine.submitAction("tapLetter", State.GetTile(x, 0).GetSceneObject()!);
        // The gesture is played straight into the drag handler, over the three letters already
        // selected.
        Screen._dragSelection.OnGridDown(0, 0, 0, 0);
        foreach (var x in new[] { 1, 2 }) Screen._dragSelection.OnGridDragOver(x, 0, 0, 0);
        Screen._dragSelection.OnGridDragEnd(2, 0);
        Assert.Equal(says, UI.OverlayViewport!.Object.GetBelow<BasicFlyoutTextController>()?._text!.Content);
    }

    [Theory]
    [InlineData("cat", "You lit that one already")]
    [InlineData("tac", null)]
    public void The_disabled_Spell_button_says_that_a_tapped_word_has_already_counted(string before, string? says)
    {
        Begin();
        State.addToPreviouslySpelled(before, 5);
        foreach (var x in new[] { 0, 1, 2 }) Engine.submitAction("tapLetter", State.GetTile(x, 0).GetSceneObject()!);
        Seconds(.1);
        Assert.Null(Said());   // the letters may become a longer word
        // Tapping the disabled button explains the problem but must not clear the selection, hence
        // the 3 letters below.
        Scene.Input.Tap(Scene.FindByName("Spell")!.PlaceOnScreen(), () => Frames());
        Assert.Equal((says, 3), (Said(), State.selected.Count));

        string? Said() => UI.OverlayViewport!.Object.GetBelow<BasicFlyoutTextController>()?._text!.Content;
    }

    [Theory]
    [InlineData(1, "Reach level 3 to unlock!")]
    [InlineData(0, "Complete more levels to unlock new powerups!")]
    public void A_locked_power_up_says_what_unlocks_it(int unlocks, string says)
    {
        // The unlock counter belongs to the third level, so the text names level 3. With 0, no
        // level unlocks the bomb and the general text appears.
        Begin(thirdSettings: new { initialCounters = new Dictionary<string, int> { [$"system.unlock_{Bomb}"] = unlocks } });
        Assert.Null(Button(Bomb));
        // The locked button is taken by its position as the last active one, since it cannot be
        // found by its item.
        Buttons[^1].OnClick();
        Seconds(.1);
        Assert.Equal(says, UI.OverlayViewport!.Object.GetBelow<BasicFlyoutTextController>()!._text!.Content);
    }

    [Fact]
    public void The_bomb_button_starts_the_bomb_mode_and_a_later_press_ends_it()
    {
        // Both power-ups are unlocked, so that the hint button can be seen to dim while the bomb
        // is active. One bomb is owned, as the rule requires more than 0.
        Begin(new { initialCounters = new Dictionary<string, int> { [$"system.unlock_{Bomb}"] = 1, ["system.unlock_e_item_hint"] = 1, [$"player.inventory.{Bomb}"] = 1 } });
        Press(GameMode.bomb, 1.2f, "the other is dim");
        Press(GameMode.@default, 1, "");
        State.setCounter($"player.inventory.{Bomb}", 0);
        Press(GameMode.@default, 1, "");   // none is left

        // Presses the bomb button and checks the mode, the size of the button, the tint of the
        // hint button and the element reserved for bomb mode.
        void Press(GameMode mode, float size, string others)
        {
            Button(Bomb).OnClick();
            // If this click counted, it would undo the first one and the mode would be back where
            // it began.
            Button(Bomb).OnClick();   // a double click counts once
            // Gives the button time to reach its new size and to accept the next press.
            Seconds(.6);
            Assert.Equal((mode, size, others), (State.CurrentGameMode, Button(Bomb)._body!.Transform.LocalScale.X,
                Button("e_item_hint")._activeView!.Get<Picture>()!.Tint == Vessel.Color.White ? "" : "the other is dim"));
            Assert.Equal(mode == GameMode.bomb, Screen.Object.GetAllBelow<GameModeControlledElement>().Single(static e => e.GameMode == GameMode.bomb).Object.IsActive);
        }
    }

    [Fact]
    public void Two_quick_presses_on_the_hint_button_use_one_hint()
    {
        Begin(new { initialCounters = new Dictionary<string, int> { ["system.unlock_e_item_hint"] = 1, ["player.inventory.e_item_hint"] = 5 } });
        // Each pair is the wait before a press and the hints left after it. The first press takes
        // 5 to 4, the one .2 seconds later is ignored, and the one a second after that takes 4 to
        // 3.
        foreach (var (pause, left) in new[] { (0, 4), (.2, 4), (1, 3) })
        {
            Seconds(pause);
            Button("e_item_hint").OnClick();
            Assert.Equal(left, State.getCounter("player.inventory.e_item_hint"));
        }
    }

    [Fact]
    public void The_button_of_a_power_up_shows_the_number_in_the_inventory_while_the_screen_is_open()
    {
        Begin(new { initialCounters = new Dictionary<string, int> { ["system.unlock_e_item_hint"] = 1 } });
        // The label is kept in a variable because it is read again after the screen has closed.
        var number = Button("e_item_hint")._itemIconLabel!._amount!;
        State.setCounter("player.inventory.e_item_hint", 7);
        // There is no wait here: the label changes as soon as the counter is set.
        Assert.Equal("7", number.Content);
        Screen.Close();
        Seconds(1);
        State.setCounter("player.inventory.e_item_hint", 8);
        Assert.Equal("7", number.Content);   // the closed screen is not updated
    }

    [Fact]
    public void The_time_stops_while_the_board_is_covered_or_the_window_has_no_focus()
    {
        // A collected page and the unlocked element make the spellbook icon active, which the
        // first case below taps.
        App.WordCollectionManager.SetPageCollected("e_page_lights", 1);
        App.WordCollectionManager.IncrementTotalNumberCollectedPages();
        State.setCounter("system.e_hud_spellbook_lite_hud_element_unlocked", 1);
        // The cases share one clock and use up about seven seconds each, so 90 seconds last for
        // all of them.
        Begin(new { initialCounters = new { maxTime = 90 } });
        AssertStops(() => Screen.Object.GetAllBelow<SpellbookLiteHUDIcon>().Single(static icon => icon.Object.IsActive).OnTap(), () => UI.SpellbookLiteController!.Close());
        AssertStops(() => UI.ToggleLoadingOverlay(true), () => UI.ToggleLoadingOverlay(false));
        AssertStops(() => UI.OpenNarrativeDialog("e_story", ""), () => UI.NarrativeController!.Close());
        AssertStops(() => Scene.HasFocus = false, () => Scene.HasFocus = true);
        Scene.HasFocus = false;
        // Two causes overlap here. When the overlay goes, the window still has no focus, so the
        // clock must stay stopped for those five seconds. Had it resumed, about ten seconds would
        // be gone and the range in AssertStops would fail.
        AssertStops(() => UI.ToggleLoadingOverlay(true), () => { UI.ToggleLoadingOverlay(false); Seconds(5); Scene.HasFocus = true; });

        // Covers the board, checks that five seconds leave the timer unchanged, then uncovers it
        // and checks that about five seconds are used up.
        void AssertStops(Action cover, Action uncover)
        {
            Seconds(2);
            cover();
            // The cover gets a moment to take effect before the time is noted.
            Seconds(.1);
            var left = Engine.GetTimer();
            Seconds(5);
            Assert.Equal(left, Engine.GetTimer());
            uncover();
            Seconds(5);
            Assert.InRange(Engine.GetTimer(), left - 6, left - 4);
        }
    }

    [Fact]
    public void The_head_up_display_is_hidden_until_the_level_has_ended()
    {
        Listen(SystemEventType.OnLeaveGameScreen);
        Begin();
        // No flag is set during play; the whole display returns once the level is over, even
        // before the screen closes.
        Assert.Equal((HudVisibilityOptions)0, Screen.GetHudVisibilityOptions());
        Engine.DebugGameOverLoss();
        Seconds(.1);
        Assert.Equal((UIElement.WholeHud, true), (Screen.GetHudVisibilityOptions(), Screen.GameOver));
        Screen.Close();
        Seconds(.1);
        // Ending the level and then closing the screen raises the leave event once in total.
        Assert.Single(events);
    }
}
