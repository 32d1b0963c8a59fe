using System.Text.Json.Nodes;
using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Conversations;

/// <summary>What a request wants to know of a conversation. Without filters that is everything.</summary>
sealed class Filters(JsonObject? json)
{
    readonly HashSet<string?>? attributes = Set(json, "attrs", name => name.Text());
    readonly HashSet<long?>? players = Set(json, "qids", player => player.Number());

    /// <summary>The first message, the last one, and how many at most.</summary>
    public (long Begin, long End, long Limit) Range { get; } = json?.Object("range") is { } range
        ? (range.Number("begin") ?? long.MinValue, range.Number("end") ?? long.MaxValue, range.Number("limit") ?? -1)
        : (long.MinValue, long.MaxValue, -1);

    public bool Want(string attribute) => attributes?.Contains(attribute) ?? true;

    public bool Mean(long player) => players?.Contains(player) ?? true;

    static HashSet<T>? Set<T>(JsonObject? json, string name, Func<JsonNode?, T> read) =>
        json?[name] is JsonArray { Count: > 0 } list ? list.Select(read).ToHashSet() : null;
}
