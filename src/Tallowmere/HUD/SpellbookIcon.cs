using System.Globalization;
using Tallowmere.App.Events;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>The base of both spellbook buttons. They are visible once the player has collected a page, and their badge shows the number of unseen pages.</summary>
public abstract class SpellbookIcon : HudElement
{
    [Cloned] internal UINotifIcon? _notif;
    bool isBadgePaused;

    protected WordCollectionManager Book => _appManager.WordCollectionManager;

    public override bool GetVisibility() => base.GetVisibility() && Book.GetTotalNumberCollectedPages() > 0;

    protected override void OnEnabled()
    {
        Listen(SystemEventType.OnCounterSet, OnCounterSet);
        UpdateNotif();
    }

    protected override void OnDisabled() => StopListening(SystemEventType.OnCounterSet, OnCounterSet);

    /// <summary>Updates the badge only for counters of the spellbook, because counting the pages takes too long to do for each change.</summary>
    void OnCounterSet(SystemEvent systemEvent)
    {
        if (systemEvent.Data is CounterChangedEvent { path: { NameSpace: "system", Class: { } name } }
            && (name.EndsWith("_seen", StringComparison.Ordinal) || name.EndsWith("_collected", StringComparison.Ordinal))) UpdateNotif();
    }

    /// <summary>Leaves the badge unchanged until <see cref="ResumeBadge"/>, while a notice flies to the button.</summary>
    internal void PauseBadge() => isBadgePaused = true;

    internal void ResumeBadge()
    {
        isBadgePaused = false;
        UpdateNotif();
    }

    void UpdateNotif()
    {
        if (!isBadgePaused && _appManager.Context.IsLoaded) ToggleNotif(Book.GetNumUnseenPages());
    }

    /// <param name="pages">The number of unseen pages; 0 hides the badge.</param>
    protected void ToggleNotif(int pages) => _notif.OrNull()?.Toggle(pages > 0, pages > 0 ? pages.ToString(CultureInfo.InvariantCulture) : null);
}
