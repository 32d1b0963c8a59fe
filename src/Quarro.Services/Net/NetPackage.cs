using Quarro.Core.Util;

namespace Quarro.Core.Net;

/// <summary>What the whole kit shares of the network.</summary>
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

/// <summary>Owns the status provider alone; the web client is its maker's.</summary>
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
