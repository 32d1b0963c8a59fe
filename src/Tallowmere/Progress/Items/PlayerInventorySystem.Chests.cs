using Tallowmere.Util;

namespace Tallowmere.Progress.Items;

/// <summary>Opens chests.</summary>
public partial class PlayerInventorySystem
{
    /// <summary>Gives what is in them for chests that the player has.</summary>
    public ItemArray RecursivelyOpenChest(ItemAmount<ChestItem> chests, string? kingdom = null, string? phylum = null, string? clazz = null, string? family = null, string? genus = null)
    {
        if (!CanRemoveItem(chests)) throw new ArgumentException(FormattableString.Invariant($"Invalid inventory amount to open {chests.Item!.ModelId} chests: {chests.Amount}"));

        RemoveItem(chests, kingdom, phylum, clazz, family, genus);
        var rewards = RollChestRewards(chests);
        AddItems(rewards, kingdom, phylum, clazz, family, genus);
        return rewards;
    }

    /// <summary>Draws what is in so many chests. Within one second it is the same each time.</summary>
    public static ItemArray RollChestRewards(ItemAmount<ChestItem> chests)
    {
        var rewards = new ItemArray();
        var random = new QRandom(TimeStamp.Now.ToDateTime().Ticks / TimeSpan.TicksPerSecond);
        for (var i = 0; i < chests.Amount; i++) Open(chests.Item, rewards, [chests.Item], random);
        return rewards;
    }

    /// <param name="chest">What is opened.</param>
    /// <param name="rewards">Receives what is no chest.</param>
    /// <param name="opened">The chests that may not come out any more, or they could hold each other without end.</param>
    /// <param name="random">Draws.</param>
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
