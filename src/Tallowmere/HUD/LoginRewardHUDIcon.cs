using System.Globalization;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.LoginReward;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>Leads to the reward for coming back, and says how long the next one takes.</summary>
public sealed class LoginRewardHUDIcon : HudElement
{
    [Cloned] internal SceneObject? _dialogPrefab;
    [Cloned] internal UITimeNotifIcon? _timeNotif;
    bool isFresh;

    PlayerLoginRewardSystem? Rewards => _appManager.Context.Player?.LoginReward;

    protected override bool OnInit() => Needs(_dialogPrefab);

    protected override void OnEnabled() => isFresh = true;

    /// <summary>The countdown stops while the button is hidden, as before the player has earned it.</summary>
    protected override void OnShown()
    {
        if (!isFresh) return;
        isFresh = false;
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
        if (!rewards.GetHasCollectibleRewards() && rewards.TimeRemaining is { TotalSeconds: > 0 } left) _timeNotif.RenderTimer(AppManager.NowTimeStamp + left);
        else _timeNotif.RenderCheck();
    }

    public void OnTap()
    {
        if (!IsValid || UI.PopupsOpen || Rewards is not { } rewards) return;
        var day = rewards.NextEarnedIntervalIndex;
        foreach (var reward in rewards.GetRewardsForIntervalIndex(day))
            AppManager.data.countCall(StatsCommon.DailyRewards, "open", reward.Amount, reward.ToString(), (day + 1).ToString(CultureInfo.InvariantCulture), rewards.TimeRemaining.TotalSeconds.ToString(CultureInfo.InvariantCulture));
        UI.OpenPopupPrefab<LoginRewardController>(_dialogPrefab, onCloseCallback: SetupNotif, onOpenCallback: static popup => popup.Open());
    }
}
