using Tallowmere.HUD;
using Tallowmere.Progress.LoginReward;
using Tallowmere.UI.Elements;
using VisualTests.Shell;

namespace VisualTests.Progress;

/// <summary>The house of seven days, from the first to the door.</summary>
public sealed class DailyRewards : ShellScene
{
    LoginRewardController? days;

    protected override void Build()
    {
        Step("the first day", Open, 1.2);
        Step("is collected", () => days!.Press("Collect"), .35);
        Step("and flies home", () => { }, 3.5);
        Step("the second day", () => Stay(1), .3);
        Step("two wait", () => Stay(1), .3);
        Step("all at once", () => days!.Press("Main"), .3);
        Step("later", () => { }, 4);
        Step("the door", () =>
        {
            for (var day = 4; day <= 6; day++)
            {
                Stay(1);
                days!.Press("Main");
            }
            Stay(1);
        }, 5);
        Step("is open", () => days!.Press("Collect"), .3);
        Step("in a wide window", () =>
        {
            foreach (var popup in UI.ModalViewport!.Object.GetAllBelow<Popup>()) popup.CloseImmediate();
            Scene.ScreenSize = new(1920, 1080);
            Open();
        }, 1.2);
    }

    void Open() => (days = UI.OpenPopupPrefab<LoginRewardController>(HudIconTemplates.LoginReward)!).Open();

    void Stay(int forDays)
    {
        App.OffsetTime(forDays, 0, 0, 0);
        Scene.Step(TimeSpan.FromSeconds(.01));
        days!.Open();
    }
}
