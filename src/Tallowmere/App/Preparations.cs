using Tallowmere.Levels;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util.Json;

namespace Tallowmere.App;

/// <summary>What takes long and needs no scene: begun beside the opening of the window, kept over restarts, and begun anew when it has failed.</summary>
public sealed class Preparations
{
    static readonly string[] lists = ["dictionary_default_en", "dictionary_ftue_en", "dictionary_nohint_en"];

    Task<Dictionary<string, WordDictionary>>? words;

    /// <summary>The lists of words, by their names.</summary>
    public Task<Dictionary<string, WordDictionary>> Words =>
        words is { IsFaulted: false } ? words : words = Task.Run(static () => lists.AsParallel().ToDictionary(static name => name, WordDictionary.IngestDictionary));

    /// <summary>Begins with everything.</summary>
    public static Preparations Begin()
    {
        var preparations = new Preparations();
        _ = preparations.Words;
        Task.Run(RehearseReaders);
        return preparations;
    }

    /// <summary>Whatever reads records and rules is compiled when it is first used.</summary>
    internal static void RehearseReaders()
    {
        const string rule = """{"tileSettings": {}, "rules": [{"name": "a", "type": "b", "definitions": "c = below this;", "preconditions": "isTile c;", "effects": "remove this;"}]}""";
        JsonUtils.DeserializeFromString<Level>("{}");
        JsonUtils.DeserializeFromString<PowerupItem>("{}");
        Ruleset.Read(rule);
    }
}
