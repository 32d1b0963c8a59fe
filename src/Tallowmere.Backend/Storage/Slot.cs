using Tallowmere.Backend.Http;

namespace Tallowmere.Backend.Storage;

/// <summary>The place where one text of a player is stored.</summary>
sealed record Slot(Call Call, string Kind, string Name, long Player)
{
    /// <summary>A stored text, and its version (CAS), which changes with every write. To replace the text, a client has to send the latest version.</summary>
    public sealed record Blob(string Text, long Cas);

    public Blob? Find() => Call.Data.First(
        $"""
        SELECT text, cas FROM blobs
        WHERE player = {Player} AND kind = {Kind} AND name = {Name} AND (expires IS NULL OR expires > {Call.Now})
        """,
        row => new Blob(row.GetString(0), row.GetInt64(1)));

    /// <summary>
    /// Stores a text, which expires after the given number of seconds; null or 0 means never. The new version is random, so that an old one does
    /// not match by chance after a deletion.
    /// </summary>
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
