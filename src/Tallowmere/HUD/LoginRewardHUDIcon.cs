/*
 * Keeps the badge of a button in step with the daily login rewards and opens their popup. Once a
 * player is loaded, SetupNotif chooses between a countdown and a check mark, and the popup runs it
 * again on closing. OnEnabled only sets a flag, which OnShown consumes, so that the badge is set
 * up once for each time the button is enabled.
 */
using System.Globalization;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.LoginReward;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The button that opens the daily login rewards, with the time until the next one.</summary>
public sealed class LoginRewardHUDIcon : HudElement
{
    [Cloned] internal SceneObject? _dialogPrefab;
    [Cloned] internal UITimeNotifIcon? _timeNotif;
    bool needsSetup;

    PlayerLoginRewardSystem? Rewards => _appManager.Context.Player?.LoginReward;

    protected override bool OnInit() => HasPrefab(_dialogPrefab);

    protected override void OnEnabled() => needsSetup = true;

    /// <summary>Restarts the countdown after the button was hidden, since hiding stops the countdown.</summary>
    protected override void OnShown()
    {
        if (!needsSetup) return;
        needsSetup = false;
        SetupNotif();
    }

    protected override void OnAfterOpen() => WhenPlayerIsLoaded(OnPlayerLoaded);

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        _appManager.PlayerLoaded -= OnPlayerLoaded;
    }

    public void OnPlayerLoaded()
    {
        _appManager.PlayerLoaded -= OnPlayerLoaded;
        SetupNotif();
    }

    public void SetupNotif()
    {
        if (!_timeNotif.Exists() || Rewards is not { } rewards) return;
        // The countdown needs both that no reward is waiting and that time is left: with 90
        // seconds left, it runs to 90 seconds from now. With a reward waiting, or at zero, the
        // check mark shows.
        if (!rewards.GetHasCollectibleRewards() && rewards.TimeRemaining is { TotalSeconds: > 0 } left) _timeNotif.RenderTimer(AppManager.NowTimeStamp + left);
        else _timeNotif.RenderCheck();
    }

    public void OnTap()
    {
        if (!IsValid || UI.PopupsOpen || Rewards is not { } rewards) return;
        // The index counts from 0 and is reported from 1, so index 0 is counted as "1".
        var day = rewards.NextEarnedIntervalIndex;
        foreach (var reward in rewards.GetRewardsForIntervalIndex(day))
            AppManager.data.countCall(StatsCommon.DailyRewards, "open", reward.Amount, reward.ToString(), (day + 1).ToString(CultureInfo.InvariantCulture), rewards.TimeRemaining.TotalSeconds.ToString(CultureInfo.InvariantCulture));
        UI.OpenPopupPrefab<LoginRewardController>(_dialogPrefab, onCloseCallback: SetupNotif, onOpenCallback: static popup => popup.Open());
    }
}
