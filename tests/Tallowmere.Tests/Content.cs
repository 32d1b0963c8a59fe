/*
 * Gives tests access to the JSON records of the game and checks rules, power-ups and levels
 * against each other. Ids lists the records of a folder and feeds the theories, so a new file is
 * tested without a change here; Entity parses one record, and Component takes the text of one of
 * its components for the game's own readers.
 */
using Newtonsoft.Json.Linq;
using Tallowmere.Levels;
using Tallowmere.Rules.Language;

namespace Tallowmere.Tests;

/// <summary>The game's content, as it is shipped.</summary>
public static class Content
{
    public static string Folder => Path.Combine(AppContext.BaseDirectory, "content");

    public static TheoryData<string> Rulesets => new(Ids("Rulesets"));

    public static TheoryData<string> Levels => new(Ids("Levels"));

    /// <summary>The ids of all records in a folder.</summary>
    public static IEnumerable<string> Ids(string folder) =>
        Directory.GetFiles(Path.Combine(Folder, "Entities", folder)).Select(static path => Path.GetFileNameWithoutExtension(path)).Order();

    /// <summary>
    /// Fails the calling test if the id inside the record differs from the name of its file, so
    /// callers can use either.
    /// </summary>
    public static JObject Entity(string folder, string id)
    {
        var entity = JObject.Parse(File.ReadAllText(Path.Combine(Folder, "Entities", folder, id + ".json")));
        Assert.Equal(id, (string?)entity["eTID"]);
        return entity;
    }

    /// <summary>
    /// A missing component ends in a NullReferenceException, so ask only for kinds that the record
    /// has.
    /// </summary>
    public static string Component(string folder, string id, string kind) => Entity(folder, id)["components"]![kind]!.ToString();
}

public class ContentTests : GameTest
{
    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void Every_rule_says_what_its_writer_meant(string id) =>
        Assert.Empty(RulesetCheck.FindMistakes(Content.Component("Rulesets", id, "ruleset")));

    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void Every_power_up_finds_its_rule(string id)
    {
        var rules = Ruleset.Read(Content.Component("Rulesets", id, "ruleset"));
        // Items without a gameAction are skipped. The item's name is part of both tuples only so
        // that a failure shows which item it was.
        foreach (var item in Content.Ids("Items"))
            if ((string?)Content.Entity("Items", item)["gameAction"] is { } action) Assert.Equal((item, "UserAction"), (item, rules.getRuleByName(action)?.type));
    }

    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void Every_level_names_only_what_there_is(string id)
    {
        var level = Levelset.CreateLevelFromJSON(Content.Component("Levels", id, "level"), id);
        Assert.All([level.dictionary, level.NoHintsDictionary], static list => Assert.True(File.Exists(Path.Combine(Content.Folder, "Dictionaries", list + "_en.json")), list));
        var rules = Ruleset.Read(Content.Component("Rulesets", level.ruleSet!, "ruleset"));
        var tileset = JObject.Parse(Content.Component("Tilesets", rules.TileSettings.Tileset!, "tileset"));
        // The level names a ruleset and the ruleset names the tileset, so its special symbols are
        // reached in two steps.
        var specials = tileset["specials"]!.Select(static special => (string?)special["symbol"]).ToHashSet();
        Assert.All(level.gridLayout!.Cast<string>(), tile => Assert.True(tile is [>= 'A' and <= 'Z'] or "*" || specials.Contains(tile), tile));
    }
}
