using Tallowmere.App;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Progress.LoginReward;

/// <summary>A day and its reward: collected, waiting to be, under way, or still hidden.</summary>
public sealed class TimedRewardListItemController : Component
{
    public static readonly int Earned = Animator.IdOf("Earned"), Reset = Animator.IdOf("Reset");

    [Cloned] internal Text _label = null!;
    [Cloned] internal PrefabListController _rewardList = null!;
    [Cloned] internal SceneObject? _timerContainer, _checkmarkContainer, _collectButton, _unearnedCover;
    [Cloned] internal CountdownTimerController? _countdownTimer;
    [Cloned] internal Animator? _animator;

    /// <summary>What else is seen of a day: "Collected", "Waiting", "Next" or "Later".</summary>
    [Cloned] internal StateSwitch? _look;

    /// <summary>Parts of a plainer card, and its colour before its day. Here <see cref="_look"/> does what they are for.</summary>
    [Cloned] internal SceneObject? _rightContainer, _background;
    [Cloned] internal Color _futureColor;

    Action<TimedRewardListItemController, LoginDayReward>? onCollect;

    public LoginDayReward? Reward { get; set; }

    /// <param name="label">The day's name.</param>
    /// <param name="reward">What it gives.</param>
    /// <param name="isCurrentReward">Whether it is the next to be earned.</param>
    /// <param name="targetTime">When it is earned, if that is known.</param>
    /// <param name="OnCollectCallback">Told when the player wants to have it.</param>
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

    /// <summary>A copy for an effect collects nothing.</summary>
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
