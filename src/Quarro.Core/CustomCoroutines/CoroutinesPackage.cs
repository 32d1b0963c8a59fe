using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

public interface ICoroutinesPackage
{
    Coroutines Coroutines { get; }
}

/// <summary>The package as a service for others.</summary>
public class CoroutinesPackage(ThreadDispatcherBase threadDispatcher, params ICoroutineAdapter[] coroutineAdapters) : ICoroutinesPackage, IDisposable
{
    bool disposed;

    public virtual Coroutines Coroutines { get; } = new(threadDispatcher, coroutineAdapters);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) Coroutines.Dispose();
    }
}
