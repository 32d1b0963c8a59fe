namespace Tallowmere.Util.Pools;

/// <summary>
/// A rented object that is returned to its pool when this scope is disposed. Copies of the struct share the scope, so disposing one of them
/// disposes all.
/// </summary>
public readonly struct ScopedObject<T> : IDisposable
{
    static readonly ObjectPool<SharedState> sharedStatePool = new(static () => new());

    readonly SharedState state;
    readonly int version;   // a reused state has a higher version, so that old copies of the scope stay disposed

    public ScopedObject(IObjectPool<T> pool, T value)
    {
        state = sharedStatePool.Rent();
        (state.Pool, state.Value) = (pool, value);
        version = state.Version;
    }

    public T Value => IsDisposed ? throw new ObjectDisposedException(null, "Object has been returned to the pool.") : state.Value!;

    bool IsDisposed => version != state.Version;

    public void Dispose()
    {
        if (IsDisposed) return;
        state.Version++;
        var (pool, value) = (state.Pool, state.Value!);
        (state.Pool, state.Value) = (null, default);
        pool?.Return(value);
        sharedStatePool.Return(state);
    }

    public override string ToString() => IsDisposed ? "Disposed" : state.Value?.ToString() ?? "";

    sealed class SharedState
    {
        public T? Value;
        public int Version;
        public IObjectPool<T>? Pool;
    }
}
