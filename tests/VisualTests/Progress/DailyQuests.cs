/*
 * Takes the quest popup through its states by setting the counters that the quests watch. The
 * first step opens the popup and keeps it in a field that later steps use, so it has to stay
 * first. Do changes the progress, and the popup's own buttons collect the rewards.
 */
using Tallowmere.HUD;
using Tallowmere.Progress.Quests;
using Tallowmere.Rules.Runtime;
using VisualTests.Shell;

namespace VisualTests.Progress;

/// <summary>The popup with the daily quests: in progress, completed, and collected one by one or all at once.</summary>
public sealed class DailyQuests : ShellScene
{
    QuestController? board;

    PlayerQuestSystem Quests => App.Context.Player!.Quests;

    protected override void Build()
    {
        Step("new quests", () =>
        {
            Quests.UpdateQuests(false);
            board = UI.OpenPopupPrefab<QuestController>(HudIconTemplates.Quests)!;
            board.Open();
        }, 1.2);
        Step("one completed", () => { Do(0, 1); Do(1, .5f); }, .3);
        Step("one collected", () => board!.Press("Collect"), .4);
        Step("all completed", () => { Do(1, 1); Do(2, 1); }, 3);
        Step("all collected", () => board!.Press("All"), .4);
        Step("a little later", () => { }, 5);
        Step("for developers", () =>
        {
            UI.DebugUIDisabled = false;
            board!.DebugRefresh();
        }, .3);
        Step("in a wide window", () =>
        {
            UI.DebugUIDisabled = true;
            board!.RenderView();
            Scene.ScreenSize = new(1920, 1080);
        }, .5);
    }

    /// <summary>
    /// Sets the counter to a share of the target rather than adding to it, rounded up: half of 5
    /// gives 3. The quests are updated before the popup is drawn again, so that it shows the new
    /// state.
    /// </summary>
    void Do(int quest, float share)
    {
        var target = Quests.Quests[quest].Target;
        GameState.GetGameState().setCounter(target.Subject!, (int)MathF.Ceiling(target.Amount * share));
        Quests.UpdateQuests(false);
        board!.RenderView();
    }
}
