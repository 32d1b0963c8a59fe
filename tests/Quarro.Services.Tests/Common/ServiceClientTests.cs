/*
 * Sends real requests from a service client to a local server and checks the answers, the errors
 * and what goes over the wire. The constructor starts the server and points the client at it;
 * SignIn then creates an account and gives the client its session, which Save and Read need for
 * their path. Tests plan faults on the server before a request to make it fail in a chosen way,
 * and use the RewriteHook of the web client to look at what is sent. Others follow the client's
 * readiness, its disposal and the decorator around it.
 */
using System.Text.Json.Nodes;
using Quarro.Core.Net;
using Quarro.Core.Tests;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Services.Tests.Backend;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Common;

/// <summary>The service client as the game uses it, against the local back end.</summary>
public sealed class ServiceClientTests : EngineTest
{
    readonly TestFolder folder = new();
    readonly BackendServer server;
    readonly VesselWebClient web;
    readonly ServiceClient client;

    public ServiceClientTests()
    {
        // The server has to run first, because Settings takes the address from it.
        server = Await(folder.Start());
        web = new(new NetSettings.Builder().Build(), Dispatcher);
        client = new(web, Settings());
    }

    public override void Dispose()
    {
        // Taken down in the reverse order of creation, so the client is gone before its server,
        // and the server before the folder that started it.
        client.Dispose();
        server.Dispose();
        folder.Dispose();
        base.Dispose();
    }

    /// <summary>
    /// The timeout is in seconds. Without a value for compressed, bodies are sent as they are,
    /// whatever their length.
    /// </summary>
    ServicesSettings Settings(double timeout = 10, uint? compressed = null) => new ServicesSettings.Builder
    {
        QuarroAppId = "7",
        QuarroServiceUrl = server.Address.ToString(),
        ServiceTimeoutTimeSpan = TimeSpan.FromSeconds(timeout),
        ThreadDispatcher = Dispatcher,
        MinimumCompressionLength = compressed,
    }.Build();

    /// <summary>Creates an account, gives the client a session for it, and returns it.</summary>
    JsonNode SignIn()
    {
        // A simple request needs no session, which does not exist yet at this point.
        var created = Await(client.SimpleRequestString("qis/v2/app/7/account/create", WebMethod.Post, """{"locale": "en_US"}""", null, client.Settings));
        created.AssertSuccess();
        var account = JsonNode.Parse(created.ResponseValue)!["data"]!;
        var player = new Pid((string)account["game_account"]!["player_id"]!);
        var session = new ServiceSession(null, player.ToQid(), Snid.QisGameAccount, new(player.ToString()), null);
        session.SetPlayerId(player);
        session.SetToken((string)account["qis_token"]!["token"]!, DateTime.UtcNow.AddDays(1));
        client.SetSession(session);
        return account;
    }

    /// <summary>
    /// Reads the current session, so it throws unless SignIn or SetSession came first.
    /// </summary>
    string SavePath => Game.SavePathOf(client.Session!.PlayerId.ToString());

    /// <summary>
    /// The cas is empty for a first save; to replace one, pass the cas that Read returned.
    /// </summary>
    ServiceClientResult<Dictionary<string, object?>> Save(string text, string cas = "", ServicesSettings? settings = null) =>
        Await(client.RequestJsonWithString(SavePath, WebMethod.Put, Game.SaveBody(text, cas), settings));

    (string? Text, string Cas) Read()
    {
        var answer = Await(client.RequestString(SavePath, WebMethod.Get));
        // Single throws unless there is exactly one entry on both levels, so Read works only while
        // the player has one save. ToString takes the cas whether it is a number or a text in the
        // JSON.
        var data = JsonNode.Parse(answer.ResponseValue)!["data"]!.AsObject().Single().Value!.AsObject().Single().Value!["data"]!;
        return ((string?)data["blob"], data["cas"]!.ToString());
    }

    [Theory]
    [InlineData(null)]
    [InlineData(100u)]   // compressed
    public void A_signed_in_player_saves_and_reads(uint? compressed)
    {
        SignIn();
        // Well above the minimum of 100 and easy to shrink, so the second row really sends a
        // compressed body. Reading the text back shows that the server unpacked it.
        var text = new string('a', 600);
        Save(text, settings: Settings(compressed: compressed)).AssertSuccess();
        Assert.Equal(text, Read().Text);
    }

