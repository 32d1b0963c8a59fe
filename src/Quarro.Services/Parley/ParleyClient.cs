using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

/// <inheritdoc/>
public sealed partial class ParleyClient : ParleyClientBase
{
    public static readonly ParleyError ClientDisposed = new(ErrorCode.ClientDisposed, "Parley client has been disposed");
    public static readonly ParleyError TransportStateIncorrect = new(ErrorCode.TransportStateIncorrect, "Invalid transport state");
    public static readonly ParleyError CreateSessionMaxAttempsReached =
        new(ErrorCode.CreateSessionMaxAttempsReached, "Reached max number of attempts to create a session");

    /// <summary>
    /// A connection that lasted at least this long is replaced without a delay. If a renewed session ends within this time, the next one
    /// is requested over a new connection.
    /// </summary>
    static readonly TimeSpan stableAfter = TimeSpan.FromSeconds(30);

    const string disposedMessage = "ParleyClient object is disposed. {0}:\"{1}\"";
    const string wrongState = "Transport's state was \"{0}\" but expected \"{1}\"";

    readonly TransportBase transport = null!;
    readonly ParleySettings settings = null!;
    readonly IHeartBeat? heartBeat;
    readonly TaskCompletionSource<bool> waitForSessionCompletionSource = new();
    readonly Dictionary<string, Action<string>> handlers = [];
    readonly HashSet<string> handlersReportedError = [];

    string? accessToken;
    bool isDisposed;
    bool isAuthenticated;         // whether there was a session since the last request for one
    bool reestablishingSession;   // whether a new connection is being made because the last one failed to establish a session
    int reestablishSessionAttemptsCount;

    bool monitor;                 // whether the client checks how long the service has been silent
    bool disconnectionWanted;     // whether the connection must not be restored when it is lost
    bool forceDisconnectWanted;   // whether the next frame drops the connection
    bool reconnectWanted;
    int reconnectionAttempts;     // the number of reconnects since the last session
    int delayedAttempts;          // the number of reconnects since the last stable connection; determines the delay
    TimeSpan previousDelay;
    DateTime lastMessageReceived;
    DateTime lastPingSent;
    DateTime nextReconnectionTime;
    DateTime lastReading;
    DateTime? connectedAt;        // null without a connection
    DateTime? renewedAt;          // when a session that had ended was last requested again; null before

    public ParleyClient(TransportBase transport, ThreadDispatcherBase threadDispatcher, ParleySettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(transport, "Object:\"{0}\" in method:\"{1}\"", "transport", nameof(ParleyClient));
        checks.NotNull(threadDispatcher, "Object:\"{0}\" in method:\"{1}\"", "threadDispatcher", nameof(ParleyClient));
        checks.NotNull(settings, "Object:\"{0}\" in method:\"{1}\"", "settings", nameof(ParleyClient));
        if (!checks.IsSuccessful) return;

        (this.transport, this.settings) = (transport, settings);
        lastMessageReceived = lastPingSent = nextReconnectionTime = lastReading = TimeUtil.CurrentDateTime();
        transport.StateChanged += HandleStateChange;
        transport.MessageReceived += ProcessMessage;
        heartBeat = threadDispatcher.GenerateHeartBeat();
        if (heartBeat is not null) heartBeat.HeartBeat += MonitorNetworkStatus;
    }

    public override event EventHandler? ConnectionPermanentlyFailed;
    public override event EventHandler<SessionEstablishedEventArgs>? SessionEstablished;
    public override event EventHandler<ParleyError>? EstablishingSessionFailed;
    public override event EventHandler? PongReceived;
    public override event EventHandler<ParleyError>? ErrorReceived;
    public override event EventHandler<StateChangeEventArgs>? StateChanged;

    // ---- Session ----

