using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>
/// Runs actions on the thread and at the time that the derived class determines. Also creates timers and heartbeats that call back in the
/// same way.
/// </summary>
public abstract class ThreadDispatcherBase : IDisposable
{
    /// <summary>The interval of heartbeats that do not depend on frames.</summary>
    protected static readonly TimeSpan HeartbeatInterval = TimeSpan.FromSeconds(0.1);

    readonly CancellationTokenSource end = new();

    public bool IsDisposed
    {
        get;
        set
        {
            field = value;
            if (value) end.Cancel();
        }
    }

    /// <summary>Cancelled when the dispatcher is disposed. Actions that have not run by then may never run.</summary>
    internal CancellationToken Ended => end.Token;

    protected bool disposed
    {
        get => IsDisposed;
        set => IsDisposed = value;
    }

    /// <summary>Runs the action on the dispatcher's thread. Callable from any thread.</summary>
    public abstract void Invoke(Action action);

    /// <summary>Runs the action once, after the delay. Returns null if the dispatcher is disposed.</summary>
    public abstract ITimer? StartTimer(TimeSpan delay, Action action);

    /// <summary>Returns a heartbeat of this dispatcher, or null if the dispatcher is disposed.</summary>
    public abstract IHeartBeat? GenerateHeartBeat();

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    /// <summary>Returns false, and logs an error, if the dispatcher is disposed.</summary>
    protected bool CheckNotDisposed() => Preconditions.False(IsDisposed, "disposed");

    /// <summary>Runs an action. An exception is logged under the dispatcher's name, so that the next actions still run.</summary>
    public static void RunLogged<TDispatcher>(Action action) where TDispatcher : ThreadDispatcherBase
    {
        try { action(); }
        catch (Exception e) { Log<TDispatcher>.Error(e, "Exception thrown during execution"); }
    }
}
