using System.Net;

namespace Quarro.Services.Tests.Backend;

public sealed class EventTests : IDisposable
{
    readonly TestFolder folder = new();

    public void Dispose() => folder.Dispose();

    [Fact]
    public async Task Events_are_kept_once_and_only_in_the_players_own_name()
    {
        await using var server = await folder.Start();
        await using var copy = await folder.Start();
        using var game = await Game.New(server);
        const string Body = """
            {"playerId": "PLAYER", "batches": [{"batchUuid": "b", "records": [
                {"counter": "x", "qtrackEvent": "count", "index": 0}, {"playerId": "5", "qtrackEvent": "level", "index": 1}]}]}
            """;
        var own = Body.Replace("PLAYER", game.Player);

        Assert.Equal(HttpStatusCode.Unauthorized, (await game.Send("POST", "track/events", own)).Status);
        Assert.Equal(HttpStatusCode.Forbidden, (await game.Send("POST", "track/events", own, "made up")).Status);
        Assert.Equal(HttpStatusCode.Forbidden, (await game.Send("POST", "track/events", Body.Replace("PLAYER", "5"), game.Token)).Status);
        Assert.Empty(server.Reports());

        var first = await game.Send("POST", "track/events", own, game.Token);
        Assert.Equal(first.Text, (await game.Send("POST", "track/logBatch", own, game.Token)).Text);
        Assert.Equal(
            [$$"""{"qtrackEvent":"count","counter":"x","index":0,"playerId":"{{game.Player}}"}""", """{"qtrackEvent":"level","playerId":"5","index":1}"""],
            copy.Reports("event").Select(report => report.Text));
        Assert.Single(copy.Reports(after: copy.Reports()[0].Id));
    }
}
