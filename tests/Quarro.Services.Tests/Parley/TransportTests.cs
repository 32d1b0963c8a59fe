/*
 * Drives the TCP and web socket transports against a listener on the loopback address, where the
 * test itself plays the service. WithRecordedEvents writes state changes and received messages
 * into one list, so that their order can be compared. Some tests wait with Until for events to
 * arrive, while others hold back the dispatcher's queue and process it by hand. The nested classes
 * replace a dispatcher, web socket or TCP socket where a test has to choose the moment at which a
 * step happens.
 */
using System.Collections.Concurrent;
using System.Net;
using System.Net.Sockets;
using System.Net.WebSockets;
using System.Security.Cryptography;
using System.Text;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Core.WebSocket;
using Quarro.Qdk.Services.Parley;
using Socket = Quarro.Core.Net.TransportBase;

namespace Quarro.Services.Tests.Parley;

/// <summary>Tests of the transports of the real-time channel, including network failures.</summary>
public sealed class TransportTests : EngineTest
{
    readonly TcpListener listener = new(IPAddress.Loopback, 0);
    /// <summary>
    /// Filled by WithRecordedEvents. State changes and message texts share the list, so a message
    /// that reads like a state could not be told from one.
    /// </summary>
    readonly List<string> events = [];
    readonly ParleySettings settings;

    public TransportTests()
    {
        // Port 0 lets the system choose a free port, which can be read only once the listener has
        // started. The settings carry it twice, because TCP uses Host and Port and the web socket
        // uses WebSocketUri.
        listener.Start();
        var end = (IPEndPoint)listener.LocalEndpoint;
        settings = new ParleySettings.Builder { Host = "127.0.0.1", Port = end.Port, WebSocketUri = new($"ws://{end}/") }.Build()!;
    }

    public override void Dispose()
    {
        listener.Dispose();
        base.Dispose();
    }

    [Theory]
    [InlineData("127.0.0.1", typeof(TransportTcp))]
    [InlineData("[::1]", typeof(TransportTcp))]
    [InlineData("localhost", typeof(TransportTcp))]
    [InlineData("192.168.1.5", typeof(TransportWebSocket))]
    [InlineData("live.example", typeof(TransportWebSocket))]
    public void Only_connections_to_this_computer_are_not_encrypted(string host, Type expected)
    {
        // The settings differ from the defaults only in the host, and nothing is connected here.
        using var transport = ParleyPackage.CreateParleyTransport(Dispatcher, new ParleySettings.Builder { Host = host }.Build()!);
        Assert.IsType(expected, transport);
    }

    [Fact]
    public void Lines_are_received_completely_although_they_arrive_in_pieces()
    {
        using var transport = WithRecordedEvents(new TransportTcp(new TcpTransportFactory(), Dispatcher, settings));
        // The first round leaves text without a line end behind when its connection breaks. The
        // second round uses the same transport, and its first line must not begin with that
        // remainder.
        foreach (var end in new[] { "never ended", "" })
        {
            transport.Connect();
            using var peer = Await(listener.AcceptTcpClientAsync());
            Until(() => events[^1] == "Connected");
            // Cleared only after Connected has arrived, or a late state change would be counted
            // among the four lines expected below.
            events.Clear();
            // The pieces break within a word and between the two bytes of ö, so decoding each
            // piece alone would damage the letter. A line ends at the line feed only: the carriage
            // return stays in the text, and two line feeds in a row give an empty message.
            foreach (var piece in (byte[][])[[.. "one\n\ntw"u8, 0xC3], [0xB6], [.. "\r\nthree\n"u8, .. Encoding.UTF8.GetBytes(end)]])
            {
                peer.GetStream().Write(piece);
                // Frames between the writes give the transport the chance to read each piece
                // separately.
                Frames(3);
            }
            Until(() => events.Count == 4);
            Assert.Equal(["one", "", "twö\r", "three"], events);

            transport.Send("käse");
            // Send adds the line end itself. The length is in bytes: five for the word, as ä takes
            // two, and two for the line end.
            Assert.Equal("käse\r\n", Await(ReadText(peer, 7)));
            peer.Client.Close(0);   // resets the connection instead of closing it
            Until(() => events[^1] == "Disconnected");
        }
    }