    [Fact]
    public void A_save_whose_answer_was_lost_is_not_repeated_and_can_be_replaced_after_reading_it()
    {
        SignIn();
        // The server carries out the save and only the answer is lost, as the Read below proves.
        // The result is marked retryable, but the client leaves the decision to its caller:
        // repeating a write by itself could do it twice.
        server.Faults.Plan(Fault.CutOff, "blob/Player");
        var lost = Save("one");
        Assert.Equal((TransportError.InternalError, true), (lost.ErrorValue.ErrorType, lost.IsRetryable));

        var (text, cas) = Read();
        Assert.Equal("one", text);
        Save("two", cas);
        Assert.Equal("two", Read().Text);
    }

    [Fact]
    public void A_read_request_is_repeated_when_its_answer_was_lost()
    {
        SignIn();
        Save("one");
        // Three answers are lost within one Read, so the fourth attempt succeeds. Reading changes
        // nothing, so the client may repeat it.
        server.Faults.Plan(Fault.CutOff, "blob/Player", times: 3);
        Assert.Equal("one", Read().Text);
    }

    /// <summary>
    /// Error and retry flag for each kind of failure. No answer, a request that was not processed
    /// and a 503 may pass, so they are retryable; a 500 and answers that arrive but cannot be read
    /// are not.
    /// </summary>
    public static TheoryData<string, TransportError, bool> Faults => new()
    {
        { nameof(Fault.NoAnswer), TransportError.Timeout, true },
        { nameof(Fault.NotProcessed), TransportError.InternalError, true },
        { nameof(Fault.Garbage), TransportError.CouldNotDeserializeResponse, false },
        { "503", TransportError.InternalError, true },
        { "500", TransportError.InternalError, false },
        { "a list", TransportError.CouldNotDeserializeResponse, false },
        { "nothing", TransportError.CouldNotDeserializeResponse, false },
    };

    [Theory]
    [MemberData(nameof(Faults))]
    public void Every_failure_is_returned_as_an_error(string fault, TransportError error, bool isRetryable)
    {
        SignIn();
        // Turns the text of a row into a fault. Unknown text falls through to the empty reply, as
        // "nothing" does on purpose, so a new row in Faults needs its own arm here.
        server.Faults.Plan(fault switch
        {
            nameof(Fault.NoAnswer) => Fault.NoAnswer,
            nameof(Fault.NotProcessed) => Fault.NotProcessed,
            nameof(Fault.Garbage) => Fault.Garbage,
            "503" => Fault.Status(503),
            "500" => Fault.Status(500),
            "a list" => Fault.Reply(200, "[1]"),
            _ => Fault.Reply(200, ""),
        }, "blob/Player");
        // Only the row without an answer runs into the timeout, so it gets a short one; the others
        // have 10 seconds and do not fail by being slow.
        var result = Save("one", settings: Settings(timeout: fault == nameof(Fault.NoAnswer) ? 0.2 : 10));
        Assert.Equal((error, isRetryable), (result.ErrorValue.ErrorType, result.IsRetryable));
    }

    /// <summary>
    /// The category is compared without regard to case. A general exception counts as a deleted
    /// account only with the accountNotFound message, and a status of 401 raises nothing even if
    /// the category says expired.
    /// </summary>
    [Theory]
    [InlineData("VESK.AUTH.Expired", "", 403, "expired")]
    [InlineData("vesk.auth.NetworkTokenInvalid", "", 403, "expired")]
    [InlineData("vesk.auth.Exception", "qis.account.accountNotFound", 403, "deleted")]
    [InlineData("vesk.auth.Exception", "another", 403, null)]
    [InlineData("vesk.auth.Expired", "", 401, null)]
    public void A_refused_session_raises_SessionExpired_or_AccountDeleted(string category, string message, int status, string? expected)
    {
        SignIn();
        string? captured = null;
        client.SessionExpired += (_, _) => captured += "expired";
        client.AccountDeleted += (_, _) => captured += "deleted";

        // One refusal for each of the two requests. The simple one must raise no event. Since
        // captured is appended to, an event raised twice would show as "expiredexpired".
        server.Faults.Plan(Fault.Refused(category, message, status: status), times: 2);
        Await(client.SimpleRequestString("any", WebMethod.Get, (string?)null, null, null));
        Assert.Null(captured);
        Await(client.RequestString("any", WebMethod.Get));
        Assert.Equal(expected, captured);
    }

