using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <inheritdoc cref="TransportBase"/>
public sealed class TcpTransport(TcpWrapperFactoryBase tcpWrapperFactory) : TransportBase
{
    const string disposedMessage = "TcpTransport is disposed";

    readonly TcpWrapperBase client = tcpWrapperFactory.CreateNewTcpClient();
    bool disposed;

    public TcpTransport() : this(new TcpWrapperFactory()) { }

    public override bool Connected => !disposed && client.Connected;

    public override bool IsDisposed => disposed;

    public override Task<Result> Connect(string host, int port) => Attempt(
        () => Task.Factory.FromAsync((callback, state) => client.BeginConnect(host, port, callback, state), client.EndConnect, null),
        $"Exception occured attempting to connect to {host}:{port}",
        $"Error connecting to {host}:{port}");

    public override async Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size)
    {
        var reading = Task.FromResult(0);
        var result = await Attempt(
            () => reading = client.GetStream().ReadAsync(readBuffer, offset, size),
            "Exception occured attempting to read.",
            $"Error reading {size} bytes from the input stream.").ConfigureAwait(false);
        if (!result.IsSuccessful) return new(result.ErrorInfo);
        return new(reading.IsCompletedSuccessfully ? await reading.ConfigureAwait(false) : 0);
    }

    public override Task<Result> Write(byte[] bytes, int offset, int size)
    {
        return Attempt(() => WriteTo(client.GetStream()), "Exception occured attempting to write.", "Error writing bytes to the input stream.");

        async Task WriteTo(Stream stream)
        {
            await stream.WriteAsync(bytes.AsMemory(offset, size)).ConfigureAwait(false);
            await stream.FlushAsync().ConfigureAwait(false);
        }
    }

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) client.Close();
    }

    /// <summary>
    /// Runs a network operation, and converts exceptions into errors. An operation that was interrupted by the disposal counts as successful,
    /// since its result is no longer needed.
    /// </summary>
    async Task<Result> Attempt(Func<Task> operation, string failedToBegin, string failed)
    {
        if (disposed) return Result.Error(null, disposedMessage);

        Task running;
        try { running = operation(); }
        catch (Exception e) { return Result.Error(null, failedToBegin, e: e); }

        try { await running.ConfigureAwait(false); }
        catch (Exception e) when (!disposed) { return Result.Error(null, failed, e: e); }
        catch (Exception) { }
        return Result.Success();
    }
}

public sealed class TcpTransportFactory : TransportFactoryBase
{
    public override TransportBase CreateTransport() => new TcpTransport();

    public static TransportBase CreateTransport(TcpWrapperFactoryBase tcpWrapperFactory) => new TcpTransport(tcpWrapperFactory);
}
