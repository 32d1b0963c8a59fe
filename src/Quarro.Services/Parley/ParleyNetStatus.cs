/*
 * Tracks whether the device is online from two sources in turn. Until the first session event,
 * IsOnline, IsLagging and the request notifications use the fallback status. OnSessionEstablished
 * then sets sessionEstablished, which is never reset, and from there on the transport's state
 * decides. Both client handlers write through the IsOnline setter, the one place that raises the
 * events, so changes of the fallback raise none here.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Parley;

/// <summary>
/// Reports the device as online while the real-time channel is connected. Until the channel has had its first session, another status is
/// used, which is disposed together with this one.
/// </summary>
public sealed class ParleyNetStatus : NetStatusBase
{
    /// <summary>
    /// Stays null if a constructor check fails, since the constructor then returns before it
    /// assigns the fields. Dispose tests parleyClient for this case.
    /// </summary>
    readonly NetStatusBase fallbackNetStatus = null!;
    readonly ParleyClientBase parleyClient = null!;
    bool sessionEstablished;
    /// <summary>
    /// The channel's own state, which the IsOnline getter reads only once sessionEstablished is
    /// true.
    /// </summary>
    bool isOnline;
    bool firstCheckPerformed;
    bool disposed;

    public ParleyNetStatus(ParleyClientBase parleyClient, NetStatusBase fallbackNetStatus)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(parleyClient, "Object:\"{0}\" in method:\"{1}\"", "parleyClient", nameof(ParleyNetStatus));
        checks.NotNull(fallbackNetStatus, "Object:\"{0}\" in method:\"{1}\"", "fallbackNetStatus", nameof(ParleyNetStatus));
        if (!checks.IsSuccessful) return;

        (this.parleyClient, this.fallbackNetStatus) = (parleyClient, fallbackNetStatus);
        parleyClient.StateChanged += OnStateChanged;
        parleyClient.SessionEstablished += OnSessionEstablished;
    }

    public override event EventHandler? WentOnline;
    public override event EventHandler? WentOffline;
    public override event EventHandler? StatusChanged;
    public override event EventHandler? ConnectionUpdated;
    public override event EventHandler? FirstCheckPerformed;

    public override bool IsOnline
    {
        get => IsAlive && (sessionEstablished ? isOnline : fallbackNetStatus.IsOnline);
        set
        {
            if (!IsAlive) return;

            // The new values are stored before their events are raised, so a handler already reads
            // the new state. ConnectionUpdated follows each assignment; WentOnline or WentOffline,
            // and then StatusChanged, follow only a change. The first session normally turns false
            // into true and raises ConnectionUpdated, FirstCheckPerformed, WentOnline and
            // StatusChanged in this order, even if the fallback was online before.
            var wasOnline = isOnline;
            isOnline = value;
            Raise(ConnectionUpdated);
            if (!firstCheckPerformed)
            {
                Log<ParleyNetStatus>.Info("First check.");
                firstCheckPerformed = true;
                Raise(FirstCheckPerformed);
            }
            if (wasOnline == value) return;

            Log<ParleyNetStatus>.Info(value ? "Went online." : "Went offline.");
            Raise(value ? WentOnline : WentOffline);
            Raise(StatusChanged);
        }
    }

    public override bool IsLagging => IsAlive && !sessionEstablished && fallbackNetStatus.IsLagging;

    public override Task WaitUntilOnline()
    {
        if (!IsAlive || IsOnline) return Task.CompletedTask;
        // After the first session, the client's next session event completes the wait. Before it,
        // the fallback going online can also do so, whichever comes first.
        return sessionEstablished ? WaitParleyClientSessionEstablished() : TaskUtil.WhenAny(fallbackNetStatus.WaitUntilOnline(), WaitParleyClientSessionEstablished());
    }

    public override Task RunWhenOnline(Action<bool> action, TimeSpan timeout) =>
        IsAlive ? WaitUntilOnline().CallbackWithTimeout((_, timedOut) => action(!timedOut), timeout, null) : Task.CompletedTask;

    /// <summary>
    /// Waits for the first assignment to IsOnline; a check by the fallback does not count.
    /// </summary>
    public override Task WaitForFirstCheck() => !IsAlive || firstCheckPerformed
        ? Task.CompletedTask : Next(handler => FirstCheckPerformed += handler, handler => FirstCheckPerformed -= handler);

    public override void AfterFirstCheckPerformed(Action<bool> action)
    {
        if (!IsAlive) return;
        // The source is chosen at the time of the call, but IsOnline is read when the callback
        // runs.
        if (sessionEstablished) WaitForFirstCheck().Callback(_ => action(IsOnline));
        else fallbackNetStatus.AfterFirstCheckPerformed(action);
    }

    public override void StartPeriodicCheck() => Fallback?.StartPeriodicCheck();

    public override void StopPeriodicCheck() => Fallback?.StopPeriodicCheck();

    public override void NotifyRequestStarted(TimeSpan timeout) => Fallback?.NotifyRequestStarted(timeout);

    public override void NotifyRequestSuccess() => NotifyRequestSuccess(new(null, null));

    public override void NotifyRequestSuccess(WebRequestEventArgs args) => Fallback?.NotifyRequestSuccess(args);

    public override void NotifyRequestError() => Fallback?.NotifyRequestError();

    protected override void Dispose(bool disposing)
    {
        if (!disposing || !IsAlive) return;

        disposed = true;
        if (parleyClient is null) return;
        // The client is only unsubscribed, not disposed, as others may still use it.
        parleyClient.StateChanged -= OnStateChanged;
        parleyClient.SessionEstablished -= OnSessionEstablished;
        fallbackNetStatus.Dispose();
    }

    bool IsAlive => Preconditions.False(disposed, "disposed");

    /// <summary>The other status while it is used; otherwise null.</summary>
    NetStatusBase? Fallback => IsAlive && !sessionEstablished ? fallbackNetStatus : null;

    void OnSessionEstablished(object? sender, SessionEstablishedEventArgs args)
    {
        // Later sessions need no work here, because OnStateChanged reports reconnects.
        if (disposed || sessionEstablished) return;
        // The flag has to be set before IsOnline, so that handlers of its events read isOnline and
        // not the fallback. StopPeriodicCheck is called on the field because the Fallback property
        // is null from here on.
        sessionEstablished = true;
        fallbackNetStatus.StopPeriodicCheck();
        IsOnline = true;
    }

    void OnStateChanged(object? sender, StateChangeEventArgs args)
    {
        // Every state except Connected counts as offline, so an attempt to reconnect does too.
        if (!disposed && sessionEstablished) IsOnline = args.State is State.Connected;
    }

    Task WaitParleyClientSessionEstablished()
    {
        var established = new TaskCompletionSource();
        parleyClient.SessionEstablished += Established;
        return established.Task;

        void Established(object? sender, SessionEstablishedEventArgs args)
        {
            // Unsubscribes first, since the client raises the event for every new session and a
            // second SetResult would throw.
            parleyClient.SessionEstablished -= Established;
            established.SetResult();
        }
    }

    void Raise(EventHandler? handler) => handler.SafeInvoke(Log<ParleyNetStatus>.Instance, this, EventArgs.Empty);
}
