using System.Text;

namespace Tallowmere.Rules.Runtime.Statements;

/// <summary>What statements do with a list of tiles, which a rule calls "selected".</summary>
static class Selection
{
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

    public static int Score(List<TileObject> tiles)
    {
        var total = 0;
        foreach (var tile in tiles)
            if (tile.IsLettertile) total += tile.GetCalculatedScore();
        return total;
    }
}
