namespace Tallowmere.Util.Pools;

/// <summary>A pool without a size limit, which keeps every returned object. Not thread-safe.</summary>
/// <param name="init">Creates an object when the pool is empty.</param>
/// <param name="post">Called with each returned object; null for nothing.</param>
/// <param name="size">The initial capacity.</param>
public sealed class ResizingObjectPool<T>(Func<T> init, Action<T>? post, int size = ObjectPoolBase<T>.DefaultSize) : ObjectPoolBase<T>(post) where T : class
{
    readonly List<T?> items = new(size);

    public ResizingObjectPool(Func<T> init, int size = DefaultSize) : this(init, null, size) { }

    protected override IEnumerable<T?> Items => items;

    protected override T RentSlow()
    {
        var taken = items.FindIndex(static item => item is not null);
        if (taken < 0) return init();
        var item = items[taken]!;
        items[taken] = null;
        return item;
    }

    protected override void ReturnSlow(T value)
    {
        var free = items.IndexOf(null);
        if (free < 0) items.Add(value);
        else items[free] = value;
    }
}
