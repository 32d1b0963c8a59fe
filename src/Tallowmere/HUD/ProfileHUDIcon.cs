/*
 * Shows the loaded player's portrait and opens their profile on a tap. OnInit calls OnPlayerLoaded
 * at once if the context is loaded, or else leaves it to the PlayerLoaded event. From then on,
 * each OnProfileModified event redraws the portrait, until UnsubscribeAll removes both handlers on
 * destruction.
 */
using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Progress.Profile;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The player's portrait, which opens the profile. It is visible from the start.</summary>
public sealed class ProfileHUDIcon : UIElement
{
    [Cloned] internal SceneObject? _dialogPrefab;
    [Cloned] internal UINotifIcon? _notif;
    [Cloned] internal ProfileIconController? _profileIcon;

    /// <summary>
    /// Null until a valid context has a player, so each use tests it first.
    /// </summary>
    PlayerProfile? Profile => _appManager.Context.IsValid ? _appManager.Context.Player?.Profile : null;

    protected override bool OnInit()
    {
        if (_dialogPrefab is null)
        {
            Log<ProfileHUDIcon>.Error($"No dialog prefab reference set in {GetType().Name}");
            return false;
        }
        UnsubscribeAll();
        if (_appManager.Context.IsLoaded) OnPlayerLoaded();
        else _appManager.PlayerLoaded += OnPlayerLoaded;
        return true;
    }

    public void OnPlayerLoaded()
    {
        // Removes the handlers before it subscribes, so that a repeated call does not make one
        // change redraw the portrait twice.
        UnsubscribeAll();
        _appManager.SystemEventManager.Subscribe(SystemEventType.OnProfileModified, OnProfileModified);
        UpdateProfile();
    }

    public void OnProfileModified(SystemEvent systemEvent) => UpdateProfile();

    public void UpdateProfile()
    {
        if (Profile is { } profile) _profileIcon.OrNull()?.Setup(profile);
    }

    void UnsubscribeAll()
    {
        _appManager.PlayerLoaded -= OnPlayerLoaded;
        _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnProfileModified, OnProfileModified);
    }

    protected override void OnEnabled() => ToggleNotif(false);

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        UnsubscribeAll();
    }

    public void ToggleNotif(bool val) => _notif.OrNull()?.Toggle(val);

    public void OnTap()
    {
        if (!IsValid || Profile is not { } profile || UI.PopupsOpen) return;
        // The callback keeps the profile that was tested above, so the popup opens with that one.
        UI.OpenPopupPrefab<ProfilePopupController>(_dialogPrefab, onOpenCallback: popup => popup.Open(profile));
        ToggleNotif(false);
    }
}
