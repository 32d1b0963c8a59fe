/*
 * Drives the title screen from loading to play, and checks the popups and the error screen. The
 * constructor opens the loading dialog; tests of it report progress, complete the loading and then
 * send clicks or keys. Frames runs between these steps because the bar, the button and the popups
 * change over several frames. Many handlers are called twice or more on purpose, since a second
 * press during an animation must have no further effect.
 */
using System.Collections;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Start;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;

namespace Tallowmere.Tests.UI;

public sealed class StartScreenTests : ReadyGameTest
{
    readonly LoadingController title;

    public StartScreenTests() => title = UI.OpenDialog(UI.LoadingController)!;

    /// <summary>
    /// The percentage is cut off, not rounded, so .999 reads 99%. It is also not capped: 1.2 reads
    /// 120%, while the fill stops at 1.
    /// </summary>
    [Theory]
    [InlineData(.999f, "99%", .999f), InlineData(1f, "100%", 1f), InlineData(1.2f, "120%", 1f)]
    public void The_bar_shows_the_progress_of_loading_until_the_play_button_replaces_it(float progress, string text, float fill)
    {
        title.OnLoadingProgress(progress, "Words");
        Assert.Equal((text, "Words", fill), (title._progressText.Content, title._progressDescription.Content, title._progressFill.FillAmount));
        Assert.Equal((true, false), (title._progressContainer.IsActive, title._buttonContainer.IsActive));
        title.OnLoadingComplete();
        Assert.Equal((false, true), (title._progressContainer.IsActive, title._buttonContainer.IsActive));
    }

    [Fact]
    public void The_bar_shrinks_before_the_play_button_grows()
    {
        title.OnLoadingProgress(1, "Words");
        Frames(60);
        title.StartRoutine(EndLoading());   // after the updates of a frame, like the game
        List<(float Bar, float Button)> scales = [];
        for (var i = 0; i < 30; i++)
        {
            Frames();
            // Adds up the scales of the parents of all active texts that read "Words". A hidden
            // bar counts as 0, and a second visible bar would push the sum above 1 and fail the
            // range check below.
            scales.Add((title.Object.GetAllBelow<Text>().Where(static text => text is { Content: "Words", Object.IsActive: true }).Sum(static text => text.Transform.Parent!.LocalScale.X),
                title._buttonContainer.IsActive ? title._buttonContainer.Transform.LocalScale.X : 0));
        }
        Assert.InRange(scales[0].Bar, .9f, 1);
        // Equal to its own descending order means that the bar never grows again on its way out.
        Assert.Equal(scales.Select(static s => s.Bar).OrderDescending(), scales.Select(static s => s.Bar));
        // While the bar still has half its size or more, the button may have at most a tenth of
        // its own.
        Assert.All(scales, static s => Assert.True(s.Bar < .5f || s.Button <= .1f, $"{s}"));
        // The upper limit of 1.2 leaves room for a button that swings past its full size.
        Assert.InRange(scales[^1].Button, .9f, 1.2f);

        IEnumerator EndLoading()
        {
            yield return null;
            title.OnLoadingComplete();
        }
    }

    [Theory]
    [InlineData(0, "e_level_101"), InlineData(1, null)]
    public void Several_presses_on_play_open_the_first_level_for_new_players_or_else_the_chapters_once(int hasPlayed, string? level)
    {
        Preferences.Current.SetInt("has_previous_session", hasPlayed);
        // Both cases get the same stars, so only the session flag decides between the first level
        // and the chapters.
        foreach (var won in new[] { "e_level_101", "e_level_102" }) GameState.GetGameState().setCounter($"system.stars_{won}", 2);
        title.OnLoadingComplete();
        Frames(40);
        // Enter and three clicks arrive within a few frames of each other. The counts below would
        // show a screen opened twice, and a task left running would show in the last check.
        Scene.Input.TapKey(Key.Enter);
        for (var i = 0; i < 3; i++)
        {
            Frames(2);
            title.button.Click();
        }
        Frames(60);
        // A new player ends in e_level_101 with exactly one level screen. Otherwise there is no
        // level and no level screen, but the event coordination screen is open. The title is
        // closed in both cases.
        Assert.Equal((level, false, level is null, level is null ? 0 : 1), (GameState.GetGameState().GetLevel()?.eTID, title.IsOpen, UI.EventCoordinationController!.IsOpen,
            UI.ScreenViewport!.Object.GetAllBelow<ILevelScreen>().Count));
        Assert.False(UniqueTask.IsTaskInProgress);
    }

