/*
 * Gives the back end tests a temporary server and a small HTTP client. TestFolder creates a folder
 * and a settable clock, and servers started from it share both, so two servers can work on the
 * same data. Game sends requests to one server and holds the account JSON that Keep took from a
 * reply; Player, Token and SavePath read that account, so they work only after New or Keep. Send
 * turns each answer into a Reply, whose JSON is parsed when a test reads it.
 */
using System.IO.Compression;
using System.Net;
using System.Net.Http.Headers;
using System.Text;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Tallowmere.Backend;

namespace Quarro.Services.Tests.Backend;

/// <summary>A temporary data folder for back ends, which is deleted when this is disposed.</summary>
sealed class TestFolder : IDisposable
{
    public string Path { get; } = Directory.CreateTempSubdirectory("backend").FullName;

    public SettableClock Clock { get; } = new();

    public Func<BackendOptions, BackendOptions>? Configure { get; init; }

    public Task<BackendServer> Start(Action<Exception>? onError = null, params long[] helpers) => Start(Configure, onError, helpers);

    /// <summary>
    /// The given function replaces Configure instead of being combined with it. The defaults apply
    /// if the function is null or returns null.
    /// </summary>
    public Task<BackendServer> Start(Func<BackendOptions, BackendOptions>? configure, Action<Exception>? onError = null, params long[] helpers)
    {
        var options = Options(onError, helpers);
        return BackendServer.Start(configure?.Invoke(options) ?? options);
    }

    /// <summary>
    /// Without an error handler, exceptions of the server become diagnostic messages and do not
    /// fail the test, so a test that cares about them must pass its own.
    /// </summary>
    BackendOptions Options(Action<Exception>? onError, long[] helpers) => new()
    {
        Folder = Path,
        Clock = Clock,
        BusyTimeout = TimeSpan.FromSeconds(20),
        OnError = onError ?? (e => TestContext.Current.SendDiagnosticMessage(e.ToString())),
        Helpers = helpers.ToHashSet(),
        TrustsApp = true,
        Builds = ["1.4.0", "1.4.1"],
        Experiments = new Dictionary<string, string> { ["candles"] = "many" },
    };

    public void Dispose() => Directory.Delete(Path, recursive: true);
}

sealed class SettableClock : TimeProvider
{
    /// <summary>
    /// Time stands still until a test sets this, so expiry can be tested without waiting.
    /// </summary>
    public DateTimeOffset Now { get; set; } = new(2026, 12, 1, 18, 0, 0, TimeSpan.Zero);

    public override DateTimeOffset GetUtcNow() => Now;
}

sealed record Reply(HttpStatusCode Status, string Text, HttpResponseHeaders Headers)
{
    /// <summary>
    /// Parsed anew on each access, so a body that is not JSON throws here and not in Send.
    /// </summary>
    public JsonNode Json => JsonNode.Parse(Text)!;
    public JsonNode Data => Json["data"]!;
    public string? Category => (string?)Json["error_data"]?["category"];
}

/// <summary>A minimal client of the back end, which sends the same requests as the game and stores its account.</summary>
sealed class Game(BackendServer server, int app = 7) : IDisposable
{
    /// <summary>
    /// The address ends with the access key and a slash. Relative paths are therefore added below
    /// the key, while a path with a leading slash would drop it.
    /// </summary>
    readonly HttpClient http = new() { BaseAddress = server.Address };

    /// <summary>
    /// Starts as an empty object, so that Identity can be called before there is an account; it
    /// then sends null credentials and no token.
    /// </summary>
    public JsonNode Account { get; private set; } = new JsonObject();
    public string Player => (string)Account["game_account"]!["player_id"]!;
    public string Token => (string)Account["qis_token"]!["token"]!;

    /// <summary>Creates a client with a new account.</summary>
    public static async Task<Game> New(BackendServer server)
    {
        var game = new Game(server);
        game.Keep(await game.Send("POST", "qis/v2/app/7/account/create", """{"locale": "en_US"}"""));
        return game;
    }

    public void Dispose() => http.Dispose();