    [Fact]
    public void A_new_token_that_is_refused_at_once_is_not_renewed_until_a_minute_has_passed()
    {
        // Stops the clock of TimeUtil, so the minute passes only where the test adds it, however
        // long the requests take.
        TimeUtil.OverrideDateTimeUtc = DateTime.UtcNow;
        SignIn();
        // This accepted request marks the first token as good, which is why its refusals below
        // count at once.
        Save("one");
        var session = client.Session!;
        var good = session.Token;
        var renewals = 0;
        client.SessionExpired += (_, _) => renewals++;
        Assert.Equal([1, 2], [Refused(), Refused()]);          // the first attempt to renew it may have failed

        // This token has never been accepted, so its refusals are ignored and the count stays at
        // 2. After a minute the next refusal counts, giving 3. A newer token starts the wait
        // again, so the count stays at 3.
        session.SetToken("new", DateTime.UtcNow);
        Assert.Equal([2, 2], [Refused(), Refused()]);
        TimeUtil.OverrideDateTimeUtc += TimeSpan.FromMinutes(1);
        Assert.Equal(3, Refused());
        session.SetToken("newer", DateTime.UtcNow);
        Assert.Equal(3, Refused());

        session.SetToken(good, DateTime.UtcNow);
        Read();                                                // accepted, so it may expire at any time
        Assert.Equal(4, Refused());

        // Has one request refused and returns the number of renewals so far, not whether this one
        // caused another.
        int Refused()
        {
            server.Faults.Plan(Fault.Refused("vesk.auth.Expired"), "blob");
            Await(client.RequestString(SavePath, WebMethod.Get));
            return renewals;
        }
    }

    [Fact]
    public void No_secret_appears_in_the_log()
    {
        using var log = new CapturedLog();
        var account = SignIn();
        Save("""{"password": "sesame"}""");
        server.Faults.Plan(Fault.Garbage, "blob/Player");
        var garbage = Save("two");
        // Sends a secret in the body of a request, while the save above had one in its text and
        // the headers carry the token.
        var read = Await(client.RequestJson("qis/v2/app/7/none", WebMethod.Post, new() { ["install_credentials"] = new Dictionary<string, object?> { ["secret"] = "sesame" } }));

        string[] secrets = ["sesame", (string)account["qis_token"]!["token"]!, (string)account["install_credentials"]!["secret"]!];
        // Makes sure that requests are logged, as curl commands, before their text is searched for
        // secrets.
        Assert.Contains(log.Messages, static line => line.Contains("curl -i -X PUT"));
        Assert.All([.. log.Messages, garbage.ToString(), read.ToString()], line => Assert.All(secrets, secret => Assert.DoesNotContain(secret, line)));
    }

    [Fact]
    public void Headers_identify_the_app_and_the_player()
    {
        var captured = new List<Dictionary<string, string>>();
        // Copies the headers of each request, so that later changes to the same dictionary cannot
        // alter what was captured.
        web.RewriteHook = request => captured.Add(new(request.Headers));
        client.SetAdditionnalHeaders(new() { ["User-Agent"] = "shop", ["app-id"] = "8" });
        SignIn();                                                            // a simple request has only its own headers
        client.SetQkAppLoadId(12);
        Await(client.RequestString("/any", WebMethod.Get));
        Await(client.RequestString("any", WebMethod.Get));
        client.SetInternalAuth();
        Await(client.RequestString("any", WebMethod.Post, "{}"));

        var token = "token " + client.Session!.Token;
        // The requests in the order they were sent, beginning with the one from SignIn. The
        // additional headers appear only in the second, where app-id 8 replaces 7; the third has
        // the usual ones again. After SetInternalAuth, auth-type takes the place of the token and
        // the network-id.
        Assert.Equal(new() { ["Content-Type"] = "application/json", ["app-id"] = "7" }, captured[0]);
        Assert.Equal(new() { ["app-id"] = "8", ["client-id"] = "3", ["Qk-App-Load-Id"] = "12", ["User-Agent"] = "shop", ["Authorization"] = token, ["network-id"] = "47" }, captured[1]);
        Assert.Equal(new() { ["app-id"] = "7", ["client-id"] = "3", ["Qk-App-Load-Id"] = "12", ["Authorization"] = token, ["network-id"] = "47" }, captured[2]);
        Assert.Equal(new() { ["Content-Type"] = "application/json", ["app-id"] = "7", ["client-id"] = "3", ["Qk-App-Load-Id"] = "12", ["auth-type"] = "app" }, captured[3]);
    }

