using System.Net;
using System.Net.Sockets;
using Quarro.Core.QLogger;
using Tallowmere.Backend;
using Tallowmere.Util;

namespace Tallowmere.App.Kit;

/// <summary>
/// The services that the game starts for itself, on this computer. They outlive restarts of the game, and need no network. Their address
/// holds from the first moment on: whoever calls while they still start is answered a little later.
/// </summary>
public sealed class LocalServices(BackendOptions? options = null) : IDisposable
{
    readonly BackendOptions options = options ?? new() { Builds = [EnvironmentSettings.build_number] };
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

        var listener = new Socket(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
        try
        {
            listener.Bind(new IPEndPoint(IPAddress.Loopback, options.Port));
            listener.Listen();
        }
        catch (SocketException failure)
        {
            Log<LocalServices>.Error(failure, "The game's own services find no address.");
            return new(new("http://127.0.0.1:1/"), BackendServer.LocalAppId);
        }
        server = Open(listener);
        return address = new(new($"http://{listener.LocalEndPoint}/"), BackendServer.LocalAppId);
    }

    public void Dispose() => server?.GetAwaiter().GetResult()?.Dispose();

    async Task<BackendServer?> Open(Socket listener)
    {
        try { return await BackendServer.Start(options with { Listener = listener }).ConfigureAwait(false); }
        catch (Exception failure)
        {
            Log<LocalServices>.Error(failure, "The game's own services do not start.");
            listener.Dispose();   // whoever waits hears that nobody comes
            return null;
        }
    }
}
