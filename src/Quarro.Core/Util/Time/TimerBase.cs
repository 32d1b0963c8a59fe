using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>The base of timers, which holds the action and rejects calls after disposal. Derived classes start the timer in their constructors.</summary>
public abstract class TimerBase : ITimer, IDisposable
{
    bool disposed;

    protected TimerBase(TimeSpan delay, Action action) => TimerAction = action;

    protected Action TimerAction { get; }

    public virtual void Cancel() => CheckNotDisposed();

    protected abstract void StartTimer(TimeSpan newDelay);

    public void RestartWithTime(TimeSpan newTime)
    {
        if (!CheckNotDisposed()) return;
        Cancel();
        StartTimer(newTime);
    }

    /// <param name="newTime">In seconds.</param>
    public void RestartWithTime(float newTime)
    {
        if (CheckNotDisposed()) RestartWithTime(Duration.FromSeconds(newTime));
    }

    public virtual void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (disposed) return;
        if (disposing) Cancel();
        disposed = true;
    }

    /// <summary>Returns false, and logs an error, if the timer is disposed.</summary>
    protected bool CheckNotDisposed() => Preconditions.False(disposed, "disposed");
}