    /// <summary>
    /// The minimum itself counts as long enough, so 512 is compressed and 511 is not, and null
    /// turns compression off. Two letters pass a minimum of 1 but would grow, as gzip adds a header
    /// and a trailer.
    /// </summary>
    [Theory]
    [InlineData(511, 512u, false)]
    [InlineData(512, 512u, true)]
    [InlineData(512, null, false)]
    [InlineData(2, 1u, false)]            // compressed, it would be longer
    public void A_long_body_is_compressed_if_that_makes_it_shorter(int length, uint? minimum, bool isCompressed)
    {
        WebRequestBase? sent = null;
        web.RewriteHook = request => sent = request;
        // The caller's own encoding stays if the body is sent plain and is replaced by "gzip" if
        // not.
        var headers = new Dictionary<string, string> { ["Content-Encoding"] = "identity" };
        Await(client.SimpleRequestString("any", WebMethod.Post, new string('a', length), headers, Settings(compressed: minimum)));
        Assert.Equal((isCompressed ? "gzip" : "identity", isCompressed), (sent!.Headers["Content-Encoding"], sent.Bytes!.Length < length));
    }

    /// <summary>
    /// One leading slash is dropped, since the server's address already ends with one. A second
    /// slash is kept, so "//any" is not the same path as "any".
    /// </summary>
    [Theory]
    [InlineData("any", "any")]
    [InlineData("/any", "any")]
    [InlineData("//any", "/any")]
    [InlineData("/", "")]
    public void A_path_may_begin_with_a_slash(string path, string behindAddress)
    {
        string? url = null;
        web.RewriteHook = request => url = request.Url;
        Await(client.RequestString(path, WebMethod.Get));
        Assert.Equal(server.Address + behindAddress, url);
    }

    [Fact]
    public void The_client_is_ready_when_its_session_has_a_token()
    {
        var ready = 0;
        client.Ready += (_, _) => ready++;
        // Taken before there is a session. SetSession alone does not complete this task; the token
        // set on the session afterwards does, and raises Ready once.
        var first = client.WaitForReady()!;
        var session = new ServiceSession(null, new(5), Snid.QisGameAccount, new("5"), null);
        client.SetSession(session);
        Assert.Equal((false, false, 0), (first.IsCompleted, client.HasUserAuth, ready));

        session.SetToken("one", DateTime.UtcNow);
        Assert.Equal((true, true, 1), (first.IsCompleted, client.HasUserAuth, ready));

        // Removing the session ends HasUserAuth but leaves the client ready. Only a new session
        // without a token makes WaitForReady return an unfinished task again.
        client.SetSession(null);
        Assert.Equal((true, false), (client.WaitForReady()!.IsCompleted, client.HasUserAuth));

        client.SetSession(new(null, new(6), Snid.QisGameAccount, new("6"), null));
        Assert.False(client.WaitForReady()!.IsCompleted);
    }

    [Fact]
    public void A_disposed_client_refuses_requests()
    {
        client.Dispose();
        // The request comes back as an error and does not throw, so callers need no special case
        // for a client that has been disposed.
        var refused = Await(client.RequestJson("any", WebMethod.Get));
        Assert.Equal(TransportError.PreconditionFailed, refused.ErrorValue.ErrorType);
        Assert.Null(client.Session);
        Assert.Null(client.WaitForReady());
    }

    [Fact]
    public void A_decorator_can_send_requests_to_another_address()
    {
        var captured = new List<string?>();
        web.RewriteHook = request => captured.Add(request.Url);
        // Copies the client's settings and changes the address alone.
        var elsewhere = new ServicesSettings.Builder(Settings()) { QuarroServiceUrl = server.Address + "else/" }.Build();
        var decorator = new ServiceClientDecorator(client, elsewhere);
        Await(decorator.RequestJson("any", WebMethod.Get));
        Await(decorator.RequestString("any", WebMethod.Get, (string?)null, null));
        // The call without further arguments goes to the decorator's address, while the overload
        // with explicit nulls goes to that of the client inside.
        Assert.Equal([server.Address + "else/any", server.Address + "any"], captured);
    }

    [Fact]
    public void A_decorator_raises_the_session_events_of_its_client()
    {
        SignIn();
        var decorator = new ServiceClientDecorator(client, null);
        var captured = new List<string>();
        decorator.SessionExpired += (_, _) => captured.Add("expired");
        decorator.AccountDeleted += (_, _) => captured.Add("deleted");
        // One refusal is planned before each request, so the two events come one at a time and in
        // a known order.
        server.Faults.Plan(Fault.Refused("vesk.auth.Expired"));
        Await(decorator.RequestString("any", WebMethod.Get));
        server.Faults.Plan(Fault.Refused("vesk.auth.Exception", "qis.account.accountNotFound"));
        Await(decorator.RequestString("any", WebMethod.Get));
        Assert.Equal(["expired", "deleted"], captured);
    }
}
