using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Progress.Quests;

/// <summary>The popup with the quests of the day, and the time until new ones.</summary>
public sealed class QuestController : Popup
{
    /// <summary>
    /// Extends the countdown, so that the day is certainly over when it ends: it can end slightly early, and the new day
    /// begins up to a second late.
    /// </summary>
    static readonly TimeSpan countdownMargin = TimeSpan.FromSeconds(2);

    [Cloned] internal PrefabListController _listController = null!;
    [Cloned] internal CountdownTimerController _countdownTimer = null!;
    [Cloned] internal SceneObject? _collectAllButton;

    /// <summary>The button that draws other quests, for developers.</summary>
    [Cloned] internal SceneObject? _debugRefresh;

    TimeStamp targetTime;

    PlayerQuestSystem? Quests => _appManager.Context.Player?.Quests;

    protected override bool OnInit() => true;

    protected override void OnAfterOpen() => _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnQuestsOpened);

    public override void OnCloseClicked()
    {
        AppManager.data.countCall(StatsCommon.DailyQuests, "close");
        base.OnCloseClicked();
    }

    public void Open()
    {
        AppManager.data.countCall(StatsCommon.DailyQuests, "open");
        Quests?.UpdateQuests(false);   // the day may have ended since anything was counted
        RenderView();
    }

    public void RenderView()
    {
        if (Quests is not { } system)
        {
            Log<QuestController>.Error("Player not loaded when opening daily quests controller");
            return;
        }
        RenderButtons(system);
        RenderTimer();
        RenderQuests(system);
    }

    void RenderButtons(PlayerQuestSystem system)
    {
        UIUtils.SafeSetActive(_debugRefresh, !UI.DebugUIDisabled);
        UIUtils.SafeSetActive(_collectAllButton, system.CheckForUncollectedRewards());
    }

    void RenderTimer()
    {
        targetTime = new(TimeSpan.FromMilliseconds(_appManager.GetResetTime()));
        _countdownTimer.Setup(targetTime + countdownMargin, OnTimeout);
    }

    void RenderQuests(PlayerQuestSystem system)
    {
        _listController.ClearList();
        for (var i = 0; i < system.Quests.Count; i++)
        {
            var row = _listController.GetOrMake<QuestItemController>(i);
            row.Object.SetActive(true);
            row.Setup(system.Quests[i], RenderView);
        }
    }

    /// <summary>Called when the countdown has ended. Shows the quests of the new day.</summary>
    public void OnTimeout()
    {
        Quests?.UpdateQuests(false);
        RenderView();
    }

    public void DebugRefresh()
    {
        Quests?.UpdateQuests(true);
        RenderView();
    }

    // ---- Collecting ----

    public void CollectAll()
    {
        _listController.ForEach(TryExecuteRewards);
        RenderView();
        AppManager.data.countCall(StatsCommon.DailyQuests, "collect_all");
    }

    public void TryExecuteRewards(SceneObject o) => o.Get<QuestItemController>()?.TryCollectRewards();
}
