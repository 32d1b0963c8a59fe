using System.Buffers;
using System.IO.Pipelines;
using System.Net.WebSockets;
using System.Text;

namespace Tallowmere.Backend.Parley;

/// <summary>Carries texts of one line each to a client and back.</summary>
abstract class Wire
{
    /// <summary>In bytes. No client has that much to say.</summary>
    protected const int LongestCommand = 64 << 10;

    /// <summary>The next text of the client; null when it has left.</summary>
    public abstract Task<string?> Read(CancellationToken ending);

    /// <summary>Sends a text, or a piece of one that never ends.</summary>
    public abstract Task Write(string text, bool whole, CancellationToken ending);

    /// <summary>Says goodbye, where that is the custom.</summary>
    public virtual Task Close() => Task.CompletedTask;
}

/// <summary>Texts end with a bare line feed: clients take a carriage return for a part of the text.</summary>
sealed class TcpWire(IDuplexPipe pipe) : Wire
{
    public override async Task<string?> Read(CancellationToken ending)
    {
        while (true)
        {
            var read = await pipe.Input.ReadAsync(ending);
            if (read.Buffer.PositionOf((byte)'\n') is { } end)
            {
                var text = Encoding.UTF8.GetString(read.Buffer.Slice(0, end));
                pipe.Input.AdvanceTo(read.Buffer.GetPosition(1, end));
                return text.TrimEnd('\r');
            }

            if (read.IsCompleted || read.Buffer.Length > LongestCommand)
                return null;

            pipe.Input.AdvanceTo(read.Buffer.Start, read.Buffer.End);
        }
    }

    public override async Task Write(string text, bool whole, CancellationToken ending) =>
        await pipe.Output.WriteAsync(Encoding.UTF8.GetBytes(whole ? text + '\n' : text), ending);
}

/// <summary>Texts are frames.</summary>
sealed class WebSocketWire(WebSocket socket) : Wire
{
    readonly byte[] buffer = new byte[LongestCommand];

    public override async Task<string?> Read(CancellationToken ending)
    {
        for (var length = 0; length < buffer.Length;)
        {
            var part = await socket.ReceiveAsync(buffer.AsMemory(length), ending);
            length += part.Count;
            if (part.MessageType == WebSocketMessageType.Close)
                return null;

            if (part.EndOfMessage)
                return Encoding.UTF8.GetString(buffer, 0, length);
        }

        return null;
    }

    public override async Task Write(string text, bool whole, CancellationToken ending) =>
        await socket.SendAsync(Encoding.UTF8.GetBytes(text).AsMemory(), WebSocketMessageType.Text, whole, ending);

    public override Task Close() => socket.CloseOutputAsync(WebSocketCloseStatus.NormalClosure, "", CancellationToken.None);
}
