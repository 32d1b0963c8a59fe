namespace Quarro.Core.Util;

/// <summary>Queues actions until its owner runs them with <see cref="ProcessQueue"/>.</summary>
/// <param name="invokeOnThisThread">Whether actions that come from the constructing thread run at once instead.</param>
public class ManualThreadDispatcher(bool invokeOnThisThread) : ThreadDispatcherBase
{
    readonly Lock lockObj = new();
    readonly Queue<Action> queuedActions = new();
    readonly Thread? thread = invokeOnThisThread ? Thread.CurrentThread : null;

    public bool HasQueuedActions => queuedActions.Count > 0;

    public override void Invoke(Action action)
    {
        if (!CheckNotDisposed()) return;
        if (Thread.CurrentThread == thread) RunLogged<ManualThreadDispatcher>(action);
        else lock (lockObj) queuedActions.Enqueue(action);
    }

    /// <summary>Runs all queued actions on the calling thread, including those that are added meanwhile.</summary>
    public void ProcessQueue()
    {
        if (!CheckNotDisposed()) return;
        while (TryTake(out var action)) RunLogged<ManualThreadDispatcher>(action!);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        CheckNotDisposed() ? new ThreadedTimer(delay, () => Invoke(action)) : null;

    public override IHeartBeat? GenerateHeartBeat() => CheckNotDisposed() ? new TimerHeartBeat(this, HeartbeatInterval) : null;

    protected override void Dispose(bool disposing) => IsDisposed = true;

    bool TryTake(out Action? action)
    {
        lock (lockObj) return queuedActions.TryDequeue(out action);
    }
}
