using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>Decides where and when work runs that is handed to it, and makes timers and heartbeats that arrive the same way.</summary>
public abstract class ThreadDispatcherBase : IDisposable
{
    /// <summary>The pace of heartbeats that no frame drives.</summary>
    protected static readonly TimeSpan BeatPeriod = TimeSpan.FromSeconds(0.1);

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

    /// <summary>Canceled when the dispatcher is disposed. What it was given by then may never run.</summary>
    internal CancellationToken Ended => end.Token;

    protected bool disposed
    {
        get => IsDisposed;
        set => IsDisposed = value;
    }

    /// <summary>Runs the action on the dispatcher's thread. Callable from any thread.</summary>
    public abstract void Invoke(Action action);

    /// <summary>Runs the action once, after the delay. Null from a disposed dispatcher.</summary>
    public abstract ITimer? StartTimer(TimeSpan delay, Action action);

    /// <summary>Null from a disposed dispatcher.</summary>
    public abstract IHeartBeat? GenerateHeartBeat();

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    /// <summary>False, after a logged line, for a disposed dispatcher.</summary>
    protected bool CheckNotDisposed() => Preconditions.False(IsDisposed, "disposed");

    /// <summary>Runs an action whose failure must not stop what comes after it: it is logged in the name of the dispatcher.</summary>
    public static void RunLogged<TDispatcher>(Action action) where TDispatcher : ThreadDispatcherBase
    {
        try { action(); }
        catch (Exception e) { Log<TDispatcher>.Error(e, "Exception thrown during execution"); }
    }
}
