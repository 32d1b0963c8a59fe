namespace Tallowmere.Util.Pools;

/// <summary>
/// A rented object that goes back to its pool when the scope ends. Copies share one scope: the first that is disposed
/// ends it for all of them.
/// </summary>
public readonly struct ScopedObject<T> : IDisposable
{
    static readonly ObjectPool<SharedState> SharedStatePool = new(static () => new());

    readonly SharedState _state;
    readonly int _version;   // a state that was lent again has a higher one, so that stale copies stay ended

    public ScopedObject(IObjectPool<T> pool, T value)
    {
        _state = SharedStatePool.Rent();
        (_state.Pool, _state.Value) = (pool, value);
        _version = _state.Version;
    }

    public T Value => HasEnded ? throw new ObjectDisposedException(null, "Object has been returned to the pool.") : _state.Value!;

    bool HasEnded => _version != _state.Version;

    public void Dispose()
    {
        if (HasEnded) return;
        _state.Version++;
        var (pool, value) = (_state.Pool, _state.Value!);
        (_state.Pool, _state.Value) = (null, default);
        pool?.Return(value);
        SharedStatePool.Return(_state);
    }

    public override string ToString() => HasEnded ? "Disposed" : _state.Value?.ToString() ?? "";

    sealed class SharedState
    {
        public T? Value;
        public int Version;
        public IObjectPool<T>? Pool;
    }
}
