using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Conversations;

/// <summary>Which parts of a conversation a request asks for. Without filters, it gets everything.</summary>
sealed class Filters(JsonObject? json)
{
    readonly HashSet<string?>? attributes = Set(json, "attrs", name => name.Text());
    readonly HashSet<long?>? players = Set(json, "qids", player => player.Number());

    /// <summary>The ids of the first and the last message, and the greatest number of messages; -1 for no limit.</summary>
    public (long Begin, long End, long Limit) Range { get; } = json?.Object("range") is { } range
        ? (range.Number("begin") ?? long.MinValue, range.Number("end") ?? long.MaxValue, range.Number("limit") ?? -1)
        : (long.MinValue, long.MaxValue, -1);

    /// <summary>Whether the request asks for an attribute.</summary>
    public bool Includes(string attribute) => attributes?.Contains(attribute) ?? true;

    /// <summary>Whether the request asks for data about a player.</summary>
    public bool IncludesPlayer(long player) => players?.Contains(player) ?? true;

    static HashSet<T>? Set<T>(JsonObject? json, string name, Func<JsonNode?, T> read) =>
        json?[name] is JsonArray { Count: > 0 } list ? list.Select(read).ToHashSet() : null;
}
