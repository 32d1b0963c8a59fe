namespace Tallowmere.Progress.Items;

/// <summary>A collection of item amounts that can only be read, such as an inventory or a price.</summary>
public interface IReadOnlyItemCollection : IReadOnlyCollection<ItemAmount>
{
    bool Contains(Item? item);

    /// <summary>The same as <see cref="ContainsAmount(ItemAmount)"/>.</summary>
    bool Contains(ItemAmount item);

    /// <summary>Whether the collection contains at least this amount of the item, over all entries.</summary>
    bool ContainsAmount(ItemAmount item);

    /// <summary>Whether the collection contains enough for all of the items together.</summary>
    bool ContainsAmount(IReadOnlyItemArray items);

    int GetAmount(Item? item);
}

/// <summary>A list of item amounts, in which an item can have several entries.</summary>
public interface IReadOnlyItemArray : IReadOnlyItemCollection, IReadOnlyList<ItemAmount>
{
    /// <summary>Returns the index of the item's first entry, or -1.</summary>
    int IndexOf(Item? item);

    /// <summary>Returns the index of the first entry with this item and exactly this amount, or -1.</summary>
    int IndexOf(ItemAmount item);
}
