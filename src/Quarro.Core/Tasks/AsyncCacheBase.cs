using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

/// <summary>A thread-safe cache. Derived classes fetch missing values; when it is full, the least recently used value is removed.</summary>
public abstract class AsyncCacheBase<TKey, TValue>(int max) where TKey : notnull where TValue : class
{
    public const int DefaultMax = 1024;

    readonly Lock lockObject = new();
    readonly Dictionary<TKey, CacheOptimization> cache = new(max);
    readonly LinkedList<TKey> list = new();   // the cached keys, the last used first

    protected AsyncCacheBase() : this(DefaultMax) { }

    public virtual int Count
    {
        get { lock (lockObject) return cache.Count; }
    }

    /// <summary>Returns the cached value, or fetches it. Simultaneous calls for the same missing key each fetch it.</summary>
    public virtual Task<Option<TValue>> Get(TKey key)
    {
        lock (lockObject)
            if (TryGetUnlocked(key, touch: true, out var held)) return Task.FromResult(Option<TValue>.Some(held));

        return Fetch(key).CallbackOrForwardErrors(done =>
        {
            if (done.Result.IsEmpty) return done.Result;
            lock (lockObject)
            {
                UpdateUnlocked(key, done.Result.Value);
                return Option<TValue>.Some(cache[key].Value);   // the cached value, if another call has stored a newer one meanwhile
            }
        });
    }

    /// <summary>Returns the cached values, and fetches all missing ones in one call. Keys without a value are left out.</summary>
    public virtual Task<IReadOnlyDictionary<TKey, TValue>> Get(HashSet<TKey> keys)
    {
        Dictionary<TKey, TValue> result;
        lock (lockObject) result = GetDirectUnlocked(keys, touch: true);
        if (result.Count == keys.Count) return Task.FromResult<IReadOnlyDictionary<TKey, TValue>>(result.AsReadOnly());

        var missing = new HashSet<TKey>(keys, keys.Comparer);
        missing.ExceptWith(result.Keys);
        return Fetch(missing).CallbackOrForwardErrors(done =>
        {
            lock (lockObject)
            {
                UpdateUnlocked(done.Result);
                foreach (var (key, value) in GetDirectUnlocked(missing, touch: false)) result[key] = value;
            }
            return (IReadOnlyDictionary<TKey, TValue>)result.AsReadOnly();
        });
    }

    /// <summary>Returns the cached value, or none. Never fetches.</summary>
    public virtual Option<TValue> GetDirect(TKey key)
    {
        lock (lockObject) return TryGetUnlocked(key, touch: true, out var held) ? Option<TValue>.Some(held) : Option<TValue>.None();
    }

    /// <inheritdoc cref="GetDirect(TKey)"/>
    public virtual IReadOnlyDictionary<TKey, TValue> GetDirect(HashSet<TKey> keys)
    {
        lock (lockObject) return GetDirectUnlocked(keys, touch: true).AsReadOnly();
    }

    /// <summary>Stores a value that was not fetched through the cache. Returns false when it is not newer than the cached one.</summary>
    public virtual bool Update(TKey key, TValue updated)
    {
        lock (lockObject) return UpdateUnlocked(key, updated);
    }

    /// <inheritdoc cref="Update(TKey, TValue)"/>
    /// <returns>The keys whose values were stored.</returns>
    public virtual HashSet<TKey> Update(IDictionary<TKey, TValue> updates)
    {
        lock (lockObject) return UpdateUnlocked(updates.AsReadOnly());
    }

    public virtual void Evict(TKey key)
    {
        lock (lockObject) EvictUnlocked(key);
    }

    public virtual void EvictAll()
    {
        lock (lockObject) EvictAllUnlocked();
    }

    protected abstract Task<Option<TValue>> Fetch(TKey key);

    /// <summary>Fetches the values of several keys. Keys without a value are left out.</summary>
    protected abstract Task<IReadOnlyDictionary<TKey, TValue>> Fetch(HashSet<TKey> keys);

    /// <summary>Whether the other value is newer and replaces the original.</summary>
    protected abstract bool IsNewer(TValue original, TValue other);

    bool TryGetUnlocked(TKey key, bool touch, [MaybeNullWhen(false)] out TValue value)
    {
        var found = cache.TryGetValue(key, out var entry);
        if (found && touch) Touch(entry.ListNode);
        value = entry.Value;
        return found;
    }

    Dictionary<TKey, TValue> GetDirectUnlocked(HashSet<TKey> keys, bool touch)
    {
        var result = new Dictionary<TKey, TValue>();
        foreach (var key in keys)
            if (TryGetUnlocked(key, touch, out var held)) result[key] = held;
        return result;
    }

    bool UpdateUnlocked(TKey key, TValue updated)
    {
        if (!cache.ContainsKey(key) && cache.Count >= max) EvictOldest();
        return Store(key, updated);
    }

    HashSet<TKey> UpdateUnlocked(IReadOnlyDictionary<TKey, TValue> updates)
    {
        var stored = new HashSet<TKey>();
        if (updates.Count == 0) return stored;

        // Makes room for the whole batch, even if some of its keys are cached already. A batch above the limit is still cached whole.
        if (updates.Count > max) EvictAllUnlocked();
        while (cache.Count > 0 && cache.Count > max - updates.Count) EvictOldest();

        foreach (var (key, value) in updates)
            if (Store(key, value)) stored.Add(key);
        return stored;
    }

    bool Store(TKey key, TValue value)
    {
        if (!cache.TryGetValue(key, out var entry)) entry = new(list.AddFirst(key), value);
        else
        {
            Touch(entry.ListNode);
            if (!IsNewer(entry.Value, value)) return false;
        }
        cache[key] = entry with { Value = value };
        return true;
    }

    void Touch(LinkedListNode<TKey> node)
    {
        list.Remove(node);
        list.AddFirst(node);
    }

    void EvictOldest()
    {
        if (list.Last is { } oldest) EvictUnlocked(oldest.Value);
    }

    void EvictUnlocked(TKey key)
    {
        if (cache.Remove(key, out var entry)) list.Remove(entry.ListNode);
    }

    void EvictAllUnlocked()
    {
        cache.Clear();
        list.Clear();
    }

    readonly record struct CacheOptimization(LinkedListNode<TKey> ListNode, TValue Value);
}
