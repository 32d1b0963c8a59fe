namespace Quarro.Core.Util;

public enum PeriodicJobSchedulerState
{
    Stopped = 0,
    Running = 1,
}

public class PeriodicJobSchedulerUpdateEventArgs : EventArgs;

/// <summary>Raises an event about once per interval while it runs.</summary>
public abstract class PeriodicJobSchedulerBase : IDisposable
{
    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    /// <summary>
    /// Starts the scheduler. The event is first raised at the next heartbeat, or after the initial delay. Returns false when the scheduler
    /// is running already.
    /// </summary>
    public abstract bool Start(TimeSpan? initialDelay = null);

    /// <summary>Stops the scheduler. Returns false when it is not running.</summary>
    public abstract bool Stop();

    public abstract TimeSpan Interval { get; set; }

    public abstract PeriodicJobSchedulerState State { get; }

    public abstract event EventHandler<PeriodicJobSchedulerUpdateEventArgs>? OnUpdate;

    protected abstract void Dispose(bool disposing);
}
