using System.Collections;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.CustomCoroutines;

/// <summary>Runs routines on a dispatcher. It owns the dispatcher and the adapters, and disposes them.</summary>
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

    /// <summary>Told of errors that ended a routine and that nobody took; without a subscriber they are logged.</summary>
    public event EventHandler<UnhandledCoroutineExceptionEventArgs>? UnhandledException;

    /// <summary>Starts a routine. Null, after a logged line, when that is refused.</summary>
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
    /// For a routine to yield that wants to be the only one of its kind: waits until the one that came first has finished. Those
    /// that waited go on together.
    /// </summary>
    public IEnumerator Exclusive()
    {
        if (!CheckNotDisposed()) yield break;

        var caller = runningCoroutine!.Parent!;   // this routine itself is running, as the caller's child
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
        coroutine.ChildStarted -= OnCoroutineStarted;   // a routine may run already when another one waits for it
        coroutine.ChildStarted += OnCoroutineStarted;
    }

    void UnhandledExceptionHandler(object? sender, UnhandledCoroutineExceptionEventArgs e)
    {
        if (UnhandledException is { } listeners) listeners(sender, e);
        else Log<Coroutines>.Error(e.Exception, "Unhandled coroutine exception: {0}", e.Stack);
    }
}
