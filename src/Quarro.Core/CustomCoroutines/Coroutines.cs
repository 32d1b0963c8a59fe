using System.Collections;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Starts coroutines on a dispatcher. Owns and disposes the dispatcher and the adapters.</summary>
public class Coroutines : IDisposable
{
    readonly Dictionary<Type, CustomCoroutine> exclusiveCoroutines = [];
    readonly ThreadDispatcherBase threadDispatcher;
    readonly ICoroutineAdapter[] coroutineAdapters;
    CustomCoroutine? runningCoroutine;
    bool disposed;

    public Coroutines(ThreadDispatcherBase threadDispatcher, params ICoroutineAdapter[] coroutineAdapters)
    {
        (this.threadDispatcher, this.coroutineAdapters) = (threadDispatcher, coroutineAdapters);
        disposed = !Preconditions.NotNull(threadDispatcher, "threadDispatcher");
    }

    /// <summary>Raised when a coroutine ends with an exception that no handler caught. Without a subscriber, the exception is logged.</summary>
    public event EventHandler<UnhandledCoroutineExceptionEventArgs>? UnhandledException;

    /// <summary>Starts a coroutine, unless it has been started before. Returns null, and logs why, when it is null or this object is disposed.</summary>
    public CustomCoroutine? Begin(IEnumerator coroutine) =>
        CheckNotDisposed() & Preconditions.NotNull(coroutine, "coroutine") ? Begin(CustomCoroutine.Wrap(coroutine)) : null;

    /// <inheritdoc cref="Begin(IEnumerator)"/>
    public CustomCoroutine? Begin(CustomCoroutine coroutine)
    {
        if (!CheckNotDisposed()) return null;
        if (coroutine.Started) return coroutine;
        OnCoroutineStarted(coroutine);
        coroutine.Start();
        return coroutine;
    }

    /// <summary>
    /// Lets only one coroutine of each iterator type run at a time: a coroutine that yields this first waits until the running one has finished.
    /// All coroutines that wait for the same one continue together.
    /// </summary>
    public IEnumerator Exclusive()
    {
        if (!CheckNotDisposed()) yield break;

        var caller = runningCoroutine!.Parent!;   // the running coroutine is this method's own, a child of the caller's
        var kind = caller.WrappedEnum.GetType();
        if (exclusiveCoroutines.TryAdd(kind, caller)) caller.Finally(() => exclusiveCoroutines.Remove(kind));
        else if (exclusiveCoroutines[kind] is var holder && holder != caller)
        {
            var wait = new WaitForNotify();
            holder.Finally(wait.Notify);
            yield return wait;
        }
    }

    public void Dispose()
    {
        Log<Coroutines>.Trace("Coroutines.Dispose called.");
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (!disposing) return;
        foreach (var adapter in coroutineAdapters) adapter.Dispose();
        threadDispatcher.Dispose();
    }

    bool CheckNotDisposed() => Preconditions.False(disposed, "disposed");

    void OnCoroutineStarted(CustomCoroutine coroutine)
    {
        coroutine.CoroutineAdapters = coroutineAdapters;
        coroutine.UnhandledException = UnhandledExceptionHandler;
        coroutine.ThreadDispatcher = threadDispatcher;
        coroutine.OnRunStart += () => runningCoroutine = coroutine;
        coroutine.OnRunEnd += () => runningCoroutine = null;
        coroutine.ChildStarted -= OnCoroutineStarted;   // the child may have been started, and subscribed to, before another coroutine yielded it
        coroutine.ChildStarted += OnCoroutineStarted;
    }

    void UnhandledExceptionHandler(object? sender, UnhandledCoroutineExceptionEventArgs e)
    {
        if (UnhandledException is { } listeners) listeners(sender, e);
        else Log<Coroutines>.Error(e.Exception, "Unhandled coroutine exception: {0}", e.Stack);
    }
}