    [Fact]
    public void The_cause_of_a_broken_connection_is_logged()
    {
        using var log = new CapturedLog();
        using var transport = WithRecordedEvents(new TransportTcp(new TcpTransportFactory(), Dispatcher, settings));
        transport.Connect();
        using var peer = Await(listener.AcceptTcpClientAsync());
        Until(() => events[^1] == "Connected");
        peer.Client.Close(0);
        Until(() => events[^1] == "Disconnected");
        // An orderly close would end the read with zero bytes and no exception. The reset is what
        // makes it fail with an IOException.
        Assert.Contains(log.Lines, static line => line.Message.StartsWith("Read failed", StringComparison.Ordinal) && line.Exception is IOException);
    }

    /// <summary>Processes received texts only while the service cannot send more, which shows how many can be waiting.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_service_that_sends_faster_than_the_game_reads_has_to_wait(bool isWebSocket)
    {
        // With 1000 bytes each this makes 40 MB, far more than socket buffers usually hold, so the
        // sender stalls once the transport stops reading.
        const int count = 40_000;
        var frames = new CountingDispatcher();
        using TransportCommon transport = isWebSocket
            ? new TransportWebSocket(frames, settings, new WebSocketFactory()) : new TransportTcp(new TcpTransportFactory(), frames, settings);
        // The value -1 differs from any number of sent messages, so the first poll never counts as
        // a standstill.
        var (sent, received, seen, polls) = (0, 0, -1, 0);
        // Continuations run asynchronously, so the rest of Flood does not run inside the handler
        // that completes this.
        var hasAll = new TaskCompletionSource(TaskCreationOptions.RunContinuationsAsynchronously);
        transport.MessageReceived += (_, _) => { if (++received == count) hasAll.SetResult(); };
        transport.Connect();
        var flood = Task.Run(Flood);
        Until(() =>
        {
            // Flood changes the counter on another thread.
            var now = Volatile.Read(ref sent);
            polls = now == seen ? polls + 1 : 0;
            seen = now;
            // Twenty polls without progress are taken to mean that the sender is blocked.
            // Processing the queue earlier would hide how far it can grow. After the last message
            // the counter stands still as well, so the remainder is processed in the same way.
            if (polls >= 20) frames.ProcessQueue();
            // A failed Flood ends the wait too, and awaiting it below then reports its exception.
            return flood.IsFaulted || received == count;
        });
        Await(flood);
        // The queue has to stay far below the 40,000 messages sent, which would pile up if the
        // transport read on regardless.
        Assert.InRange(frames.MostWaiting, 1, 1500);

        async Task<bool> Flood()
        {
            using var peer = await listener.AcceptTcpClientAsync();
            var stream = peer.GetStream();
            var line = new byte[1000];
            line.AsSpan().Fill((byte)'a');
            if (isWebSocket)
            {
                using var socket = await AcceptWebSocket(stream);
                for (; sent < count; sent++) await socket.SendAsync(line, WebSocketMessageType.Text, true, default);
                await hasAll.Task;   // closing the connection earlier can drop what is still on its way
            }
            else
            {
                // Over TCP a line feed ends the message, so it replaces the last byte. A web
                // socket message carries its own end.
                line[^1] = (byte)'\n';
                for (; sent < count; sent++) await stream.WriteAsync(line);
                await hasAll.Task;
            }
            return true;
        }
    }

    [Fact]
    public void The_result_of_a_cancelled_connection_attempt_does_not_affect_the_next_one()
    {
        var sockets = new SlowSockets();
        using var transport = WithRecordedEvents(new TransportTcp(sockets, Dispatcher, settings));
        transport.Connect();
        transport.Disconnect();
        transport.Connect();
        // The first attempt fails only after the second has begun. If the transport took this
        // result for the current one, it would leave the Connecting state.
        sockets.Made[0].Connecting.SetResult(Result.Error(null, "nobody there"));
        Assert.Equal(State.Connecting, transport.State);
        sockets.Made[1].Connecting.SetResult(Result.Success());
        Assert.Equal(["Connecting", "Disconnected", "Connecting", "Connected"], events);
        // Disconnecting has disposed of the first socket, while the second is still in use.
        Assert.Equal([true, false], sockets.Made.Select(static socket => socket.IsDisposed));
    }

