using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Tests.Levels;

/// <summary>
/// Plays a level with everyday words, as a patient player does who taps letters anywhere on the board: first what frees the way of
/// something that falls, then what brings most points.
/// </summary>
public sealed class SpellingBot(Scene scene, IngameManager engine, WallClock wallClock)
{
    const int MostLetters = 6, Rows = 6;
    const double SecondsForAWord = 4;

    static readonly Lazy<string[]> everydayWords = new(static () =>
        [.. Words("dictionary_default_en").Except(Words("dictionary_nohint_en")).Where(static word => word.Length is > 2 and <= MostLetters).Select(static word => word.ToUpperInvariant())]);

    readonly HashSet<string> spelled = [];

    static GameState State => GameState.GetGameState();

    /// <summary>Goes on until the level ends or nothing helps any more, and tells whether it was won.</summary>
    public bool Win(int mostWords = 40)
    {
        Wait(1);
        for (var i = 0; i < mostWords && State.IsPlaying; i++)
        {
            if (FindBest() is { } best) Spell(best.Word, best.Tiles);
            Wait(SecondsForAWord);
        }
        Wait(10);   // whatever still falls
        return State.PlayingState == GameState.State.GameOver && State.getCounter("level.won") == 1;
    }

    void Spell(string word, List<TileObject> tiles)
    {
        spelled.Add(word);
        foreach (var tile in tiles) engine.submitAction("tapLetter", tile.GetSceneObject()!);
        engine.submitAction("spellWord", engine.Object);
        if (State.selected.Count > 0) engine.submitAction("dropWord", engine.Object);   // it did not count
    }

    void Wait(double seconds)
    {
        const double frame = 1 / 30d;
        for (var passed = 0d; passed < seconds; passed += frame)
        {
            wallClock.Time += TimeSpan.FromSeconds(frame);
            scene.Step(TimeSpan.FromSeconds(frame));
        }
    }

    (string Word, List<TileObject> Tiles)? FindBest()
    {
        var letters = Letters();
        (string, List<TileObject>)? best = null;
        var most = 0;
        foreach (var word in everydayWords.Value)
        {
            if (spelled.Contains(word) || Lay(word, letters) is not { } tiles) continue;
            var worth = tiles.Sum(Worth);
            if (worth <= most) continue;
            (best, most) = ((word, tiles), worth);
        }
        return best;
    }

    /// <summary>The letters in view, each kind with the most useful tile first.</summary>
    static Dictionary<char, List<TileObject>> Letters()
    {
        var tiles = new List<TileObject>();
        var top = State.getCounter("level.windowMin");
        State.ForEachRow(top, top + Rows - 1, tile =>
        {
            if (tile.IsLettertile && tile.GetSceneObject().Exists()) tiles.Add(tile);
        });
        return tiles.GroupBy(static tile => tile.GetCharacter()[0]).ToDictionary(static kind => kind.Key, static kind => kind.OrderByDescending(Worth).ToList());
    }

    static List<TileObject>? Lay(string word, Dictionary<char, List<TileObject>> letters)
    {
        var tiles = new List<TileObject>(word.Length);
        foreach (var letter in word)
        {
            if (letters.GetValueOrDefault(letter)?.Find(tile => !tiles.Contains(tile)) is not { } tile) return null;
            tiles.Add(tile);
        }
        return tiles;
    }

    static int Worth(TileObject tile) => tile.GetCalculatedScore() + (HasToMakeWay(tile) ? 100 : 0);

    /// <summary>Whether something above it waits to fall.</summary>
    static bool HasToMakeWay(TileObject tile)
    {
        for (var y = tile.Y - 1; y >= 0; y--)
            if (State.Tileset!.TryGetTileSetting(State.GetTile(tile.X, y).GetCharacter(), "gravity", out bool falls) && falls) return true;
        return false;
    }

    static IEnumerable<string> Words(string list) =>
        Newtonsoft.Json.Linq.JObject.Parse(File.ReadAllText(Path.Combine(Content.Folder, "Dictionaries", list + ".json"))).Properties().Select(static word => word.Name);
}
