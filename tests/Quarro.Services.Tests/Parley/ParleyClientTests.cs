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
    readonly FakeLine line = new();
    readonly List<string> heard = [];

    public ParleyClientTests() => TimeUtil.OverrideDateTimeUtc = new(2026, 12, 1, 18, 0, 0, DateTimeKind.Utc);

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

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
    public void Each_line_is_taken_apart(string said, string expected, string? logged = null)
    {
        var client = Connect();
        line.Enter(State.Connected);
        heard.Clear();
        line.Say(said);
        Assert.Equal(expected, string.Join(", ", heard));
        Assert.Equal(!expected.StartsWith("Disconnected", StringComparison.Ordinal), client.IsConnected());
        if (logged is not null) Assert.Contains(logged, log.Messages);
    }

    [Fact]
    public void The_session_command_tells_who_asks_and_the_log_does_not()
    {
        var client = Connect(start: false);
        var session = client.WaitForSessionEstablished()!;
        Assert.True(client.EstablishSession("s3cret", Snid.QisGameAccount, "7"));
        Assert.Empty(line.Sent);
        line.Enter(State.Connected);
        Assert.Matches(@"^5 session access_token:nat\|47\|7\|s3cret cid:-?\d+$", Assert.Single(line.Sent));
        Assert.DoesNotContain(log.Messages, static message => message.Contains("s3cret"));

        line.Say("session gid:7 uid:12");
        Assert.True(session.IsCompletedSuccessfully && client.IsAuthenticated());
        line.Say("""isys close:0 error:{"errorCode": 401}""");   // the session has ended over there: it is asked for again
        Assert.Equal((2, false), (line.Sent.Count, client.IsAuthenticated()));
    }

    [Fact]
    public void A_clock_that_is_set_back_changes_nothing()
    {
        Connect();
        line.Enter(State.Connected);
        Pass(-3600);
        line.Say("pong");
        Pass(9);
        Assert.Empty(line.Sent);
        Pass(-7200);
        Pass(1);
        Assert.Equal(["5 ping"], line.Sent);
        Pass(19);
        Assert.Equal(State.Connected, line.State);
        Pass(1);
        Assert.Equal((State.Connecting, 2), (line.State, line.Calls));
    }

    [Fact]
    public void Late_news_of_the_last_connection_do_not_end_the_next_one()
    {
        var client = Connect();
        line.Enter(State.Connected);
        line.Tell(State.Disconnected);
        Pass(1);
        Assert.Equal((1, true), (line.Calls, client.IsConnected()));
    }

    [Fact]
    public void Reconnects_end_where_the_settings_say_so()
    {
        var client = Connect(settings => settings.MaxReconnectionAttempts = 3);
        var failures = 0;
        client.ConnectionPermanentlyFailed += (_, _) => failures++;
        for (var i = 0; i < 10; i++)
        {
            if (line.State is State.Connecting) line.Enter(State.Disconnected);
            Pass(60);
        }
        Assert.Equal((4, 1), (line.Calls, failures));

        client.EstablishSession("token");
        client.Disconnect();
        Pass(1000);
        Assert.Equal((5, State.Disconnected), (line.Calls, line.State));
    }

    [Theory]
    [InlineData(null)]                                      // hangs up right after each session
    [InlineData("""isys close:0 error:{"errorCode": 401}""")]   // or ends each session, and stays connected
    public void A_service_that_gives_only_short_sessions_is_called_ever_more_rarely(string? end)
    {
        Connect(static settings => settings.JitterStrategy = null).EstablishSession("token");
        for (var tenths = 0; tenths < 600; tenths++)
        {
            if (line.State is State.Connecting) line.Enter(State.Connected);
            if (line.State is State.Connected) EndSession();
            Pass(0.1);
        }
        Assert.InRange(line.Sent.Count, 5, 12);             // after 0, 5, 15, 30 and 50 seconds

        while (line.State is not State.Connecting) Pass(1);
        line.Enter(State.Connected);
        for (var seconds = 0; seconds < 30; seconds++)
        {
            Pass(1);
            line.Say("pong");
        }
        var calls = line.Calls;
        line.Enter(State.Disconnected);
        Pass(0.1);
        Assert.Equal(calls + 1, line.Calls);                // a connection that has lasted is replaced at once

        void EndSession()
        {
            line.Say("session gid:7 uid:12");
            if (end is null) line.Enter(State.Disconnected);
            else line.Say(end);
        }
    }

    [Fact]
    public void A_quiet_beat_leaves_nothing_behind()
    {
        Connect();
        line.Enter(State.Connected);
        var heartBeat = ((VesselThreadDispatcher)Dispatcher).Script.HeartBeat!;
        Assert.Equal(0, Garbage.Of(heartBeat.Pump));
    }

    [Fact]
    public void Whoever_waits_for_a_session_does_not_wait_for_a_disposed_client()
    {
        var client = Connect();
        var session = client.WaitForSessionEstablished()!;
        client.Dispose();
        client.Dispose();
        Assert.True(session.IsCanceled);
        Assert.False(client.EstablishSession("token") || client.Connect() || client.IsConnected());
        Assert.Null(client.WaitForSessionEstablished());
        Assert.Contains(log.Messages, static message => message.EndsWith("ParleyClient object is disposed. Method:\"Connect\"", StringComparison.Ordinal));
    }

    [Fact]
    public void The_first_session_makes_the_line_the_judge_of_being_online()
    {
        using var other = new ReachabilityNetStatus(static () => NetworkReachability.LocalAreaNetwork, new NetSettings.Builder().Build(), Dispatcher);
        using var status = new ParleyNetStatus(Connect(), other);
        status.RecordEvents(heard);
        heard.Clear();

        other.IsOnline = true;
        Assert.True(status.IsOnline);
        other.IsOnline = false;
        var online = status.WaitUntilOnline();
        line.Enter(State.Connected);
        Assert.False(status.IsOnline || online.IsCompleted);
        line.Say("session gid:7 uid:12");
        Assert.True(status.IsOnline && online.IsCompleted);
        Assert.Equal(["Connected", "session 7 12", "updated", "first", "online", "changed"], heard);

        heard.Clear();
        line.Enter(State.Disconnected);
        other.IsOnline = true;
        Assert.False(status.IsOnline);
        Assert.Equal(["Disconnected", "updated", "offline", "changed"], heard);
        status.Dispose();
        Assert.True(!other.IsOnline && status.WaitUntilOnline().IsCompleted);   // it has taken the other along
    }

    ParleyClient Connect(Action<ParleySettings.Builder>? change = null, bool start = true)
    {
        var settings = new ParleySettings.Builder();
        change?.Invoke(settings);
        var client = new ParleyClient(line, Dispatcher, settings.Build()!);
        client.SetHandler("news", message => heard.Add("news: " + message));
        client.SetHandler("", message => heard.Add("untyped: " + message));
        client.SetHandler("bad", static _ => throw new InvalidOperationException());
        client.StateChanged += (_, change) =>
        {
            if (change.State is State.Connected or State.Disconnected) heard.Add(change.State.ToString());
        };
        client.SessionEstablished += (_, session) => heard.Add($"session {session.AppId} {session.PlayerId}");
        client.PongReceived += (_, _) => heard.Add("pong");
        client.ErrorReceived += (_, error) => heard.Add($"error {error}");
        client.EstablishingSessionFailed += (_, error) => heard.Add($"failed {error}");
        if (start) client.Connect();
        return client;
    }
}
