namespace Tallowmere.Util.Pools;

/// <summary>Lends empty lists; a list handed back is emptied and keeps its capacity.</summary>
public sealed class ListPool<T>(int size = ObjectPool<List<T>>.DefaultSize) : IObjectPool<List<T>>
{
    public static readonly ListPool<T> Shared = new();

    readonly ObjectPool<List<T>> _pool = new(Create, static list => list.Clear(), size);

    public static List<T> Create() => [];

    public List<T> Rent() => _pool.Rent();

    public void Return(List<T> value) => _pool.Return(value ?? throw new ArgumentNullException(nameof(value)));
}

/// <summary>Lends empty queues; see <see cref="ListPool{T}"/>.</summary>
public sealed class QueuePool<T>(int size = ObjectPool<Queue<T>>.DefaultSize) : IObjectPool<Queue<T>>
{
    public static readonly QueuePool<T> Shared = new();

    readonly ObjectPool<Queue<T>> _pool = new(Create, static queue => queue.Clear(), size);

    public static Queue<T> Create() => new();

    public Queue<T> Rent() => _pool.Rent();

    public void Return(Queue<T> value) => _pool.Return(value ?? throw new ArgumentNullException(nameof(value)));
}

/// <summary>Lends empty stacks; see <see cref="ListPool{T}"/>.</summary>
public sealed class StackPool<T>(int size = ObjectPool<Stack<T>>.DefaultSize) : IObjectPool<Stack<T>>
{
    public static readonly StackPool<T> Shared = new();

    readonly ObjectPool<Stack<T>> _pool = new(Create, static stack => stack.Clear(), size);

    public static Stack<T> Create() => new();

    public Stack<T> Rent() => _pool.Rent();

    public void Return(Stack<T> value) => _pool.Return(value ?? throw new ArgumentNullException(nameof(value)));
}

/// <summary>Lends empty sets; see <see cref="ListPool{T}"/>.</summary>
public sealed class HashSetPool<T>(int size = ObjectPool<HashSet<T>>.DefaultSize) : IObjectPool<HashSet<T>>
{
    public static readonly HashSetPool<T> Shared = new();

    readonly ObjectPool<HashSet<T>> _pool = new(Create, static set => set.Clear(), size);

    public static HashSet<T> Create() => [];

    public HashSet<T> Rent() => _pool.Rent();

    public void Return(HashSet<T> value) => _pool.Return(value ?? throw new ArgumentNullException(nameof(value)));
}

/// <summary>Lends empty dictionaries; see <see cref="ListPool{T}"/>.</summary>
public sealed class DictionaryPool<TKey, TValue>(int size = ObjectPool<Dictionary<TKey, TValue>>.DefaultSize)
    : IObjectPool<Dictionary<TKey, TValue>> where TKey : notnull
{
    public static readonly DictionaryPool<TKey, TValue> Shared = new();

    readonly ObjectPool<Dictionary<TKey, TValue>> _pool = new(Create, static dictionary => dictionary.Clear(), size);

    public static Dictionary<TKey, TValue> Create() => [];

    public Dictionary<TKey, TValue> Rent() => _pool.Rent();

    public void Return(Dictionary<TKey, TValue> value) => _pool.Return(value ?? throw new ArgumentNullException(nameof(value)));
}
