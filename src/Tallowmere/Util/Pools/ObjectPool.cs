namespace Tallowmere.Util.Pools;

/// <summary>Lends objects and takes them back, so that they need not be made again.</summary>
public interface IObjectPool<T>
{
    T Rent();

    void Return(T value);
}

/// <summary>A pool with one place in front, which is all that most rents and returns touch.</summary>
/// <param name="post">Runs on every object handed back.</param>
public abstract class FrontedPool<T>(Action<T>? post) : IObjectPool<T> where T : class
{
    internal const int DefaultSize = 10;

    T? firstItem;

    /// <summary>How many objects lie in the pool. Walks it: for tests and debug views.</summary>
    public int CountSlow => Items.Count(static item => item is not null) + (firstItem is null ? 0 : 1);

    /// <summary>The places behind the first; an empty one holds null.</summary>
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
/// Keeps up to <paramref name="size"/> + 1 objects. Any thread may rent; only one at a time may hand back.
/// </summary>
/// <param name="init">Makes an object when the pool has none.</param>
/// <param name="post">Runs on every object handed back, also on one that no longer fits in.</param>
public sealed class ObjectPool<T>(Func<T> init, Action<T>? post, int size = FrontedPool<T>.DefaultSize) : FrontedPool<T>(post) where T : class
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
