/*
 * Builds the channel's client and the publishing service, and hands them out until disposal. The
 * shorter constructor chooses a transport by the host in the settings and passes it to the longer
 * one, which checks all arguments before it creates either object. The two work independently: the
 * client uses the transport, while the service sends its requests through the client of
 * servicesCommon.
 */
using System.Net;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Core.WebSocket;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Parley;

public abstract class ParleyPackageBase : ServicePackage
{
    public abstract ParleyServiceBase Service { get; }
    public abstract ParleyClientBase Client { get; }
}

/// <summary>The real-time channel of the player, and the service that sends messages to other channels. It does not connect by itself.</summary>
public sealed class ParleyPackage : ParleyPackageBase
{
    readonly ParleyServiceBase service = null!;
    readonly ParleyClientBase client = null!;

    /// <summary>
    /// The transport is created before the other constructor checks the arguments.
    /// CreateParleyTransport therefore tests the settings for null before it reads Host.
    /// </summary>
    public ParleyPackage(ServicesCommonPackageBase servicesCommon, ThreadDispatcherBase threadDispatcher, ParleySettings parleySettings)
        : this(servicesCommon, CreateParleyTransport(threadDispatcher, parleySettings), threadDispatcher, parleySettings) { }

    public ParleyPackage(ServicesCommonPackageBase servicesCommon, TransportBase transport, ThreadDispatcherBase threadDispatcher, ParleySettings parleySettings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(servicesCommon, "Object:\"{0}\" in method:\"{1}\"", "servicesCommon", nameof(ParleyPackage));
        checks.NotNull(transport, "Object:\"{0}\" in method:\"{1}\"", "transport", nameof(ParleyPackage));
        checks.NotNull(threadDispatcher, "Object:\"{0}\" in method:\"{1}\"", "threadDispatcher", nameof(ParleyPackage));
        checks.NotNull(parleySettings, "Object:\"{0}\" in method:\"{1}\"", "parleySettings", nameof(ParleyPackage));
        // Returns instead of throwing, so the object exists but both fields stay null.
        if (!checks.IsSuccessful) return;

        service = new ParleyService(servicesCommon.Client);
        client = new ParleyClient(transport, threadDispatcher, parleySettings);
        // Only the client is handed to the base class, since it is disposable and the service is
        // not.
        Own(client);
    }

    /// <summary>
    /// Creates a TCP transport for services on this computer, and an encrypted web socket for all others: the session's token must not be
    /// sent unencrypted over a network.
    /// </summary>
    public static TransportBase CreateParleyTransport(ThreadDispatcherBase threadDispatcher, ParleySettings settings) =>
        settings is null || IsThisComputer(settings.Host)
            ? new TransportTcp(new TcpTransportFactory(), threadDispatcher, settings!)
            : new TransportWebSocket(threadDispatcher, settings, new WebSocketFactory());

    static bool IsThisComputer(string host) =>
        IPAddress.TryParse(host, out var address) ? IPAddress.IsLoopback(address) : host.Equals("localhost", StringComparison.OrdinalIgnoreCase);

    public override ParleyServiceBase Service => UnlessDisposed(service, "ParleyPackage object is disposed. Property:\"Service\"");

    public override ParleyClientBase Client => UnlessDisposed(client, "ParleyPackage object is disposed. Property:\"Client\"");
}
