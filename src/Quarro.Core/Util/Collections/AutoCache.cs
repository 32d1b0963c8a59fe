namespace Quarro.Core.Util;

/// <summary>Creates a value once for each key and caches it. When the cache is full, values for further keys are created again on every access.</summary>
/// <param name="lazyLoadFunc">Creates a value. The cache is locked meanwhile.</param>
public class AutoCache<T1, T2>(Func<T1, T2> lazyLoadFunc, int capacity) where T1 : notnull
{
    readonly Lock lockObj = new();
    readonly Dictionary<T1, T2> cache = [];

    public int Capacity => capacity;

    public T2 this[T1 key] => GetOrCache(key);

    public T1[] Keys
    {
        get { lock (lockObj) return [.. cache.Keys]; }
    }

    public T2[] Values
    {
        get { lock (lockObj) return [.. cache.Values]; }
    }

    public void Flush()
    {
        lock (lockObj) cache.Clear();
    }

    T2 GetOrCache(T1 key)
    {
        lock (lockObj)
        {
            if (cache.TryGetValue(key, out var held)) return held;
            var made = lazyLoadFunc(key);
            if (cache.Count < capacity) cache[key] = made;
            return made;
        }
    }
}