    public override bool EstablishSession(string accessToken, Snid snid, string appId)
    {
        var checks = new MultiPreconditions();
        checks.False(isDisposed, disposedMessage, "Method", nameof(EstablishSession));
        checks.NotNull(accessToken, "accessToken");
        checks.NotNull(appId, "appId");
        return checks.IsSuccessful && EstablishSession(FormattableString.Invariant($"nat|{(int)snid}|{appId}|{accessToken}"));
    }

    public override bool EstablishSession(string accessToken)
    {
        if (!IsAlive(nameof(EstablishSession))) return false;

        this.accessToken = accessToken;
        switch (transport.State)
        {
            case State.Connecting:
                break;   // the session is requested once the transport is connected
            case State.Connected:
                CreateSession();
                break;
            case State.Disconnecting:
                disconnectionWanted = false;   // reconnects once the connection is closed
                break;
            default:
                Connect();
                break;
        }
        return true;
    }

    public override bool IsAuthenticated() => IsAlive(nameof(IsAuthenticated)) && isAuthenticated;

    public override Task? WaitForSessionEstablished() => IsAlive(nameof(WaitForSessionEstablished)) ? waitForSessionCompletionSource.Task : null;

    void CreateSession()
    {
        isAuthenticated = false;
        var client = FormattableString.Invariant($" cid:{(int)DeviceInfo.ClientId}");
        if (SendRequest($"5 session access_token:{accessToken}{client}", "5 session" + client).IsSuccessful) return;

        Log<ParleyClient>.Warn("Failed to establish a new session.");
        AttemptToReestablishSession();
    }

    /// <summary>Requests the session again over a new connection, unless that is already happening or has happened too often.</summary>
    void AttemptToReestablishSession()
    {
        if (reestablishingSession) return;
        if (reestablishSessionAttemptsCount < settings.MaxReestablishSessionAttempts)
        {
            reestablishingSession = true;
            isAuthenticated = false;
            reestablishSessionAttemptsCount++;
            ForceReconnect();
        }
        else OnEstablishingSessionFailed(CreateSessionMaxAttempsReached);
    }

    void OnEstablishingSessionFailed(ParleyError error) => EstablishingSessionFailed?.Invoke(this, error);

    // ---- Connection ----

    public override bool Connect() => IsAlive(nameof(Connect)) && BeginConnecting() && transport.Connect();

    public override bool Reconnect() => IsAlive(nameof(Reconnect)) && BeginConnecting() && transport.Reconnect();

    public override void ForceReconnect()
    {
        if (IsAlive(nameof(ForceReconnect))) forceDisconnectWanted = true;
    }

    public override void Disconnect()
    {
        if (!IsAlive(nameof(Disconnect))) return;

        disconnectionWanted = true;
        reconnectWanted = false;
        if (transport.State is State.Connecting or State.Connected) transport.Disconnect();
        monitor = false;
    }

    public override bool IsConnected() => IsAlive(nameof(IsConnected)) && transport.State is State.Connected;

    public override void OnApplicationPause(bool pause)
    {
        if (!IsAlive(nameof(OnApplicationPause))) return;

        Log<ParleyClient>.Info("App {0}.", pause ? "paused" : "resumed");
        if (pause || transport.State is not State.Connected) return;
        Log<ParleyClient>.Debug("Sending ping");
        SendPing();
    }

    bool BeginConnecting()
    {
        var state = transport.State;
        if (!Preconditions.True(state is State.Disconnected, wrongState, state, State.Disconnected)) return false;

        reconnectWanted = disconnectionWanted = forceDisconnectWanted = false;   // these were set for the previous connection
        monitor = true;
        lastMessageReceived = Now();
        return true;
    }

    void HandleStateChange(object? sender, StateChangeEventArgs args)
    {
        Log<ParleyClient>.Trace("Handle state change - {0}", args.State);

        // State changes arrive here in the next frame. If the state has changed again by then, this change needs no reaction.
        if (args.State == transport.State)
        {
            if (args.State is State.Connected) OnConnected();
            else if (args.State is State.Disconnected && !disconnectionWanted) OnConnectionLost();
        }
        StateChanged?.Invoke(sender, args);
    }

