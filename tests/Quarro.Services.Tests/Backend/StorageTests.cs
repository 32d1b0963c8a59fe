/*
 * Tests the storage of saves, appended texts and counters, and who may reach them. The storage
 * answers OK even when an operation fails, and puts a status_code into the entry, so most checks
 * go through Game.Entry and look there; refused access shows in the HTTP status instead. A save
 * carries a token named cas that changes with each write, and a writer must send back the one it
 * read. Each test has its own folder and accounts.
 */
using System.Globalization;
using System.Net;
using System.Text.Json.Nodes;

namespace Quarro.Services.Tests.Backend;

public sealed class StorageTests : IDisposable
{
    readonly TestFolder folder = new();

    public void Dispose() => folder.Dispose();

    [Fact]
    public async Task A_save_is_replaced_only_by_a_request_with_its_current_token()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var missing = Game.Entry(await game.ReadSave(game.Player));
        Assert.Equal(("0.0", "No data."), ((string?)missing["status_code"], (string?)missing["error_data"]!["reason"]));

        // ToString reads the token whether it is a number or a string in the JSON.
        var cas = (await game.Save("one"))["data"]!["cas"]!.ToString();
        // An empty token means that no save is expected, so it is refused here, and a wrong token
        // gets the same reason.
        Assert.Equal("Post save.Cannot create.Data present.", (string?)(await game.Save("two"))["error_data"]!["reason"]);
        Assert.Equal("Post save.Cannot create.Data present.", (string?)(await game.Save("two", "12"))["error_data"]!["reason"]);

        var next = (await game.Save("two", cas))["data"]!["cas"]!.ToString();
        Assert.NotEqual(cas, next);
        var read = Game.Entry(await game.ReadSave(game.Player))["data"]!;
        Assert.Equal(("two", next), ((string?)read["blob"], read["cas"]!.ToString()));

