using System.Globalization;
using Tallowmere.App.Events;
using Tallowmere.Progress.Spellbook;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.HUD;

/// <summary>What both ways to the spellbook have in common: they are there once it has a page, and count those with news.</summary>
public abstract class SpellbookIcon : HudElement
{
    [Cloned] internal UINotifIcon? _notif;
    bool isHeld;

    protected WordCollectionManager Book => _appManager.WordCollectionManager;

    public override bool GetVisibility() => base.GetVisibility() && Book.GetTotalNumberCollectedPages() > 0;

    protected override void OnEnabled()
    {
        Listen(SystemEventType.OnCounterSet, OnCounterSet);
        UpdateNotif();
    }

    protected override void OnDisabled() => StopListening(SystemEventType.OnCounterSet, OnCounterSet);

    /// <summary>Looks only when something about the book has changed: to count its pages is more than a frame should do.</summary>
    void OnCounterSet(SystemEvent systemEvent)
    {
        if (systemEvent.Data is CounterChangedEvent { path: { NameSpace: "system", Class: { } name } }
            && (name.EndsWith("_seen", StringComparison.Ordinal) || name.EndsWith("_collected", StringComparison.Ordinal))) UpdateNotif();
    }

    /// <summary>Keeps the badge as it is, until whatever flies there has arrived.</summary>
    internal void HoldNews() => isHeld = true;

    internal void ReleaseNews()
    {
        isHeld = false;
        UpdateNotif();
    }

    void UpdateNotif()
    {
        if (!isHeld && _appManager.Context.IsLoaded) ToggleNotif(Book.GetNumUnseenPages());
    }

    /// <param name="pages">How many have news.</param>
    protected void ToggleNotif(int pages) => _notif.OrNull()?.Toggle(pages > 0, pages > 0 ? pages.ToString(CultureInfo.InvariantCulture) : null);
}