    void OnConnected()
    {
        connectedAt = lastPingSent = Now();
        if (accessToken is not null) CreateSession();
    }

    void OnConnectionLost()
    {
        if (IsStable(connectedAt)) delayedAttempts = 0;
        connectedAt = null;
        if (settings.MaxReconnectionAttempts is ParleySettings.UnlimitedRetryAttempts || reconnectionAttempts < settings.MaxReconnectionAttempts)
        {
            reconnectWanted = true;
            nextReconnectionTime = Now();
            if (delayedAttempts == 0) return;   // after a stable connection, the first reconnect has no delay
            previousDelay = ReconnectionDelay.Next(settings, delayedAttempts, previousDelay);
            nextReconnectionTime += previousDelay;
        }
        else
        {
            Log<ParleyClient>.Info("Cannot establish connection with server in {0} attempts.", reconnectionAttempts);
            monitor = false;
            ConnectionPermanentlyFailed?.Invoke(this, EventArgs.Empty);
        }
    }

    /// <summary>Runs in every frame: pings a service that is silent, drops a dead connection, and reconnects when the delay is over.</summary>
    void MonitorNetworkStatus()
    {
        var now = Now();
        if (monitor && !reconnectWanted)
        {
            var state = transport.State;
            var idle = now - lastMessageReceived;
            if (state is State.Connected && idle >= settings.PingTimeout && now - lastPingSent >= settings.PingInterval) SendPing();
            if (!reconnectWanted && idle >= settings.ServiceTimeout) forceDisconnectWanted = true;
            if (!forceDisconnectWanted) return;

            if (state is State.Connecting or State.Connected)
            {
                monitor = false;
                transport.Disconnect();
            }
            forceDisconnectWanted = false;
        }
        else if (reconnectWanted && now >= nextReconnectionTime)
        {
            reconnectWanted = false;
            reconnectionAttempts++;
            delayedAttempts++;
            Reconnect();
        }
    }

    void SendPing()
    {
        lastPingSent = Now();
        SendRequest("5 ping");
    }

    /// <param name="msg">The command.</param>
    /// <param name="logged">The command without its secrets, for the log; null to log the command itself.</param>
    Result<ParleyError> SendRequest(string msg, string? logged = null)
    {
        if (isDisposed) return Result<ParleyError>.Error(ClientDisposed, "ParleyClient is disposed");

        Log<ParleyClient>.Trace("Sending command via {0}: ", logged ?? msg);
        var state = transport.State;
        if (!Preconditions.True(state is State.Connected, wrongState, state, State.Connected))
            return Result<ParleyError>.Error(TransportStateIncorrect, string.Format(CultureInfo.InvariantCulture, wrongState, state, State.Connected));

        transport.Send(msg);
        return Result<ParleyError>.Success();
    }

    /// <summary>Returns the current time. If the system's clock was set back, all stored times are moved back, too.</summary>
    DateTime Now()
    {
        var now = TimeUtil.CurrentDateTime();
        if (now < lastReading)
        {
            var back = lastReading - now;
            lastMessageReceived -= back;
            lastPingSent -= back;
            nextReconnectionTime -= back;
            connectedAt -= back;
            renewedAt -= back;
        }
        return lastReading = now;
    }

    bool IsStable(DateTime? since) => Now() - since >= stableAfter;

    protected override void Dispose(bool disposing)
    {
        if (!disposing || isDisposed) return;

        isDisposed = true;
        handlers.Clear();
        if (heartBeat is not null)
        {
            heartBeat.HeartBeat -= MonitorNetworkStatus;
            heartBeat.Dispose();
        }
        monitor = false;
        if (transport is not null)
        {
            transport.StateChanged -= HandleStateChange;
            transport.MessageReceived -= ProcessMessage;
            transport.Dispose();
        }
        waitForSessionCompletionSource.TrySetCanceled();
    }

    bool IsAlive(string method) => Preconditions.False(isDisposed, disposedMessage, "Method", method);
}
