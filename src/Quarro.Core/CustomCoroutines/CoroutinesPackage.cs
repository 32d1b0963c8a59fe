/*
 * Ties the lifetime of the dispatcher and adapters to the package: disposing it disposes the
 * Coroutines object, which in turn disposes them.
 */
using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

public interface ICoroutinesPackage
{
    Coroutines Coroutines { get; }
}

/// <summary>Creates the <c>Coroutines</c> object that other packages share, and disposes it.</summary>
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
        // Goes through the virtual property, so if a subclass overrides it, the object it returns
        // is disposed.
        if (disposing) Coroutines.Dispose();
    }
}
