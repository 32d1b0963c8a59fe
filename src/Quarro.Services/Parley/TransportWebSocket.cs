/*
 * Keeps one web socket at a time and maps its events to the states of the base class. OpenSocket
 * attaches the handlers and starts connecting, OnOpenHandler enters Connected, and
 * OnMessageHandler passes texts to the dispatcher. Disconnect on an open socket only asks for a
 * close; the state stays Disconnecting until a close or error event, a timeout or a second
 * Disconnect calls Cleanup. The handlers run through RunFor, which takes StateLock and ignores
 * events whose sender is not the current socket.
 */
using System.Text;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Core.WebSocket;
using ITimer = Quarro.Core.Util.ITimer;

namespace Quarro.Qdk.Services.Parley;

/// <summary>Sends and receives texts over a web socket, one per message.</summary>
public sealed class TransportWebSocket : TransportCommon
{
    /// <summary>
    /// The status code that the web socket protocol defines for a regular close.
    /// </summary>
    const ushort normalClosure = 1000;

    /// <summary>How long to wait for the service to confirm that the connection is closed.</summary>
    static readonly TimeSpan closeTimeout = TimeSpan.FromSeconds(5);

    readonly WebSocketFactoryBase webSocketFactory = null!;
    readonly Uri uri = null!;
    WebSocketBase? socket;
    /// <summary>
    /// Runs only while a requested close awaits its confirmation; null otherwise.
    /// </summary>
    ITimer? closing;

    public TransportWebSocket(ThreadDispatcherBase threadDispatcher, ParleySettings settings, WebSocketFactoryBase webSocketFactory) : base(threadDispatcher, settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(threadDispatcher, "Object:\"{0}\" in method:\"{1}\"", "threadDispatcher", nameof(TransportWebSocket));
        checks.NotNull(settings, "Object:\"{0}\" in method:\"{1}\"", "settings", nameof(TransportWebSocket));
        checks.NotNull(webSocketFactory, "Object:\"{0}\" in method:\"{1}\"", "webSocketFactory", nameof(TransportWebSocket));
        if (checks.IsSuccessful) (uri, this.webSocketFactory) = (settings.WebSocketUri, webSocketFactory);
    }

    protected override object? Socket => socket;

    protected override void OpenSocket()
    {
        Log<TransportWebSocket>.Debug("Connecting to {0}", LogText.Address(uri.AbsoluteUri));
        // Set before the handlers can fire, since RunFor compares each sender with this field.
        socket = webSocketFactory.New();
        // Lets the base class hold back reading while too much received text waits for the
        // dispatcher.
        socket.BeforeReading = WaitForRoom;
        // The handlers are attached before Connect, so that an event raised during that call is
        // not missed.
        socket.OnOpen += OnOpenHandler;
        socket.OnMessage += OnMessageHandler;
        socket.OnClose += OnCloseHandler;
        socket.OnError += OnErrorHandler;
        socket.Connect(uri, []);
    }

    public override void Disconnect()
    {
        lock (StateLock)
        {
            if (IsDisposed) return;
            switch (State)
            {
                case State.Disconnected:
                    Log<TransportWebSocket>.Info("Attempted to disconnect while already disconnected");
                    break;
                // Needs both the state and the socket to be open. If the socket has already begun
                // to close by itself, the last case cleans up without waiting.
                case State.Connected when socket is { ReadyState: ReadyState.Open } open:
                    Log<TransportWebSocket>.Debug("Gracefully disconnecting from {0}", uri);
                    TransitionState(State.Connected, State.Disconnecting);
                    // Started before Close: should the close event arrive during that call,
                    // Cleanup finds the timer and cancels it. The action is bound to this socket,
                    // so a late timer cannot end a newer connection.
                    closing = StartTimer(closeTimeout, () => RunFor(open, "Error cleanup the socket", Cleanup));
                    open.Close(normalClosure, "");
                    break;
                // Reached while connecting, or by a second call while Disconnecting, which thus
                // cuts the wait short.
                case var state:
                    Log<TransportWebSocket>.Warn("Forcibly disconnecting from {0} in state {1}", uri, state);
                    Cleanup();
                    break;
            }
        }
    }

