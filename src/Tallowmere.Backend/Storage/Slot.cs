using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Storage;

/// <summary>The place of one text that is kept for a player.</summary>
sealed record Slot(Call Call, string Kind, string Name, long Player)
{
    /// <summary>A text, and the mark that changes with every write: only who knows the latest may replace it.</summary>
    public sealed record Blob(string Text, long Cas);

    public Blob? Find() => Call.Data.First(
        $"""
        SELECT text, cas FROM blobs
        WHERE player = {Player} AND kind = {Kind} AND name = {Name} AND (expires IS NULL OR expires > {Call.Now})
        """,
        row => new Blob(row.GetString(0), row.GetInt64(1)));

    /// <summary>Puts a text here, for some seconds or, with none, for good. Its mark never comes twice, even after a deletion.</summary>
    public Blob Put(string text, long? seconds)
    {
        var blob = new Blob(text, Random.Shared.NextInt64(1, 1L << 53));
        long? expires = seconds > 0 ? Call.Now + Math.Min(seconds.Value, long.MaxValue - Call.Now) : null;
        Call.Data.Run($"""
            INSERT OR REPLACE INTO blobs(player, kind, name, text, cas, expires)
            VALUES ({Player}, {Kind}, {Name}, {text}, {blob.Cas}, {expires})
            """);
        return blob;
    }

    public void Clear() => Call.Data.Run($"DELETE FROM blobs WHERE player = {Player} AND kind = {Kind} AND name = {Name}");
}
