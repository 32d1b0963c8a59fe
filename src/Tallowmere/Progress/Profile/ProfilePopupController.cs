/*
 * Shows one player's profile and redraws it while the popup is open. Open stores the profile and
 * Setup fills the icon and the name; a modification event that carries the same profile runs Setup
 * again. OnRandomButton only asks the player for a new name and leaves the text alone, so the
 * popup relies on that event to show a change.
 */
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Profile;

/// <summary>The popup with a player's name and picture, and with a button for a new random name.</summary>
public sealed class ProfilePopupController : Popup
{
    [Cloned] internal ProfileIconController _profileIcon = null!;
    [Cloned] internal Text _nameText = null!;
    [Cloned] internal SceneObject? _randomButtonContainer;

    PlayerProfile? profile;

    protected override bool OnInit() => true;

    public void Open(PlayerProfile profile)
    {
        this.profile = profile;
        Setup();
    }

    public void Setup()
    {
        // Setup is public and can run before Open has stored a profile; the popup's contents then
        // stay as they are.
        if (profile is null) return;
        _profileIcon.Setup(profile);
        _nameText.Content = profile.PlayerName ?? "";
    }

    public void OnRandomButton()
    {
        if (IsValid && _appManager.Context is { IsValid: true, Player: { } player }) player.RandomizeName();
    }

    void OnProfileModified(SystemEvent systemEvent)
    {
        if (systemEvent.Data is PlayerProfile changed && changed == profile) Setup();
    }

    protected override void OnBeforeOpen() => _appManager.SystemEventManager.Subscribe(SystemEventType.OnProfileModified, OnProfileModified);

    protected override void OnAfterOpen() => _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnProfileOpened);

    /// <summary>
    /// Must name the same handler as OnBeforeOpen, or the closed popup would stay subscribed.
    /// </summary>
    protected override void OnBeforeClose() => _appManager.SystemEventManager.Unsubscribe(SystemEventType.OnProfileModified, OnProfileModified);

    public override void OnCloseClicked()
    {
        AppManager.data.countCall(StatsCommon.Profile, "profile_close");
        base.OnCloseClicked();
    }
}
