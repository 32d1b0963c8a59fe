namespace Tallowmere.Util.Pools;

/// <summary>A pool of objects that are reused instead of created anew.</summary>
public interface IObjectPool<T>
{
    T Rent();

    void Return(T value);
}

/// <summary>The base of object pools. It keeps one object in a separate field, which makes most calls fast.</summary>
/// <param name="post">Called with each returned object; null for nothing.</param>
public abstract class ObjectPoolBase<T>(Action<T>? post) : IObjectPool<T> where T : class
{
    internal const int DefaultSize = 10;

    T? firstItem;

    /// <summary>The number of objects in the pool. Counts them on each call, so use it only for tests and debug views.</summary>
    public int CountSlow => Items.Count(static item => item is not null) + (firstItem is null ? 0 : 1);

    /// <summary>All slots except for the first one; null for an empty slot.</summary>
    protected abstract IEnumerable<T?> Items { get; }

    public T Rent()
    {
        var first = firstItem;
        return first is not null && Interlocked.CompareExchange(ref firstItem, null, first) == first ? first : RentSlow();
    }

    public void Return(T value)
    {
        post?.Invoke(value);
        if (firstItem is null) firstItem = value;
        else ReturnSlow(value);
    }

    protected abstract T RentSlow();

    protected abstract void ReturnSlow(T value);
}

/// <summary>
/// A pool of up to <paramref name="size"/> + 1 objects. Any thread may rent objects, but only one thread at a time may return them.
/// </summary>
/// <param name="init">Creates an object when the pool is empty.</param>
/// <param name="post">Called with each returned object, even if the pool is full and drops it; null for nothing.</param>
public sealed class ObjectPool<T>(Func<T> init, Action<T>? post, int size = ObjectPoolBase<T>.DefaultSize) : ObjectPoolBase<T>(post) where T : class
{
    readonly T?[] items = new T?[size];

    public ObjectPool(Func<T> init, int size = DefaultSize) : this(init, null, size) { }

    protected override IEnumerable<T?> Items => items;

    protected override T RentSlow()
    {
        foreach (ref var slot in items.AsSpan())
        {
            var item = slot;
            if (item is not null && Interlocked.CompareExchange(ref slot, null, item) == item) return item;
        }
        return init();
    }

    protected override void ReturnSlow(T value)
    {
        foreach (ref var slot in items.AsSpan())
        {
            if (slot is not null) continue;
            slot = value;
            return;
        }
    }
}
