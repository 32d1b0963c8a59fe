using Newtonsoft.Json;

namespace Tallowmere.Progress.Items;

/// <summary>What the player owns. Holdings change only here, and each change is counted for the day.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerInventorySystem(PlayerState? player)
{
    [JsonProperty("items")] readonly Dictionary<string, int> held = [];

    public int GetAmount(Item item) => GetAmount(item.ModelId!);

    public int GetAmount(string name)
    {
        ArgumentNullException.ThrowIfNull(name);
        return held.GetValueOrDefault(name);
    }

    /// <param name="item">What is gained.</param>
    /// <param name="amount">At least 1.</param>
    /// <param name="kingdom">With the four that follow: why, for the analytics.</param>
    public void AddItem(Item? item, int amount, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        var id = Check(item, amount);
        held[id] = GetAmount(id) + amount;
        CountForDay(id, "added", amount);
        CountForDay(id, "added_additive", amount);
        player?.MarkChanged();
    }

    public void AddItems(IEnumerable<ItemAmount> items, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        foreach (var (item, amount) in items) AddItem(item, amount, kingdom, phylum, clazz, family, genus);
    }

    public void RemoveItem(Item? item, int amount, string? kingdom, string? phylum, string? clazz, string? family, string? genus)
    {
        var id = Check(item, amount);
        if (!held.TryGetValue(id, out var before)) throw new InvalidOperationException($"Item not found in inventory: {id}");
        if (before < amount) throw new InvalidOperationException($"Inventory amount is too small: {id} ({before} < {amount})");
        if (before == amount) held.Remove(id);
        else held[id] = before - amount;
        CountForDay(id, "removed", amount);
        CountForDay(id, "added", -amount);
        player?.MarkChanged();
    }

    static string Check(Item? item, int amount)
    {
        if (item?.ModelId is not { } id) throw new ArgumentException("Item is null.");
        return amount >= 1 ? id : throw new ArgumentException($"Amount is invalid: {amount}");
    }

    void CountForDay(string id, string what, int amount) =>
        player?.SetDayCounter($"{id}_{what}", (player.DayCounters?.GetValueOrDefault($"{id}_{what}") ?? 0) + amount);
}
