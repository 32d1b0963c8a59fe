using System.Text;

namespace Tallowmere.Rules.Runtime.Statements;

/// <summary>What statements do with a list of tiles, which a rule calls "selected".</summary>
static class Selection
{
    public const int LongestWord = 128;

    /// <summary>The one argument of a statement, which must be a list of tiles.</summary>
    public static List<TileObject> Only(List<object?> arguments, string otherwise) => arguments.Count != 1
        ? throw new ArgumentException(otherwise)
        : arguments[0] switch
        {
            List<TileObject> tiles => tiles,
            null => throw new ArgumentException(otherwise),
            var other => throw new InvalidCastException($"Expected a list of tiles, got {other.GetType().Name}"),
        };

    /// <summary>The characters of the tiles, or of the letters among them, as they stand on the board.</summary>
    public static string Word(List<TileObject> tiles, bool onlyLetters = false)
    {
        var word = new StringBuilder(tiles.Count);
        foreach (var tile in tiles)
            if (!onlyLetters || tile.IsLettertile) word.Append(tile.GetCharacter());
        return word.ToString();
    }

    /// <summary>The same in lower case, as the word lists write it, in a buffer: rules ask for it many times a second. Empty when it is longer than that.</summary>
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