    [Theory]
    [InlineData(true, "bye")]
    [InlineData(false, null)]   // on the next connection it could be understood as a command to disconnect
    public void The_last_message_of_a_closed_connection_is_received_unless_the_next_one_has_begun(bool isLast, string? expected)
    {
        var frames = new ManualThreadDispatcher(invokeOnThisThread: false);
        using var transport = WithRecordedEvents(new TransportTcp(new TcpTransportFactory(), frames, settings));
        transport.Connect();
        using var peer = Await(listener.AcceptTcpClientAsync());
        // The Connected event is still queued at this point, so the test watches State instead of
        // the list. Processing the queue next removes that event, so that a queued action can then
        // signal the arrival of the message.
        Until(() => transport.State is State.Connected);
        frames.ProcessQueue();
        peer.GetStream().Write("bye\n"u8);
        Until(() => frames.HasQueuedActions);
        // The message is already queued but not yet delivered when the connection ends.
        transport.Disconnect();
        if (!isLast) transport.Connect();
        frames.ProcessQueue();
        // Find returns null if the message was dropped, which is what the second case expects.
        Assert.Equal(expected, events.Find(static text => text is "bye"));
    }

    [Fact]
    public void Messages_from_a_web_socket_that_is_closing_are_ignored()
    {
        var frames = new ManualThreadDispatcher(invokeOnThisThread: false);
        using var transport = WithRecordedEvents(new TransportWebSocket(frames, settings, new Echoes()));
        transport.Connect();
        transport.Send("before");
        frames.ProcessQueue();
        // The echo of the first text was delivered while the connection was open. This one is
        // still queued when Disconnect changes the state, so it must not be delivered any more.
        transport.Send("after");
        transport.Disconnect();
        frames.ProcessQueue();
        // Disconnected is missing because the Close method of Echo confirms nothing.
        Assert.Equal(["Connecting", "Connected", "before", "Disconnecting"], events);
    }

    [Fact]
    public void A_web_socket_that_was_disconnected_while_connecting_never_opens()
    {
        using var transport = WithRecordedEvents(new TransportWebSocket(Dispatcher, settings, new WebSocketFactory()));
        transport.Connect();
        using var peer = Await(listener.AcceptTcpClientAsync());
        // The start of the request proves that the handshake is under way. The test never answers
        // it, so Disconnect comes in the middle of the attempt.
        Assert.StartsWith("GET", Await(ReadText(peer, 3)));
        transport.Disconnect();
        Assert.Equal(["Connecting", "Disconnected"], events);
        // Without a limit, a connection left open would block the reads below forever. With it, a
        // read that gets nothing for 30 seconds throws.
        peer.ReceiveTimeout = 30_000;
        while (peer.GetStream().ReadByte() >= 0) { }   // ends only when the other side has closed the connection
    }

    /// <summary>
    /// Has to be applied before Connect, or the first state change is missed. The constraint names
    /// its namespace because Quarro.Core.Net has a TransportBase too.
    /// </summary>
    T WithRecordedEvents<T>(T transport) where T : Qdk.Services.Parley.TransportBase
    {
        transport.StateChanged += (_, change) => events.Add(change.State.ToString());
        transport.MessageReceived += (_, message) => events.Add(message.Message);
        return transport;
    }

    /// <summary>
    /// Counts bytes, not characters, and throws if the connection ends before all of them have
    /// arrived.
    /// </summary>
    static async Task<string> ReadText(TcpClient peer, int length)
    {
        var bytes = new byte[length];
        await peer.GetStream().ReadExactlyAsync(bytes);
        return Encoding.UTF8.GetString(bytes);
    }

