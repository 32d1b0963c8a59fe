namespace Tallowmere.Util.Pools;

public static class ObjectPoolExtensions
{
    /// <summary>Rents an object, which is returned to the pool when the scope is disposed.</summary>
    public static ScopedObject<T> Scoped<T>(this IObjectPool<T> pool) => new(pool, pool.Rent());
}

public static class SpecialPoolsExtensions
{
    /// <summary>Rents a list with a capacity of at least <paramref name="capacity"/>.</summary>
    public static List<T> Rent<T>(this ListPool<T> pool, int capacity)
    {
        var list = pool.Rent();
        if (list.Capacity < capacity) list.Capacity = capacity;
        return list;
    }
}
