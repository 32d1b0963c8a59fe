using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>Runs each action at once, on the thread that hands it over; timers and beats come on pool threads.</summary>
public class ImmediateThreadDispatcher : ThreadDispatcherBase
{
    public override void Invoke(Action action)
    {
        if (Preconditions.False(IsDisposed, "disposed")) RunLogged<ImmediateThreadDispatcher>(action);
    }

    public override ITimer? StartTimer(TimeSpan delay, Action action) =>
        Preconditions.False(IsDisposed, "disposed") ? new ThreadedTimer(delay, action) : null;

    public override IHeartBeat? GenerateHeartBeat() =>
        Preconditions.False(IsDisposed, "disposed") ? new TimerHeartBeat(this, BeatPeriod) : null;

    protected override void Dispose(bool disposing) => IsDisposed = true;
}
