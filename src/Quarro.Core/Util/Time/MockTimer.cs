using Quarro.Core.ErrorHandling;

namespace Quarro.Core.Util;

/// <summary>A timer for tests and simulations, for which time passes only in <see cref="FakeUpdateDelay"/>.</summary>
public class MockTimer : TimerBase
{
    /// <summary>The value of <c>delay</c> while the timer is stopped.</summary>
    public static readonly TimeSpan TimerDisposed = TimeSpan.FromMilliseconds(-1);

    TimeSpan delay = TimerDisposed;
    TimeSpan elapsedTime;

    public MockTimer(TimeSpan delay, Action action) : base(delay, action)
    {
        if (Preconditions.NotNull(action, "action")) Start(delay);
    }

    public override void Cancel()
    {
        base.Cancel();
        delay = TimerDisposed;
    }

    /// <summary>Lets time pass. Runs the action when more than the delay has passed in total, and again on every further call.</summary>
    public void FakeUpdateDelay(TimeSpan elapsedTime)
    {
        if (!CheckNotDisposed() || !Preconditions.False(delay == TimerDisposed, "timerStopped")) return;
        this.elapsedTime += elapsedTime;
        if (this.elapsedTime > delay) TimerAction();
    }

    protected override void StartTimer(TimeSpan newDelay) => Start(newDelay);

    void Start(TimeSpan newDelay) => (delay, elapsedTime) = (newDelay, TimeSpan.Zero);
}
