/*
 * Adapts the engine's WebSocketClient to WebSocketBase. Connect checks its arguments, creates the
 * client, subscribes to its events and starts it; the handlers then log each event and pass it on
 * through the base class's Fire methods. Send and Close act on the client that Connect made, so
 * before Connect or after Dispose they stop at the null check. The argument checks and handlers
 * are protected because the derived test socket reuses them without a client.
 */
using System.Net.WebSockets;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel.Net;

namespace Quarro.Core.WebSocket;

/// <summary>Wraps the engine's web socket.</summary>
public class WebSocketClientWrapper : WebSocketBase
{
    WebSocketClient? websocket;

    /// <summary>
    /// Without a client, before Connect or after Dispose, the value is null and falls to the last
    /// arm, Closed, as do the client's own closed and aborted states.
    /// </summary>
    public override ReadyState ReadyState => websocket?.State switch
    {
        WebSocketState.None or WebSocketState.Connecting => ReadyState.Connecting,
        WebSocketState.Open => ReadyState.Open,
        WebSocketState.CloseSent or WebSocketState.CloseReceived => ReadyState.Closing,
        _ => ReadyState.Closed,
    };

    public override void Connect(Uri url, string[] protocols)
    {
        if (!CanConnect(url, protocols)) return;

        // BeforeReading is passed on here, so a value set after Connect does not reach this
        // client.
        websocket = new(url, protocols) { BeforeReading = BeforeReading };
        // The handlers are attached before the client connects, so that an event raised early is
        // not missed.
        websocket.Opened += OnOpenHandler;
        websocket.TextReceived += text => OnMessageHandler(text);
        websocket.DataReceived += data => OnMessageHandler(data);
        websocket.Closed += OnCloseHandler;
        websocket.Failed += OnErrorHandler;
        websocket.Connect();
    }

    public override void Send(string data)
    {
        if (Preconditions.NotNull(websocket, "websocket") && CanSend(data)) websocket.Send(data);
    }

    public override void Send(byte[] data)
    {
        if (Preconditions.NotNull(websocket, "websocket") && CanSend(data)) websocket.Send(data);
    }

    public override void Close(ushort code, string reason)
    {
        if (!Preconditions.NotNull(websocket, "websocket")) return;
        Log<WebSocketClientWrapper>.Trace("Close {0}, {1}", code, reason);
        websocket.Close(code, reason);
    }

    protected override void Dispose(bool disposing)
    {
        Log<WebSocketClientWrapper>.Trace("Dispose");
        if (!disposing) return;
        websocket?.Dispose();
        websocket = null;
    }

    protected static bool CanConnect(Uri url, string[] protocols)
    {
        // Both arguments are checked before the result is read, so a call with two nulls runs into
        // both checks.
        var checks = new MultiPreconditions();
        checks.NotNull(url, "url");
        checks.NotNull(protocols, "protocols");
        if (!checks.IsSuccessful) return false;
        Log<WebSocketClientWrapper>.Trace("Connect url {0}", LogText.Address(url.AbsoluteUri));
        return true;
    }

    protected static bool CanSend(string data)
    {
        if (!Preconditions.NotNull(data, "data")) return false;
        // Only the length is logged, which keeps the contents of messages out of the log.
        Log<WebSocketClientWrapper>.Trace("Send string length {0}", data.Length);
        return true;
    }

    protected static bool CanSend(byte[] data)
    {
        if (!Preconditions.NotNull(data, "data")) return false;
        Log<WebSocketClientWrapper>.Trace("Sending byte[] length {0}", data.Length);
        return true;
    }

    protected void OnOpenHandler()
    {
        Log<WebSocketClientWrapper>.Trace("OnOpen");
        FireOnOpen(new());
    }

    protected void OnMessageHandler(Either<string, byte[]> data)
    {
        var (kind, length) = data.Match(static text => ("string", text.Length), static bytes => ("byte[]", bytes.Length));
        Log<WebSocketClientWrapper>.Trace("OnMessageHandler {0} length {1}", kind, length);
        FireOnMessage(new(data));
    }

    protected void OnCloseHandler(ushort code, string reason, bool wasClean)
    {
        Log<WebSocketClientWrapper>.Trace("OnCloseHandler - {0}, {1}, {2}", code, reason, wasClean);
        FireOnClose(new(code, reason, wasClean));
    }

    /// <summary>
    /// The message goes to the log alone, because the event's arguments have no field for it.
    /// </summary>
    protected void OnErrorHandler(string message)
    {
        Log<WebSocketClientWrapper>.Trace("OnErrorHandler - {0}", message);
        FireOnError(new());
    }
}
