using System.Text;

namespace Tallowmere.Rules.Runtime.Statements;

/// <summary>Helpers for statements that take a list of tiles, which rules call "selected".</summary>
static class Selection
{
    public const int LongestWord = 128;

    /// <summary>Returns the only argument of a statement, which must be a list of tiles; otherwise throws.</summary>
    public static List<TileObject> Only(List<object?> arguments, string errorText) => arguments.Count != 1
        ? throw new ArgumentException(errorText)
        : arguments[0] switch
        {
            List<TileObject> tiles => tiles,
            null => throw new ArgumentException(errorText),
            var other => throw new InvalidCastException($"Expected a list of tiles, got {other.GetType().Name}"),
        };

    /// <summary>Returns the characters of the tiles as one text, optionally without special tiles.</summary>
    public static string Word(List<TileObject> tiles, bool onlyLetters = false)
    {
        var word = new StringBuilder(tiles.Count);
        foreach (var tile in tiles)
            if (!onlyLetters || tile.IsLettertile) word.Append(tile.GetCharacter());
        return word.ToString();
    }

    /// <summary>
    /// Writes the characters in lower case, as in the word lists, into a buffer and returns the part in use; empty if the
    /// buffer is too short. Avoids an allocation, as rules call this many times a second.
    /// </summary>
    public static ReadOnlySpan<char> Word(List<TileObject> tiles, Span<char> buffer)
    {
        var length = 0;
        foreach (var tile in tiles)
        {
            var written = tile.GetCharacter().AsSpan().ToLowerInvariant(buffer[length..]);
            if (written < 0) return [];

            length += written;
        }
        return buffer[..length];
    }

    public static int Score(List<TileObject> tiles)
    {
        var total = 0;
        foreach (var tile in tiles)
            if (tile.IsLettertile) total += tile.GetCalculatedScore();
        return total;
    }
}
