using System.Buffers;
using System.IO.Pipelines;
using System.Net.WebSockets;
using System.Text;

namespace Tallowmere.Backend.Parley;

/// <summary>A connection that transfers texts of one line each between client and server.</summary>
abstract class Wire
{
    /// <summary>The greatest length of a client's text, in bytes. Commands are much shorter.</summary>
    protected const int LongestCommand = 64 << 10;

    /// <summary>Returns the client's next text; null if the client has disconnected or its text is too long.</summary>
    public abstract Task<string?> Read(CancellationToken ending);

    /// <summary>Sends a text, or only the beginning of one if <paramref name="whole"/> is false.</summary>
    public abstract Task Write(string text, bool whole, CancellationToken ending);

    /// <summary>Announces the end of the connection, if the protocol allows that.</summary>
    public virtual Task Close() => Task.CompletedTask;
}

/// <summary>Transfers texts over TCP. They end with a line feed alone, because clients treat a carriage return as part of the text.</summary>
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

/// <summary>Transfers texts over a web socket, each as a message.</summary>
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
