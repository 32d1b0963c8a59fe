/*
 * Runs each scenario once over TCP and once over a web socket. Open builds a ParleyClient for the
 * protocol and records its events as short texts, and Establish asks for a session with the token
 * of the signed-in player, which also makes the client connect. WaitForEvents compares the whole
 * list, so a test has to name its events from the start unless it clears them. Faults have to be
 * planned before the step that meets them, and Pass moves the clock for pings, timeouts and
 * pauses.
 */
using Quarro.Core.Util;
using Quarro.Core.WebSocket;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Parley;

/// <summary>Tests of the real-time channel between the real client and a real back end. Time passes only when a test advances it.</summary>
public sealed class ChannelTests : SignInTest
{
    public enum Protocol { Tcp, WebSocket }

    public static readonly TheoryData<Protocol> Protocols = [Protocol.Tcp, Protocol.WebSocket];

    /// <summary>Faults of the back end, the moment of each, and the events of a client until it has a session again.</summary>
    static readonly (ChannelFault Fault, string Moment, string[] Events)[] faults =
    [
        (ChannelFault.Closed, "session", ["Connected", "Disconnected", "Connected", "session"]),
        (ChannelFault.CutOff, "session", ["Connected", "Disconnected", "Connected", "session"]),
        (ChannelFault.Garbage, "session", ["Connected", "session"]),
        (ChannelFault.Error(401), "session", ["Connected", "Disconnected", "Connected", "session"]),
        (ChannelFault.Error(500), "connect", ["Connected", "error ServerError", "session"]),
        (ChannelFault.Error(1202), "connect", ["Connected", "session"]),
    ];

    readonly Install install;
    /// <summary>
    /// Shared by the clients of a test, in the order in which the events are raised.
    /// </summary>
    readonly List<string> events = [];
    readonly List<IDisposable> opened = [];

    public ChannelTests()
    {
        install = StartAsNewPlayer();
        TimeUtil.OverrideDateTimeUtc = new(2026, 12, 1, 18, 0, 0, DateTimeKind.Utc);
    }

    public override void Dispose()
    {
        // Some tests have disposed their client already, so this relies on a second Dispose doing
        // nothing.
        foreach (var client in opened) client.Dispose();
        base.Dispose();
    }

    [Theory, MemberData(nameof(Protocols))]
    public void A_player_with_a_session_receives_pushed_messages(Protocol protocol)
    {
        var client = Open(protocol);
        client.SetHandler("news", message => events.Add(message));
        // The first handler for a type stays: the expected events contain the message once and
        // nothing from this one.
        client.SetHandler("news", _ => events.Add("a second handler"));
        SessionEstablishedEventArgs? established = null;
        client.SessionEstablished += (_, session) => established = session;
        Establish(client);
        WaitForEvents("Connected", "session");
        Assert.Equal((7, PlayerOf(install)), (established!.AppId, established.PlayerId));

        // Publishing needs the rights of the app, so it runs through a second install and not
        // through the player's.
        var publisher = new ParleyService(StartForTheApp().Client);
        // The text contains what the channel's own line format uses, a blank and "msg:", beside
        // double blanks, quotes and a non-ASCII letter, and has to arrive unchanged.
        Await(publisher.PublishToPlayerIds([PlayerOf(install)], "news", "Käse msg:  \"two  blanks\"")).AssertSuccess();
        WaitForEvents("Connected", "session", "Käse msg:  \"two  blanks\"");
        Await(publisher.PublishToApp("news", "for all")).AssertSuccess();
        Until(() => events[^1] == "for all");
    }

