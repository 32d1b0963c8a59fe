/*
 * Forwards inventory changes to analytics by listening to events. Initialize waits for a player to
 * load, OnPlayerLoaded then attaches to that player's inventory, and Shutdown detaches from both.
 */
using Quarro.Metrics.Analytics;
using Tallowmere.App;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress;

/// <summary>Reports each item that the player gains or spends to analytics.</summary>
public class TrackingManager : IManager
{
    AppManager app = AppManager.singleton;
    /// <summary>
    /// Set exactly while the item handlers are attached, so Unsubscribe knows what to detach from.
    /// </summary>
    PlayerInventorySystem? inventory;

    public void Initialize(AppManager app)
    {
        this.app = app;
        // Removing first keeps a repeated call from attaching the handler twice, which would make
        // it run twice per load.
        app.PlayerLoaded -= OnPlayerLoaded;
        app.PlayerLoaded += OnPlayerLoaded;
    }

    public void FrameUpdate() { }

    public void OnPause(bool paused) { }

    public void Shutdown()
    {
        app.PlayerLoaded -= OnPlayerLoaded;
        Unsubscribe();
    }

    public void OnPlayerLoaded()
    {
        // Lets go of the previous inventory even if no player follows; otherwise its items would
        // still be counted.
        Unsubscribe();
        if (app.Context.Player is not { } player) return;
        inventory = player.Inventory;
        inventory.ItemAddedDetailed += OnItemAdded;
        inventory.ItemRemovedDetailed += OnItemRemoved;
    }

    void Unsubscribe()
    {
        if (inventory is null) return;
        inventory.ItemAddedDetailed -= OnItemAdded;
        inventory.ItemRemovedDetailed -= OnItemRemoved;
        inventory = null;
    }

    public void OnItemAdded(Item item, int amount, int amountAfter, bool paid, string? kingdom, string? phylum, string? clazz, string? family, string? genus) =>
        AppManager.data.econCall(item.ModelId!, kingdom, phylum, clazz, family, genus, paid ? GameEconomy.Paid : GameEconomy.Free, amount, amountAfter);

    public void OnItemRemoved(Item item, int amount, int amountAfter, int spendFree, int spendPaid, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        // Spending 3 free and 2 paid gives MixedSpend, which sends -5 as the amount and -2 as the
        // paid part. If both are 0, the result is Free.
        var economy = spendPaid < 1 ? GameEconomy.Free : spendFree < 1 ? GameEconomy.Paid : GameEconomy.MixedSpend;
        AppManager.data.econCall(item.ModelId!, kingdom, phylum, clazz, family, genus, economy, -amount, amountAfter, economy is GameEconomy.MixedSpend ? -spendPaid : null);
    }
}