    static async Task<WebSocket> AcceptWebSocket(NetworkStream stream)
    {
        // One read may return only a part of the request, so parts are joined until the empty line
        // that ends the headers.
        var request = "";
        var bytes = new byte[4096];
        while (!request.EndsWith("\r\n\r\n", StringComparison.Ordinal)) request += Encoding.ASCII.GetString(bytes, 0, await stream.ReadAsync(bytes));
        var key = request.Split("Sec-WebSocket-Key: ")[1].Split('\r')[0];
        // The client accepts the upgrade only if this value is derived from the key it sent: SHA-1
        // over the key and the protocol's fixed identifier, in Base64.
        var accepted = Convert.ToBase64String(SHA1.HashData(Encoding.ASCII.GetBytes(key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11")));
        await stream.WriteAsync(Encoding.ASCII.GetBytes(
            $"HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Accept: {accepted}\r\n\r\n"));
        return WebSocket.CreateFromStream(stream, new WebSocketCreationOptions { IsServer = true });
    }

    /// <summary>Counts the actions that wait for <see cref="ProcessQueue"/>.</summary>
    sealed class CountingDispatcher : ThreadDispatcherBase
    {
        readonly ConcurrentQueue<Action> actions = new();

        public int MostWaiting { get; private set; }

        public override void Invoke(Action action)
        {
            actions.Enqueue(action);
            // Measured after adding, so the new action is included.
            MostWaiting = Math.Max(MostWaiting, actions.Count);
        }

        public void ProcessQueue()
        {
            // The count is taken once, so actions added meanwhile wait for the next call and a
            // fast sender cannot keep the loop running.
            for (var left = actions.Count; left > 0 && actions.TryDequeue(out var action); left--) action();
        }

        public override Core.Util.ITimer? StartTimer(TimeSpan delay, Action action) => null;
        public override IHeartBeat? GenerateHeartBeat() => null;
        protected override void Dispose(bool disposing) { }
    }

    /// <summary>Creates web sockets that return each message, and never confirm that they are closed.</summary>
    sealed class Echoes : WebSocketFactoryBase
    {
        protected override WebSocketBase CreateWebSocket() => new Echo();

        sealed class Echo : WebSocketBase
        {
            /// <summary>
            /// Stays open even after Close, so only the transport's own state can tell that it is
            /// closing.
            /// </summary>
            public override ReadyState ReadyState => ReadyState.Open;
            public override void Connect(Uri url, string[] protocols) => FireOnOpen(new());
            public override void Send(string data) => FireOnMessage(new(data));
            public override void Send(byte[] data) => FireOnMessage(new(data));
            public override void Close(ushort code, string reason) { }
        }
    }

    sealed class SlowSockets : TransportFactoryBase
    {
        /// <summary>
        /// Kept in the order of creation, so a test can complete each connection attempt
        /// separately.
        /// </summary>
        public List<SlowSocket> Made { get; } = [];

        public override Socket CreateTransport()
        {
            Made.Add(new());
            return Made[^1];
        }
    }

    /// <summary>Connects when the test completes <see cref="Connecting"/>, and never receives anything.</summary>
    sealed class SlowSocket : Socket
    {
        bool isDisposed;

        /// <summary>
        /// Created without asynchronous continuations, so the transport can react within SetResult,
        /// before the test's next assertion.
        /// </summary>
        public TaskCompletionSource<Result> Connecting { get; } = new();
        /// <summary>
        /// Reading the result of an unfinished task would block, hence the check for completion.
        /// </summary>
        public override bool Connected => !isDisposed && Connecting.Task is { IsCompletedSuccessfully: true, Result.IsSuccessful: true };
        public override bool IsDisposed => isDisposed;

        public override Task<Result> Connect(string host, int port) => Connecting.Task;
        /// <summary>
        /// The task never completes, so a connected transport stays in its read instead of seeing
        /// the connection end.
        /// </summary>
        public override Task<TransportReadResult> Read(byte[] readBuffer, int offset, int size) => new TaskCompletionSource<TransportReadResult>().Task;
        public override Task<Result> Write(byte[] bytes, int offset, int size) => Task.FromResult(Result.Success());
        protected override void Dispose(bool disposing) => isDisposed = true;
    }
}