    [Theory, MemberData(nameof(Protocols))]
    public void A_silent_connection_gets_a_ping_after_ten_seconds_and_is_replaced_after_thirty(Protocol protocol)
    {
        var client = Open(protocol);
        Establish(client);
        WaitForEvents("Connected", "session");
        Pass(9.9);
        Pass(0.1);
        WaitForEvents("Connected", "session", "pong");

        // The back end leaves the next ping unanswered. Ten seconds later that ping is sent, and
        // IsOver tells that the back end has received it, so the clock does not run ahead of the
        // network. Another 19.9 seconds make 29.9 since the last pong, and the final 0.1 reaches
        // the limit of 30.
        Server.Faults.Plan(ChannelFault.Silent, "ping");
        Pass(10);
        Until(() => Server.Faults.IsOver);
        Pass(19.9);
        Assert.True(client.IsConnected());
        Pass(0.1);
        Frames(6, seconds: 1);   // a web socket waits for the other side to agree
        WaitForEvents("Connected", "session", "pong", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Protocols))]
    public void After_every_fault_the_client_gets_a_session_again(Protocol protocol)
    {
        // Each fault gets a client of its own. Clearing the list first also removes what disposing
        // the previous client may have raised.
        foreach (var (fault, moment, expected) in faults)
        {
            events.Clear();
            Server.Faults.Plan(fault, moment);
            var client = Open(protocol);
            Establish(client);
            WaitForEvents(expected);
            client.Dispose();
        }
    }

    [Theory, MemberData(nameof(Protocols))]
    public void When_the_service_keeps_closing_the_connection_the_client_reconnects_after_growing_pauses(Protocol protocol)
    {
        // Three sessions fail and the fourth succeeds. The pauses before the second, third and
        // fourth connection are 0, 5 and 10 seconds, exact because Open turns the jitter off.
        Server.Faults.Plan(ChannelFault.Closed, "session", times: 3);
        Establish(Open(protocol));
        string[] call = ["Connected", "Disconnected"];
        WaitForEvents([.. call, .. call]);   // the first pause is zero
        Pass(4.9);
        Pass(0.1);
        WaitForEvents([.. call, .. call, .. call]);
        Pass(9.9);
        // Three pairs of events and no fourth connection yet, 9.9 seconds into the pause of 10.
        Assert.Equal(6, events.Count);
        Pass(0.1);
        WaitForEvents([.. call, .. call, .. call, "Connected", "session"]);
    }

    [Theory, MemberData(nameof(Protocols))]
    public void A_refused_token_is_tried_a_limited_number_of_times(Protocol protocol)
    {
        var client = Open(protocol, settings => settings.MaxReestablishSessionAttempts = 1);
        // A token that the service does not know fails at once, without a second try, and the
        // connection stays open. That is why the events after Clear begin with Disconnected.
        client.EstablishSession("unknown", Snid.Anonymous, "7");
        WaitForEvents("Connected", "failed SessionUnauhtorizedInvalidAuthenticationToken");

        events.Clear();
        // The first 401 uses up the one attempt allowed, with a new connection. The second one
        // exceeds the limit and ends in a different failure than the unknown token.
        Server.Faults.Plan(ChannelFault.Error(401), "session", times: 2);
        Establish(client);
        WaitForEvents("Disconnected", "Connected", "failed CreateSessionMaxAttempsReached");
        Assert.False(client.IsAuthenticated());
    }

    [Theory, MemberData(nameof(Protocols))]
    public void After_an_error_that_closes_the_connection_the_client_reconnects_only_for_a_new_session(Protocol protocol)
    {
        Server.Faults.Plan(ChannelFault.Error(401, close: true), "session");
        var client = Open(protocol);
        Establish(client);
        WaitForEvents("Connected", "Disconnected");
        // Far longer than the pauses between reconnects, so a client that still meant to reconnect
        // would have done so.
        Pass(100);
        Assert.Equal(2, events.Count);

        Establish(client);
        WaitForEvents("Connected", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Protocols))]
    public void A_client_that_was_disconnected_can_establish_a_new_session(Protocol protocol)
    {
        var client = Open(protocol);
        Establish(client);
        WaitForEvents("Connected", "session");
        client.Disconnect();
        // Follows at once, without waiting for Disconnected, so the new request has to outlast the
        // end of the old connection.
        Establish(client);
        WaitForEvents("Connected", "session", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Protocols))]
    public void A_message_that_is_too_long_closes_the_connection(Protocol protocol)
    {
        var client = Open(protocol);
        client.SetHandler("news", message => events.Add(message));
        Establish(client);
        WaitForEvents("Connected", "session");
        // 2 << 20 is 2,097,152 characters. The client must drop the connection without passing the
        // text to the handler, and then get a session again by itself.
        Await(new ParleyService(StartForTheApp().Client).PublishToApp("news", new string('a', 2 << 20)));
        WaitForEvents("Connected", "session", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Protocols))]
    public void Clients_reconnect_after_the_back_end_has_restarted(Protocol protocol)
    {
        var client = Open(protocol);
        Establish(client);
        WaitForEvents("Connected", "session");
        // Noted before Dispose, because the client keeps its settings and finds the new back end
        // only at the same ports.
        var (port, channelPort) = (Server.Address.Port, Server.Channel.Port);
        // Measures real time, since the clock of the test stands still.
        var start = TimeProvider.System.GetTimestamp();
        Server.Dispose();
        Assert.True(TimeProvider.System.GetElapsedTime(start) < TimeSpan.FromSeconds(4), "An open connection held the back end up.");

        // From here on "session" is no longer the last event, so the final loop cannot end on the
        // session from before the restart.
        Until(() => events.Contains("Disconnected"));
        // Uses the same folder as before, because the client comes back with its old token and no
        // new call of EstablishSession.
        using var again = Await(BackendServer.Start(new() { Folder = Folder.Path, Clock = Folder.Clock, Port = port, ChannelPort = channelPort }));
        Until(() =>
        {
            // Attempts may fail and lengthen the pauses, so the clock goes on in steps of a second
            // until one succeeds.
            Pass(1);
            return events[^1] == "session";
        });
    }

    /// <summary>
    /// Creates a client without connecting it. The change is applied after the defaults and before
    /// Build, so a test can override the address as well as the limits. Without a jitter strategy
    /// the pauses are exact, on which the tests of the clock depend.
    /// </summary>
    ParleyClient Open(Protocol protocol, Action<ParleySettings.Builder>? change = null)
    {
        var builder = new ParleySettings.Builder
        {
            Host = Server.Channel.Address.ToString(),
            Port = Server.Channel.Port,
            WebSocketUri = Server.ChannelUri,
            JitterStrategy = null,
        };
        change?.Invoke(builder);
        var settings = builder.Build()!;
        var client = new ParleyClient(
            protocol is Protocol.Tcp ? ParleyPackage.CreateParleyTransport(Dispatcher, settings) : new TransportWebSocket(Dispatcher, settings, new WebSocketFactory()),
            Dispatcher, settings);
        client.StateChanged += (_, change) =>
        {
            // Other states, such as Connecting, are left out, so the expected lists stay the same
            // for both protocols.
            if (change.State is State.Connected or State.Disconnected) events.Add(change.State.ToString());
        };
        client.SessionEstablished += (_, _) => events.Add("session");
        client.PongReceived += (_, _) => events.Add("pong");
        client.ErrorReceived += (_, error) => events.Add($"error {error.Code}");
        client.EstablishingSessionFailed += (_, error) => events.Add($"failed {error.Code}");
        opened.Add(client);
        return client;
    }

    void Establish(ParleyClientBase client)
    {
        var session = install.Client.Session!;
        // True means that the request was accepted. Whether there is a session shows later in the
        // events.
        Assert.True(client.EstablishSession(session.Token!, session.Snid, "7"));
    }

    Install StartForTheApp()
    {
        var app = Start();
        app.Client.SetInternalAuth();
        return app;
    }

    /// <summary>Waits until the clients have raised as many events as expected, and compares them.</summary>
    void WaitForEvents(params string[] expected)
    {
        // A timeout is swallowed so that the comparison below shows which events came, and not
        // only that some are missing.
        try { Until(() => events.Count >= expected.Length); }
        catch (TimeoutException) { }
        Assert.Equal(expected, events);
    }
}
