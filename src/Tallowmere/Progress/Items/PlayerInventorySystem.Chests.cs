using Tallowmere.Util;

namespace Tallowmere.Progress.Items;

/// <summary>The part of the inventory that opens chests.</summary>
public partial class PlayerInventorySystem
{
    /// <summary>Removes chests from the inventory, then adds and returns their contents. Throws if the player has too few of them.</summary>
    public ItemArray RecursivelyOpenChest(ItemAmount<ChestItem> chests, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        if (!CanRemoveItem(chests)) throw new ArgumentException(FormattableString.Invariant($"Invalid inventory amount to open {chests.Item!.ModelId} chests: {chests.Amount}"));

        RemoveItem(chests, kingdom, phylum, clazz, family, genus);
        var rewards = RollChestRewards(chests);
        AddItems(rewards, kingdom, phylum, clazz, family, genus);
        return rewards;
    }

    /// <summary>Draws the contents of chests without changing the inventory. Calls within the same second give the same result.</summary>
    public static ItemArray RollChestRewards(ItemAmount<ChestItem> chests)
    {
        var rewards = new ItemArray();
        var random = new QRandom(TimeStamp.Now.ToDateTime().Ticks / TimeSpan.TicksPerSecond);
        for (var i = 0; i < chests.Amount; i++) Open(chests.Item, rewards, [chests.Item], random);
        return rewards;
    }

    /// <param name="chest">The chest to open.</param>
    /// <param name="rewards">Receives the drawn items, apart from chests, which are opened.</param>
    /// <param name="opened">Chests that were opened already. They are skipped, because chests may contain each other.</param>
    /// <param name="random">The random generator.</param>
    static void Open(ChestItem? chest, ItemArray rewards, List<Item?> opened, QRandom random)
    {
        foreach (var (item, amount) in ItemArray.FromDictionarySafe(chest?.Drops.GetRand(random)?.Items))
        {
            if (amount < 1 || opened.Contains(item)) continue;
            if (item is not ChestItem inner)
            {
                rewards.Merge(item, amount);
                continue;
            }
            opened.Add(inner);
            for (var i = 0; i < amount; i++) Open(inner, rewards, opened, random);
        }
    }
}
