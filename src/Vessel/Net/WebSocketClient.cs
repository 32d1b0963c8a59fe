using System.Net.WebSockets;
using System.Text;

namespace Vessel.Net;

/// <summary>A web socket that tells what happens to it by events, which come on any thread. Connected once.</summary>
public sealed class WebSocketClient : IDisposable
{
    /// <summary>What a close says that came without a code.</summary>
    public const ushort NoCode = 1005;

    const ushort Abnormal = 1006;

    /// <summary>In bytes. Whoever sends more at once is not to be trusted with this machine's memory: the connection is broken off.</summary>
    const int LongestMessage = 1 << 20;

    readonly Uri address;
    readonly ClientWebSocket socket = new();
    readonly CancellationTokenSource ending = new();
    readonly SemaphoreSlim sending = new(1);   // one at a time, in the order in which they were given

    public WebSocketClient(Uri address, IEnumerable<string> protocols)
    {
        this.address = address;
        foreach (var protocol in protocols) socket.Options.AddSubProtocol(protocol);
    }

    /// <summary>Awaited before each message is read, so that a listener can have the other side wait.</summary>
    public Func<Task>? BeforeReading { get; init; }

    public event Action? Opened;
    public event Action<string>? TextReceived;
    public event Action<byte[]>? DataReceived;

    /// <summary>Comes once, at the end of every connection: the code, the reason, and whether both sides agreed.</summary>
    public event Action<ushort, string, bool>? Closed;

    /// <summary>Says what went wrong. Without a connection, no close follows.</summary>
    public event Action<string>? Failed;

    public WebSocketState State => socket.State;

    public void Connect() => _ = Task.Run(Run);

    public void Send(string text) => Send(Encoding.UTF8.GetBytes(text), WebSocketMessageType.Text);

    public void Send(byte[] data) => Send(data, WebSocketMessageType.Binary);

    /// <summary>Asks the other side to end the connection, after what was sent before.</summary>
    public void Close(ushort code, string reason) => _ = InTurn(() => socket.CloseOutputAsync((WebSocketCloseStatus)code, reason, ending.Token));

    /// <summary>Breaks off what still runs; no event comes after that.</summary>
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
        Tell(() => Opened?.Invoke());
        if (!await Try(Receive).ConfigureAwait(false)) Tell(() => Closed?.Invoke(Abnormal, "", false));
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
            if (part.MessageType is WebSocketMessageType.Text) Tell(() => TextReceived?.Invoke(Encoding.UTF8.GetString(data)));
            else Tell(() => DataReceived?.Invoke(data));
            message.SetLength(0);
        }

        if (socket.State is WebSocketState.CloseReceived)
            await socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", ending.Token).ConfigureAwait(false);
        Tell(() => Closed?.Invoke((ushort)(socket.CloseStatus ?? (WebSocketCloseStatus)NoCode), socket.CloseStatusDescription ?? "", true));
    }

    void Send(byte[] data, WebSocketMessageType type) => _ = InTurn(() => socket.SendAsync(data, type, endOfMessage: true, ending.Token));

    async Task InTurn(Func<Task> operation)
    {
        await sending.WaitAsync().ConfigureAwait(false);
        await Try(operation).ConfigureAwait(false);
        sending.Release();
    }

    async Task<bool> Try(Func<Task> operation)
    {
        try
        {
            await operation().ConfigureAwait(false);
            return true;
        }
        catch (Exception e)
        {
            Tell(() => Failed?.Invoke(e.Message));
            return false;
        }
    }

    /// <summary>A listener that fails does not end the connection.</summary>
    static void Tell(Action listeners) => Guard.Run(listeners, static tell => tell());
}