    public async Task<Reply> Send(string method, string path, string? body = null, string? token = null, bool zip = false)
    {
        using var request = new HttpRequestMessage(new HttpMethod(method), path);
        request.Headers.Add("app-id", "7");
        // Added without validation, so that invented tokens such as "made up" reach the server as
        // they are.
        if (token != null)
            request.Headers.TryAddWithoutValidation("Authorization", "token " + token);

        if (body != null)
        {
            request.Content = new ByteArrayContent(zip ? Zip(body) : Encoding.UTF8.GetBytes(body));
            request.Content.Headers.ContentType = new MediaTypeHeaderValue("application/json");
            if (zip)
                request.Content.Headers.ContentEncoding.Add("gzip");
        }

        // The whole body is read before this returns, so a reply that breaks off throws
        // HttpRequestException here.
        using var response = await http.SendAsync(request);
        return new Reply(response.StatusCode, await response.Content.ReadAsStringAsync(), response.Headers);
    }

    /// <summary>Sends an identity request with the credentials of this install, a login, and further members.</summary>
    public async Task<Reply> Identity(string method, string path, object? login = null, params (string Name, JsonNode Value)[] more)
    {
        // A JSON node can have only one parent, so the credentials are cloned; adding the node of
        // Account itself would throw.
        var body = new JsonObject { ["install_credentials"] = Account["install_credentials"]?.DeepClone() };
        if (login != null)
            body["login"] = System.Text.Json.JsonSerializer.SerializeToNode(login);

        // These come last, so a member with the same name replaces the login or the credentials.
        foreach (var (name, value) in more)
            body[name] = value;

        return await Send(method, FormattableString.Invariant($"qis/v2/app/{app}/{path}"), body.ToJsonString(), Account["qis_token"] == null ? null : Token);
    }

    /// <summary>Stores the account from a reply, as the game does. Fails if the reply is an error.</summary>
    public void Keep(Reply reply)
    {
        Assert.Equal(HttpStatusCode.OK, reply.Status);
        var account = reply.Data.DeepClone();
        // A reply without credentials keeps the earlier ones; otherwise the next Identity request
        // would send null.
        account["install_credentials"] ??= Account["install_credentials"]?.DeepClone();
        Account = account;
    }

    /// <summary>
    /// The argument goes into the body, while the header carries the token of the account. The
    /// reply is not stored, so callers pass it to Keep if they need the new token.
    /// </summary>
    public Task<Reply> Refresh(string token = "an old one") => Identity("POST", "token/refresh", more: ("token", token));

    public string SavePath => SavePathOf(Player);

    public static string SavePathOf(string player) => $"storage/v1/app/7/blob/Player/user/{player}";

    /// <summary>
    /// A refused write still answers OK and states the refusal in its entry, so this returns
    /// normally and callers check status_code. An empty cas can only create a save, not replace
    /// one.
    /// </summary>
    public async Task<JsonNode> Save(string text, string cas = "") => Entry(await Send("PUT", SavePath, SaveBody(text, cas), Token));

    public static string SaveBody(string text, string cas) => new JsonObject
    {
        ["payload"] = new JsonObject { ["create-on-null"] = "true", ["ttl"] = 0, ["value"] = text, ["cas"] = cas },
    }.ToJsonString();

    /// <summary>
    /// The space between the last braces is needed, since two adjacent ones would count as the end
    /// of an interpolation.
    /// </summary>
    public Task<Reply> ReadSave(string player) => Send(
        "POST", "storage/v1/app/7/blobs/users/get", $$"""{"payload": {"ids": ["{{player}}"], "blob-names": ["Player"] } }""", Token);

    /// <summary>Returns the only entry of a storage reply. Fails if the reply is an error.</summary>
    public static JsonNode Entry(Reply reply)
    {
        Assert.Equal(HttpStatusCode.OK, reply.Status);
        // The entry lies two objects deep, below the name of the blob. Single throws if either
        // level has no member or several.
        return reply.Data.AsObject().Single().Value!.AsObject().Single().Value!;
    }

    /// <summary>Returns the code in the newest mail. Fails if that mail was sent to another address.</summary>
    public string MailedCode(string address)
    {
        // The newest mail is the last by file name, which relies on names that sort by time.
        var mail = File.ReadAllText(Directory.GetFiles(server.Outbox).Order().Last());
        Assert.StartsWith($"To: {address}\n", mail);
        // The word boundaries skip longer digit runs. Without a match the result is an empty
        // string.
        return Regex.Match(mail, @"\b\d{6}\b").Value;
    }

    static byte[] Zip(string text)
    {
        using var memory = new MemoryStream();
        // The stream must be closed before the bytes are taken, since closing writes the end of
        // the gzip data. ToArray still works on the closed memory stream.
        using (var gzip = new GZipStream(memory, CompressionLevel.Fastest))
            gzip.Write(Encoding.UTF8.GetBytes(text));

        return memory.ToArray();
    }
}
