using Quarro.Core.Util;

namespace Quarro.Core.WebSocket;

public enum ReadyState : ushort { Connecting, Open, Closing, Closed }

/// <summary>A web socket. Its events are raised on any thread.</summary>
public abstract class WebSocketBase : IDisposable
{
    public event EventHandler<WebSocketOpenEventArgs>? OnOpen;
    public event EventHandler<WebSocketMessageEventArgs>? OnMessage;
    public event EventHandler<WebSocketCloseEventArgs>? OnClose;
    public event EventHandler<WebSocketErrorEventArgs>? OnError;

    /// <summary>Awaited before each message is read, so that the receiver can slow down the sender. Set it before <see cref="Connect"/>.</summary>
    public Func<Task>? BeforeReading { get; set; }

    public abstract ReadyState ReadyState { get; }

    public abstract void Connect(Uri url, string[] protocols);
    public abstract void Send(string data);
    public abstract void Send(byte[] data);
    public abstract void Close(ushort code, string reason);

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }

    protected void FireOnOpen(WebSocketOpenEventArgs args) => OnOpen?.Invoke(this, args);
    protected void FireOnMessage(WebSocketMessageEventArgs args) => OnMessage?.Invoke(this, args);
    protected void FireOnClose(WebSocketCloseEventArgs args) => OnClose?.Invoke(this, args);
    protected void FireOnError(WebSocketErrorEventArgs args) => OnError?.Invoke(this, args);
}

public class WebSocketOpenEventArgs : EventArgs;

public class WebSocketMessageEventArgs(Either<string, byte[]> data) : EventArgs
{
    public Either<string, byte[]> Data { get; } = data;
}

public class WebSocketCloseEventArgs(ushort code, string reason, bool wasClean) : EventArgs
{
    public ushort Code { get; } = code;
    public string Reason { get; } = reason;
    public bool WasClean { get; } = wasClean;
}

/// <summary>The data of the event that the connection failed. The reason is in the log.</summary>
public class WebSocketErrorEventArgs : EventArgs;

public abstract class WebSocketFactoryBase
{
    public WebSocketBase New() => CreateWebSocket();

    protected abstract WebSocketBase CreateWebSocket();
}

public sealed class WebSocketFactory : WebSocketFactoryBase
{
    protected override WebSocketBase CreateWebSocket() => new WebSocketClientWrapper();
}

/// <summary>Creates sockets for tests, which return everything that is sent.</summary>
public sealed class WebSocketTestFactory : WebSocketFactoryBase
{
    protected override WebSocketBase CreateWebSocket() => new WebSocketClientWrapperNoOp();
}
