using Quarro.Core.Util;
using Quarro.Core.WebSocket;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Parley;
using Quarro.Services.Tests.Authentication;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Parley;

/// <summary>The real client on the line with the real back end. Time passes only where a test says so.</summary>
public sealed class ChannelTests : SignInTest
{
    public enum Over { Tcp, WebSocket }

    public static readonly TheoryData<Over> Both = [Over.Tcp, Over.WebSocket];

    /// <summary>What goes wrong, at which moment, and what a client hears until it has a session again.</summary>
    static readonly (ChannelFault Fault, string Moment, string[] Heard)[] faults =
    [
        (ChannelFault.Closed, "session", ["Connected", "Disconnected", "Connected", "session"]),
        (ChannelFault.CutOff, "session", ["Connected", "Disconnected", "Connected", "session"]),
        (ChannelFault.Garbage, "session", ["Connected", "session"]),
        (ChannelFault.Error(401), "session", ["Connected", "Disconnected", "Connected", "session"]),
        (ChannelFault.Error(500), "connect", ["Connected", "error ServerError", "session"]),
        (ChannelFault.Error(1202), "connect", ["Connected", "session"]),
    ];

    readonly Install install;
    readonly List<string> heard = [];
    readonly List<IDisposable> opened = [];

    public ChannelTests()
    {
        install = StartAsNewPlayer();
        TimeUtil.OverrideDateTimeUtc = new(2026, 12, 1, 18, 0, 0, DateTimeKind.Utc);
    }

    public override void Dispose()
    {
        foreach (var client in opened) client.Dispose();
        base.Dispose();
    }

    [Theory, MemberData(nameof(Both))]
    public void A_player_with_a_session_hears_what_is_pushed(Over over)
    {
        var client = Open(over);
        client.SetHandler("news", message => heard.Add(message));
        client.SetHandler("news", _ => heard.Add("a second handler"));
        SessionEstablishedEventArgs? established = null;
        client.SessionEstablished += (_, session) => established = session;
        Establish(client);
        UntilHeard("Connected", "session");
        Assert.Equal((7, PlayerOf(install)), (established!.AppId, established.PlayerId));

        var publisher = new ParleyService(StartForTheApp().Client);
        Await(publisher.PublishToPlayerIds([PlayerOf(install)], "news", "Käse msg:  \"two  blanks\"")).AssertSuccess();
        UntilHeard("Connected", "session", "Käse msg:  \"two  blanks\"");
        Await(publisher.PublishToApp("news", "for all")).AssertSuccess();
        Until(() => heard[^1] == "for all");
    }

