namespace Quarro.Core.Net;

/// <summary>Knows whether the device is online, and tells of changes.</summary>
public abstract class NetStatusBase : IDisposable
{
    public abstract event EventHandler? WentOnline;
    public abstract event EventHandler? WentOffline;

    /// <summary>Raised after either of the two above.</summary>
    public abstract event EventHandler? StatusChanged;

    /// <summary>Raised whenever the status was learned, also when it is the same.</summary>
    public abstract event EventHandler? ConnectionUpdated;

    public abstract event EventHandler? FirstCheckPerformed;

    public abstract bool IsOnline { get; set; }

    /// <summary>Whether a request takes long, or the last one did.</summary>
    public abstract bool IsLagging { get; }

    public abstract Task WaitUntilOnline();

    /// <summary>Calls the action with true once the device is online, or with false when that takes too long.</summary>
    public abstract Task RunWhenOnline(Action<bool> action, TimeSpan timeout);

    public abstract Task WaitForFirstCheck();

    /// <summary>Calls the action with the status once it is known.</summary>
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

    /// <summary>Ends when an event is raised for the next time.</summary>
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
