using Tallowmere.Board;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests;

/// <summary>A word that can be spelled on the board, with its tiles, their total score, and the number of them that keep a tile above from falling.</summary>
sealed record WordOnBoard(string Word, TileObject[] Tiles)
{
    public int Score { get; } = Tiles.Sum(static tile => tile.GetCalculatedScore());

    public int Obstacles { get; } = Tiles.Count(BoardView.HoldsUp);
}

/// <summary>The letters that a player sees on the board, and searches for the common words that they allow.</summary>
sealed class BoardView
{
    static GameState State => GameState.GetGameState();

    readonly List<TileObject> letters = [];

    public BoardView(GameGridController grid)
    {
        State.ForEachRow(0, State.sizeY - 1, tile =>
        {
            if (tile.IsLettertile && tile.GetSceneObject() is { IsActive: true } && grid.GetIsTileVisible(tile.X, tile.Y)) letters.Add(tile);
        });
    }

    /// <summary>Returns the words that can be spelled with letters from anywhere on the board. Of equal letters, those that keep a tile from falling are used first.</summary>
    public List<WordOnBoard> FindAnywhere()
    {
        var tiles = new TileObject[26][];
        for (var i = 0; i < tiles.Length; i++)
            tiles[i] = [.. letters.Where(tile => tile.GetCharacter()[0] == 'A' + i).OrderByDescending(HoldsUp).ThenByDescending(static tile => tile.GetCalculatedScore())];
        return [.. CommonWords.Spellable([.. tiles.Select(static kind => kind.Length)]).Select(word => new WordOnBoard(word, PickTiles(word)))];

        TileObject[] PickTiles(string word)
        {
            var taken = new int[tiles.Length];
            return [.. word.Select(letter => tiles[letter - 'A'][taken[letter - 'A']++])];
        }
    }

    /// <summary>Returns the words that lie in a straight line, in any of the eight directions.</summary>
    public List<WordOnBoard> FindInLines()
    {
        var found = new List<WordOnBoard>();
        foreach (var first in letters)
            for (var dx = -1; dx <= 1; dx++)
                for (var dy = -1; dy <= 1; dy++)
                {
                    if ((dx, dy) == (0, 0)) continue;
                    var line = new List<TileObject>();
                    for (var (x, y) = (first.X, first.Y); State.TryGetTile(x, y, out var tile) && letters.Contains(tile); (x, y) = (x + dx, y + dy))
                    {
                        line.Add(tile);
                        var word = string.Concat(line.Select(static letter => letter.GetCharacter()));
                        if (CommonWords.Knows(word)) found.Add(new(word, [.. line]));
                    }
                }
        return [.. found.DistinctBy(static laid => laid.Word)];
    }

    /// <summary>Returns the words that one drag can spell: each letter touches the one before, also at a corner. A word that lies in several places is listed for each of them.</summary>
    public List<WordOnBoard> FindConnected()
    {
        var found = new List<WordOnBoard>();
        var path = new List<TileObject>();
        foreach (var first in letters) Follow(first, "");
        return found;

        void Follow(TileObject tile, string beginning)
        {
            var text = beginning + tile.GetCharacter();
            if (!CommonWords.Begins(text)) return;
            path.Add(tile);
            if (CommonWords.Knows(text)) found.Add(new(text, [.. path]));
            foreach (var next in letters)
                if (Math.Abs(next.X - tile.X) <= 1 && Math.Abs(next.Y - tile.Y) <= 1 && !path.Contains(next)) Follow(next, text);
            path.RemoveAt(path.Count - 1);
        }
    }

    /// <summary>Whether a tile above this one, in the same column, falls as soon as there is room.</summary>
    public static bool HoldsUp(TileObject tile)
    {
        for (var y = tile.Y - 1; y >= 0; y--)
            if (State.Tileset!.TryGetTileSetting(State.GetTile(tile.X, y).GetCharacter(), "gravity", out bool falls) && falls) return true;
        return false;
    }
}
