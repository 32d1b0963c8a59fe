using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;

namespace Quarro.Core.Util;

/// <summary>Raises its event at the first heartbeat after each interval. Only for the thread of the heartbeat.</summary>
public class PeriodicJobScheduler : PeriodicJobSchedulerBase
{
    readonly IHeartBeat heartBeat;
    readonly PeriodicJobSchedulerSettings settings;
    bool disposed;
    bool updating;
    PeriodicJobSchedulerState state;
    DateTime runReferenceTimestamp = DateTime.UnixEpoch;
    DateTime lastBeat;

    public PeriodicJobScheduler(IHeartBeat heartBeat, PeriodicJobSchedulerSettings settings)
    {
        (this.heartBeat, this.settings) = (heartBeat, settings);
        disposed = !(Preconditions.NotNull(heartBeat, "heartBeat") & Preconditions.NotNull(settings, "settings")
            & Preconditions.True(settings?.Interval > TimeSpan.Zero, "settings.Interval > TimeSpan.Zero"));
    }

    public override event EventHandler<PeriodicJobSchedulerUpdateEventArgs>? OnUpdate;

    public override PeriodicJobSchedulerState State => CheckNotDisposed() ? state : PeriodicJobSchedulerState.Stopped;

    /// <summary>A change applies from the next heartbeat on, also to other schedulers with the same settings object.</summary>
    public override TimeSpan Interval
    {
        get => CheckNotDisposed() ? settings.Interval : TimeSpan.Zero;
        set { if (CheckNotDisposed() & Preconditions.True(value > TimeSpan.Zero, "value > TimeSpan.Zero")) settings.Interval = value; }
    }

    public override bool Start(TimeSpan? initialDelay = null)
    {
        if (!CheckNotDisposed() || state == PeriodicJobSchedulerState.Running) return false;
        lastBeat = TimeUtil.CurrentDateTime();
        runReferenceTimestamp = lastBeat - settings.Interval + (initialDelay ?? TimeSpan.Zero);
        heartBeat.HeartBeat += HandleBeat;
        state = PeriodicJobSchedulerState.Running;
        return true;
    }

    public override bool Stop()
    {
        if (!CheckNotDisposed() || state == PeriodicJobSchedulerState.Stopped) return false;
        heartBeat.HeartBeat -= HandleBeat;
        state = PeriodicJobSchedulerState.Stopped;
        return true;
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) heartBeat.HeartBeat -= HandleBeat;
    }

    void HandleBeat()
    {
        if (!CheckNotDisposed() || updating) return;
        updating = true;
        try
        {
            var now = TimeUtil.CurrentDateTime();
            var clockWasSetBack = now < lastBeat;   // it may take years to catch up
            lastBeat = now;
            if (now - runReferenceTimestamp < settings.Interval && !clockWasSetBack) return;
            runReferenceTimestamp = now;
            OnUpdate?.Invoke(this, new());
        }
        catch (Exception e)
        {
            // Logged here, because it would skip the other handlers of this heartbeat.
            Log<PeriodicJobScheduler>.Error<Exception>("A listener has failed: {0}", e);
        }
        finally { updating = false; }
    }

    bool CheckNotDisposed() => Preconditions.False(disposed, "disposed");
}
