using Newtonsoft.Json.Linq;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Save;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.App;

/// <summary>Content and word lists that are read in the background while the window opens, and kept when the game restarts.</summary>
public sealed class Preparations
{
    const string Unhinted = "dictionary_nohint_en";

    static readonly string[] lists = ["dictionary_default_en", "dictionary_ftue_en", Unhinted];

    readonly Dictionary<string, Task<List<JObject>>> records = [];

    /// <summary>The word lists by name.</summary>
    public Task<Dictionary<string, WordDictionary>> Words => field ??= Task.Run(ReadWords);

    /// <summary>Returns the records in a folder of the content. They are shared, so they must not be changed.</summary>
    public Task<List<JObject>> Records(string folder) => records.TryGetValue(folder, out var known) ? known
        : records[folder] = Task.Run(() => Content.TextsBelow(folder).Select(static found => ReadRecord(found.Path, found.Text)).ToList());

    /// <summary>Starts reading everything in the background.</summary>
    public static Preparations Begin()
    {
        var preparations = new Preparations();
        _ = preparations.Words;
        _ = preparations.Records(AppManager.DefaultDataDirectory);
        Task.Run(WarmUpReaders);
        return preparations;
    }

    static Dictionary<string, WordDictionary> ReadWords()
    {
        var words = lists.AsParallel().ToDictionary(static name => name, WordDictionary.IngestDictionary);
        Task.Run(() => PrepareHints(words));   // in the background, because a list can be used without it
        return words;
    }

    /// <summary>Searches each word list once, which selects the words that can be hints. Otherwise this would delay the start of a level.</summary>
    static void PrepareHints(Dictionary<string, WordDictionary> words)
    {
        TileObject[,] board = { { new(TileObject.TileState.Empty, null, "A", 0, 0) } };
        foreach (var list in words.Values) list.FindInGrid(board, 0, 1, randomDictionaryLookup: false, GameState.LongestHint, maxWords: 1, words[Unhinted]);
    }

    static JObject ReadRecord(string path, string text)
    {
        JObject record;
        try { record = (JObject)JsonUtils.DeserializeAsObject(text); }
        catch (Exception failure) { throw new FormatException($"{path} is no record: {failure.Message}", failure); }
        return record["eTID"] is { Type: JTokenType.String } ? record : throw new FormatException($"{path} is no record: it has no eTID.");
    }

    /// <summary>Reads and writes small samples, so that the code for records, rules and saved games is compiled before it is needed during play.</summary>
    internal static void WarmUpReaders()
    {
        const string rule = """{"tileSettings": {}, "rules": [{"name": "a", "type": "b", "definitions": "c = below this;", "preconditions": "isTile c;", "effects": "remove this;"}]}""";
        JsonUtils.DeserializeFromString<Level>("{}");
        JsonUtils.DeserializeFromString<PowerupItem>("{}");
        Ruleset.Read(rule);
        ContextManager.WarmUpSaving();
    }
}
