using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>The network parts that the whole kit shares: web client, settings, connection status and TCP transports.</summary>
public abstract class NetPackageBase : IDisposable
{
    public abstract WebClientBase WebClient { get; }
    public abstract NetSettings Settings { get; }
    public abstract NetStatusBase NetStatus { get; }
    public abstract TransportFactoryBase TransportFactory { get; }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

/// <summary>Disposes only the connection status; the web client belongs to the caller.</summary>
public sealed class NetPackage(WebClientBase webClient, ThreadDispatcherBase threadDispatcher, NetSettings settings, NetStatusBase? netStatus) : NetPackageBase
{
    bool disposed;

    public override WebClientBase WebClient => webClient;
    public override NetSettings Settings => settings;
    public override NetStatusBase NetStatus { get; } = netStatus ?? new NetStatus(webClient, threadDispatcher, settings, null);
    public override TransportFactoryBase TransportFactory { get; } = new TcpTransportFactory();

    protected override void Dispose(bool disposing)
    {
        if (disposed) return;
        disposed = true;
        if (disposing) NetStatus.Dispose();
    }
}
