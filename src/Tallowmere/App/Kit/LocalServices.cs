using System.Net;
using System.Net.Sockets;
using Quarro.Core.QLogger;
using Tallowmere.Backend;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Kit;

/// <summary>
/// The services that the game starts for itself, on this computer. They outlive restarts of the game, and need no network. Their address
/// holds from the first moment on: whoever calls while they still start is answered a little later.
/// </summary>
public sealed class LocalServices(BackendOptions? options = null) : IDisposable
{
    readonly BackendOptions options = options ?? new() { Builds = [EnvironmentSettings.build_number], PlayerFolder = Device.DataPath };
    readonly Lock starting = new();
    Task<BackendServer?>? server;
    ServicesAddress? address;

    /// <summary>Starts them, unless they run. Where they cannot, nobody answers at the address, and the next call tries again. Any thread may ask.</summary>
    public ServicesAddress Start()
    {
        lock (starting) return StartOnce();
    }

    ServicesAddress StartOnce()
    {
        if (address is not null && server is not { IsCompleted: true, Result: null }) return address;

        try
        {
            var (services, channel) = (Listen(options.Port), Listen(options.ChannelPort));
            var key = options.Key ?? BackendServer.KeyOf(options.Folder);
            server = Open(services, channel, key);
            var url = BackendServer.AddressAt(services.LocalEndPoint!, key);
            return address = new(url, BackendServer.LocalAppId) { IsLocal = true, Channel = ServicesAddress.ReadChannel($"{channel.LocalEndPoint}"), Portal = BackendServer.PortalAt(url) };
        }
        catch (SocketException failure)
        {
            Log<LocalServices>.Error(failure, "The game's own services find no address.");
            return ServicesAddress.Nowhere;
        }
    }

    public void Dispose() => server?.GetAwaiter().GetResult()?.Dispose();

    static Socket Listen(int port)
    {
        var listener = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        listener.Bind(new IPEndPoint(IPAddress.Loopback, port));
        listener.Listen();
        return listener;
    }

    async Task<BackendServer?> Open(Socket services, Socket channel, string key)
    {
        try { return await BackendServer.Start(options with { Key = key, Listener = services, ChannelListener = channel }).ConfigureAwait(false); }
        catch (Exception failure)
        {
            Log<LocalServices>.Error(failure, "The game's own services do not start.");
            services.Dispose();   // whoever waits hears that nobody comes
            channel.Dispose();
            return null;
        }
    }
}
