using System.Net;
using System.Net.Sockets;
using System.Security.Cryptography;
using System.Text;

namespace Vessel.Net;

/// <summary>
/// Serves an address on this computer that redirects one visitor to a secret address. Browsers receive the address to open on their command line,
/// which every user of the computer can read.
/// </summary>
static class OneTimeAddress
{
    /// <summary>How long the address works. A browser may take long to start, and a player to copy the address.</summary>
    static readonly TimeSpan lifetime = TimeSpan.FromMinutes(10);

    const int longestRequest = 16 * 1024;

    /// <summary>Starts a local server for one redirect to <paramref name="target"/>, and returns its address.</summary>
    public static Uri LeadTo(Uri target)
    {
        var listener = new TcpListener(IPAddress.Loopback, 0);
        listener.Start();
        var path = "/" + RandomNumberGenerator.GetHexString(32, lowercase: true);
        _ = Task.Run(() => Wait(listener, path, target));
        return new($"http://{listener.LocalEndpoint}{path}");
    }

    static async Task Wait(TcpListener listener, string path, Uri target)
    {
        using var end = new CancellationTokenSource(lifetime);
        using (listener)
        {
            try
            {
                while (true) _ = Answer(await listener.AcceptTcpClientAsync(end.Token).ConfigureAwait(false), path, target, end);
            }
            catch (Exception e) when (e is OperationCanceledException or SocketException) { }
        }
    }

    /// <summary>
    /// Handles a connection: redirects the first request for the expected path, and answers all others with 404. Browsers may open several
    /// connections and use only one.
    /// </summary>
    static async Task Answer(TcpClient visitor, string path, Uri target, CancellationTokenSource end)
    {
        try
        {
            using (visitor)
            {
                var stream = visitor.GetStream();
                var isExpected = await ReadRequest(stream, end.Token).ConfigureAwait(false) is { } request && request.StartsWith($"GET {path} ", StringComparison.Ordinal);
                lock (end)
                {
                    isExpected &= !end.IsCancellationRequested;
                    if (isExpected) end.Cancel();
                }
                var answer = isExpected
                    ? $"HTTP/1.1 302 Found\r\nLocation: {target.AbsoluteUri}\r\nReferrer-Policy: no-referrer\r\n"
                    : "HTTP/1.1 404 Not Found\r\n";
                await stream.WriteAsync(Encoding.ASCII.GetBytes(answer + "Cache-Control: no-store\r\nContent-Length: 0\r\nConnection: close\r\n\r\n")).ConfigureAwait(false);
            }
        }
        catch (Exception e) when (e is IOException or OperationCanceledException or ObjectDisposedException) { }   // the visitor has disconnected, or the address has expired
    }

    /// <summary>Reads a request up to the blank line at its end. Returns null if that does not arrive.</summary>
    static async Task<string?> ReadRequest(Stream stream, CancellationToken stop)
    {
        var bytes = new byte[longestRequest];
        for (var length = 0; length < bytes.Length;)
        {
            var read = await stream.ReadAsync(bytes.AsMemory(length), stop).ConfigureAwait(false);
            if (read == 0) return null;
            length += read;
            if (bytes.AsSpan(0, length).EndsWith("\r\n\r\n"u8)) return Encoding.ASCII.GetString(bytes, 0, length);
        }
        return null;
    }
}
