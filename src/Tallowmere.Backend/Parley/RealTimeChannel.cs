using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.WebSockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Parley;

/// <summary>The real-time channel. Accepts connections, and forwards pushed texts to the clients.</summary>
sealed class RealTimeChannel(BackendOptions options, DataFile data, FaultInjector faults, UnverifiedConnections unverified, CancellationToken stopping)
{
    /// <summary>The path for web sockets.</summary>
    public const string Path = "/parley";

    readonly HashSet<ChannelClient> clients = [];

    public Task Serve(ConnectionContext connection) => Serve(new TcpWire(connection.Transport), connection.ConnectionId, connection.ConnectionClosed);

    public Task Serve(HttpContext context)
    {
        var middleware = new WebSocketMiddleware(Accept, Options.Create(new WebSocketOptions()), NullLoggerFactory.Instance);
        return middleware.Invoke(context);

        async Task Accept(HttpContext upgraded)
        {
            if (!upgraded.WebSockets.IsWebSocketRequest)
            {
                await Refusal.Malformed("This address is for web sockets.").Answer.Send(upgraded);
                return;
            }

            using var socket = await upgraded.WebSockets.AcceptWebSocketAsync();
            await Serve(new WebSocketWire(socket), upgraded.Connection.Id, upgraded.RequestAborted);
        }
    }

    /// <summary>Queues a text for all clients whose session matches. Does not wait until they have received it.</summary>
    public void Push(Func<Identity.Session, bool> isMeant, PushedText text) => ForEach(isMeant, client => client.Send(text.Line));

    /// <summary>Ends all matching sessions. The clients can stay connected and begin another session.</summary>
    public void End(Func<Identity.Session, bool> isMeant) => ForEach(isMeant, static client => client.EndSession());

    void ForEach(Func<Identity.Session, bool> isMeant, Action<ChannelClient> act)
    {
        lock (clients)
        {
            foreach (var client in clients)
            {
                if (client.Session is { } session && isMeant(session))
                    act(client);
            }
        }
    }

    async Task Serve(Wire wire, string connectionId, CancellationToken gone)
    {
        var client = new ChannelClient(wire, options, data, faults, () => unverified.Remove(connectionId));
        lock (clients)
            clients.Add(client);

        try
        {
            await client.Serve(gone, stopping);
        }
        finally
        {
            lock (clients)
                clients.Remove(client);
        }
    }
}

/// <summary>A text for the clients' handler of its type. It has to be one line, so that it cannot contain a forged second message.</summary>
sealed record PushedText
{
    public PushedText(string type, string message)
    {
        if (type.Any(letter => letter == ' ' || char.IsControl(letter)))
            throw Refusal.Malformed("A type is one word.");

        if (message.AsSpan().ContainsAny('\r', '\n'))
            throw Refusal.Malformed("A message is one line.");

        Line = $"ipub type:{type} msg:{message}";
    }

    public string Line { get; }
}
