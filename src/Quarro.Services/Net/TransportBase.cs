using System.Text;
using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>
/// A connection that sends bytes to one peer and receives them. It can be connected only once. Network failures are returned as errors,
/// not thrown.
/// </summary>
public abstract class TransportBase : IDisposable
{
    public abstract bool Connected { get; }
    public abstract bool IsDisposed { get; }

    public abstract Task<Result> Connect(string host, int port);

    /// <summary>Reads the bytes that are available, at most <paramref name="size"/>. 0 bytes mean that the peer has closed the connection.</summary>
    public abstract Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size);

    public abstract Task<Result> Write(byte[] bytes, int offset, int size);

    public virtual Task<Result> Write(string message)
    {
        var bytes = Encoding.UTF8.GetBytes(message);
        return Write(bytes, 0, bytes.Length);
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

public class TransportReadResult : Result
{
    public TransportReadResult(int bytesRead) => BytesRead = bytesRead;

    public TransportReadResult(ErrorInfo errorInfo) : base(errorInfo) { }

    public int BytesRead { get; }
}

public abstract class TransportFactoryBase
{
    public abstract TransportBase CreateTransport();
}
