using System.Buffers;
using System.Net;
using System.Text;

namespace Vessel.Net;

/// <summary>The body of a request, and the progress of sending it.</summary>
public sealed class UploadHandler(byte[] data)
{
    /// <summary>The share that was sent, from 0 to 1.</summary>
    public float Progress { get; private set; }

    internal HttpContent Content => new Body(this, data);

    sealed class Body(UploadHandler handler, byte[] data) : HttpContent
    {
        const int Piece = 16 * 1024;

        protected override async Task SerializeToStreamAsync(Stream stream, TransportContext? context, CancellationToken stop)
        {
            for (var sent = 0; sent < data.Length; handler.Progress = (float)sent / data.Length)
            {
                var piece = data.AsMemory(sent, Math.Min(Piece, data.Length - sent));
                await stream.WriteAsync(piece, stop).ConfigureAwait(false);
                sent += piece.Length;
            }
        }

        protected override Task SerializeToStreamAsync(Stream stream, TransportContext? context) => SerializeToStreamAsync(stream, context, default);

        protected override bool TryComputeLength(out long length)
        {
            length = data.Length;
            return true;
        }
    }
}

/// <summary>Loads the body of a response into memory.</summary>
public sealed class DownloadHandler
{
    const int Piece = 16 * 1024;

    /// <summary>The greatest length of a body in bytes. Longer ones are refused, since they could fill the memory.</summary>
    const int MaxLength = 32 << 20;

    /// <summary>The share that has arrived, from 0 to 1. If the length is unknown, it only approaches 1.</summary>
    public float Progress { get; private set; }

    /// <summary>The body. Empty until all of it has arrived.</summary>
    public byte[] Data { get; set; } = [];

    public string Text => Encoding.UTF8.GetString(Data);

    internal async Task Take(HttpContent content, CancellationToken stop)
    {
        var length = content.Headers.ContentLength;
        Check(length ?? 0);
        using var stream = await content.ReadAsStreamAsync(stop).ConfigureAwait(false);
        using var memory = new MemoryStream((int)Math.Min(length ?? 0, Piece));   // the announced length may be wrong
        var piece = ArrayPool<byte>.Shared.Rent(Piece);
        try
        {
            while (await stream.ReadAsync(piece, stop).ConfigureAwait(false) is > 0 and var read)
            {
                Check(memory.Length + read);
                memory.Write(piece, 0, read);
                Progress = (float)memory.Length / (length ?? memory.Length + Piece);
            }
        }
        finally { ArrayPool<byte>.Shared.Return(piece); }
        Data = memory.Length == memory.Capacity ? memory.GetBuffer() : memory.ToArray();
        Progress = 1;

        static void Check(long length)
        {
            if (length > MaxLength) throw new HttpRequestException(HttpRequestError.InvalidResponse, "The answer is too long.");
        }
    }
}