    [Theory, MemberData(nameof(Both))]
    public void A_silent_line_is_asked_after_ten_seconds_and_replaced_after_thirty(Over over)
    {
        var client = Open(over);
        Establish(client);
        UntilHeard("Connected", "session");
        Pass(9.9);
        Pass(0.1);
        UntilHeard("Connected", "session", "pong");

        Server.Faults.Plan(ChannelFault.Silent, "ping");
        Pass(10);
        Until(() => Server.Faults.IsOver);
        Pass(19.9);
        Assert.True(client.IsConnected());
        Pass(0.1);
        Frames(6, seconds: 1);   // a web socket waits for the other side to agree
        UntilHeard("Connected", "session", "pong", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Both))]
    public void Whatever_goes_wrong_the_session_comes_back(Over over)
    {
        foreach (var (fault, moment, expected) in faults)
        {
            heard.Clear();
            Server.Faults.Plan(fault, moment);
            var client = Open(over);
            Establish(client);
            UntilHeard(expected);
            client.Dispose();
        }
    }

    [Theory, MemberData(nameof(Both))]
    public void A_service_that_hangs_up_is_called_again_after_longer_and_longer_pauses(Over over)
    {
        Server.Faults.Plan(ChannelFault.Closed, "session", times: 3);
        Establish(Open(over));
        string[] call = ["Connected", "Disconnected"];
        UntilHeard([.. call, .. call]);   // the first pause takes no time
        Pass(4.9);
        Pass(0.1);
        UntilHeard([.. call, .. call, .. call]);
        Pass(9.9);
        Assert.Equal(6, heard.Count);
        Pass(0.1);
        UntilHeard([.. call, .. call, .. call, "Connected", "session"]);
    }

    [Theory, MemberData(nameof(Both))]
    public void A_token_that_is_refused_is_not_tried_for_ever(Over over)
    {
        var client = Open(over, settings => settings.MaxReestablishSessionAttempts = 1);
        client.EstablishSession("unknown", Snid.Anonymous, "7");
        UntilHeard("Connected", "failed SessionUnauhtorizedInvalidAuthenticationToken");

        heard.Clear();
        Server.Faults.Plan(ChannelFault.Error(401), "session", times: 2);
        Establish(client);
        UntilHeard("Disconnected", "Connected", "failed CreateSessionMaxAttempsReached");
        Assert.False(client.IsAuthenticated());
    }

    [Theory, MemberData(nameof(Both))]
    public void Asked_to_leave_a_client_stays_away_until_it_is_sent_back(Over over)
    {
        Server.Faults.Plan(ChannelFault.Error(401, close: true), "session");
        var client = Open(over);
        Establish(client);
        UntilHeard("Connected", "Disconnected");
        Pass(100);
        Assert.Equal(2, heard.Count);

        Establish(client);
        UntilHeard("Connected", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Both))]
    public void A_new_token_takes_the_place_of_the_old_one(Over over)
    {
        var client = Open(over);
        Establish(client);
        UntilHeard("Connected", "session");
        client.Disconnect();
        Establish(client);
        UntilHeard("Connected", "session", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Both))]
    public void A_line_without_end_is_not_kept(Over over)
    {
        var client = Open(over);
        client.SetHandler("news", message => heard.Add(message));
        Establish(client);
        UntilHeard("Connected", "session");
        Await(new ParleyService(StartForTheApp().Client).PublishToApp("news", new string('a', 2 << 20)));
        UntilHeard("Connected", "session", "Disconnected", "Connected", "session");
    }

    [Theory, MemberData(nameof(Both))]
    public void A_back_end_that_starts_anew_gets_its_players_back(Over over)
    {
        var client = Open(over);
        Establish(client);
        UntilHeard("Connected", "session");
        var (port, channelPort) = (Server.Address.Port, Server.Channel.Port);
        var start = TimeProvider.System.GetTimestamp();
        Server.Dispose();
        Assert.True(TimeProvider.System.GetElapsedTime(start) < TimeSpan.FromSeconds(4), "An open connection held the back end up.");

        Until(() => heard.Contains("Disconnected"));
        using var again = Await(BackendServer.Start(new() { Folder = Folder.Path, Clock = Folder.Clock, Port = port, ChannelPort = channelPort }));
        Until(() =>
        {
            Pass(1);
            return heard[^1] == "session";
        });
    }

    ParleyClient Open(Over over, Action<ParleySettings.Builder>? change = null)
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
            over is Over.Tcp ? ParleyPackage.CreateParleyTransport(Dispatcher, settings) : new TransportWebSocket(Dispatcher, settings, new WebSocketFactory()),
            Dispatcher, settings);
        client.StateChanged += (_, change) =>
        {
            if (change.State is State.Connected or State.Disconnected) heard.Add(change.State.ToString());
        };
        client.SessionEstablished += (_, _) => heard.Add("session");
        client.PongReceived += (_, _) => heard.Add("pong");
        client.ErrorReceived += (_, error) => heard.Add($"error {error.Code}");
        client.EstablishingSessionFailed += (_, error) => heard.Add($"failed {error.Code}");
        opened.Add(client);
        return client;
    }

    void Establish(ParleyClientBase client)
    {
        var session = install.Client.Session!;
        Assert.True(client.EstablishSession(session.Token!, session.Snid, "7"));
    }

    Install StartForTheApp()
    {
        var app = Start();
        app.Client.SetInternalAuth();
        return app;
    }

    void UntilHeard(params string[] expected)
    {
        try { Until(() => heard.Count >= expected.Length); }
        catch (TimeoutException) { }
        Assert.Equal(expected, heard);
    }
}
