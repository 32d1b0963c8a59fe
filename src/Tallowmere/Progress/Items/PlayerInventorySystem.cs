using System.Diagnostics.CodeAnalysis;
using Newtonsoft.Json;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Progress.Items;

/// <summary>What the player owns. Holdings change only here, and each change is counted for the day.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerInventorySystem(PlayerState player)
{
    /// <summary>Every entry holds at least 1.</summary>
    [JsonProperty("items", DefaultValueHandling = DefaultValueHandling.Include)]
    Dictionary<Item, InventoryAmount> Items { get; set; } = [];

    public int GetAmount(Item item)
    {
        ArgumentNullException.ThrowIfNull(item);
        return Items.GetValueOrDefault(item).TotalAmount;
    }

    public int GetAmount(string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        return ItemExtensions.TryParse(name, out var item) ? GetAmount(item) : 0;
    }

    /// <param name="item">What is gained.</param>
    /// <param name="amount">At least 1.</param>
    /// <param name="kingdom">With the four that follow: why, for the analytics.</param>
    public void AddItem(Item? item, int amount, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        Check(item, amount);
        var held = Items.GetValueOrDefault(item);
        CountForDay(item, "added", amount);
        CountForDay(item, "added_additive", amount);
        Items[item] = held with { FreeAmount = held.FreeAmount + amount };
        player.MarkChanged();
    }

    public void AddItems(IEnumerable<ItemAmount> items, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        foreach (var (item, amount) in items) AddItem(item, amount, kingdom, phylum, clazz, family, genus);
    }

    /// <summary>Spends what was paid for first.</summary>
    public void RemoveItem(Item? item, int amount, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        Check(item, amount);
        if (!Items.TryGetValue(item, out var held)) throw new InvalidOperationException($"Item not found in inventory: {new ItemAmount(item, amount)}");
        if (held.TotalAmount < amount) throw new InvalidOperationException($"Inventory amount is too small: {new ItemAmount(item, amount)} ({held.TotalAmount} < {amount})");

        var paid = Math.Min(amount, held.PaidAmount);
        var left = new InventoryAmount(held.FreeAmount - (amount - paid), held.PaidAmount - paid);
        if (left.TotalAmount < 1) Items.Remove(item);
        else Items[item] = left;
        CountForDay(item, "removed", amount);
        CountForDay(item, "added", -amount);
        player.MarkChanged();
    }

    static void Check([NotNull] Item? item, int amount)
    {
        if (item is null) throw new ArgumentException("Item is null.", nameof(item));
        if (amount < 1) throw new ArgumentException($"Amount is invalid: {new ItemAmount(item, amount)}", nameof(item));
    }

    static void CountForDay(Item item, string what, int amount) =>
        GameState.GetGameState().incrementCounter($"day.{item.ModelId}_{what}", amount);
}
