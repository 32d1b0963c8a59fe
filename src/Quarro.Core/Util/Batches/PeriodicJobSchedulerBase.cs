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

    /// <summary>The first run comes with the next beat, or once the delay has passed. False when it runs already.</summary>
    public abstract bool Start(TimeSpan? initialDelay = null);

    /// <summary>False when it has stopped already.</summary>
    public abstract bool Stop();

    public abstract TimeSpan Interval { get; set; }

    public abstract PeriodicJobSchedulerState State { get; }

    public abstract event EventHandler<PeriodicJobSchedulerUpdateEventArgs>? OnUpdate;

    protected abstract void Dispose(bool disposing);
}