        // Status 1.1 tells a client that its copy is current. With another token the request could
        // not show this.
        Assert.Equal("1.1", (string?)Game.Entry(await game.Send("GET", $"{game.SavePath}?if-cas-differ={next}", token: game.Token))["status_code"]);
        Assert.Null(Game.Entry(await game.Send("GET", $"{game.SavePath}?cas-only=1", token: game.Token))["data"]!["blob"]);
        // The token from before the last write is outdated, so nothing is deleted. Without a token
        // the next request deletes the save, and a second one finds nothing.
        Assert.Equal(
            "Incorrect CAS",
            (string?)Game.Entry(await game.Send("DELETE", $"{game.SavePath}?cas={cas}", "{}", game.Token))["error_data"]!["deleteWithCas"]);
        Assert.Equal("1.0", (string?)Game.Entry(await game.Send("DELETE", game.SavePath, token: game.Token))["status_code"]);
        Assert.Equal("0.0", (string?)Game.Entry(await game.Send("DELETE", game.SavePath, token: game.Token))["status_code"]);
    }

    [Fact]
    public async Task Clients_that_write_at_the_same_time_never_overwrite_each_other()
    {
        await using var server = await folder.Start();
        // Both servers use the same folder, so the token check has to hold in the shared database
        // and not just within one server.
        await using var second = await folder.Start();
        using var game = await Game.New(server);
        using var copy = new Game(second);
        // Gives the copy the same account by wrapping it like a reply. The headers can be null
        // because Keep does not read them.
        copy.Keep(new Reply(HttpStatusCode.OK, new JsonObject { ["data"] = game.Account.DeepClone() }.ToJsonString(), null!));
        // Writers parse the text they read as a number, so there must be one from the start.
        await game.Save("0");

        // Each writer adds one to the number it read, and tries again when refused: any lost write shows in the sum.
        const int Writers = 8;
        const int Each = 10;
        await Task.WhenAll(Enumerable.Range(0, Writers).Select(async writer =>
        {
            var own = writer % 2 == 0 ? game : copy;
            // Counts only accepted writes. If two writers read 4 with the same token, one stores
            // 5; the other is refused with 0.0, reads 5 and stores 6. The sum is therefore exactly
            // 8 * 10 = 80.
            for (var done = 0; done < Each;)
            {
                var read = Game.Entry(await own.ReadSave(own.Player))["data"]!;
                var saved = await own.Save((int.Parse((string)read["blob"]!, CultureInfo.InvariantCulture) + 1).ToString(CultureInfo.InvariantCulture), read["cas"]!.ToString());
                if ((string?)saved["status_code"] != "0.0")
                    done++;
            }
        }));

        Assert.Equal((Writers * Each).ToString(CultureInfo.InvariantCulture), (string?)Game.Entry(await game.ReadSave(game.Player))["data"]!["blob"]);
    }

    /// <summary>
    /// The mark {0} stands for the id of the other player. It is filled in with Replace, since
    /// string.Format would fail on the braces of the JSON.
    /// </summary>
    [Theory]
    [InlineData("GET", "blob/Player/user/{0}", null)]
    [InlineData("PUT", "blob/Player/user/{0}", """{"payload": {"value": "x", "cas": ""}}""")]
    [InlineData("DELETE", "blob/Player/user/{0}", null)]
    [InlineData("POST", "blobs/users/get", """{"payload": {"ids": ["{0}"], "blob-names": ["Player"]}}""")]
    [InlineData("POST", "blob/Player/users/get", """{"payload": {"ids": ["{0}"]}}""")]
    [InlineData("POST", "appendBlob/Gifts/users/put", """{"payload": {"ids": ["{0}"], "values": ["x"]}}""")]
    public async Task Requests_for_the_data_of_another_player_are_refused(string method, string path, string? body)
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        using var other = await Game.New(server);
        await other.Save("private");

        path = "storage/v1/app/7/" + path.Replace("{0}", other.Player);
        body = body?.Replace("{0}", other.Player);
        // Three steps follow: no token, an invented token, and a valid token of the wrong player.
        // Each is refused in its own way.
        Assert.Equal(HttpStatusCode.Unauthorized, (await game.Send(method, path, body)).Status);
        Assert.Equal(
            "vesk.auth.NetworkTokenInvalid",
            (await game.Send(method, path, body, "made up")).Headers.GetValues("ERROR-CATEGORY").Single());
        Assert.Equal(HttpStatusCode.Forbidden, (await game.Send(method, path, body, game.Token)).Status);
        // Even the owner is refused when the path names another app than the one the token was
        // issued for.
        Assert.Equal(HttpStatusCode.Forbidden, (await other.Send(method, path.Replace("app/7", "app/8"), body, other.Token)).Status);
        // Shows that none of the refused writes and deletions had an effect.
        Assert.Equal("private", (string?)Game.Entry(await other.ReadSave(other.Player))["data"]!["blob"]);
    }

    [Fact]
    public async Task Texts_can_be_appended_to_and_counters_incremented_and_names_can_contain_any_characters()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var ids = new JsonArray(game.Player).ToJsonString();

        await Put("appendBlob/Log/user/" + game.Player, """{"value": "ab", "ttl": 60}""");
        // Two characters plus one give the size 3. The next request returns the text and deletes
        // it, so the one after that finds nothing.
        Assert.Equal(3, (int)(await Post("appendBlob/Log/users/put", $$"""{"values": ["c"], "ids": {{ids}}}"""))["appendBlobSize"]!);
        Assert.Equal("abc", (string?)(await Post("appendBlob/Log/users/get?delete-on-get=true", $$"""{"ids": {{ids}}}"""))["data"]!["blob"]);
        Assert.Equal("0.0", (string?)(await Post("appendBlob/Log/users/get", $$"""{"ids": {{ids}}}"""))["status_code"]);

        // The refused -1 must leave no trace: the counter then goes from 5 to 7 and to 8.
        Assert.Equal("Negative value is not allowed.", (string?)(await Post("incBlob/Coins/user/" + game.Player, """{"value": -1}"""))["error_data"]!["reason"]);
        await Post("incBlob/Coins/user/" + game.Player, """{"value": 5}""");
        Assert.Equal(7, (int)(await Put("incBlob/Coins/user/" + game.Player, """{"value": 2, "return-blob": "true"}"""))["data"]!["blob"]!);
        Assert.Equal(8, (int)(await Post("incBlob/Coins/users/put", $$"""{"ids": {{ids}}, "values": [1], "return-blob": "true"}"""))["data"]!["blob"]!);

        // Adding the largest long to 8 would overflow, so the counter stops at the maximum instead
        // of wrapping around.
        Assert.Equal(long.MaxValue, (long)(await Put("incBlob/Coins/user/" + game.Player, $$"""{"value": {{long.MaxValue}}, "return-blob": "true"}"""))["data"]!["blob"]!);
        // A lifetime this long lies beyond any date, yet the text must be stored and stay
        // readable.
        await Put("blob/Long/user/" + game.Player, $$"""{"value": "x", "ttl": {{long.MaxValue}}}""");
        Assert.Equal("x", (string?)(await Post("blob/Long/users/get", $$"""{"ids": {{ids}}}"""))["data"]!["blob"]);

        // A name that looks like a path is not split, and an expired text is no longer returned.
        var odd = await game.Send("PUT", $"storage/v1/app/7/blob/{Uri.EscapeDataString("a/../%2F'")}/user/{game.Player}", """{"payload": {"value": "x", "ttl": 60}}""", game.Token);
        Assert.Equal("a/../%2F'", odd.Data.AsObject().Single().Key);
        // Two minutes exceed the lifetime of 60 given to the text above.
        folder.Clock.Now += TimeSpan.FromMinutes(2);
        Assert.Equal("No data.", (string?)(await Post("blobs/users/get", $$"""{"ids": {{ids}}, "blob-names": ["a/../%2F'"]}"""))["error_data"]!["reason"]);

        async Task<JsonNode> Post(string path, string payload) => await Send("POST", path, payload);
        async Task<JsonNode> Put(string path, string payload) => await Send("PUT", path, payload);
        // Wraps the payload and unpacks the entry, so these helpers suit only requests that answer
        // OK with a single entry.
        async Task<JsonNode> Send(string method, string path, string payload) =>
            Game.Entry(await game.Send(method, "storage/v1/app/7/" + path, $$"""{"payload": {{payload}}}""", game.Token));
    }
}
