using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Profile;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The player's portrait: the text says which level they have reached, and the bars how far it is to the next. A press opens the profile.</summary>
public sealed class XpHudCounter : HudCounter
{
    [Cloned] internal UINotifIcon? _notif;

    protected override void OnInit()
    {
        if (_dialogPrefab is null) Log<XpHudCounter>.Error("No dialog prefab reference set in " + nameof(XpHudCounter));
    }

    /// <summary>Does nothing: the profile is looked up when the counter is pressed.</summary>
    public void OnPlayerLoaded() { }

    /// <summary>Tells whether there is anything new about the profile.</summary>
    public void ToggleNotif(bool val) => _notif.OrNull()?.Toggle(val);

    /// <summary>Does nothing until there is a profile to open.</summary>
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

    /// <summary>The text is the level's, which the counters of the whole display look after.</summary>
    protected override void SetText(int count, int maxCount, float step) { }
}
