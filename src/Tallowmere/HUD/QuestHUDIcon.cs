using Tallowmere.App.Events;
using Tallowmere.Progress.Quests;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The button that opens the daily quests, with a badge when a reward can be collected.</summary>
public sealed class QuestHUDIcon : HudElement
{
    [Cloned] internal SceneObject? _dialogPrefab;
    [Cloned] internal UINotifIcon? _notif;

    protected override bool OnInit() => HasPrefab(_dialogPrefab);

    // Subscribes when it is enabled, because it may be created long before the player unlocks it.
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
