/*
 * Sends tracking events and log messages to the server and reads back what it stored through
 * Reports. The tests cover who may send events, how repeated and malformed records are treated,
 * and how broken text is repaired.
 */
using System.Net;
using System.Text.Json.Nodes;

namespace Quarro.Services.Tests.Backend;

public sealed class EventTests : IDisposable
{
    readonly TestFolder folder = new();

    public void Dispose() => folder.Dispose();

    [Fact]
    public async Task Events_are_stored_once_and_only_with_the_token_of_their_player()
    {
        await using var server = await folder.Start();
        // Runs on the same folder as the first server, so reports read through it must come from
        // the shared storage and not from the first server's memory.
        await using var copy = await folder.Start();
        using var game = await Game.New(server);
        const string Body = """
            {"playerId": "PLAYER", "batches": [{"batchUuid": "b", "records": [
                {"counter": "x", "qtrackEvent": "count", "index": 0}, {"playerId": "5", "qtrackEvent": "level", "index": 1}]}]}
            """;
        var own = Body.Replace("PLAYER", game.Player);

        // No token gives 401. An unknown token, or a valid one with another player's number in the
        // body, gives 403, and none of the three requests may store anything.
        Assert.Equal(HttpStatusCode.Unauthorized, (await game.Send("POST", "track/events", own)).Status);
        Assert.Equal(HttpStatusCode.Forbidden, (await game.Send("POST", "track/events", own, "made up")).Status);
        Assert.Equal(HttpStatusCode.Forbidden, (await game.Send("POST", "track/events", Body.Replace("PLAYER", "5"), game.Token)).Status);
        Assert.Empty(server.Reports());

        var first = await game.Send("POST", "track/events", own, game.Token);
        Assert.Equal(first.Text, (await game.Send("POST", "track/logBatch", own, game.Token)).Text);
        // The batch was sent twice, by two paths, but its two records appear once. The first
        // record had no playerId and takes that of the body, while the second keeps its own.
        Assert.Equal(
            [$$"""{"qtrackEvent":"count","counter":"x","index":0,"playerId":"{{game.Player}}"}""", """{"qtrackEvent":"level","playerId":"5","index":1}"""],
            copy.Reports("event").Select(report => report.Text));
        Assert.Single(copy.Reports(after: copy.Reports()[0].Id));
    }

    [Fact]
    public async Task Of_several_events_only_the_malformed_ones_are_refused()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var answer = await game.Send("POST", "track/events", """
            {"batches": [
                {"batchUuid": "a", "records": [{"qtrackEvent": "count", "index": 7}, {"index": 8}, {"qtrackEvent": "level", "index": "x"}, 5, {"qtrackEvent": "last", "index": 9}]},
                {"batchUuid": "b", "records": [{"qtrackEvent": "other", "index": 0}]}]}
            """, game.Token);
        Assert.Equal(HttpStatusCode.OK, answer.Status);
        var batch = Assert.Single(answer.Json["batchResults"]!.AsArray())!;
        Assert.Equal(("a", 200), ((string?)batch["batchUuid"], (int)batch["httpCode"]!));
        // A refused record is named by its own index if that is a number, otherwise by its
        // position. The one with 8 gives 8, and the ones at positions 2 and 3 give 2 and 3. Batch
        // b has no entry because nothing in it was refused.
        Assert.Equal([2, 3, 8], batch["records"]!.AsArray().Select(static record => (int)record!["index"]!));
        Assert.Equal(["count", "last", "other"], Names());

        Assert.Equal("[true,false,false]", (await game.Send("POST", "track/logMulti", """{"data": [{"qtrackEvent": "more"}, {}, 5]}""", game.Token)).Text);
        Assert.Equal(4, Names().Count());

        IEnumerable<string?> Names() => server.Reports("event").Select(static report => (string?)JsonNode.Parse(report.Text)!["qtrackEvent"]);
    }

    /// <summary>
    /// The verbatim strings pass the escapes on to the server's JSON parser. In the third row a
    /// lone half is replaced, the pair after it becomes one character, and the escaped backslash
    /// leaves plain text.
    /// </summary>
    [Theory]
    [InlineData(@"a\ud83d", "a\uFFFD")]
    [InlineData(@"\uDE00b", "\uFFFDb")]
    [InlineData(@"\ud83d\ud83d\ude00\\ud83d", "\uFFFD😀\\ud83d")]
    [InlineData(@"\ud83d\n", "\uFFFD\n")]
    [InlineData("é😀", "é😀")]
    public async Task Half_a_surrogate_pair_is_replaced(string sent, string kept)
    {
        await using var server = await folder.Start();
        using var game = new Game(server);
        Assert.Equal(HttpStatusCode.OK, (await game.Send("POST", "log/v1/app/7/level/info", $$"""{"message": "{{sent}}"}""")).Status);
        Assert.Equal(kept, (string?)JsonNode.Parse(server.Reports().Single().Text)!["message"]);
    }
}
