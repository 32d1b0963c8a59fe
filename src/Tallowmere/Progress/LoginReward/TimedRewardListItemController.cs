using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Progress.LoginReward;

/// <summary>The card of a day with its reward: collected, collectible, next or later.</summary>
public sealed class TimedRewardListItemController : Component
{
    public static readonly int Earned = Animator.IdOf("Earned"), Reset = Animator.IdOf("Reset");

    [Cloned] internal Text _label = null!;
    [Cloned] internal PrefabListController _rewardList = null!;
    [Cloned] internal SceneObject? _timerContainer, _checkmarkContainer, _collectButton, _unearnedCover;
    [Cloned] internal CountdownTimerController? _countdownTimer;
    [Cloned] internal Animator? _animator;

    /// <summary>Shows the parts that belong to the day's state: "Collected", "Waiting", "Next" or "Later".</summary>
    [Cloned] internal StateSwitch? _look;

    // Parts of a simpler card, and its colour for future days. Not used, because _look shows the state.
    [Cloned] internal SceneObject? _rightContainer;
    [Cloned] internal SceneObject? _background;
    [Cloned] internal Color _futureColor;

    Action<TimedRewardListItemController, LoginDayReward>? onCollect;

    public LoginDayReward? Reward { get; set; }

    /// <param name="label">The name of the day.</param>
    /// <param name="reward">The day and its reward.</param>
    /// <param name="isCurrentReward">Whether this is the next day to be earned.</param>
    /// <param name="targetTime">When the day is earned; null for days after the next one.</param>
    /// <param name="OnCollectCallback">Called when the player presses the button that collects the reward.</param>
    public void Setup(string label, LoginDayReward reward, bool isCurrentReward, TimeStamp? targetTime, Action<TimedRewardListItemController, LoginDayReward> OnCollectCallback)
    {
        (_label.Content, Reward, onCollect) = (label, reward, OnCollectCallback);
        ItemIconLabel.ShowAll(_rewardList, reward.Items);

        var isNext = reward.CollectStatus == LoginRewardCollectStatus.Uncollectible && targetTime >= AppManager.NowTimeStamp;
        switch (reward.CollectStatus)
        {
            case LoginRewardCollectStatus.Collected: Show("Collected", checkmark: true); break;
            case LoginRewardCollectStatus.Collectible: Show("Waiting", collectButton: true); break;
            default: Show(isNext ? "Next" : "Later", timer: isNext); break;
        }
        UIUtils.SafeSetActive(_unearnedCover, reward.CollectStatus == LoginRewardCollectStatus.Uncollectible && !isNext);
        if (isNext) _countdownTimer?.Setup(targetTime!.Value, OnTimeout);
    }

    public void OnCollectPressed()
    {
        if (Reward is { } reward) onCollect?.Invoke(this, reward);
    }

    public void OnTimeout() => Show("Waiting", collectButton: true);

    /// <summary>Disables the button that collects the reward, for copies that are part of an effect.</summary>
    public void DisableForAnimation() => onCollect = null;

    public void ToggleDynamicComponents(bool timer, bool collectButton, bool checkmark)
    {
        UIUtils.SafeSetActive(_timerContainer, timer);
        UIUtils.SafeSetActive(_collectButton, collectButton);
        UIUtils.SafeSetActive(_checkmarkContainer, checkmark);
    }

    public void AnimateTrigger(int id) => _animator.OrNull()?.SetTrigger(id);

    void Show(string look, bool timer = false, bool collectButton = false, bool checkmark = false)
    {
        UIUtils.SafeSetState(_look, look);
        ToggleDynamicComponents(timer, collectButton, checkmark);
    }
}
