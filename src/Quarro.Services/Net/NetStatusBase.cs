namespace Quarro.Core.Net;

/// <summary>Stores whether the device is online, and raises events when that changes.</summary>
public abstract class NetStatusBase : IDisposable
{
    public abstract event EventHandler? WentOnline;
    public abstract event EventHandler? WentOffline;

    /// <summary>Raised after <see cref="WentOnline"/> and <see cref="WentOffline"/>.</summary>
    public abstract event EventHandler? StatusChanged;

    /// <summary>Raised whenever the status was determined, even if it is the same.</summary>
    public abstract event EventHandler? ConnectionUpdated;

    public abstract event EventHandler? FirstCheckPerformed;

    public abstract bool IsOnline { get; set; }

    /// <summary>Whether the running request is slow, or the last one was.</summary>
    public abstract bool IsLagging { get; }

    public abstract Task WaitUntilOnline();

    /// <summary>Calls the action with true once the device is online, or with false after the timeout.</summary>
    public abstract Task RunWhenOnline(Action<bool> action, TimeSpan timeout);

    public abstract Task WaitForFirstCheck();

    /// <summary>Calls the action with the status after the first check.</summary>
    public abstract void AfterFirstCheckPerformed(Action<bool> action);

    public abstract void StartPeriodicCheck();
    public abstract void StopPeriodicCheck();

    public abstract void NotifyRequestStarted(TimeSpan timeout);
    public abstract void NotifyRequestSuccess();
    public abstract void NotifyRequestSuccess(WebRequestEventArgs args);
    public abstract void NotifyRequestError();

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);

    /// <summary>Returns a task that completes when an event is raised the next time.</summary>
    protected static Task Next(Action<EventHandler> subscribe, Action<EventHandler> unsubscribe)
    {
        var raised = new TaskCompletionSource();
        subscribe(OnRaised);
        return raised.Task;

        void OnRaised(object? sender, EventArgs args)
        {
            unsubscribe(OnRaised);
            raised.SetResult();
        }
    }
}
