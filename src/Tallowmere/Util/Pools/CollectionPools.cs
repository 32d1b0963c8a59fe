/*
 * Lends out lists, queues, stacks, sets and dictionaries so that callers can reuse their storage.
 * The base class wraps an ObjectPool, and each sealed class supplies only how its collection is
 * created and cleared. Clearing happens on return, so a rented collection is already empty, and a
 * caller must not touch one after returning it. The threading rule of ObjectPool applies here too:
 * any thread may rent, but only one at a time may return.
 */
namespace Tallowmere.Util.Pools;

/// <summary>A pool of empty collections. A returned collection is cleared and keeps its capacity.</summary>
public abstract class CollectionPool<T>(Func<T> create, Action<T> clear, int size) : IObjectPool<T> where T : class
{
    /// <summary>
    /// Must stay a constant, because the derived pools use it as the default value of a constructor
    /// parameter.
    /// </summary>
    internal const int DefaultSize = ObjectPoolBase<T>.DefaultSize;

    readonly ObjectPool<T> pool = new(create, clear, size);

    public T Rent() => pool.Rent();

    /// <summary>
    /// Checked here because the clear callback would otherwise fail on null with a less helpful
    /// exception.
    /// </summary>
    public void Return(T value) => pool.Return(value ?? throw new ArgumentNullException(nameof(value)));
}

public sealed class ListPool<T>(int size = CollectionPool<List<T>>.DefaultSize)
    : CollectionPool<List<T>>(Create, static list => list.Clear(), size)
{
    /// <summary>
    /// Static per constructed type, so ListPool&lt;int&gt; and ListPool&lt;string&gt; have separate
    /// shared pools. With the default size of 10, each holds at most 11 lists.
    /// </summary>
    public static readonly ListPool<T> Shared = new();

    public static List<T> Create() => [];
}

public sealed class QueuePool<T>(int size = CollectionPool<Queue<T>>.DefaultSize)
    : CollectionPool<Queue<T>>(Create, static queue => queue.Clear(), size)
{
    public static readonly QueuePool<T> Shared = new();

    public static Queue<T> Create() => new();
}

public sealed class StackPool<T>(int size = CollectionPool<Stack<T>>.DefaultSize)
    : CollectionPool<Stack<T>>(Create, static stack => stack.Clear(), size)
{
    public static readonly StackPool<T> Shared = new();

    public static Stack<T> Create() => new();
}

public sealed class HashSetPool<T>(int size = CollectionPool<HashSet<T>>.DefaultSize)
    : CollectionPool<HashSet<T>>(Create, static set => set.Clear(), size)
{
    public static readonly HashSetPool<T> Shared = new();

    public static HashSet<T> Create() => [];
}

public sealed class DictionaryPool<TKey, TValue>(int size = CollectionPool<Dictionary<TKey, TValue>>.DefaultSize)
    : CollectionPool<Dictionary<TKey, TValue>>(Create, static dictionary => dictionary.Clear(), size) where TKey : notnull
{
    public static readonly DictionaryPool<TKey, TValue> Shared = new();

    /// <summary>
    /// Uses the default key comparer. Clear does not change a comparer, so returning a dictionary
    /// with another one would pass it on to a later renter.
    /// </summary>
    public static Dictionary<TKey, TValue> Create() => [];
}
