/*
 * Tests the back end as a whole over HTTP: reading of bodies, access rules, locked and damaged
 * databases, planned faults, consent to mails, stored reports and the small services. Each test
 * starts a server on its own TestFolder and mostly talks to it through a Game with a new account.
 * Some tests use a plain HttpClient to leave out the access key, or change files in the folder
 * between two starts. Servers are disposed inside the test methods, before Dispose deletes the
 * folder.
 */
using System.Net;
using System.Text;
using System.Text.Json.Nodes;
using Microsoft.Data.Sqlite;
using Quarro.Core.QLogger;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Backend;

public sealed class ServerTests : IDisposable
{
    readonly TestFolder folder = new();

    public void Dispose() => folder.Dispose();

    [Fact]
    public async Task Compressed_bodies_are_read_and_malformed_ones_are_refused()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        // The JSON writer escapes each é as six characters, so the body has more than 600,000
        // bytes before compression. Reading the same text back shows that it was unpacked
        // completely.
        var text = new string('é', 100_000);
        Assert.Equal("1.0", (string?)Game.Entry(await game.Send("PUT", game.SavePath, Game.SaveBody(text, ""), game.Token, zip: true))["status_code"]);
        Assert.Equal(text, (string?)Game.Entry(await game.ReadSave(game.Player))["data"]!["blob"]);

