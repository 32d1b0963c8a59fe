using Tallowmere.Board;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Levels;

/// <summary>A word on the board: its tiles, what they are worth, and how many of them hold up something that wants to fall.</summary>
sealed record LaidWord(string Word, TileObject[] Tiles)
{
    public int Worth { get; } = Tiles.Sum(static tile => tile.GetCalculatedScore());

    public int Obstacles { get; } = Tiles.Count(BoardView.HoldsUp);
}

/// <summary>What a player sees on the board: the letters in view, and the everyday words that they allow.</summary>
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

    /// <summary>Words of letters from anywhere on the board. Where there is a choice of tiles, those that hold something up come first.</summary>
    public List<LaidWord> FindAnywhere()
    {
        var tiles = new TileObject[26][];
        for (var i = 0; i < tiles.Length; i++)
            tiles[i] = [.. letters.Where(tile => tile.GetCharacter()[0] == 'A' + i).OrderByDescending(HoldsUp).ThenByDescending(static tile => tile.GetCalculatedScore())];
        return [.. Vocabulary.Spellable([.. tiles.Select(static kind => kind.Length)]).Select(word => new LaidWord(word, Lay(word)))];

        TileObject[] Lay(string word)
        {
            var taken = new int[tiles.Length];
            return [.. word.Select(letter => tiles[letter - 'A'][taken[letter - 'A']++])];
        }
    }

    /// <summary>Words that lie in a straight line, in any of the eight directions.</summary>
    public List<LaidWord> FindInLines()
    {
        var found = new List<LaidWord>();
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
                        if (Vocabulary.Knows(word)) found.Add(new(word, [.. line]));
                    }
                }
        return [.. found.DistinctBy(static laid => laid.Word)];
    }

    /// <summary>Words that one drag spells: each letter touches the one before, also at a corner. A word that lies in several places is listed for each of them.</summary>
    public List<LaidWord> FindConnected()
    {
        var found = new List<LaidWord>();
        var path = new List<TileObject>();
        foreach (var first in letters) Follow(first, "");
        return found;

        void Follow(TileObject tile, string beginning)
        {
            var text = beginning + tile.GetCharacter();
            if (!Vocabulary.Begins(text)) return;
            path.Add(tile);
            if (Vocabulary.Knows(text)) found.Add(new(text, [.. path]));
            foreach (var next in letters)
                if (Math.Abs(next.X - tile.X) <= 1 && Math.Abs(next.Y - tile.Y) <= 1 && !path.Contains(next)) Follow(next, text);
            path.RemoveAt(path.Count - 1);
        }
    }

    /// <summary>Whether something above a tile wants to fall.</summary>
    public static bool HoldsUp(TileObject tile)
    {
        for (var y = tile.Y - 1; y >= 0; y--)
            if (State.Tileset!.TryGetTileSetting(State.GetTile(tile.X, y).GetCharacter(), "gravity", out bool falls) && falls) return true;
        return false;
    }
}