    [Fact]
    public void The_back_key_asks_whether_to_quit_the_game()
    {
        Frames(2);
        PressBack();
        Scene.Input.TapKey(Key.Enter);   // Enter does not confirm quitting
        Frames(40);
        Assert.True(UI.PopupsOpen);
        PressBack();   // closes the question
        Frames(40);
        Assert.Equal((false, false), (UI.PopupsOpen, Scene.IsOver));

        PressBack();
        var popup = Scene.Find<ConfirmationModalController>()!;
        // Confirming ends the scene, and the cancel that follows must not take that back.
        popup.OnConfirm();
        popup.OnCancel();
        Assert.True(Scene.IsOver);

        void PressBack()
        {
            PressEscape();
            Frames(2);
        }
    }

    [Fact]
    public void The_buttons_of_a_popup_work_only_once()
    {
        var log = new List<string>();
        var popup = UI.OpenPopupPrefab<ConfirmationModalController>(UI.ConfirmationModalPrefab)!;
        popup.Open("ok", "ok", UIStack.PriorityPopup, () => log.Add("yes"), () => log.Add("no"), "ok", "cancel");
        // CheckStack gives false for the priority stack while this popup is open on it.
        Assert.Equal((true, false), (UI.PopupsOpen, UI.CheckStack(UIStack.PriorityPopup)));
        popup.OnConfirm();
        popup.OnConfirm();
        popup.OnCancel();   // while it fades
        Assert.Equal(["yes"], log);

        // The log still holds "yes" from the first popup, so two presses here may add only one
        // entry.
        UI.ShowMessagePopup("title", "text", "button", () => log.Add("pressed"));
        var message = Scene.Find<SimpleMessageModalController>()!;
        Assert.Contains("button", message.Object.GetAllBelow<Text>().Select(static text => text.Content));
        message.OnBtn();
        message.OnBtn();
        Assert.Equal(["yes", "pressed"], log);
    }

    [Fact]
    public void The_error_screen_opens_a_mail_with_the_stack_trace()
    {
        using var opened = new OpenedAddresses();
        var screen = Scene.Create("Error").Add<ErrorScreenController>();
        (screen.text, screen.button, screen.trace) = (screen.Object.Add<Text>(), screen.Object.Add<UIButton>(), "at a + b & c");
        screen.address = "";
        screen.UpdateErrorMessageText("It broke", "here");
        screen.OnClick();
        Assert.Equal((false, 0), (screen.button.Interactable, opened.Count));   // nobody would read the mail
        screen.address = "maud@wickandwax.example";
        screen.UpdateErrorMessageText("It broke", "here");
        Assert.Equal(("It broke\n\nhere", true), (screen.text.Content, screen.button.Interactable));
        // A null message leaves the earlier text in place, so "there" does not appear, and it
        // disables the button.
        screen.UpdateErrorMessageText(null, "there");
        Assert.Equal(("It broke\n\nhere", false), (screen.text.Content, screen.button.Interactable));
        // The handler is called directly, so the disabled button does not hold it back and the
        // mail opens with the trace.
        screen.OnClick();
        // The trace is percent-encoded: a bare & would start a new field of the mailto address and
        // cut the body short.
        Assert.Equal($"mailto:maud@wickandwax.example?subject=INKVALE%20STACKTRACE&body=INKVALE%20STACKTRACEat%20a%20%2B%20b%20%26%20c", Assert.Single(opened));
    }
}
