namespace Quarro.Core.Util;

/// <summary>A timer that runs its action on a pool thread.</summary>
public class ThreadedTimer : TimerBase
{
    System.Threading.ITimer? timer;
    int run;   // increases with every start and cancellation

    public ThreadedTimer(TimeSpan delay, Action action) : base(delay, action) => Start(delay);

    public override void Cancel()
    {
        base.Cancel();
        Interlocked.Increment(ref run);
        timer?.Dispose();
    }

    protected override void StartTimer(TimeSpan newDelay) => Start(newDelay);

    void Start(TimeSpan delay)
    {
        // The platform may call back after its timer was disposed, so only the callback of the current run counts.
        var thisRun = Interlocked.Increment(ref run);
        timer = TimeUtil.Clock.CreateTimer(_ => Expire(thisRun), null, delay, Timeout.InfiniteTimeSpan);
    }

    void Expire(int expired)
    {
        if (Interlocked.CompareExchange(ref run, expired + 1, expired) == expired)
            ThreadDispatcherBase.RunLogged<SingleThreadDispatcher>(TimerAction);   // logged under this name, whichever dispatcher created the timer
    }
}
