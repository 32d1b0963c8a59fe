using System.Collections;
using Tallowmere.Util;
using Tallowmere.Util.Pools;

namespace Tallowmere.Progress.Items;

/// <summary>The queries of the inventory.</summary>
public partial class PlayerInventorySystem
{
    public int Count => items.Count;

    public int GetAmount(Item? item)
    {
        ArgumentNullException.ThrowIfNull(item);
        return items.GetValueOrDefault(item).TotalAmount;
    }

    public int GetAmount(string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        return ItemExtensions.TryParse(name, out var item) ? GetAmount(item) : 0;
    }

    public int GetAmount(ItemInventoryType type)
    {
        var sum = 0;
        foreach (var (item, held) in items)
            if (item.ItemInventoryType == type && !item.NoInventoryAmount) sum += held.TotalAmount;
        return sum;
    }

    public bool Contains(Item? item) => GetAmount(item) > 0;

    public bool Contains(ItemAmount item) => ContainsAmount(item);

    public bool ContainsAmount(ItemAmount item) => GetAmount(item.Item) >= item.Amount;

    public bool ContainsAmount(IReadOnlyItemArray items)
    {
        ArgumentNullException.ThrowIfNull(items);
        return !Missing(items).Any();
    }

    /// <summary>Returns the items that the player lacks to pay all of the given ones.</summary>
    public ItemArray GetMissingItems(IReadOnlyItemArray items)
    {
        ArgumentNullException.ThrowIfNull(items);
        return new(Missing(items));
    }

    public IEnumerable<ItemAmount<T>> GetItems<T>() where T : Item =>
        from entry in items where entry.Key is T select new ItemAmount<T>((T)entry.Key, entry.Value.TotalAmount);

    public IEnumerator<ItemAmount> GetEnumerator()
    {
        foreach (var (item, held) in items) yield return new(item, held.TotalAmount);
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public override string ToString() => $"[Count: {Count}, Items: \"{string.Join(',', this)}\"]";

    // ---- Checks before a change ----

    public bool CanRemoveItem(ItemAmount item) => GetAmount(ItemOf(item)) >= item.Amount;

    public bool CanRemoveItems(IReadOnlyItemArray items) =>
        items is null ? throw new ArgumentException("Items is null.", nameof(items)) : ContainsAmount(items);

    /// <summary>Always true, because the inventory is unlimited. Throws if the item is null.</summary>
    public bool CanAddItem(ItemAmount item)
    {
        _ = ItemOf(item);
        return true;
    }

    public bool CanAddItems(IReadOnlyItemArray items) => CanAddItems(items, out _);

    public bool CanAddItems(IReadOnlyItemArray items, IReadOnlyItemArray? removeItems) => CanAddItems(items, removeItems, out _);

    public bool CanAddItems(IReadOnlyItemArray items, out ItemInventoryType fullInventoryType) => CanAddItems(items, null, out fullInventoryType);

    /// <param name="items">The items to add.</param>
    /// <param name="removeItems">The items that would be removed in exchange; may be null.</param>
    /// <param name="fullInventoryType">The full section of the inventory. Always None, because the inventory is unlimited.</param>
    public bool CanAddItems(IReadOnlyItemArray items, IReadOnlyItemArray? removeItems, out ItemInventoryType fullInventoryType)
    {
        ArgumentNullException.ThrowIfNull(items);
        fullInventoryType = ItemInventoryType.None;
        return true;
    }

    /// <summary>Returns the maximum amount of items in a section of the inventory. Always null, because it is unlimited.</summary>
    public int? GetCapacity(ItemInventoryType type) => null;

    public int? GetCapacityLeft(ItemInventoryType type) => GetCapacity(type) - GetAmount(type);

    /// <summary>Returns for each entry what is still missing after the entries before it were paid. Skips entries that the player can pay.</summary>
    IEnumerable<ItemAmount> Missing(IReadOnlyItemArray wanted)
    {
        using var claimed = DictionaryPool<Item, int>.Shared.Scoped();
        foreach (var (item, amount) in wanted)
        {
            var left = Math.Max(0, GetAmount(item) - claimed.Value.GetValueOrDefault(item!));
            if (left < amount) yield return new(item, amount - left);
            claimed.Value.IncrementOrAdd(item!, amount);
        }
    }
}
