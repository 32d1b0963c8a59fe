/*
 * Tests ParleyClient without a network. Connect builds a client on the shared FakeTransport and
 * records its events as texts, and the test then plays the service: ChangeState and Receive act on
 * the client, while Sent and Calls show how it responds. Commands go out only once the transport
 * is Connected, so most tests start with Connect and ChangeState. Pass moves the clock that rules
 * pings, timeouts and reconnects. The last test puts a ParleyNetStatus on top of such a client.
 */
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Net;
using Vessel.Net;

namespace Quarro.Services.Tests.Parley;

public sealed class ParleyClientTests : EngineTest
{
    readonly CapturedLog log = new();
    readonly FakeTransport transport = new();
    readonly List<string> events = [];

    /// <summary>
    /// A fixed start, so that the time between two events is just what the test passes.
    /// </summary>
    public ParleyClientTests() => TimeUtil.OverrideDateTimeUtc = new(2026, 12, 1, 18, 0, 0, DateTimeKind.Utc);

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// Each row gives a line from the service, the expected events joined by commas and, where it
    /// matters, a log message. Words are matched exactly, so "Pong" and a trailing \r are unknown.
    /// The text after msg: runs to the end of the line, even over another msg:. A uid that is no
    /// number becomes 0, while a gid that is none rejects the line, and so does a wrong order of
    /// close: and error:.
    /// </summary>
    [Theory]
    [InlineData("pong", "pong")]
    [InlineData("Pong", "", "Unhandled parley message received. msg=Pong")]
    [InlineData("pong\r", "", "Unhandled parley message received. msg=pong\r")]
    [InlineData("ipub type:news msg:two  blanks msg:and more", "news: two  blanks msg:and more")]
    [InlineData("ipub msg:no type", "untyped: no type")]
    [InlineData("ipub type:news", "news: ")]
    [InlineData("ipub type:other msg:x", "", "Missing handler for type=other")]
    [InlineData("ipub type:bad msg:x", "", "HandleCorvidResponse error for messageType=bad message=x")]
    [InlineData("session gid:7 uid:12", "session 7 12")]
    [InlineData("session gid:7 uid:nobody", "session 7 0")]
    [InlineData("session gid:x uid:12", "", "Unexpected exception in Parley::ProcessMessage msg=session gid:x uid:12")]
    [InlineData("""isys close:0 error:{"errorMessage": "odd"}""", "error code=0 message=\"odd\" payload=\"\"")]
    [InlineData("""isys close:1 error:{"cmd": "session", "errorCode": "1100", "errorMessage": "old", "payload": 5}""",
        "Disconnected, failed code=SessionUnauhtorizedInvalidAuthenticationToken message=\"old\" payload=\"5\"")]
    [InlineData("isys close:0 error:{\"errorCode\": 1202}", "", "Parley session has already been established")]
    [InlineData("isys close:1 error:[1]", "", "Unexpected exception in Parley::ProcessMessage msg=isys close:1 error:[1]")]
    [InlineData("isys error:{} close:1", "", "Unexpected exception in Parley::ProcessMessage msg=isys error:{} close:1")]
    public void Each_line_from_the_service_raises_its_event(string text, string expected, string? logged = null)
    {
        var client = Connect();
        transport.ChangeState(State.Connected);
        // Removes the Connected of the setup, which is not part of the row.
        events.Clear();
        transport.Receive(text);
        Assert.Equal(expected, string.Join(", ", events));
        // Only close:1 with a readable error ends the connection. Lines that fail to parse and
        // handlers that throw leave it open.
        Assert.Equal(!expected.StartsWith("Disconnected", StringComparison.Ordinal), client.IsConnected());
        if (logged is not null) Assert.Contains(logged, log.Messages);
    }

    [Fact]
    public void The_session_command_contains_the_token_and_the_log_does_not()
    {
        // Not started, to show that EstablishSession connects by itself and holds the command back
        // until the transport is Connected.
        var client = Connect(start: false);
        var session = client.WaitForSessionEstablished()!;
        Assert.True(client.EstablishSession("s3cret", Snid.QisGameAccount, "7"));
        Assert.Empty(transport.Sent);
        transport.ChangeState(State.Connected);
        // Single also makes sure that the command is sent once. The cid may be negative, hence the
        // optional minus sign.
        Assert.Matches(@"^5 session access_token:nat\|47\|7\|s3cret cid:-?\d+$", Assert.Single(transport.Sent));
        Assert.DoesNotContain(log.Messages, static message => message.Contains("s3cret"));

        transport.Receive("session gid:7 uid:12");
        // The task was requested before there was a connection and completes with the first
        // session line.
        Assert.True(session.IsCompletedSuccessfully && client.IsAuthenticated());
        transport.Receive("""isys close:0 error:{"errorCode": 401}""");   // the service has ended the session, so the client requests a new one
        // The second command goes out at once on the same connection, and until it is answered the
        // client is not authenticated.
        Assert.Equal((2, false), (transport.Sent.Count, client.IsAuthenticated()));
    }

