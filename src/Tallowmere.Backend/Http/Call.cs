using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Identity;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend.Http;

/// <summary>A request as its handler sees it: the named parts of its path, its query, its body, and a transaction for all its data.</summary>
sealed class Call(HttpRequest request, Dictionary<string, string> names, JsonNode? body, BackendOptions options, DataFile file, RealTimeChannel realTimeChannel) : IDisposable
{
    readonly List<Action> afterwards = [];   // actions on the real-time channel that follow the commit
    Transaction? transaction;

    /// <summary>The part of the path to which the route gives this name.</summary>
    public string this[string name] => names[name];

    public string? Query(string name) => request.Query[name];

    public string? Header(string name) => request.Headers[name];

    public JsonNode? Body => body;

    /// <summary>The body as an object, which is empty if there is no body. Anything else is refused.</summary>
    public JsonObject Json => body switch
    {
        null => [],
        JsonObject json => json,
        _ => throw Refusal.Malformed("The body is not an object."),
    };

    public BackendOptions Options => options;

    /// <summary>The current time, in seconds since 1970.</summary>
    public long Now => options.Clock.GetUtcNow().ToUnixTimeSeconds();

    public int App => int.TryParse(names["app"], NumberStyles.None, CultureInfo.InvariantCulture, out var app) && app > 0
        ? app
        : throw new Refusal(400, "qis.request.invalidAppId", "An app id is a whole number.");

    /// <summary>The id of the player in the path; 0 if it is empty.</summary>
    public long Player => JsonValue.Create(names["player"]).Number() ?? 0;

    /// <summary>
    /// Whether the request claims to come from the application, not from a player. The claim is not verified, so it needs <see
    /// cref="BackendOptions.TrustsApp"/>.
    /// </summary>
    public bool IsFromApp => Header("auth-type") == "app";

    public Transaction Data => transaction ??= file.Begin();

    public Outbox Outbox => new(options);

    /// <summary>Pushes a text to clients of the real-time channel, after the data is committed.</summary>
    public void Push(Func<Session, bool> isMeant, PushedText text) => afterwards.Add(() => realTimeChannel.Push(isMeant, text));

    /// <summary>Ends sessions on the real-time channel, after the data is committed.</summary>
    public void EndSessions(Func<Session, bool> isMeant) => afterwards.Add(() => realTimeChannel.End(isMeant));

    public void Commit()
    {
        transaction?.Commit();
        foreach (var act in afterwards)
            act();
    }

    /// <summary>Rolls back changes that were not committed.</summary>
    public void Dispose() => transaction?.Dispose();
}
