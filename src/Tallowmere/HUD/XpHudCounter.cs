using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Profile;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The player's portrait, with the experience level as its text and the progress to the next level as its bar. A press opens the profile.</summary>
public sealed class XpHudCounter : HudCounter
{
    [Cloned] internal UINotifIcon? _notif;

    protected override void OnInit()
    {
        if (_dialogPrefab is null) Log<XpHudCounter>.Error("No dialog prefab reference set in " + nameof(XpHudCounter));
    }

    /// <summary>Does nothing: the profile is looked up when the counter is pressed.</summary>
    public void OnPlayerLoaded() { }

    /// <summary>Shows or hides the badge for news about the profile.</summary>
    public void ToggleNotif(bool val) => _notif.OrNull()?.Toggle(val);

    /// <summary>Opens the profile. Does nothing before a player is loaded or while a popup is open.</summary>
    public void OnTap()
    {
        if (_dialogPrefab is null || _appManager is not { IsValid: true, Context: { IsValid: true, Player.Profile: { } profile }, UIManager: { PopupsOpen: false } ui }) return;
        AppManager.data.countCall(StatsCommon.Profile, "profile_open");
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnXPCounterTapped);
        ui.OpenPopupPrefab<ProfilePopupController>(_dialogPrefab, onOpenCallback: popup => popup.Open(profile));
    }

    protected override void OnEnabled()
    {
        base.OnEnabled();
        ToggleNotif(false);
    }

    /// <summary>Does nothing: the text shows the experience level, which <see cref="HudCounters"/> updates.</summary>
    protected override void SetText(int count, int maxCount, float step) { }
}