        // In order: JSON that breaks off, an array instead of an object, a payload that is not an
        // object, and a member that occurs twice.
        foreach (var body in new[] { "{", "[]", "{\"payload\": 1}", "{\"payload\": {}, \"payload\": {}}" })
            Assert.Equal("qis.request.malformed", (await game.Send("PUT", game.SavePath, body, game.Token)).Category);
    }

    [Fact]
    public async Task While_the_database_is_locked_requests_fail_with_ServiceUnavailable()
    {
        // This server creates the account tables before the second one opens the same folder.
        await using var first = await folder.Start();
        using var game = await Game.New(first);
        var file = Path.Combine(folder.Path, "backend.db");

        // With a timeout of zero a locked database fails at once; the servers of TestFolder would
        // wait up to 20 seconds.
        await using (var impatient = await BackendServer.Start(new BackendOptions { Folder = folder.Path, BusyTimeout = TimeSpan.Zero }))
        {
            using var other = new Game(impatient);
            // Without pooling, disposing the connection really closes the file, which would
            // otherwise stay open when the folder is deleted.
            using var connection = new SqliteConnection($"Data Source={file};Pooling=False");
            connection.Open();
            // BeginTransaction takes the write lock immediately, even though nothing is written.
            // The lock ends with this statement, so the same request succeeds right after it.
            using (connection.BeginTransaction())
                Assert.Equal(HttpStatusCode.ServiceUnavailable, (await other.Send("POST", "qis/v2/app/7/account/create", "{}")).Status);

            Assert.Equal(HttpStatusCode.OK, (await other.Send("POST", "qis/v2/app/7/account/create", "{}")).Status);
        }
    }

    /// <summary>
    /// Position 0 destroys the header of the file, while 10,000 leaves the header intact and
    /// damages bytes 10,000 to 19,999.
    /// </summary>
    [Theory, InlineData(0), InlineData(10_000)]
    public async Task A_damaged_database_is_set_aside_and_replaced(int position)
    {
        var first = await folder.Start();
        using var game = await Game.New(first);
        // The server must have released the file before it is overwritten. The game is still
        // needed afterwards, but only for its stored credentials.
        await first.DisposeAsync();
        var file = Path.Combine(folder.Path, "backend.db");
        // OpenWrite does not truncate, so the bytes around the damaged range stay as they were.
        using (var stream = File.OpenWrite(file))
        {
            stream.Position = position;
            stream.Write(new byte[10_000]);
        }

        var failures = new List<Exception>();
        // The handler collects errors, so the test can show that replacing the database is not
        // reported as a failure.
        await using var next = await folder.Start(failures.Add);
        using var later = new Game(next);
        var answer = await later.Send("POST", "qis/v2/app/7/token/refresh", $$"""{"install_credentials": {{game.Account["install_credentials"]}}, "token": ""}""");
        // The old credentials are unknown now, which shows that the new database starts empty.
        // Creating an account next shows that it is usable.
        Assert.Equal("qis.account.accountNotFound", answer.Category);
        await Game.New(next);
        Assert.Empty(failures);
        // The damaged file is kept under another name, and exactly once.
        Assert.Single(Directory.GetFiles(folder.Path, "backend.db.unreadable-20*"));
    }

    /// <summary>
    /// A path without a leading slash is resolved below the access key, and one with a slash
    /// replaces the key. So "builds" is a request with the key and "/builds" one without. The rows
    /// with Host or Origin show that a correct key or a public page does not outweigh a foreign
    /// host or origin.
    /// </summary>
    [Theory]
    [InlineData("GET", "builds", null, null, HttpStatusCode.OK)]
    [InlineData("GET", "builds", "Host", "evil.example", HttpStatusCode.MisdirectedRequest)]   // a web page could use a host name that leads to this computer
    [InlineData("GET", "builds", "Origin", "http://evil.example", HttpStatusCode.Forbidden)]
    [InlineData("GET", "builds", "Origin", "null", HttpStatusCode.Forbidden)]   // a page from a file or a sandbox
    [InlineData("GET", "/builds", null, null, HttpStatusCode.Forbidden)]
    [InlineData("GET", "/key-guessed/builds", null, null, HttpStatusCode.Forbidden)]
    [InlineData("POST", "/log/v1/app/7/level/info", null, null, HttpStatusCode.Forbidden)]
    [InlineData("GET", "/parley", null, null, HttpStatusCode.Forbidden)]
    [InlineData("GET", "/", null, null, HttpStatusCode.Forbidden)]
    [InlineData("GET", "/portal/", null, null, HttpStatusCode.OK)]
    [InlineData("GET", "/terms/", null, null, HttpStatusCode.OK)]
    [InlineData("GET", "/terms/", "Origin", "http://evil.example", HttpStatusCode.Forbidden)]
    public async Task Without_the_access_key_only_the_pages_for_the_browser_are_answered(string method, string path, string? header, string? value, HttpStatusCode status)
    {
        await using var server = await folder.Start();
        // A plain client is used because Game would add its own headers and base address.
        using var http = new HttpClient();
        using var request = new HttpRequestMessage(new(method), new Uri(server.Address, path));
        if (header != null)
            request.Headers.Add(header, value);

        Assert.Equal(status, (await http.SendAsync(request)).StatusCode);
    }

    [Fact]
    public async Task Public_pages_are_answered_without_reading_a_body()
    {
        await using var server = await folder.Start();
        using var http = new HttpClient();
        using var request = new HttpRequestMessage(HttpMethod.Get, new Uri(server.Address, "/portal/")) { Content = new StringContent("not compressed") };
        request.Content.Headers.ContentEncoding.Add("gzip");   // would be refused if it was read
        Assert.Equal(HttpStatusCode.OK, (await http.SendAsync(request)).StatusCode);
    }

    /// <summary>
    /// The first row has a lifetime that is not a number, the others have deeply nested metadata.
    /// </summary>
    [Theory]
    [InlineData("conversation/create", """{"id": "candles", "ttl": "NaN"}""", "conversation.error.badInput")]
    [InlineData("conversation/create", """{"id": "candles", "meta": NESTED}""", "qis.request.malformed")]
    [InlineData("conversation/message", """{"id": "wicks", "text": "Hello", "meta": NESTED}""", "qis.request.malformed")]
    public async Task Odd_values_are_refused_before_others_would_fail_to_read_them(string path, string body, string category)
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        // The message row needs an existing conversation; otherwise it could be refused for that
        // reason instead.
        await game.Send("POST", "conversation/create", """{"id": "wicks"}""", game.Token);
        // Builds 61 nested objects, or 62 levels with the body around them. That is still below
        // the 64 levels that System.Text.Json accepts by default, so parsing with default settings
        // would not refuse it.
        var nested = string.Concat(Enumerable.Repeat("{\"a\":", 60)) + "{}" + new string('}', 60);
        var answer = await game.Send("POST", path, body.Replace("NESTED", nested), game.Token);
        Assert.Equal((HttpStatusCode.BadRequest, category), (answer.Status, answer.Category));
        // Listing the conversations must still work, so a refused value has not been stored where
        // it would break later reads.
        Assert.Equal(HttpStatusCode.OK, (await game.Send("POST", "conversation/getSubscribedConversations", "{}", game.Token)).Status);
    }

    [Fact]
    public async Task The_access_key_stays_the_same_and_a_damaged_one_is_replaced()
    {
        var file = Path.Combine(folder.Path, "access.key");
        // Asked for before any server has started, so this call creates the key and the server
        // then has to use the same one.
        var key = BackendServer.KeyOf(folder.Path);
        await using (var server = await folder.Start())
            Assert.Equal($"/{key}/", server.Address.AbsolutePath);

        Assert.Equal(key, BackendServer.KeyOf(folder.Path));
        // Only the owner may read or write the key. The check is skipped on Windows, where
        // GetUnixFileMode throws.
        if (!OperatingSystem.IsWindows())
            Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(file));

        // An empty file stands for a damaged key. It must be replaced once, and the new key must
        // then stay the same.
        File.WriteAllText(file, "");
        var next = BackendServer.KeyOf(folder.Path);
        Assert.NotEqual(key, next);
        Assert.Equal(next, BackendServer.KeyOf(folder.Path));
        // No temporary or set-aside file may remain next to the key.
        Assert.Equal([file], Directory.GetFiles(folder.Path, "access.key*"));
        Assert.DoesNotContain("key-", LogText.Address($"http://127.0.0.1:1/{next}/builds"));
    }

    [Fact]
    public async Task A_planned_fault_affects_only_the_next_matching_request()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);

        // Faults for the same path are used up in the order they were planned. The refresh does
        // not match "storage" and succeeds, the first read gets the 500 and the second the
        // refusal.
        server.Faults.Plan(Fault.Status(500), "storage");
        server.Faults.Plan(Fault.Refused("vesk.auth.Exception", "qis.account.accountNotFound"), "storage");
        Assert.Equal(HttpStatusCode.OK, (await game.Refresh()).Status);
        Assert.Equal(HttpStatusCode.InternalServerError, (await game.ReadSave(game.Player)).Status);
        var refused = await game.ReadSave(game.Player);
        Assert.Equal(HttpStatusCode.Forbidden, refused.Status);
        Assert.Equal("vesk.auth.Exception", refused.Headers.GetValues("ERROR-CATEGORY").Single());
        Assert.Equal("qis.account.accountNotFound", refused.Headers.GetValues("ERROR-MESSAGE").Single());

        // Without a path the fault hits the next request of any kind, so nothing else may be sent
        // before the save.
        server.Faults.Plan(Fault.NotProcessed);
        await Assert.ThrowsAsync<HttpRequestException>(() => game.Save("never arrives"));
        Assert.Equal("0.0", (string?)Game.Entry(await game.ReadSave(game.Player))["status_code"]);

        // The client sees the same exception as before, but this time the save was stored. A
        // client cannot tell the two cases apart without reading again.
        server.Faults.Plan(Fault.CutOff);
        await Assert.ThrowsAsync<HttpRequestException>(() => game.Save("arrives"));
        Assert.Equal("arrives", (string?)Game.Entry(await game.ReadSave(game.Player))["data"]!["blob"]);

        server.Faults.Plan(Fault.Garbage);
        // The request itself succeeds, and parsing in Reply.Json throws. ThrowsAny is needed
        // because the parser throws a type derived from JsonException.
        await Assert.ThrowsAnyAsync<System.Text.Json.JsonException>(async () => (await game.ReadSave(game.Player)).Json.ToString());

        var release = new TaskCompletionSource();
        server.Faults.Plan(Fault.Held(release.Task), "storage");   // only for storage, since either request may arrive first
        // Not awaited, since it cannot finish before the release. The refresh in between shows
        // that a held request does not block others.
        var held = game.ReadSave(game.Player);
        Assert.Equal(HttpStatusCode.OK, (await game.Refresh()).Status);
        Assert.False(held.IsCompleted);
        release.SetResult();
        Assert.Equal(HttpStatusCode.OK, (await held).Status);

        // Disposing the back end does not wait for requests that are never answered.
        server.Faults.Plan(Fault.NoAnswer, "storage");
        var unanswered = game.ReadSave(game.Player);
        Assert.Equal(HttpStatusCode.OK, (await game.Refresh()).Status);
        // The server is disposed again at the end of the method, so DisposeAsync has to allow a
        // second call.
        await server.DisposeAsync();
        await Assert.ThrowsAsync<HttpRequestException>(() => unanswered);
    }

    [Fact]
    public async Task The_player_is_asked_for_consent_to_mails_until_they_answer_or_postpone_it()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        const string Channel = "messaging/v1/app/7/channel/email/";

        Assert.True(await Asks("ann@candle.example"));
        await game.Send("PUT", $"{Channel}id/{game.Player}", """{"email": "ann@candle.example", "locale": "en_US", "opt_out": 0}""", game.Token);
        // The address differs from the stored one only in its capital letter, so case must not
        // matter.
        Assert.False(await Asks("Ann@candle.example"));
        Assert.Equal(0, await OptOut());
        await game.Send("POST", $"{Channel}id/{game.Player}/optouts", """{"apps": [{"app_id": "7", "opt_out": 1}]}""", game.Token);
        Assert.Equal(1, await OptOut());

        // Postpones the question for an address that has no stored answer; %40 is the escaped @
        // sign.
        await game.Send("POST", $"{Channel}address/bea%40candle.example/backoff", token: game.Token);
        Assert.False(await Asks("bea@candle.example"));
        // After 31 days the postponement is over. The account is refreshed and kept first, so that
        // the next request carries a new token.
        folder.Clock.Now += TimeSpan.FromDays(31);
        game.Keep(await game.Refresh());
        Assert.True(await Asks("bea@candle.example"));

        async Task<bool> Asks(string email) =>
            (bool)(await game.Send("POST", Channel + "consent", $$"""{"email": "{{email}}"}""", game.Token)).Data["ask_consent"]!;

        async Task<int> OptOut() =>
            (int)(await game.Send("GET", $"{Channel}id/{game.Player}/optouts", token: game.Token)).Data["apps"]![0]!["opt_out"]!;
    }

    [Fact]
    public async Task Only_the_newest_50000_reports_are_kept()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        // These are 50,001 records, numbered 0 to 50,000, and the metric makes 50,002 reports. The
        // two oldest are dropped, so the first one left has the number 2.
        var records = string.Join(',', Enumerable.Range(0, 50_001).Select(static i => $$"""{"n": {{i}}}"""));
        await game.Send("POST", "log/v1/app/7/levels", $$"""{"data": [{{records}}]}""");
        await game.Send("POST", "log/v1/app/7/perf/sn/47/client/3/metric/é", "{}", game.Token);
        // Reports are accepted without a token, but a wrong one is refused.
        Assert.Equal(HttpStatusCode.Forbidden, (await game.Send("POST", "log/v1/app/7/level/info", "{}", "an old one")).Status);

        var reports = server.Reports();
        Assert.Equal((50_000, """{"n":2}"""), (reports.Count, reports[0].Text));
        // The id after which to read is exclusive: starting from the last report but one returns
        // only the last. The é from the path arrives unescaped.
        Assert.Equal([new Report(reports[^1].Id, "metric", """{"metric":"é"}""")], server.Reports(after: reports[^2].Id));
        Assert.Single(server.Reports("metric"));
    }

    [Fact]
    public async Task Long_reports_are_shortened_and_the_size_of_all_reports_together_is_limited()
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        // The message alone takes 200,000 bytes in UTF-8. Only this long string is cut, so the
        // report stays valid JSON and keeps its level.
        await Log($$"""{"level": "info", "message": "{{new string('é', 100_000)}}"}""");
        var cut = JsonNode.Parse(server.Reports()[0].Text)!;
        Assert.Equal("info", (string?)cut["level"]);
        Assert.StartsWith("ééé", (string?)cut["message"]);

        // There is no long string to cut in 50,000 short numbers, so the beginning of the report
        // is stored as text in a member named "shortened".
        await Log($$"""{"numbers": [{{string.Join(',', Enumerable.Repeat("10", 50_000))}}]}""");
        Assert.StartsWith("""{"numbers":[10,""", (string?)JsonNode.Parse(server.Reports()[1].Text)!["shortened"]);

        // At 15,000 characters a record stays below the 16,384 bytes allowed for one report. The
        // records are sent in five requests of about 15 million characters each.
        var text = new string('a', 15_000);
        for (var i = 0; i < 5; i++)
            await Log(string.Join(',', Enumerable.Range(0, 1_000).Select(n => $$"""{"n": {{(i * 1_000) + n}}, "text": "{{text}}"}""")));

        var reports = server.Reports();
        // Counted in UTF-8 bytes, not characters, since an é takes two.
        Assert.All(reports, static report => Assert.InRange(Encoding.UTF8.GetByteCount(report.Text), 1, 16 << 10));
        Assert.InRange(reports.Sum(static report => report.Text.Length), 60 << 20, 72 << 20);
        // The last record has the number 4 * 1,000 + 999 = 4,999; the newest report must still be
        // there, at the end of the list.
        Assert.Contains("4999", reports[^1].Text);

        async Task Log(string records) => Assert.Equal(HttpStatusCode.OK, (await game.Send("POST", "log/v1/app/7/levels", $$"""{"data": [{{records}}]}""")).Status);
    }

    /// <summary>
    /// A row without a body is sent as GET, the others as POST. PLAYER is replaced in the body and
    /// in the answer, because the id exists only once the account is created. The builds and the
    /// "candles" experiment come from the options of TestFolder.
    /// </summary>
    [Theory]
    [InlineData("builds", null, """["1.4.0","1.4.1"]""")]
    [InlineData("userdata/getUserAttributesV2", """{"appIds": ["7"], "qids": ["PLAYER"], "userAttrs": ["age"]}""", """{"PLAYER":{"7":{}}}""")]
    [InlineData("optimize/v3/assignments", """{"assignments": [{"experiment": "candles"}]}""", """{"data":[{"experiment":"candles","variant":"many","variables":{},"eventPayload":"candles/many"}]}""")]
    [InlineData("optimize/v3/events", """{"events": [{"experiment": "unknown"}]}""", """{"data":[{"experiment":"unknown","success":false,"error":"EXPERIMENT_DOES_NOT_EXIST"}]}""")]
    [InlineData("track/logCount", """{"counter": "game"}""", "true")]
    [InlineData("track/logMulti", """{"data": [{"qtrackEvent": "count"}, {"qtrackEvent": "visit"}]}""", "[true,true]")]
    [InlineData("track/events", """{"batches": [{"batchUuid": "b", "records": [{"qtrackEvent": "count", "index": 0}]}]}""", """{"batches":1,"batchResults":[]}""")]
    [InlineData("log/v1/app/7/levels", """{"data": [{"level": "info"}]}""", """{"success":true,"http_code":200,"status_code":0,"data":[{"status_code":0}]}""")]
    public async Task Small_services_return_the_answers_that_their_clients_expect(string path, string? body, string answer)
    {
        await using var server = await folder.Start();
        using var game = await Game.New(server);
        var reply = await game.Send(body == null ? "GET" : "POST", path, body?.Replace("PLAYER", game.Player), game.Token);
        // Compares the raw text, so the order of members and the spacing count too.
        Assert.Equal(answer.Replace("PLAYER", game.Player), reply.Text);
    }
}
