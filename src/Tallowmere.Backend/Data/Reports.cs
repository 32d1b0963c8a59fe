using System.Text;
using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Data;

/// <summary>What games have reported about themselves, in the order of arrival. Only the latest reports are kept.</summary>
static class Reports
{
    const int MostReports = 50_000;

    /// <summary>The greatest size of a report in bytes. Longer ones are shortened: the game would send a refused report again at every start.</summary>
    const int Longest = 16 << 10;

    /// <summary>The greatest size of all reports together, in bytes.</summary>
    const int LargestSum = 64 << 20;

    /// <summary>How many reports arrive between two checks of the total size, because a check reads the whole table.</summary>
    const int BetweenChecks = 500;

    public const string Table = """
        CREATE TABLE IF NOT EXISTS reports(
            id INTEGER PRIMARY KEY,
            kind TEXT NOT NULL,
            key TEXT UNIQUE,
            text TEXT NOT NULL);
        """;

    /// <summary>Stores a report. Returns false if there is already one with the same key.</summary>
    /// <param name="key">Identifies a report that may arrive twice; null for other reports.</param>
    public static bool Add(Transaction data, string kind, JsonNode report, string? key = null)
    {
        if (data.Run($"INSERT OR IGNORE INTO reports(kind, key, text) VALUES ({kind}, {key}, {TextOf(report)})") == 0)
            return false;

        data.Run($"DELETE FROM reports WHERE id <= last_insert_rowid() - {MostReports}");   // ids follow one another without gaps
        if (data.Number($"SELECT last_insert_rowid()") % BetweenChecks == 0)
            data.Run($"""
                DELETE FROM reports WHERE id <= (
                    SELECT max(id) FROM (SELECT id, sum(octet_length(text)) OVER (ORDER BY id DESC) AS size FROM reports) WHERE size > {LargestSum})
                """);

        return true;
    }

    public static List<Report> Read(Transaction data, string? kind, long after) => data.All(
        $"SELECT id, kind, text FROM reports WHERE id > {after} AND ({kind} IS NULL OR kind = {kind}) ORDER BY id",
        row => new Report(row.GetInt64(0), row.GetString(1), row.GetString(2)));

    /// <summary>The JSON of a report. If it is too long, its long texts are cut; if that is not enough, only its beginning is kept, as one text.</summary>
    static string TextOf(JsonNode report)
    {
        var whole = report.ToJsonString(Http.Json.Plain);
        if (IsShort(whole))
            return whole;

        for (var length = Longest / 4; length > 50; length /= 4)
        {
            if (Cut(report, length)!.ToJsonString(Http.Json.Plain) is var shorter && IsShort(shorter))
                return shorter;
        }

        // A character of this text takes at most 6 bytes as JSON.
        return new JsonObject { ["shortened"] = Start(whole, Longest / 8) }.ToJsonString(Http.Json.Plain);
    }

    static bool IsShort(string text) => Encoding.UTF8.GetByteCount(text) <= Longest;

    /// <summary>Returns a copy in which no text is longer than <paramref name="length"/> characters.</summary>
    static JsonNode? Cut(JsonNode? node, int length) => node switch
    {
        JsonObject json => new JsonObject(json.Select(member => KeyValuePair.Create(member.Key, Cut(member.Value, length)))),
        JsonArray list => new JsonArray([.. list.Select(item => Cut(item, length))]),
        JsonValue value when value.TryGetValue<string>(out var text) && text.Length > length => JsonValue.Create(Start(text, length) + "…"),
        _ => node?.DeepClone(),
    };

    /// <summary>The first characters of a text. Does not split a surrogate pair.</summary>
    static string Start(string text, int length) => text[..(char.IsHighSurrogate(text[length - 1]) ? length - 1 : length)];
}
