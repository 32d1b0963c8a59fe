using System.Diagnostics.CodeAnalysis;
using Quarro.Core.Util;

namespace Quarro.Core.Tasks;

/// <summary>
/// Holds values that a derived class fetches, up to a number, and lets go of the one unused for longest. Any thread may ask.
/// </summary>
public abstract class AsyncCacheBase<TKey, TValue>(int max) where TKey : notnull where TValue : class
{
    public const int DefaultMax = 1024;

    readonly Lock lockObject = new();
    readonly Dictionary<TKey, CacheOptimization> cache = new(max);
    readonly LinkedList<TKey> list = new();   // the same keys, the last used first

    protected AsyncCacheBase() : this(DefaultMax) { }

    public virtual int Count
    {
        get { lock (lockObject) return cache.Count; }
    }

    /// <summary>The value held, else the one fetched. Calls that miss the same key each fetch it.</summary>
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
                return Option<TValue>.Some(cache[key].Value);   // the one held before, if that was newer
            }
        });
    }

    /// <summary>The values held and, fetched at once, those missing. Keys that have none are left out.</summary>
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

    /// <summary>The value if it is held; fetches nothing.</summary>
    public virtual Option<TValue> GetDirect(TKey key)
    {
        lock (lockObject) return TryGetUnlocked(key, touch: true, out var held) ? Option<TValue>.Some(held) : Option<TValue>.None();
    }

    /// <inheritdoc cref="GetDirect(TKey)"/>
    public virtual IReadOnlyDictionary<TKey, TValue> GetDirect(HashSet<TKey> keys)
    {
        lock (lockObject) return GetDirectUnlocked(keys, touch: true).AsReadOnly();
    }

    /// <summary>Stores a value that came by another way. False when the one held is newer.</summary>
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

    /// <summary>Gives the values that there are.</summary>
    protected abstract Task<IReadOnlyDictionary<TKey, TValue>> Fetch(HashSet<TKey> keys);

    /// <summary>Whether the other value is to replace the original.</summary>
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

        // Room for all of them, also for those that turn out to be held. A batch above the limit is held whole.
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
