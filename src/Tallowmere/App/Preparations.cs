using Newtonsoft.Json.Linq;
using Tallowmere.Levels;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Save;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.App;

/// <summary>What takes long and needs no scene: begun beside the opening of the window, and kept over restarts.</summary>
public sealed class Preparations
{
    const string Unhinted = "dictionary_nohint_en";

    static readonly string[] lists = ["dictionary_default_en", "dictionary_ftue_en", Unhinted];

    readonly Dictionary<string, Task<List<JObject>>> records = [];

    /// <summary>The lists of words, by their names.</summary>
    public Task<Dictionary<string, WordDictionary>> Words => field ??= Task.Run(ReadWords);

    /// <summary>The records in a folder of the content. Nobody may change them.</summary>
    public Task<List<JObject>> Records(string folder) => records.TryGetValue(folder, out var known) ? known
        : records[folder] = Task.Run(() => Content.TextsBelow(folder).Select(static found => ReadRecord(found.Path, found.Text)).ToList());

    /// <summary>Begins with everything.</summary>
    public static Preparations Begin()
    {
        var preparations = new Preparations();
        _ = preparations.Words;
        _ = preparations.Records(AppManager.DefaultDataDirectory);
        Task.Run(RehearseReaders);
        return preparations;
    }

    static Dictionary<string, WordDictionary> ReadWords()
    {
        var words = lists.AsParallel().ToDictionary(static name => name, WordDictionary.IngestDictionary);
        Task.Run(() => RehearseHints(words));   // nobody waits for that
        return words;
    }

    /// <summary>The first search of a list picks out which of its words can be hints, and would hold up the beginning of a level.</summary>
    static void RehearseHints(Dictionary<string, WordDictionary> words)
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

    /// <summary>Whatever reads records and rules is compiled when it is first used, and what writes the player, in the middle of play.</summary>
    internal static void RehearseReaders()
    {
        const string rule = """{"tileSettings": {}, "rules": [{"name": "a", "type": "b", "definitions": "c = below this;", "preconditions": "isTile c;", "effects": "remove this;"}]}""";
        JsonUtils.DeserializeFromString<Level>("{}");
        JsonUtils.DeserializeFromString<PowerupItem>("{}");
        Ruleset.Read(rule);
        ContextManager.RehearseSaving();
    }
}
