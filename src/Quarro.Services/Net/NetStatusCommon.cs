/*
 * Turns the outcomes of requests and active checks into one online flag and lets callers wait for
 * it to change. Both routes end in the IsOnline setter, which raises the events that the waiting
 * methods subscribe to through Next. NotifyRequestStarted and the success or error call after it
 * enclose one tracked request, from which lag is measured. Periodic checks are a chain of
 * callbacks: CheckPeriodically runs ActiveCheck, waits for the delay and calls itself until its
 * run is stopped or replaced.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>Stores the connection status and raises its events. Derived classes determine the status. Use it only on the main thread.</summary>
public abstract class NetStatusCommon : NetStatusBase
{
    bool online;
    bool firstCheckPerformed;
    bool checkingRequest;
    bool lagging;
    object? periodicCheck;   // identifies a run of periodic checks: each start creates a new object, and callbacks of earlier runs then stop
    float lagTime;   // the time from which the tracked request counts as lagging

    protected NetStatusCommon(NetSettings settings, ThreadDispatcherBase threadDispatcher)
    {
        Preconditions.NotNull(settings, "settings");
        (Settings, ThreadDispatcher) = (settings, threadDispatcher);
    }

    public override event EventHandler? WentOnline;
    public override event EventHandler? WentOffline;
    public override event EventHandler? StatusChanged;
    public override event EventHandler? ConnectionUpdated;
    public override event EventHandler? FirstCheckPerformed;

    protected NetSettings Settings { get; }
    protected ThreadDispatcherBase ThreadDispatcher { get; }
    protected bool IsDisposed { get; private set; }

    public override bool IsOnline
    {
        get => !IsDisposed && online;
        set
        {
            if (IsDisposed) return;

            // The old values are read and the new ones stored before any event is raised, so
            // handlers already see the new status. As the flag starts as false, a first check that
            // finds the device offline raises ConnectionUpdated and FirstCheckPerformed, but not
            // WentOffline.
            var (wasOnline, isFirst) = (online, !firstCheckPerformed);
            (online, firstCheckPerformed) = (value, true);
            ConnectionUpdated?.Invoke(this, EventArgs.Empty);
            if (isFirst) FirstCheckPerformed?.Invoke(this, EventArgs.Empty);
            if (wasOnline == value) return;

            Log<NetStatusCommon>.Info(value ? "Went online." : "Went offline.");
            (value ? WentOnline : WentOffline)?.Invoke(this, EventArgs.Empty);
            StatusChanged?.Invoke(this, EventArgs.Empty);
        }
    }

    /// <summary>
    /// While a request is tracked, this turns true by itself as time passes lagTime. After the
    /// request, the stored result of the last one decides.
    /// </summary>
    public override bool IsLagging => !IsDisposed && (checkingRequest && TimeUtil.CurrentTime >= lagTime || lagging);

    /// <summary>
    /// The task is also complete after disposal, when IsOnline is false, so callers must read
    /// IsOnline again instead of relying on completion.
    /// </summary>
    public override Task WaitUntilOnline() => IsDisposed || online ? Task.CompletedTask : Next(handler => WentOnline += handler, handler => WentOnline -= handler);

    /// <summary>
    /// After disposal the action is not called at all, not even with false.
    /// </summary>
    public override Task RunWhenOnline(Action<bool> action, TimeSpan timeout) => IsDisposed
        ? Task.CompletedTask
        : WaitUntilOnline().CallbackWithTimeout((_, timedOut) => action(!timedOut), timeout, ThreadDispatcher);

    public override Task WaitForFirstCheck() => IsDisposed || firstCheckPerformed
        ? Task.CompletedTask : Next(handler => FirstCheckPerformed += handler, handler => FirstCheckPerformed -= handler);

    public override void AfterFirstCheckPerformed(Action<bool> action)
    {
        // The action gets the status at the time of the callback, which may differ from what the
        // first check found.
        if (!IsDisposed) WaitForFirstCheck().Callback(_ => action(IsOnline));
    }

    /// <summary>Checks now whether the device is online.</summary>
    public abstract Task ActiveCheck();

    public override void StartPeriodicCheck()
    {
        if (IsDisposed || periodicCheck is not null) return;

        Log<NetStatusCommon>.Trace("Starting periodic check.");
        periodicCheck = new();
        CheckPeriodically(periodicCheck);
    }

    public override void StopPeriodicCheck() => periodicCheck = null;

    public override void NotifyRequestStarted(TimeSpan timeout)
    {
        if (IsDisposed) return;

        Log<NetStatusCommon>.Trace("Network request started at {0}.", TimeUtil.CurrentDateTime());
        if (checkingRequest) return;   // only one request at a time is tracked
        checkingRequest = true;
        // With a fraction of 0.5 and a timeout of 15 seconds, a request started at time 100 counts
        // as lagging from 107.5.
        lagTime = TimeUtil.CurrentTime + Settings.LagSignalThresholdFraction * (float)timeout.TotalSeconds;
    }

    public override void NotifyRequestSuccess() => NotifyRequestSuccess(new(null, null));

    public override void NotifyRequestSuccess(WebRequestEventArgs args)
    {
        if (IsDisposed) return;

        Log<NetStatusCommon>.Trace("Network request successful.");
        // A file URL says nothing about the network, so it leaves the status alone. A missing
        // request or URL counts as remote, which is how the overload without arguments sets the
        // device online.
        var isLocal = args.Request?.Url?.StartsWith("file://", StringComparison.Ordinal) ?? false;
        if (!isLocal) IsOnline = true;
        (checkingRequest, lagging) = (false, TimeUtil.CurrentTime >= lagTime);
    }

    public override void NotifyRequestError()
    {
        if (IsDisposed) return;

        Log<NetStatusCommon>.Trace("Network request unsuccessful, going offline.");
        IsOnline = false;
        checkingRequest = lagging = false;
    }

    protected override void Dispose(bool disposing)
    {
        if (IsDisposed) return;
        // From here on the IsOnline setter ignores values, so a derived class must do any cleanup
        // that still reports a status before it calls this method.
        IsDisposed = true;
        if (!disposing) return;
        Log<NetStatusCommon>.Trace("Setting flag to STOP periodic check.");
        StopPeriodicCheck();
    }

    void CheckPeriodically(object run)
    {
        if (IsDisposed) return;
        if (periodicCheck != run)
        {
            Log<NetStatusCommon>.Trace("Exiting periodic check.");
            return;
        }

        Log<NetStatusCommon>.Trace("Running periodic net status check now.");
        Task check;
        // An exception thrown directly by ActiveCheck becomes a failed task, so that it is logged
        // below and the chain goes on.
        try { check = ActiveCheck(); }
        catch (Exception e) { check = Task.FromException(e); }
        check.Callback(_ =>
        {
            if (check.IsFaulted) Log<NetStatusCommon>.Info(check.Exception.InnerException, "Error during active check, ignoring.");
            // The delay starts when the check has ended: a check of 3 seconds and a delay of 10
            // put 13 seconds between two starts. If the run was stopped during the check, no
            // further delay is scheduled.
            if (periodicCheck == run) TaskUtil.Delay(Settings.PeriodicCheckDelayTimeSpan, ThreadDispatcher).Callback(_ => CheckPeriodically(run));
            else Log<NetStatusCommon>.Trace("Exiting periodic check.");
        });
    }
}
