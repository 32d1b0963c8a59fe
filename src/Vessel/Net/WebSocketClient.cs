using System.Net.WebSockets;
using System.Text;

namespace Vessel.Net;

/// <summary>A web socket that raises events on any thread. It can be connected once.</summary>
public sealed class WebSocketClient : IDisposable
{
    /// <summary>The code that <see cref="Closed"/> reports if the server has closed the connection without one.</summary>
    public const ushort NoCode = 1005;

    /// <summary>The code that <see cref="Closed"/> reports if the connection was lost.</summary>
    const ushort Abnormal = 1006;

    /// <summary>The greatest length of a received message in bytes. A longer one could fill the memory, so it ends the connection.</summary>
    const int LongestMessage = 1 << 20;

    readonly Uri address;
    readonly ClientWebSocket socket = new();
    readonly CancellationTokenSource ending = new();
    readonly SemaphoreSlim sending = new(1);   // lets one message be sent at a time, in order

    public WebSocketClient(Uri address, IEnumerable<string> protocols)
    {
        this.address = address;
        foreach (var protocol in protocols) socket.Options.AddSubProtocol(protocol);
    }

    /// <summary>Awaited before each message is read, so that a listener can delay the next one. Null for no delay.</summary>
    public Func<Task>? BeforeReading { get; init; }

    public event Action? Opened;
    public event Action<string>? TextReceived;
    public event Action<byte[]>? DataReceived;

    /// <summary>Raised once, at the end of a connection, with the code, the reason, and whether it was closed properly.</summary>
    public event Action<ushort, string, bool>? Closed;

    /// <summary>Raised with a message when an operation has failed. If the connection could not be opened, <see cref="Closed"/> is not raised.</summary>
    public event Action<string>? Failed;

    public WebSocketState State => socket.State;

    public void Connect() => _ = Task.Run(Run);

    public void Send(string text) => Send(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text);

    public void Send(byte[] data) => Send(data, WebSocketMessageType.Binary);

    /// <summary>Closes the connection after everything that was sent before.</summary>
    public void Close(ushort code, string reason) => _ = InTurn(() => socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, ending.Token));

    /// <summary>Ends the connection at once. No event is raised after that.</summary>
    public void Dispose()
    {
        Opened = null;
        (TextReceived, DataReceived, Closed, Failed) = (null, null, null, null);
        ending.Cancel();
        socket.Dispose();
    }

    async Task Run()
    {
        if (!await Try(() => socket.ConnectAsync(address, ending.Token)).ConfigureAwait(false)) return;
        Raise(() => Opened?.Invoke());
        if (!await Try(Receive).ConfigureAwait(false)) Raise(() => Closed?.Invoke(Abnormal, "", false));
    }

    async Task Receive()
    {
        var piece = new byte[16 * 1024];
        using var message = new MemoryStream();
        while (true)
        {
            if (message.Length == 0 && BeforeReading is { } ready) await ready().ConfigureAwait(false);
            var part = await socket.ReceiveAsync(piece, ending.Token).ConfigureAwait(false);
            if (part.MessageType is WebSocketMessageType.Close) break;

            message.Write(piece, 0, part.Count);
            if (message.Length > LongestMessage)
            {
                socket.Abort();
                throw new InvalidDataException("The message is too long.");
            }
            if (!part.EndOfMessage) continue;
            var data = message.ToArray();
            if (part.MessageType is WebSocketMessageType.Text) Raise(() => TextReceived?.Invoke(Encoding.UTF8.GetString(data)));
            else Raise(() => DataReceived?.Invoke(data));
            message.SetLength(0);
        }

        if (socket.State is WebSocketState.CloseReceived)
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", ending.Token).ConfigureAwait(false);
        Raise(() => Closed?.Invoke((ushort)(socket.CloseStatus ?? (WebSocketCloseStatus)NoCode), socket.CloseStatusDescription ?? "", true));
    }

    void Send(byte[] data, WebSocketMessageType type) => _ = InTurn(() => socket.SendAsync(data, type, endOfMessage: true, ending.Token));

    /// <summary>Runs an operation after those that were started before.</summary>
    async Task InTurn(Func<Task> operation)
    {
        await sending.WaitAsync().ConfigureAwait(false);
        await Try(operation).ConfigureAwait(false);
        sending.Release();
    }

    /// <summary>Runs an operation and returns whether it succeeded. If not, raises <see cref="Failed"/>.</summary>
    async Task<bool> Try(Func<Task> operation)
    {
        try
        {
            await operation().ConfigureAwait(false);
            return true;
        }
        catch (Exception e)
        {
            Raise(() => Failed?.Invoke(e.Message));
            return false;
        }
    }

    /// <summary>Raises an event. Exceptions of listeners are logged, and do not end the connection.</summary>
    static void Raise(Action listeners) => Guard.Run(listeners, static raise => raise());
}
