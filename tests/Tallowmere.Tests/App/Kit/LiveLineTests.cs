/*
 * Tests the live connection to the services, from sign-in through pause and token renewal to the
 * end, and the reading of the addresses it needs. Events of the line are written into one list in
 * the order they arrive; a test waits until the list is long enough and then compares it.
 */
using Quarro.Core.Util;
using Tallowmere.App.Kit;
using Tallowmere.Backend;

namespace Tallowmere.Tests.App.Kit;

/// <summary>The game's line to the maker's services, over which the player hears at once what concerns them.</summary>
public sealed class LiveLineTests : ServicesTest
{
    public override void Dispose()
    {
        // The override is static and would otherwise give later tests a wrong time.
        TimeUtil.OverrideDateTimeUtc = null;
        base.Dispose();
    }

    [Fact]
    public void The_player_has_a_session_from_sign_in_to_the_end()
    {
        var kit = SignIn();
        var line = kit.SocialEngine!.Parley!.Client;
        var heard = new List<string>();
        line.SessionEstablished += (_, session) => heard.Add($"session {session.PlayerId}");
        line.PongReceived += (_, _) => heard.Add("pong");
        line.StateChanged += (_, change) => heard.Add($"{change.State}");
        // Waits for the first session and then empties the list, so that what follows is due to
        // the test's own steps.
        Until(line.IsAuthenticated);
        heard.Clear();

        Scene.Pause(true);
        kit.SocialEngine.Pause(true);
        // Ten seconds ahead, the next question to the server is due without really waiting for it.
        TimeUtil.OverrideDateTimeUtc = DateTime.UtcNow.AddSeconds(10);
        Until(() => heard.Count == 1);   // a minimised game goes on asking whether somebody is there
        Scene.Pause(false);
        kit.SocialEngine.Pause(false);
        Until(() => heard.Count == 2);
        Assert.Equal(["pong", "pong"], heard);

        heard.Clear();
        var session = kit.SocialEngine.ServicesCommon.Client.Session!;
        // Setting the same token again is no change, so the line must stay as it is.
        session.SetToken(session.Token, session.Expires);
        Assert.Empty(heard);
        server.Faults.Plan(Fault.Refused("vesk.auth.Expired"), "storage");
        Await(kit.SocialEngine.Storage!.Service.GetBlobs([new(kit.getPlayerID()!.Value, "Player")], isAppend: false));   // is refused, so that the token is renewed
        Until(() => heard.Count >= 5);
        // A renewed token makes the line close and open again, and the session is established
        // last, for the same player.
        Assert.Equal(["Disconnecting", "Disconnected", "Connecting", "Connected", $"session {kit.getPlayerID()}"], heard);

        kit.Dispose();
        Assert.False(line.IsConnected());
    }

    [Fact]
    public void The_games_own_services_have_a_line_too()
    {
        // Disposed at the end of the test, after the line to it has been authenticated.
        using var local = new LocalServices(new() { Folder = Path.Combine(folder, "local") });
        Until(SignIn(local.Start()).SocialEngine!.Parley!.Client.IsAuthenticated);
    }

    /// <summary>
    /// No address means no services from outside. An address without an id, or one that is not a
    /// full URL, becomes a local address nobody listens on.
    /// </summary>
    [Theory]
    [InlineData(null, null, null)]
    [InlineData("", "7", null)]
    [InlineData("https://services.example/", "7", "https://services.example/")]
    [InlineData("https://services.example/", null, "http://127.0.0.1:1/")]   // nobody answers: better than to play somewhere else than was meant
    [InlineData("services.example", "7", "http://127.0.0.1:1/")]
    public void Services_are_named_by_an_address_and_an_id(string? services, string? appId, string? address) =>
        Assert.Equal(address, ServicesAddress.Read(services, appId, null)?.Url.ToString());

    /// <summary>
    /// A channel without a port is no channel, and a path is dropped: "live.example:443/parley"
    /// gives live.example and 443.
    /// </summary>
    [Theory]
    [InlineData("127.0.0.1:5001", "127.0.0.1", 5001)]
    [InlineData("live.example:80", "live.example", 80)]
    [InlineData("live.example:443/parley", "live.example", 443)]
    [InlineData("live.example", null, 0)]
    [InlineData("", null, 0)]
    [InlineData(null, null, 0)]
    public void A_channel_is_a_host_and_a_port(string? text, string? host, int port)
    {
        var channel = ServicesAddress.ReadChannel(text);
        // The port 0 in the data stands for a channel that could not be read.
        Assert.Equal((host, port), (channel?.Host, channel?.Port ?? 0));
    }
}
