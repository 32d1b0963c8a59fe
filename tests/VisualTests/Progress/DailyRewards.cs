/*
 * Walks the daily reward popup through a week by moving the app's time forward and pressing its
 * buttons. The first step creates the popup and stores it in a field that the later steps rely on,
 * so the steps must keep their order.
 */
using Tallowmere.HUD;
using Tallowmere.Progress.LoginReward;
using Tallowmere.UI.Elements;
using VisualTests.Shell;

namespace VisualTests.Progress;

/// <summary>The popup with the daily rewards, from the first to the seventh day.</summary>
public sealed class DailyRewards : ShellScene
{
    LoginRewardController? days;

    protected override void Build()
    {
        Step("the first day", Open, 1.2);
        Step("first reward collected", () => days!.Press("Collect"), .35);
        Step("the reward flies to its counter", () => { }, 3.5);
        Step("the second day", () => AdvanceDays(1), .3);
        Step("two rewards to collect", () => AdvanceDays(1), .3);
        Step("both collected", () => days!.Press("Main"), .3);
        Step("both have arrived", () => { }, 4);
        Step("the seventh day", () =>
        {
            // Day 3 is already reached here: the loop collects days 4, 5 and 6, and the last
            // advance leaves day 7 uncollected.
            for (var day = 4; day <= 6; day++)
            {
                AdvanceDays(1);
                days!.Press("Main");
            }
            AdvanceDays(1);
        }, 5);
        Step("seventh reward collected", () => days!.Press("Collect"), .3);
        Step("in a wide window", () =>
        {
            foreach (var popup in UI.ModalViewport!.Object.GetAllBelow<Popup>()) popup.CloseImmediate();
            Scene.ScreenSize = new(1920, 1080);
            Open();
        }, 1.2);
    }

    void Open() => (days = UI.OpenPopupPrefab<LoginRewardController>(HudIconTemplates.LoginReward)!).Open();

    /// <summary>
    /// Reopens the same popup rather than creating one, after the scene has run briefly at the new
    /// time.
    /// </summary>
    void AdvanceDays(int forDays)
    {
        App.OffsetTime(forDays, 0, 0, 0);
        Scene.Step(TimeSpan.FromSeconds(.01));
        days!.Open();
    }
}
