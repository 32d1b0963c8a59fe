/*
 * Answers Connect, Send and Close by calling the inherited event handlers directly, and keeps its
 * own state in readyState. The inherited client is never created, so the members that need one are
 * overridden here.
 */
using System.Text;
using Quarro.Core.QLogger;
using Vessel.Net;

namespace Quarro.Core.WebSocket;

/// <summary>A web socket for tests, without a connection. It returns everything that is sent, as text; the text "error" raises an error.</summary>
public sealed class WebSocketClientWrapperNoOp : WebSocketClientWrapper
{
    ReadyState readyState = ReadyState.Closed;

    public override ReadyState ReadyState => readyState;

    public override void Connect(Uri url, string[] protocols)
    {
        if (!CanConnect(url, protocols)) return;
        // The open event is raised on a thread-pool thread, whereas Send and Close raise theirs on
        // the caller's thread before they return.
        Task.Run(OnOpenHandler);
        readyState = ReadyState.Open;
    }

    public override void Send(string data)
    {
        if (!CanSend(data)) return;
        if (data.Equals("ERROR", StringComparison.OrdinalIgnoreCase)) OnErrorHandler("Test WebSocket Error");
        else OnMessageHandler(data);
    }

    public override void Send(byte[] data)
    {
        // Bytes come back as text even if they spell "error".
        if (CanSend(data)) OnMessageHandler(Encoding.UTF8.GetString(data));
    }

    public override void Close(ushort code, string reason)
    {
        Log<WebSocketClientWrapper>.Trace("Close {0}, {1}", code, reason);
        readyState = ReadyState.Closed;
        OnCloseHandler(WebSocketClient.NoCode, "", true);
    }
}
