using System.Collections;

namespace Tallowmere.Util;

/// <summary>
/// Hands out its elements in order, but sorts them only when it is read. Elements may be removed while it is
/// enumerated. Holds equal elements side by side.
/// </summary>
/// <param name="capacity">How many elements it has room for at first.</param>
/// <param name="comparer">The order; the elements' own if absent.</param>
/// <param name="alwaysSort">Whether to sort on every read, for elements whose order changes while they are in it.</param>
public sealed class SortedLazySet<T>(int capacity, IComparer<T>? comparer, bool alwaysSort) : ICollection<T>
{
    readonly List<Element> _list = new(capacity);
    readonly Comparison<Element> _comparison = (a, b) => (comparer ?? Comparer<T>.Default).Compare(a.Value, b.Value);
    Enumerator? _enumerator;
    bool _removed, _needsSort, _enumerating;

    public SortedLazySet() : this(0) { }

    public SortedLazySet(int capacity) : this(capacity, null, true) { }

    public int Count { get; private set; }

    public bool IsReadOnly => false;

    /// <summary>An element by its place in the order.</summary>
    public T this[int index]
    {
        get
        {
            if (_enumerating) throw new InvalidOperationException("Can't access items while enumerating.");
            CheckIfDirty(sort: true);
            return _list[index].Value;
        }
    }

    public void Add(T value)
    {
        ThrowIfAbsent(value);
        _list.Add(new(value, false));
        _needsSort = true;
        Count++;
    }

    public bool Remove(T value)
    {
        var index = Find(value);
        if (index < 0) return false;
        Count--;
        if (_enumerating)
        {
            _list[index] = new(value, true);
            _removed = true;
        }
        else _list.RemoveAt(index);
        return true;
    }

    public void Clear()
    {
        _list.Clear();
        Count = 0;
    }

    public bool Contains(T value) => Find(value) >= 0;

    /// <summary>Copies the elements in the order in which they lie, without sorting them.</summary>
    public void CopyTo(T[] array, int arrayIndex)
    {
        ArgumentNullException.ThrowIfNull(array);
        foreach (var element in _list)
            if (!element.Removed) array[arrayIndex++] = element.Value;
    }

    /// <summary>Walks the elements that are there now, in order. Only one walk at a time; dispose it.</summary>
    public IEnumerator<T> GetEnumerator()
    {
        if (_enumerating) throw new InvalidOperationException("Nested enumerating is not allowed.");
        CheckIfDirty(sort: true);
        _enumerating = true;
        _enumerator ??= new(this);
        _enumerator.Restart();
        return _enumerator;
    }

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    int Find(T value)
    {
        ThrowIfAbsent(value);
        return _list.FindIndex(element => !element.Removed && EqualityComparer<T>.Default.Equals(element.Value, value));
    }

    void CheckIfDirty(bool sort)
    {
        if (_removed) _list.RemoveAll(static element => element.Removed);
        _removed = false;
        if (!sort || !(alwaysSort || _needsSort)) return;
        _list.Sort(_comparison);
        _needsSort = false;
    }

    static void ThrowIfAbsent(T value)
    {
        if (value is null) throw new ArgumentNullException(nameof(value));
    }

    readonly record struct Element(T Value, bool Removed);

    sealed class Enumerator(SortedLazySet<T> set) : IEnumerator<T>
    {
        int _index, _count;

        public T Current => _index >= 0 && _index < _count
            ? set._list[_index].Value
            : throw new InvalidOperationException("The enumeration stands on no element.");

        object? IEnumerator.Current => Current;

        public void Restart() => (_index, _count) = (-1, set.Count);

        public void Reset() => _index = -1;

        public bool MoveNext()
        {
            var end = Math.Min(_count, set._list.Count);   // the list is shorter once it was cleared
            do _index++; while (_index < end && set._list[_index].Removed);
            return _index < end;
        }

        public void Dispose()
        {
            if (_count < 0) return;
            (_index, _count) = (-1, -1);
            set._enumerating = false;
            set.CheckIfDirty(sort: false);
        }
    }
}
