namespace Tallowmere.Util.Pools;

/// <summary>
/// A rented object that goes back to its pool when the scope ends. Copies share one scope: the first that is disposed
/// ends it for all of them.
/// </summary>
public readonly struct ScopedObject<T> : IDisposable
{
    static readonly ObjectPool<SharedState> sharedStatePool = new(static () => new());

    readonly SharedState state;
    readonly int version;   // a state that was lent again has a higher one, so that stale copies stay ended

    public ScopedObject(IObjectPool<T> pool, T value)
    {
        state = sharedStatePool.Rent();
        (state.Pool, state.Value) = (pool, value);
        version = state.Version;
    }

    public T Value => HasEnded ? throw new ObjectDisposedException(null, "Object has been returned to the pool.") : state.Value!;

    bool HasEnded => version != state.Version;

    public void Dispose()
    {
        if (HasEnded) return;
        state.Version++;
        var (pool, value) = (state.Pool, state.Value!);
        (state.Pool, state.Value) = (null, default);
        pool?.Return(value);
        sharedStatePool.Return(state);
    }

    public override string ToString() => HasEnded ? "Disposed" : state.Value?.ToString() ?? "";

    sealed class SharedState
    {
        public T? Value;
        public int Version;
        public IObjectPool<T>? Pool;
    }
}
