using System.Text.Json.Nodes;

namespace Tallowmere.Backend.Data;

/// <summary>What the game reported of itself, in the order of its arrival. Only the newest stay.</summary>
static class Reports
{
    const int Kept = 50_000;

    public const string Table = """
        CREATE TABLE IF NOT EXISTS reports(
            id INTEGER PRIMARY KEY,
            kind TEXT NOT NULL,
            key TEXT UNIQUE,
            text TEXT NOT NULL);
        """;

    /// <summary>Takes a report in. False when there is one with the same key already.</summary>
    /// <param name="key">What tells it from all others, for reports that may come twice.</param>
    public static bool Add(Transaction data, string kind, JsonNode report, string? key = null)
    {
        if (data.Run($"INSERT OR IGNORE INTO reports(kind, key, text) VALUES ({kind}, {key}, {report.ToJsonString(Http.Json.Plain)})") == 0)
            return false;

        data.Run($"DELETE FROM reports WHERE id <= last_insert_rowid() - {Kept}");   // ids follow one another without gaps
        return true;
    }

    public static List<Report> Read(Transaction data, string? kind, long after) => data.All(
        $"SELECT id, kind, text FROM reports WHERE id > {after} AND ({kind} IS NULL OR kind = {kind}) ORDER BY id",
        row => new Report(row.GetInt64(0), row.GetString(1), row.GetString(2)));
}
