using System.Collections;

namespace Tallowmere.Util;

/// <summary>
/// A sorted collection that only sorts its elements when they are read. Elements may be removed while it is enumerated, and equal elements
/// are allowed.
/// </summary>
/// <param name="capacity">The initial capacity.</param>
/// <param name="comparer">The order of the elements; null for their default order.</param>
/// <param name="alwaysSort">Whether to sort on every read, for elements whose order can change while they are in the collection.</param>
public sealed class SortedLazySet<T>(int capacity, IComparer<T>? comparer, bool alwaysSort) : ICollection<T>
{
    readonly List<Element> list = new(capacity);
    readonly Comparison<Element> comparison = (a, b) => (comparer ?? Comparer<T>.Default).Compare(a.Value, b.Value);
    Enumerator? enumerator;
    bool removed, needsSort, enumerating;

    public SortedLazySet() : this(0) { }

    public SortedLazySet(int capacity) : this(capacity, null, true) { }

    public int Count { get; private set; }

    public bool IsReadOnly => false;

    /// <summary>The element at an index of the sorted order. Throws during an enumeration.</summary>
    public T this[int index]
    {
        get
        {
            if (enumerating) throw new InvalidOperationException("Can't access items while enumerating.");
            CheckIfDirty(sort: true);
            return list[index].Value;
        }
    }

    public void Add(T value)
    {
        ThrowIfAbsent(value);
        list.Add(new(value, false));
        needsSort = true;
        Count++;
    }

    public bool Remove(T value)
    {
        var index = Find(value);
        if (index < 0) return false;
        Count--;
        if (enumerating)
        {
            list[index] = new(value, true);
            removed = true;
        }
        else list.RemoveAt(index);
        return true;
    }

    public void Clear()
    {
        list.Clear();
        Count = 0;
    }

    public bool Contains(T value) => Find(value) >= 0;

    /// <summary>Copies the elements in their current order, without sorting them first.</summary>
    public void CopyTo(T[] array, int arrayIndex)
    {
        ArgumentNullException.ThrowIfNull(array);
        foreach (var element in list)
            if (!element.Removed) array[arrayIndex++] = element.Value;
    }

    /// <summary>Enumerates the current elements in order. Only one enumeration is allowed at a time, so dispose the enumerator.</summary>
    public IEnumerator<T> GetEnumerator()
    {
        if (enumerating) throw new InvalidOperationException("Nested enumerating is not allowed.");
        CheckIfDirty(sort: true);
        enumerating = true;
        enumerator ??= new(this);
        enumerator.Restart();
        return enumerator;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    int Find(T value)
    {
        ThrowIfAbsent(value);
        return list.FindIndex(element => !element.Removed && EqualityComparer<T>.Default.Equals(element.Value, value));
    }

    void CheckIfDirty(bool sort)
    {
        if (removed) list.RemoveAll(static element => element.Removed);
        removed = false;
        if (!sort || !(alwaysSort || needsSort)) return;
        list.Sort(comparison);
        needsSort = false;
    }

    static void ThrowIfAbsent(T value)
    {
        if (value is null) throw new ArgumentNullException(nameof(value));
    }

    readonly record struct Element(T Value, bool Removed);

    sealed class Enumerator(SortedLazySet<T> set) : IEnumerator<T>
    {
        int index, count;

        public T Current => index >= 0 && index < count
            ? set.list[index].Value
            : throw new InvalidOperationException("The enumerator is not on an element.");

        object? IEnumerator.Current => Current;

        public void Restart() => (index, count) = (-1, set.Count);

        public void Reset() => index = -1;

        public bool MoveNext()
        {
            var end = Math.Min(count, set.list.Count);   // the list may have been cleared meanwhile
            do index++; while (index < end && set.list[index].Removed);
            return index < end;
        }

        public void Dispose()
        {
            if (count < 0) return;
            (index, count) = (-1, -1);
            set.enumerating = false;
            set.CheckIfDirty(sort: false);
        }
    }
}