    [Fact]
    public void Setting_the_clock_back_does_not_affect_pings_and_reconnects()
    {
        Connect();
        transport.ChangeState(State.Connected);
        // A step back counts as no time at all. After the pong 9 seconds and 1 second add up to
        // the 10 that cause a ping, despite the two hours back between them. Another 19 and 1 make
        // 30 seconds of silence, so the client connects a second time.
        Pass(-3600);
        transport.Receive("pong");
        Pass(9);
        Assert.Empty(transport.Sent);
        Pass(-7200);
        Pass(1);
        Assert.Equal(["5 ping"], transport.Sent);
        Pass(19);
        Assert.Equal(State.Connected, transport.State);
        Pass(1);
        Assert.Equal((State.Connecting, 2), (transport.State, transport.Calls));
    }

    [Fact]
    public void A_late_event_of_the_previous_connection_does_not_end_the_current_one()
    {
        var client = Connect();
        transport.ChangeState(State.Connected);
        // Raises the event while State stays Connected. The client has to go by the transport's
        // current state, or it would drop a working connection and raise Calls to 2.
        transport.RaiseStateChanged(State.Disconnected);
        Pass(1);
        Assert.Equal((1, true), (transport.Calls, client.IsConnected()));
    }

    [Fact]
    public void The_client_stops_reconnecting_after_the_maximum_number_of_attempts()
    {
        var client = Connect(settings => settings.MaxReconnectionAttempts = 3);
        var failures = 0;
        client.ConnectionPermanentlyFailed += (_, _) => failures++;
        for (var i = 0; i < 10; i++)
        {
            // Lets each attempt fail. The 60 seconds after it are meant to outlast the pause
            // before the next one.
            if (transport.State is State.Connecting) transport.ChangeState(State.Disconnected);
            Pass(60);
        }
        // One first connection and three reconnects make four calls. The failure is raised once,
        // although the loop goes on for ten rounds.
        Assert.Equal((4, 1), (transport.Calls, failures));

        // A request for a session starts the client again even after the permanent failure, which
        // is the fifth call. Disconnect then stops it for good: 1000 seconds bring no sixth.
        client.EstablishSession("token");
        client.Disconnect();
        Pass(1000);
        Assert.Equal((5, State.Disconnected), (transport.Calls, transport.State));
    }

    [Theory]
    [InlineData(null)]                                      // the service closes the connection after each session
    [InlineData("""isys close:0 error:{"errorCode": 401}""")]   // or it ends each session and keeps the connection
    public void While_all_sessions_are_short_the_pauses_between_them_grow(string? end)
    {
        // Without jitter the pauses are exact, which the bounds below need.
        Connect(static settings => settings.JitterStrategy = null).EstablishSession("token");
        // 600 steps of a tenth make 60 seconds. Small steps let the client reconnect close to the
        // end of each pause.
        for (var tenths = 0; tenths < 600; tenths++)
        {
            if (transport.State is State.Connecting) transport.ChangeState(State.Connected);
            if (transport.State is State.Connected) EndSession();
            Pass(0.1);
        }
        // Counts the session commands. Without growing pauses there could be hundreds of them in
        // 60 seconds, and a client that gave up would fall below five.
        Assert.InRange(transport.Sent.Count, 5, 12);             // after 0, 5, 15, 30 and 50 seconds

        while (transport.State is not State.Connecting) Pass(1);
        transport.ChangeState(State.Connected);
        // Thirty seconds of connection count as long enough to forget the earlier short sessions.
        // The pong in each second keeps the connection from being replaced for its silence.
        for (var seconds = 0; seconds < 30; seconds++)
        {
            Pass(1);
            transport.Receive("pong");
        }
        var calls = transport.Calls;
        transport.ChangeState(State.Disconnected);
        Pass(0.1);
        Assert.Equal(calls + 1, transport.Calls);                // after a long connection the client reconnects immediately

        void EndSession()
        {
            // The session has to be granted first: the test is about sessions that succeed and end
            // at once, not about refused ones.
            transport.Receive("session gid:7 uid:12");
            if (end is null) transport.ChangeState(State.Disconnected);
            else transport.Receive(end);
        }
    }

