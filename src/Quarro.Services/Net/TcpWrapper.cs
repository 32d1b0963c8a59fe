using System.Net.Sockets;

namespace Quarro.Core.Net;

/// <summary>Wraps the platform's TCP client, so that tests can replace it.</summary>
public abstract class TcpWrapperBase
{
    public abstract bool Connected { get; }
    public abstract IAsyncResult BeginConnect(string host, int port, AsyncCallback? requestCallback, object? state);
    public abstract void EndConnect(IAsyncResult asyncResult);
    public abstract Stream GetStream();
    public abstract void Close();
}

public sealed class TcpWrapper(TcpClient client) : TcpWrapperBase
{
    public override bool Connected => client.Connected;

    public override IAsyncResult BeginConnect(string host, int port, AsyncCallback? requestCallback, object? state) =>
        client.BeginConnect(host, port, requestCallback, state);

    public override void EndConnect(IAsyncResult asyncResult) => client.EndConnect(asyncResult);
    public override Stream GetStream() => client.GetStream();
    public override void Close() => client.Close();
}

public abstract class TcpWrapperFactoryBase : IDisposable
{
    public abstract TcpWrapperBase CreateNewTcpClient();

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }
}

public sealed class TcpWrapperFactory : TcpWrapperFactoryBase
{
    public override TcpWrapperBase CreateNewTcpClient() => new TcpWrapper(new TcpClient());
}
