using System.Collections;

namespace Tallowmere.Progress.Items;

/// <summary>A list of item amounts. The Add methods always create a new entry; the Merge methods add to an existing entry of the item.</summary>
public sealed class ItemArray : ItemArrayBase, IList<ItemAmount>, IList
{
    public ItemArray() : this([], copy: false) { }

    public ItemArray(int capacity) : this(new List<ItemAmount>(capacity), copy: false) { }

    public ItemArray(ItemAmount item) : this([item], copy: false) { }

    public ItemArray(Item? item, int amount) : this(new ItemAmount(item, amount)) { }

    public ItemArray(IEnumerable<ItemAmount> items) : this([.. items], copy: false) { }

    /// <param name="items">The item amounts.</param>
    /// <param name="copy">Whether to copy the list. Otherwise it is used directly, and the caller sees all later changes.</param>
    public ItemArray(List<ItemAmount> items, bool copy) : base(items, copy) { }

    /// <summary>Returns a new list on each call, because callers may add to it.</summary>
    public static ItemArray Empty => [];

    public int Capacity
    {
        get => Entries.Capacity;
        set => Entries.Capacity = value;
    }

    public new ItemAmount this[int index]
    {
        get => Entries[index];
        set => Entries[index] = value;
    }

    /// <summary>Converts amounts by item id to a list. Skips unknown ids.</summary>
    public static ItemArray FromDictionarySafe(IReadOnlyDictionary<string, int>? items)
    {
        var array = new ItemArray();
        foreach (var (id, amount) in items ?? new Dictionary<string, int>())
            if (ItemExtensions.TryParse(id, out var item)) array.Add(item, amount);
        return array;
    }

    public static bool IsNullOrEmpty(IReadOnlyItemArray? items) => items is null || items.Count == 0;

    public ItemArray Clone() => new(Entries, copy: true);

    // ---- Changing ----

    public void Add(ItemAmount item) => Entries.Add(item);

    public void Add(Item? item, int amount) => Add(new(item, amount));

    public void AddRange(IEnumerable<ItemAmount> items) => Entries.AddRange(items);

    public void Insert(int index, ItemAmount item) => Entries.Insert(index, item);

    public void Insert(int index, Item? item, int amount) => Insert(index, new(item, amount));

    public void InsertRange(int index, IEnumerable<ItemAmount> items) => Entries.InsertRange(index, items);

    /// <summary>Adds the amount to the item's first entry, or creates one.</summary>
    public void Merge(ItemAmount item)
    {
        var index = IndexOf(item.Item);
        if (index < 0) Add(item);
        else this[index] = new(item.Item, this[index].Amount + item.Amount);
    }

    public void Merge(Item? item, int amount) => Merge(new(item, amount));

    public void MergeRange(IEnumerable<ItemAmount> items)
    {
        foreach (var item in items) Merge(item);
    }

    /// <summary>Removes the first entry with this item and exactly this amount.</summary>
    public bool Remove(ItemAmount item) => Entries.Remove(item);

    public bool Remove(Item? item, int amount) => Remove(new(item, amount));

    public void RemoveRange(IEnumerable<ItemAmount> items)
    {
        foreach (var item in items) Remove(item);
    }

    public void RemoveAt(int index) => Entries.RemoveAt(index);

    public int RemoveAll(Predicate<ItemAmount> predicate) => Entries.RemoveAll(predicate);

    public void Clear() => Entries.Clear();

    public void Sort() => Entries.Sort();

    // ---- Untyped interfaces ----

    bool ICollection<ItemAmount>.IsReadOnly => false;
    bool IList.IsReadOnly => false;
    bool IList.IsFixedSize => false;
    bool ICollection.IsSynchronized => false;
    object ICollection.SyncRoot => this;

    object? IList.this[int index]
    {
        get => this[index];
        set => this[index] = (ItemAmount)value!;
    }

    int IList.Add(object? value)
    {
        Add((ItemAmount?)value ?? ItemAmount.Empty);
        return Count - 1;
    }

    bool IList.Contains(object? value) => Contains((ItemAmount?)value ?? ItemAmount.Empty);

    int IList.IndexOf(object? value) => IndexOf((ItemAmount)value!);

    void IList.Insert(int index, object? value) => Insert(index, (ItemAmount)value!);

    void IList.Remove(object? value) => Remove((ItemAmount)value!);

    void ICollection.CopyTo(Array array, int index)
    {
        foreach (var item in this) array.SetValue(item, index++);
    }
}

/// <summary>A list of item amounts that cannot be changed.</summary>
public sealed class ReadOnlyItemArray : ItemArrayBase
{
    public static readonly ReadOnlyItemArray Empty = new();

    public ReadOnlyItemArray() : this([], copy: false) { }

    public ReadOnlyItemArray(int capacity) : this(new List<ItemAmount>(capacity), copy: false) { }

    public ReadOnlyItemArray(ItemAmount item) : this([item], copy: false) { }

    public ReadOnlyItemArray(Item? item, int amount) : this(new ItemAmount(item, amount)) { }

    public ReadOnlyItemArray(IEnumerable<ItemAmount> items) : this([.. items], copy: false) { }

    /// <inheritdoc cref="ItemArray(List{ItemAmount}, bool)"/>
    public ReadOnlyItemArray(List<ItemAmount> items, bool copy) : base(items, copy) { }

    public ReadOnlyItemArray Clone() => new(Entries, copy: true);
}
