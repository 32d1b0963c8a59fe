namespace Quarro.Core.Util;

/// <summary>Decides where and when work runs that is handed to it, and makes timers and heartbeats that arrive the same way.</summary>
public abstract class ThreadDispatcherBase : IDisposable
{
    public bool IsDisposed { get; set; }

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
}
