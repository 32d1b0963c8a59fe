using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>Keeps actions until its owner runs them with <see cref="ProcessQueue"/>.</summary>
/// <param name="invokeOnThisThread">Runs actions of the constructing thread at once instead.</param>
public class ManualThreadDispatcher(bool invokeOnThisThread) : ThreadDispatcherBase
{
    readonly Lock lockObj = new();
    readonly Queue<Action> queuedActions = new();
    readonly Thread? thread = invokeOnThisThread ? Thread.CurrentThread : null;

    public bool HasQueuedActions => queuedActions.Count > 0;

    public override void Invoke(Action action)
    {
        if (!Preconditions.False(IsDisposed, "disposed")) return;
        if (Thread.CurrentThread == thread) RunLogged<ManualThreadDispatcher>(action);
        else lock (lockObj) queuedActions.Enqueue(action);
    }

    /// <summary>Runs everything that waits on the calling thread, also what is added meanwhile.</summary>
    public void ProcessQueue()
    {
        while (Preconditions.False(IsDisposed, "disposed") && TryTake(out var action)) RunLogged<ManualThreadDispatcher>(action!);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        Preconditions.False(IsDisposed, "disposed") ? new ThreadedTimer(delay, () => Invoke(action)) : null;

    public override IHeartBeat? GenerateHeartBeat() =>
        Preconditions.False(IsDisposed, "disposed") ? new TimerHeartBeat(this, BeatPeriod) : null;

    protected override void Dispose(bool disposing) => IsDisposed = true;

    bool TryTake(out Action? action)
    {
        lock (lockObj) return queuedActions.TryDequeue(out action);
    }
}
