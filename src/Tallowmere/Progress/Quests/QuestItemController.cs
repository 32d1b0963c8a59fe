/*
 * Shows one quest as a row and lets the player collect its reward. Setup stores the quest and the
 * callback, and UpdateState derives the visibility of the row's parts from the quest's state.
 * Collecting changes the quest first, then redraws this row, and finally invokes the callback,
 * with which QuestController renders the whole popup again.
 */
using Tallowmere.App;
using Tallowmere.Progress.Items;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Quests;

/// <summary>A quest in the list: the task, its progress and the reward.</summary>
public sealed class QuestItemController : Component
{
    const string CollectSound = "e_sfx_reward_collect";

    [Cloned] internal Text _label = null!, _progressText = null!, _completeProgressText = null!;
    [Cloned] internal PrefabListController _rewardList = null!;
    [Cloned] internal SceneObject? _checkmarkContainer;
    [Cloned] internal SceneObject? _collectButton;
    [Cloned] internal SceneObject? _debugCompleteButton;
    [Cloned] internal SceneObject? _progressContainer;
    [Cloned] internal SceneObject? _completeProgressContainer;
    [Cloned] internal Picture _progressFill = null!;

    /// <summary>Shows the parts that belong to the quest's state.</summary>
    [Cloned] internal StateSwitch? _look;

    Quest quest = null!;
    Action? refreshCallback;

    public void Setup(Quest quest, Action refreshCallback)
    {
        (this.quest, this.refreshCallback) = (quest, refreshCallback);
        _label.Content = quest.LocalizeQuestString();
        UpdateState();
    }

    public void UpdateState()
    {
        var state = quest.QuestState;
        var isDone = state is QuestState.QuestCompleted;
        var isCollected = state is QuestState.QuestRewardsCollected;
        // The state's name is the key, so it must equal a name in the StateSwitch that
        // QuestTemplate builds.
        UIUtils.SafeSetState(_look, state.ToString());
        UIUtils.SafeSetActive([_collectButton, _completeProgressContainer], isDone);
        // A collected quest is not "done" here: it shows its progress again, beside the checkmark
        // and without rewards.
        UIUtils.SafeSetActive(_progressContainer, !isDone);
        UIUtils.SafeSetActive(_rewardList, !isCollected);
        UIUtils.SafeSetActive(_checkmarkContainer, isCollected);
        UIUtils.SafeSetActive(_debugCompleteButton, !AppManager.singleton.UIManager.DebugUIDisabled);
        if (!isCollected) SetupRewards(quest.GetRewardsArray());
        if (isDone) _completeProgressText.Content = quest.ProgressText;
        else SetupProgress();
    }

    public void SetupRewards(ItemArray rewards) => ItemIconLabel.ShowAll(_rewardList, rewards);

    public void SetupProgress()
    {
        UIUtils.SafeSetActive(_progressContainer, true);
        _progressFill.FillAmount = Math.Clamp(quest.Progress, 0, 1);
        _progressText.Content = quest.ProgressText;
    }

    /// <summary>Collects the reward of a completed quest. Checks the progress again, because the quest may have been completed since the last update.</summary>
    public void TryCollectRewards()
    {
        // CheckProgress caps its result at 1, so the exact comparison works: 7 of 5 counts as 5 /
        // 5. The state is checked too, because a completed quest stays collectable when its
        // counter falls.
        var isDone = quest.CheckProgress() == 1 || quest.QuestState is QuestState.QuestCompleted;
        // The counter of a collected quest can still be full, so this second check is what
        // prevents paying the reward twice.
        if (!isDone || quest.QuestState is QuestState.QuestRewardsCollected) return;
        AppManager.singleton.AudioManager.PlaySFX(CollectSound, 1);
        quest.ExecuteRewards();
        // Must follow ExecuteRewards, which sets the collected state that is read here.
        UpdateState();
        refreshCallback?.Invoke();
    }

    /// <summary>Completes the quest, for developers.</summary>
    public void DebugCompleteQuest()
    {
        quest.DebugCompleteQuest();
        // The row does not redraw itself here; the callback does it by setting up the rows again.
        refreshCallback?.Invoke();
    }
}
