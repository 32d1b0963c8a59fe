namespace Tallowmere.Util.Pools;

/// <summary>Keeps every object that was ever handed back. For one thread.</summary>
/// <param name="init">Makes an object when the pool has none.</param>
/// <param name="post">Runs on every object handed back.</param>
/// <param name="size">How many objects it has room for at first.</param>
public sealed class ResizingObjectPool<T>(Func<T> init, Action<T>? post, int size = ObjectPool<T>.DefaultSize) : IObjectPool<T> where T : class
{
    readonly List<T?> _items = new(size);
    T? _firstItem;

    public ResizingObjectPool(Func<T> init, int size = ObjectPool<T>.DefaultSize) : this(init, null, size) { }

    /// <summary>How many objects lie in the pool. Walks it: for tests and debug views.</summary>
    public int CountSlow => _items.Count(static item => item is not null) + (_firstItem is null ? 0 : 1);

    public T Rent()
    {
        var first = _firstItem;
        return first is not null && Interlocked.CompareExchange(ref _firstItem, null, first) == first ? first : RentSlow();
    }

    public void Return(T value)
    {
        post?.Invoke(value);
        if (_firstItem is null) _firstItem = value;
        else ReturnSlow(value);
    }

    T RentSlow()
    {
        var taken = _items.FindIndex(static item => item is not null);
        if (taken < 0) return init();
        var item = _items[taken]!;
        _items[taken] = null;
        return item;
    }

    void ReturnSlow(T value)
    {
        var free = _items.IndexOf(null);
        if (free < 0) _items.Add(value);
        else _items[free] = value;
    }
}
