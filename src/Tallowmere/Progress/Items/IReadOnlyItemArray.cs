namespace Tallowmere.Progress.Items;

/// <summary>Items of which somebody has, gets or owes so many.</summary>
public interface IReadOnlyItemCollection : IReadOnlyCollection<ItemAmount>
{
    bool Contains(Item? item);

    /// <summary>As <see cref="ContainsAmount(ItemAmount)"/>: it need not be one entry.</summary>
    bool Contains(ItemAmount item);

    /// <summary>Whether there is at least that much of the item.</summary>
    bool ContainsAmount(ItemAmount item);

    /// <summary>Whether there is enough for all of them together.</summary>
    bool ContainsAmount(IReadOnlyItemArray items);

    int GetAmount(Item? item);
}

/// <summary>Item amounts in an order; one item may stand among them several times.</summary>
public interface IReadOnlyItemArray : IReadOnlyItemCollection, IReadOnlyList<ItemAmount>
{
    /// <summary>The first entry of the item, or -1.</summary>
    int IndexOf(Item? item);

    /// <summary>The first entry of the item with just that amount, or -1.</summary>
    int IndexOf(ItemAmount item);
}
