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
/// The services that the game talks to when no other address is set. They listen on this computer only, and answer only requests whose
/// path begins with the key from the data folder, besides the pages for the player's browser. Several may run over one folder, for example
/// the game's own and one that watches it.
/// </summary>
public sealed class BackendServer : IAsyncDisposable, IDisposable
{
    /// <summary>The app id of local play: accounts kept for it never mix with those of the maker's own services.</summary>
    public const string LocalAppId = "1000000";

    readonly KestrelServer server;
    ListenOptions channel = null!;
    readonly FrontDesk desk;
    readonly DataFile data;
    readonly string key;
    readonly CancellationTokenSource stopping = new();
    int disposed;

    BackendServer(BackendOptions options)
    {
        var services = Service.All();
        key = options.Key ?? KeyOf(options.Folder);
        data = new DataFile(options, [Data.Reports.Table, .. services.Select(service => service.Tables)]);
        var switchboard = new Switchboard(options, data, Faults, stopping.Token);
        desk = new FrontDesk(options, key, data, [.. services.SelectMany(service => service.Routes)], switchboard, Faults, stopping.Token);
        Outbox = Path.Combine(options.Folder, Data.Outbox.FolderName);

        // The bare web server: a host around it would take twice as long to start, and would catch the signals that end the game.
        var settings = new KestrelServerOptions { AddServerHeader = false };
        settings.Listen(Place(options.Listener, options.Port));
        settings.Listen(Place(options.ChannelListener, options.ChannelPort), listen => (channel = listen).Run(switchboard.Serve));
        server = new KestrelServer(
            Options.Create(settings),
            new SocketTransportFactory(Options.Create(new SocketTransportOptions
            {
                CreateBoundListenSocket = address => Array.Find([options.Listener, options.ChannelListener], socket => address.Equals(socket?.LocalEndPoint))
                    ?? SocketTransportOptions.CreateDefaultBoundListenSocket(address),
            }), NullLoggerFactory.Instance),
            NullLoggerFactory.Instance);
    }

    static IPEndPoint Place(Socket? listener, int port) => (IPEndPoint?)listener?.LocalEndPoint ?? new IPEndPoint(IPAddress.Loopback, port);

    /// <summary>What every service address begins with: host, port and access key; ends with a slash. Treat it as a secret.</summary>
    public Uri Address { get; private set; } = null!;

    /// <summary>What the address of the privacy page begins with; an app id may follow.</summary>
    public string Portal => PortalAt(Address);

    /// <summary>The same for a back end that still starts. Browsers get addresses without the access key, since other users can see them.</summary>
    public static string PortalAt(Uri address) => new Uri(address, "/" + Compliance.ComplianceService.PortalPath) + "#/app/";

    /// <summary>The access key of a data folder. It is created when there is none.</summary>
    public static string KeyOf(string folder) => AccessKey.Of(folder);

    /// <summary>The <see cref="Address"/> of a back end that still starts.</summary>
    public static Uri AddressAt(EndPoint listener, string key) => new($"http://{listener}/{key}/");

    /// <summary>Where the real-time channel is: the same lines over TCP here, and over a web socket at <see cref="ChannelUri"/>.</summary>
    public IPEndPoint Channel => channel.IPEndPoint!;

    public Uri ChannelUri => new UriBuilder(Address) { Scheme = Uri.UriSchemeWs, Path = Address.AbsolutePath.TrimEnd('/') + Switchboard.Path }.Uri;

    /// <summary>Where the mails land that a real service would send, one text file each.</summary>
    public string Outbox { get; }

    /// <summary>Lets requests go wrong on purpose.</summary>
    public FaultSwitch Faults { get; } = new();

    /// <summary>The newest things that games reported to the back ends over this folder, oldest first.</summary>
    /// <param name="kind">Null for all kinds.</param>
    /// <param name="after">The id of the last report that the caller has seen.</param>
    public IReadOnlyList<Report> Reports(string? kind = null, long after = 0)
    {
        using var transaction = data.Begin();
        return Data.Reports.Read(transaction, kind, after);
    }

    /// <summary>Starts a back end, away from the caller's thread.</summary>
    public static Task<BackendServer> Start(BackendOptions? options = null) => Task.Run(async () =>
    {
        var backend = new BackendServer(options ?? new BackendOptions());
        try
        {
            await backend.server.StartAsync(backend.desk, CancellationToken.None);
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

    /// <summary>Stops listening, once requests under way have been answered.</summary>
    public async ValueTask DisposeAsync()
    {
        if (Interlocked.Exchange(ref disposed, 1) != 0)
            return;

        stopping.Cancel();
        using var patience = new CancellationTokenSource(TimeSpan.FromSeconds(5));
        await server.StopAsync(patience.Token).ConfigureAwait(false);
        server.Dispose();
        data.Dispose();
    }

    public void Dispose() => Task.Run(async () => await DisposeAsync()).GetAwaiter().GetResult();
}
