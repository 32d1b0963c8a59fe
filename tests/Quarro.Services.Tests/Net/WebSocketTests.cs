/*
 * Tests the sockets of WebSocketFactory against a small echo server in the same process, and those
 * of WebSocketTestFactory, which need no server. CreateRecorded turns the events of a socket into
 * texts in the shared collection, and Next takes them out one by one, so each assertion consumes
 * what it checks. Handlers have to be attached before Connect, or the first events could be
 * missed.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using Quarro.Core.WebSocket;

namespace Quarro.Services.Tests.Net;

public class WebSocketTests
{
    /// <summary>
    /// Handlers may run on another thread than the test, so the collection has to be safe for both
    /// and let Next wait.
    /// </summary>
    readonly BlockingCollection<string> events = [];

    WebSocketBase CreateRecorded(WebSocketFactoryBase factory)
    {
        var socket = factory.New();
        socket.OnOpen += (_, _) => events.Add("open");
        // Data is either text or bytes. Bytes are recorded by their number, which shows that the
        // kind of a message survives the echo.
        socket.OnMessage += (_, args) => events.Add(args.Data.Match(static text => text, static bytes => $"{bytes.Length} bytes"));
        socket.OnClose += (_, args) => events.Add($"closed {args.Code} {args.Reason} {args.WasClean}");
        socket.OnError += (_, _) => events.Add("error");
        return socket;
    }

    /// <summary>
    /// Returns a text when nothing comes, so that a missing event fails the comparison instead of
    /// blocking the test run.
    /// </summary>
    string Next() => events.TryTake(out var next, TimeSpan.FromSeconds(30)) ? next : "nothing";

    [Fact]
    public async Task Messages_are_sent_and_received_in_order()
    {
        using var server = new HttpListener();
        var address = $"localhost:{FreePort()}/";
        server.Prefixes.Add("http://" + address);
        server.Start();
        // Has to run before the client connects, because it answers the handshake. Awaiting it at
        // the end brings up its exceptions.
        var serving = Echo(server);

        using var socket = CreateRecorded(new WebSocketFactory());
        // Added after the recording handlers, which therefore run first, so the event is noted
        // before this one throws.
        socket.OnOpen += (_, _) => throw new InvalidOperationException("A listener's own fault does not end the connection.");
        socket.OnMessage += (_, _) => throw new InvalidOperationException("Neither does this one.");
        socket.Connect(new("ws://" + address), ["words"]);
        Assert.Equal("open", Next());
        socket.Send("käse");
        socket.Send([1, 2, 3]);
        Assert.Equal(["käse", "3 bytes"], [Next(), Next()]);

        foreach (var word in new[] { "one", "two", "three" }) socket.Send(word);
        socket.Close(1000, "enough");   // messages that were sent before are still delivered
        // The code and the reason are those that Echo sends back from the client's own close
        // message.
        Assert.Equal(["one", "two", "three", "closed 1000 enough True"], [Next(), Next(), Next(), Next()]);
        await serving;
        Assert.Equal(ReadyState.Closed, socket.ReadyState);
    }

    [Fact]
    public void Connecting_without_a_server_raises_an_error()
    {
        using var socket = CreateRecorded(new WebSocketFactory());
        Assert.Equal(ReadyState.Closed, socket.ReadyState);
        // Must not throw, although there is no connection yet.
        socket.Send("early");
        socket.Connect(new($"ws://localhost:{FreePort()}/"), []);
        Assert.Equal("error", Next());
    }

    [Fact]
    public void The_test_socket_returns_each_message()
    {
        using var socket = CreateRecorded(new WebSocketTestFactory());
        socket.Connect(new("ws://nowhere/"), []);
        Assert.Equal("open", Next());
        socket.Send("word");
        socket.Send("Error");
        socket.Send("word"u8.ToArray());
        socket.Close(1000, "enough");
        // This socket returns bytes as text, raises an error for the text "Error", and reports
        // 1005 without a reason whatever Close was given.
        Assert.Equal(["word", "error", "word", "closed 1005  True"], [Next(), Next(), Next(), Next()]);
    }

    static async Task Echo(HttpListener server)
    {
        // Has to be the protocol that the client asks for in Connect, or the handshake fails.
        var accepted = await (await server.GetContextAsync()).AcceptWebSocketAsync("words");
        var piece = new byte[100];
        // A message over 100 bytes arrives in parts. Passing EndOfMessage on keeps them one
        // message for the client.
        while (await accepted.WebSocket.ReceiveAsync(piece, default) is { MessageType: not WebSocketMessageType.Close } part)
            await accepted.WebSocket.SendAsync(piece.AsMemory(0, part.Count), part.MessageType, part.EndOfMessage, default);
        await accepted.WebSocket.CloseAsync(accepted.WebSocket.CloseStatus!.Value, accepted.WebSocket.CloseStatusDescription, default);
    }

    /// <summary>
    /// The system chooses the port for the probe, and disposing the probe frees it again. One test
    /// then starts its server there, the other relies on nobody listening.
    /// </summary>
    static int FreePort()
    {
        using var probe = new TcpListener(IPAddress.Loopback, 0);
        probe.Start();
        return ((IPEndPoint)probe.LocalEndpoint).Port;
    }
}
