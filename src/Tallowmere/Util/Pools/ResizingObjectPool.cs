namespace Tallowmere.Util.Pools;

/// <summary>Keeps every object that was ever handed back. For one thread.</summary>
/// <param name="init">Makes an object when the pool has none.</param>
/// <param name="post">Runs on every object handed back.</param>
/// <param name="size">How many objects it has room for at first.</param>
public sealed class ResizingObjectPool<T>(Func<T> init, Action<T>? post, int size = FrontedPool<T>.DefaultSize) : FrontedPool<T>(post) where T : class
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