    [Fact]
    public void A_heartbeat_without_messages_allocates_nothing()
    {
        Connect();
        transport.ChangeState(State.Connected);
        // The heartbeat runs again and again while the client lives, so even a small allocation in
        // it would add up. The clock stands still here, so no ping is due during the measurement.
        var heartBeat = ((VesselThreadDispatcher)Dispatcher).Script.HeartBeat!;
        Assert.Equal(0, Garbage.Of(heartBeat.Pump));
    }

    [Fact]
    public void Disposing_the_client_cancels_the_tasks_that_wait_for_a_session()
    {
        var client = Connect();
        var session = client.WaitForSessionEstablished()!;
        client.Dispose();
        // A second call must do nothing.
        client.Dispose();
        Assert.True(session.IsCanceled);
        // The operators go on only after false, so all three calls are made and each has to return
        // false. None of them throws on a disposed client.
        Assert.False(client.EstablishSession("token") || client.Connect() || client.IsConnected());
        Assert.Null(client.WaitForSessionEstablished());
        Assert.Contains(log.Messages, static message => message.EndsWith("ParleyClient object is disposed. Method:\"Connect\"", StringComparison.Ordinal));
    }

    [Fact]
    public void ParleyNetStatus_uses_the_other_status_only_until_the_first_session()
    {
        using var other = new ReachabilityNetStatus(static () => NetworkReachability.LocalAreaNetwork, new NetSettings.Builder().Build(), Dispatcher);
        using var status = new ParleyNetStatus(Connect(), other);
        // Adds the events of the status to the same list as those of the client, so that their
        // order can be compared. The list is cleared because Connect and RecordEvents may have
        // added some already.
        status.RecordEvents(events);
        events.Clear();

        other.IsOnline = true;
        Assert.True(status.IsOnline);
        other.IsOnline = false;
        var online = status.WaitUntilOnline();
        transport.ChangeState(State.Connected);
        // The connection alone is not enough: the status and the waiting task change with the
        // session.
        Assert.False(status.IsOnline || online.IsCompleted);
        transport.Receive("session gid:7 uid:12");
        Assert.True(status.IsOnline && online.IsCompleted);
        // The two changes of the other status are missing here: before the first session they show
        // in IsOnline but raise no event.
        Assert.Equal(["Connected", "session 7 12", "updated", "first", "online", "changed"], events);

        events.Clear();
        transport.ChangeState(State.Disconnected);
        // After the first session the other status no longer counts, so it can be online while
        // this one is offline.
        other.IsOnline = true;
        Assert.False(status.IsOnline);
        Assert.Equal(["Disconnected", "updated", "offline", "changed"], events);
        status.Dispose();
        // The waiting task completes although the status is offline, so nobody waits forever for a
        // disposed status.
        Assert.True(!other.IsOnline && status.WaitUntilOnline().IsCompleted);   // the other status was disposed, too
    }

    /// <summary>
    /// Applies the change before Build and attaches the handlers before connecting, so that no
    /// event is missed. With start set to false the client stays unconnected until the test asks
    /// for a session.
    /// </summary>
    ParleyClient Connect(Action<ParleySettings.Builder>? change = null, bool start = true)
    {
        var settings = new ParleySettings.Builder();
        change?.Invoke(settings);
        var client = new ParleyClient(transport, Dispatcher, settings.Build()!);
        client.SetHandler("news", message => events.Add("news: " + message));
        // The empty type receives messages that came without one.
        client.SetHandler("", message => events.Add("untyped: " + message));
        // Throws on purpose, to show that a faulty handler is logged and does not end the
        // connection.
        client.SetHandler("bad", static _ => throw new InvalidOperationException());
        client.StateChanged += (_, change) =>
        {
            // Connecting is left out, because FakeTransport enters it on each call of Connect and
            // Calls counts those already.
            if (change.State is State.Connected or State.Disconnected) events.Add(change.State.ToString());
        };
        client.SessionEstablished += (_, session) => events.Add($"session {session.AppId} {session.PlayerId}");
        client.PongReceived += (_, _) => events.Add("pong");
        client.ErrorReceived += (_, error) => events.Add($"error {error}");
        client.EstablishingSessionFailed += (_, error) => events.Add($"failed {error}");
        if (start) client.Connect();
        return client;
    }
}
