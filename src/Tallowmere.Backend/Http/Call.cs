using System.Globalization;
using System.Text.Json.Nodes;
using Tallowmere.Backend.Data;
using Tallowmere.Backend.Identity;
using Tallowmere.Backend.Parley;

namespace Tallowmere.Backend.Http;

/// <summary>A request as a handler sees it: the names in its path, its query, its body, and the data, all in one transaction.</summary>
sealed class Call(HttpRequest request, Dictionary<string, string> names, JsonNode? body, BackendOptions options, DataFile file, Switchboard switchboard) : IDisposable
{
    readonly List<Action> afterwards = [];   // what happens on the real-time channel once the data is committed
    Transaction? transaction;

    /// <summary>The text that the path holds under a name.</summary>
    public string this[string name] => names[name];

    public string? Query(string name) => request.Query[name];

    public string? Header(string name) => request.Headers[name];

    public JsonNode? Body => body;

    /// <summary>The body, where it has to be an object. None counts as an empty one.</summary>
    public JsonObject Json => body switch
    {
        null => [],
        JsonObject json => json,
        _ => throw Refusal.Malformed("The body is not an object."),
    };

    public BackendOptions Options => options;

    /// <summary>Now, in seconds since 1970.</summary>
    public long Now => options.Clock.GetUtcNow().ToUnixTimeSeconds();

    public int App => int.TryParse(names["app"], NumberStyles.None, CultureInfo.InvariantCulture, out var app) && app > 0
        ? app
        : throw new Refusal(400, "qis.request.invalidAppId", "An app id is a whole number.");

    /// <summary>The player in the path; 0 for none.</summary>
    public long Player => JsonValue.Create(names["player"]).Number() ?? 0;

    /// <summary>Whether it comes from the application itself, not from a player. Nothing proves that: only options let it through.</summary>
    public bool IsFromApp => Header("auth-type") == "app";

    public Transaction Data => transaction ??= file.Begin();

    public Outbox Outbox => new(options);

    /// <summary>Sends a text over the real-time channel, once what it tells of has been kept.</summary>
    public void Push(Func<Session, bool> isMeant, PushedText text) => afterwards.Add(() => switchboard.Push(isMeant, text));

    /// <summary>Ends sessions on the real-time channel, once the end of their tokens has been kept.</summary>
    public void EndSessions(Func<Session, bool> isMeant) => afterwards.Add(() => switchboard.End(isMeant));

    public void Commit()
    {
        transaction?.Commit();
        foreach (var act in afterwards)
            act();
    }

    /// <summary>Takes back what was not committed.</summary>
    public void Dispose() => transaction?.Dispose();
}
