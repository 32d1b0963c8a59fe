using Tallowmere.App.Events;
using Tallowmere.Progress.Quests;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>Leads to the day's quests, and tells when one of them is done.</summary>
public sealed class QuestHUDIcon : HudElement
{
    [Cloned] internal SceneObject? _dialogPrefab;
    [Cloned] internal UINotifIcon? _notif;

    protected override bool OnInit() => Needs(_dialogPrefab);

    // It listens whenever it is on: it may have been built long before the player earned it.
    protected override void OnEnabled()
    {
        Listen(SystemEventType.OnCounterSet, UpdateNotif);
        UpdateNotif();
    }

    protected override void OnDisabled() => StopListening(SystemEventType.OnCounterSet, UpdateNotif);

    public void UpdateNotif()
    {
        if (_appManager.Context is { IsLoaded: true, Player.Quests: var quests }) ToggleNotif(quests.CheckForUncollectedRewards());
    }

    public void UpdateNotif(SystemEvent systemEvent) => UpdateNotif();

    public void ToggleNotif(bool val) => _notif.OrNull()?.Toggle(val);

    public void OnTap()
    {
        if (!IsValid || UI.PopupsOpen) return;
        UI.OpenPopupPrefab<QuestController>(_dialogPrefab, onOpenCallback: static popup => popup.Open());
        ToggleNotif(false);
    }
}
