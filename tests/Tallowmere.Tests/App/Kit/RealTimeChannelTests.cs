/*
 * Runs a signed-in kit against a local backend and checks how its real-time client behaves over
 * pauses, token renewal and disposal. The base class starts the server and signs in, the client's
 * events are collected as text, and Until waits for the background work to reach the expected
 * count. Two further tests need no connection: they feed texts to the readers in ServicesAddress
 * and compare what comes out.
 */
using Quarro.Core.Util;
using Tallowmere.App.Kit;
using Tallowmere.Backend;

namespace Tallowmere.Tests.App.Kit;

/// <summary>Tests the game's connection to the real-time channel of the services, and the settings with the addresses of both.</summary>
public sealed class RealTimeChannelTests : ServicesTest
{
    /// <summary>
    /// The clock override is static, so it has to be cleared here or it would shift the time for
    /// later tests.
    /// </summary>
    public override void Dispose()
    {
        TimeUtil.OverrideDateTimeUtc = null;
        base.Dispose();
    }

    [Fact]
    public void The_connection_stays_open_during_a_pause_and_is_renewed_with_the_token()
    {
        var kit = SignIn();
        var client = kit.SocialEngine!.Parley!.Client;
        var events = new List<string>();
        client.SessionEstablished += (_, session) => events.Add($"session {session.PlayerId}");
        client.PongReceived += (_, _) => events.Add("pong");
        client.StateChanged += (_, change) => events.Add($"{change.State}");
        Until(client.IsAuthenticated);
        // Drops what signing in has recorded, so that the counts below start at zero.
        events.Clear();

        Scene.Pause(true);
        kit.SocialEngine.Pause(true);
        TimeUtil.OverrideDateTimeUtc = DateTime.UtcNow.AddSeconds(10);
        Until(() => events.Count == 1);   // a minimised game continues to send pings
        Scene.Pause(false);
        kit.SocialEngine.Pause(false);
        Until(() => events.Count == 2);
        Assert.Equal(["pong", "pong"], events);

        events.Clear();
        var session = kit.SocialEngine.ServicesCommon.Client.Session!;
        // Setting the token that the session already has must not disturb the connection; only a
        // renewed one leads to the reconnect below.
        session.SetToken(session.Token, session.Expires);
        Assert.Empty(events);
        server.Faults.Plan(Fault.Refused("vesk.auth.Expired"), "storage");
        Await(kit.SocialEngine.Storage!.Service.GetBlobs([new(kit.getPlayerID()!.Value, "Player")], isAppend: false));   // is refused, so that the token is renewed
        Until(() => events.Count >= 5);
        Assert.Equal(["Disconnecting", "Disconnected", "Connecting", "Connected", $"session {kit.getPlayerID()}"], events);

        kit.Dispose();
        Assert.False(client.IsConnected());
    }

    [Fact]
    public void The_local_services_have_a_real_time_channel_too()
    {
        using var local = new LocalServices(new() { Folder = Path.Combine(folder, "local") });
        Until(SignIn(local.Start()).SocialEngine!.Parley!.Client.IsAuthenticated);
    }

    [Theory]
    [InlineData(null, null, null)]
    [InlineData("", "7", null)]
    [InlineData("https://services.example/", "7", "https://services.example/")]
    [InlineData("https://services.example/", null, "http://127.0.0.1:1/")]   // nothing answers there, so that the game does not silently use other services than intended
    [InlineData("services.example", "7", "http://127.0.0.1:1/")]
    [InlineData("http://services.example/", "7", "http://127.0.0.1:1/")]   // is not encrypted
    [InlineData("http://127.0.0.1:5000/key/", "7", "http://127.0.0.1:5000/key/")]
    [InlineData("http://localhost:5000/key/", "7", "http://localhost:5000/key/")]
    public void The_services_need_a_complete_and_safe_address_and_an_app_id(string? services, string? appId, string? address) =>
        Assert.Equal(address, ServicesAddress.Read(services, appId, null)?.Url.ToString());

    [Theory]
    [InlineData("127.0.0.1:5001", "127.0.0.1", 5001)]
    [InlineData("live.example:80", "live.example", 80)]
    [InlineData("live.example:443/parley", "live.example", 443)]
    [InlineData("live.example", null, 0)]
    [InlineData("", null, 0)]
    [InlineData(null, null, 0)]
    public void The_address_of_a_channel_is_a_host_and_a_port(string? text, string? host, int port)
    {
        // No channel is compared as (null, 0), so "live.example" without a port is expected to
        // give no channel at all rather than a default port.
        var channel = ServicesAddress.ReadChannel(text);
        Assert.Equal((host, port), (channel?.Host, channel?.Port ?? 0));
    }
}
