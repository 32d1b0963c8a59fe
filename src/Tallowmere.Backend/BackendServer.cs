using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Hosting.Server.Features;
using Microsoft.AspNetCore.Http.Features;
using Microsoft.AspNetCore.Server.Kestrel.Core;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend;

/// <summary>
/// The services that the game uses if no other address is set. They listen only on this computer, and answer only requests whose path begins
/// with the key from the data folder, except for pages in the player's browser. Several back ends can share a folder, for example the game's own
/// and one that prints its reports.
/// </summary>
public sealed class BackendServer : IAsyncDisposable, IDisposable
{
    /// <summary>The app id for local play. It keeps local accounts separate from those of the maker's services.</summary>
    public const string LocalAppId = "1000000";

    readonly KestrelServer server;
    ListenOptions channel = null!;
    readonly RequestProcessor requests;
    readonly DataFile data;
    readonly string key;
    readonly CancellationTokenSource stopping = new();
    int disposed;

    BackendServer(BackendOptions options)
    {
        var services = Service.All();
        key = options.Key ?? KeyOf(options.Folder);
        data = new DataFile(options, [Data.Reports.Table, .. services.Select(service => service.Tables)]);
        var unverified = new UnverifiedConnections();
        var realTimeChannel = new RealTimeChannel(options, data, Faults, unverified, stopping.Token);
        requests = new RequestProcessor(options, key, data, [.. services.SelectMany(service => service.Routes)], realTimeChannel, Faults, unverified, stopping.Token);
        Outbox = Path.Combine(options.Folder, Data.Outbox.FolderName);

        // Only the web server, without a generic host, which would take twice as long to start and would handle the signals that end the game.
        var settings = new KestrelServerOptions { AddServerHeader = false };
        settings.Listen(Place(options.Listener, options.Port), unverified.Watch);
        settings.Listen(Place(options.ChannelListener, options.ChannelPort), listen =>
        {
            channel = listen;
            unverified.Watch(listen);
            listen.Run(realTimeChannel.Serve);
        });
        server = new KestrelServer(
            Options.Create(settings),
            new SocketTransportFactory(Options.Create(new SocketTransportOptions
            {
                MaxReadBufferSize = 64 << 10,   // per connection; with the default of 1 MB, clients that send requests without reading the answers could fill the memory
                CreateBoundListenSocket = address => Array.Find([options.Listener, options.ChannelListener], socket => address.Equals(socket?.LocalEndPoint))
                    ?? SocketTransportOptions.CreateDefaultBoundListenSocket(address),
            }), NullLoggerFactory.Instance),
            NullLoggerFactory.Instance);
    }

    static IPEndPoint Place(Socket? listener, int port) => (IPEndPoint?)listener?.LocalEndPoint ?? new IPEndPoint(IPAddress.Loopback, port);

    /// <summary>The beginning of all service addresses: host, port and access key, with a slash at the end. Treat it as a secret.</summary>
    public Uri Address { get; private set; } = null!;

    /// <summary>The beginning of the privacy page's address; an app id may follow.</summary>
    public string Portal => PortalAt(Address);

    /// <summary>
    /// Returns the <see cref="Portal"/> of a back end that is still starting. It has no access key, because other users can see the addresses in
    /// a browser.
    /// </summary>
    public static string PortalAt(Uri address) => new Uri(address, "/" + Compliance.ComplianceService.PortalPath) + "#/app/";

    /// <summary>Returns the access key of a data folder, and creates it if there is none.</summary>
    public static string KeyOf(string folder) => AccessKey.Of(folder);

    /// <summary>Returns the <see cref="Address"/> of a back end that is still starting.</summary>
    public static Uri AddressAt(EndPoint listener, string key) => new($"http://{listener}/{key}/");

    /// <summary>The address of the real-time channel for TCP. The same protocol is available over a web socket at <see cref="ChannelUri"/>.</summary>
    public IPEndPoint Channel => channel.IPEndPoint!;

    public Uri ChannelUri => new UriBuilder(Address) { Scheme = Uri.UriSchemeWs, Path = Address.AbsolutePath.TrimEnd('/') + RealTimeChannel.Path }.Uri;

    /// <summary>The folder for the emails that a real service would send, as text files.</summary>
    public string Outbox { get; }

    /// <summary>Makes requests fail on purpose, for tests.</summary>
    public FaultInjector Faults { get; } = new();

    /// <summary>Returns the latest reports that games have sent to the back ends of this folder, from the oldest to the newest.</summary>
    /// <param name="kind">The kind of the reports; null for all.</param>
    /// <param name="after">The id of the last report that the caller has seen.</param>
    public IReadOnlyList<Report> Reports(string? kind = null, long after = 0)
    {
        using var transaction = data.Begin();
        return Data.Reports.Read(transaction, kind, after);
    }

    /// <summary>Starts a back end on another thread.</summary>
    public static Task<BackendServer> Start(BackendOptions? options = null) => Task.Run(async () =>
    {
        var backend = new BackendServer(options ?? new BackendOptions());
        try
        {
            await backend.server.StartAsync(backend.requests, CancellationToken.None);
        }
        catch
        {
            await backend.DisposeAsync();
            throw;
        }

        var addresses = backend.server.Features.GetRequiredFeature<IServerAddressesFeature>().Addresses;
        backend.Address = new Uri($"{addresses.First()}/{backend.key}/");
        return backend;
    });

    /// <summary>Stops listening, after waiting up to five seconds for running requests.</summary>
    public async ValueTask DisposeAsync()
    {
        if (Interlocked.Exchange(ref disposed, 1) != 0)
            return;

        stopping.Cancel();
        using var timeout = new CancellationTokenSource(TimeSpan.FromSeconds(5));
        await server.StopAsync(timeout.Token).ConfigureAwait(false);
        server.Dispose();
        data.Dispose();
    }

    public void Dispose() => Task.Run(async () => await DisposeAsync()).GetAwaiter().GetResult();
}
