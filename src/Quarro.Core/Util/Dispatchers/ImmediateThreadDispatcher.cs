namespace Quarro.Core.Util;

/// <summary>Runs each action at once, on the calling thread. Timers and heartbeats run on pool threads.</summary>
public class ImmediateThreadDispatcher : ThreadDispatcherBase
{
    public override void Invoke(Action action)
    {
        if (CheckNotDisposed()) RunLogged<ImmediateThreadDispatcher>(action);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        CheckNotDisposed() ? new ThreadedTimer(delay, action) : null;

    public override IHeartBeat? GenerateHeartBeat() => CheckNotDisposed() ? new TimerHeartBeat(this, HeartbeatInterval) : null;

    protected override void Dispose(bool disposing) => IsDisposed = true;
}
