using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.WebSockets;
using Microsoft.Extensions.Logging.Abstractions;
using Microsoft.Extensions.Options;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Parley;

/// <summary>The real-time channel: knows who is connected, and hands on what is pushed to them.</summary>
sealed class Switchboard(BackendOptions options, DataFile data, FaultSwitch faults, CancellationToken stopping)
{
    /// <summary>Where web sockets are let in.</summary>
    public const string Path = "/parley";

    readonly HashSet<Caller> callers = [];

    public Task Serve(ConnectionContext connection) => Serve(new TcpWire(connection.Transport), connection.ConnectionClosed);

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
            await Serve(new WebSocketWire(socket), upgraded.RequestAborted);
        }
    }

    /// <summary>Hands a text to all callers with such a session. Nobody waits until they have heard it.</summary>
    public void Push(Func<Identity.Session, bool> isMeant, PushedText text) => Tell(isMeant, caller => caller.Say(text.Line));

    /// <summary>Ends such sessions. Their clients may stay connected, and ask for another one.</summary>
    public void End(Func<Identity.Session, bool> isMeant) => Tell(isMeant, static caller => caller.EndSession());

    void Tell(Func<Identity.Session, bool> isMeant, Action<Caller> act)
    {
        lock (callers)
        {
            foreach (var caller in callers)
            {
                if (caller.Session is { } session && isMeant(session))
                    act(caller);
            }
        }
    }

    async Task Serve(Wire wire, CancellationToken gone)
    {
        var caller = new Caller(wire, options, data, faults);
        lock (callers)
            callers.Add(caller);

        try
        {
            await caller.Serve(gone, stopping);
        }
        finally
        {
            lock (callers)
                callers.Remove(caller);
        }
    }
}

/// <summary>A text for the handler that clients have for its type. It fills one line, and cannot forge another.</summary>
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
