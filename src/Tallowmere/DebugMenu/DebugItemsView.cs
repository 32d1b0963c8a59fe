/*
 * Lists item models with the amounts the player owns, and offers buttons to add, remove or unlock
 * them. DrawView first makes sure that the player can be changed, then reads the filter, then
 * draws a box for each matching item. Changes go straight to the player's inventory, or to a
 * counter for unlocking, so the next frame shows the new amounts.
 */
using System.Numerics;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Adds items to the player's inventory, and removes them.</summary>
public sealed class DebugItemsView : BaseDebugView
{
    const string Kingdom = "debug";

    /// <summary>
    /// Loaded on the first draw that gets past the checks, and reused from then on.
    /// </summary>
    List<Item>? allItems;
    string? filterString, filterStringLower;
    Vector2 itemScrollPos;
    /// <summary>
    /// Keeps one id per item and amount across frames, so that a held button is recognized as the
    /// same one.
    /// </summary>
    readonly Dictionary<string, GUIUtils.GUIId> buttonIds = [];

    /// <summary>
    /// Assumes a player, so it may be used only after DrawView has found no obstacle.
    /// </summary>
    PlayerInventorySystem Inventory => _app.Context.Player!.Inventory;

    public override void DrawView()
    {
        // The first matching case wins, so an unloaded player is reported before a faulted context
        // or a loading app.
        var obstacle = _app switch
        {
            { Context.IsLoaded: false } => "Waiting for player to be loaded",
            { Context.IsValid: false } => "Player Context has faulted and cannot be modified",
            { IsLoading: true } => "App is loading...",
            _ => null,
        };
        if (obstacle is not null)
        {
            Gui.Label(obstacle);
            return;
        }
        allItems ??= ModelDatabase.GetAllOfType<Item>();
        filterString = DrawFilterBar(filterString);
        // Lowered once per frame, before the loop, because each item is compared with it.
        filterStringLower = filterString?.ToLowerInvariant();
        using var view = Gui.ScrollView(ref itemScrollPos, showsBar: true);
        foreach (var item in allItems)
            if (ItemMatchesFilter(item)) DrawItem(item);
    }

    /// <summary>Whether the item's id or class name contains the filter.</summary>
    bool ItemMatchesFilter(Item item) => string.IsNullOrEmpty(filterStringLower) || Has(item.ModelId) || Has(item.GetType().Name);

    public bool ItemMatches(Item item) => ItemMatchesFilter(item);

    /// <summary>
    /// Relies on ItemMatchesFilter having ruled out an empty filter. An item without a name does
    /// not match.
    /// </summary>
    bool Has(string? name) => name?.ToLowerInvariant().Contains(filterStringLower!, StringComparison.Ordinal) == true;

    void DrawItem(Item item)
    {
        var (counters, unlocked) = (GameState.GetGameState(), $"system.unlock_{item.ModelId}");
        var amount = Inventory.GetAmount(item);
        using var box = Gui.Vertical(Gui.Skin.Box);
        using (Gui.Horizontal())
        {
            Gui.Label($"{item.ModelId}:{amount}");
            // A counter of 0 means locked; setting it to 1 makes the button disappear on the next
            // draw.
            if (item is PowerupItem && counters.getCounter(unlocked) == 0 && Gui.Button("Unlock", GUIUtils.Sized(Gui.Skin.Button, "Unlock", 1))) counters.setCounter(unlocked, 1);
        }
        using (Gui.Horizontal())
        {
            foreach (var delta in (ReadOnlySpan<int>)[1, 10, 100, 1000]) DrawAddItemButton(item, delta);
            // Removes the amount read at the start of this item's box.
            if (Gui.Button("-ALL")) Inventory.RemoveItem(item, amount, Kingdom, "remove_item");
        }
    }

    void DrawAddItemButton(Item item, int delta)
    {
        if (DrawAddButton(buttonIds, $"{item.Name}_{delta}", delta)) Inventory.AddItem(item, delta, paid: false, Kingdom, "add_item");
    }
}
