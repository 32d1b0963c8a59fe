namespace Quarro.Core.Util;

/// <summary>Makes a value once for each key. Once it is full, the values of further keys are made anew at every use.</summary>
/// <param name="lazyLoadFunc">Makes a value. All who use the cache wait for it.</param>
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
