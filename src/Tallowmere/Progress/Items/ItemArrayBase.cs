using System.Collections;

namespace Tallowmere.Progress.Items;

/// <summary>The queries that all lists of item amounts have in common. They search linearly, because the lists are short.</summary>
public abstract class ItemArrayBase : IReadOnlyItemArray
{
    private protected ItemArrayBase(List<ItemAmount> items, bool copy)
    {
        ArgumentNullException.ThrowIfNull(items);
        Entries = copy ? [.. items] : items;
    }

    public int Count => Entries.Count;

    private protected List<ItemAmount> Entries { get; }

    public ItemAmount this[int index] => Entries[index];

    public int IndexOf(Item? item)
    {
        for (var i = 0; i < Count; i++)
            if (Entries[i].Item == item) return i;
        return -1;
    }

    public int IndexOf(ItemAmount item) => Entries.IndexOf(item);

    public bool Contains(Item? item) => IndexOf(item) >= 0;

    public bool Contains(ItemAmount item) => ContainsAmount(item);

    public bool ContainsAmount(ItemAmount item) => GetAmount(item.Item) >= item.Amount;

    public bool ContainsAmount(IReadOnlyItemArray items)
    {
        foreach (var (item, _) in items)
            if (GetAmount(item) < items.GetAmount(item)) return false;
        return true;
    }

    /// <summary>Returns the total amount of the item over all entries.</summary>
    public int GetAmount(Item? item)
    {
        var sum = 0;
        foreach (var entry in Entries)
            if (entry.Item == item) sum += entry.Amount;
        return sum;
    }

    public List<ItemAmount> ToList() => [.. Entries];

    public void CopyTo(ItemAmount[] array, int arrayIndex)
    {
        ArgumentNullException.ThrowIfNull(array);
        ArgumentOutOfRangeException.ThrowIfNegative(arrayIndex);
        if (array.Length - arrayIndex < Count) throw new ArgumentException("Not enough space!");
        Entries.CopyTo(array, arrayIndex);
    }

    public List<ItemAmount>.Enumerator GetEnumerator() => Entries.GetEnumerator();

    IEnumerator<ItemAmount> IEnumerable<ItemAmount>.GetEnumerator() => GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    public override string ToString() => string.Join(',', Entries);
}