    public override void Send(string msg)
    {
        if (!IsAlive(nameof(Send))) return;
        lock (StateLock)
        {
            // The pattern keeps the checked socket in a local, so the action sends on that one. If
            // Send throws, RunFor logs it and disconnects.
            if (State is State.Connected && socket is { ReadyState: ReadyState.Open } open) RunFor(open, "Failed to begin send", () => open.Send(msg));
            else Log<TransportWebSocket>.Warn("Attempting to send a message while disconnected.");
        }
    }

    protected override void Cleanup()
    {
        lock (StateLock)
        {
            var ended = socket;
            // Cleared before the socket is given up, so events it raises while closing are ignored
            // by RunFor and cannot start a second cleanup.
            socket = null;
            try
            {
                closing?.Cancel();
                if (ended is not null) GiveUp(ended);
            }
            catch (Exception e) { Log<TransportWebSocket>.Error("Error cleanup the socket", e); }
            // The timer and the socket are both cleared before SetState, because a listener that
            // is called at once may connect again and would lose its new socket.
            closing = null;
            SetState(State.Disconnected);
        }
    }

    /// <summary>Removes the handlers of a socket. An open socket is closed in the regular way, any other one is disposed, so that it does not open later.</summary>
    void GiveUp(WebSocketBase ended)
    {
        // Detached first, so the old socket no longer refers to this transport through its events.
        ended.OnOpen -= OnOpenHandler;
        ended.OnMessage -= OnMessageHandler;
        ended.OnClose -= OnCloseHandler;
        ended.OnError -= OnErrorHandler;
        if (ended.ReadyState is ReadyState.Open) ended.Close(normalClosure, "");
        else ended.Dispose();
    }

    void OnOpenHandler(object? sender, WebSocketOpenEventArgs args) => RunFor(sender, "OnOpenHandler exception", () =>
    {
        Log<TransportWebSocket>.Info("OnOpenHandler");
        // The socket cannot be null here: RunFor has just matched it with the sender, under the
        // same lock.
        if (socket!.ReadyState is not ReadyState.Open)
        {
            Log<TransportWebSocket>.Info("Connection to {0} failed, current state: {1}", uri, socket.ReadyState);
            Cleanup();
        }
        else if (TransitionState(State.Connecting, State.Connected))
            Log<TransportWebSocket>.Debug("Connected to {0} in {1}ms", uri, MillisecondsConnecting);
        else
        {
            Log<TransportWebSocket>.Debug("Aborting connection due to invalid state transition");
            Cleanup();
        }
    });

    void OnMessageHandler(object? sender, WebSocketMessageEventArgs args) => RunFor(sender, "Failed to receive data", () =>
    {
        Log<TransportWebSocket>.Trace("OnMessageHandler");
        // Messages that arrive after Disconnect has begun are dropped without a log entry. Binary
        // data is decoded as UTF-8; an empty text is raised like any other, and only null leads to
        // the warning.
        if (socket!.ReadyState is not ReadyState.Open) Log<TransportWebSocket>.Debug("client disconnected while reading data, current state: {0}", socket.ReadyState);
        else if (State is not State.Connected) return;
        else if (args.Data?.Match(static text => text, Encoding.UTF8.GetString) is { } message) InvokeMessageReceived(message);
        else Log<TransportWebSocket>.Warn("null message data");
    });

    void OnCloseHandler(object? sender, WebSocketCloseEventArgs args) => End(sender, "OnCloseHandler, transition state: {0}, socket state: {1} ");

    void OnErrorHandler(object? sender, WebSocketErrorEventArgs args) => End(sender, "OnErrorHandler, transition state: {0}, socket state: {1} ");

    /// <summary>
    /// Shared by close and error events, since either one ends the connection. After a requested
    /// close this completes the step from Disconnecting to Disconnected; from Connected it goes
    /// there directly.
    /// </summary>
    void End(object? sender, string message) => RunFor(sender, "Error cleanup the socket", () =>
    {
        // Logged before Cleanup, which clears the socket and changes the state.
        Log<TransportWebSocket>.Info(message, State, socket?.ReadyState.ToString() ?? "n/a");
        Cleanup();
    });

    protected override bool IsAlive(string method) => Preconditions.False(IsDisposed, "TransportWebSocket object is disposed. {0}:\"{1}\"", "Method", method);
}
