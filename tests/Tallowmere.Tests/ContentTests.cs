/*
 * Checks the records as data, without playing them: each name must refer to something that exists,
 * each field must be read by some code, and the numbers of a level must agree with each other.
 * Most tests are theories with one case per record and collect their mistakes in a list, so that
 * one run reports as many as possible. The constructor first registers the templates and pictures
 * that the lookups need. The later tests follow references between records, from levels to
 * rulesets to tilesets, and from stories to their characters.
 */
using System.Text.RegularExpressions;
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Quarro.Ads.Engine.Desktop;
using Tallowmere.Ads;
using Tallowmere.App.Assets;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Board;
using Tallowmere.Levels;
using Tallowmere.Levels.Chapters;
using Tallowmere.Levels.Story;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Pictures;
using Tallowmere.Util;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests;

/// <summary>Checks the game's content, and reports mistakes with their file and field.</summary>
public class ContentTests : GameTest
{
    /// <summary>
    /// A record's id is the name of its file without the extension; the first theory makes sure
    /// that the eTID inside is the same. The set is static because each case of each theory gets
    /// its own instance of the class.
    /// </summary>
    static readonly HashSet<string> ids = [.. Content.Records.Select(static record => Path.GetFileNameWithoutExtension(record.Data))];

    /// <summary>Checks whether the things exist that texts in records refer to, by the names of their properties or the ends of these. If several fit, the last one is used.</summary>
    static readonly (string Key, Func<string, bool> Exists)[] names =
    [
        ("", static text => !text.StartsWith("e_", StringComparison.Ordinal) || ids.Contains(text)),
        ("refab", static path => Vessel.Content.Template(path) is not null),
        ("textPrefab", static path => Vessel.Content.Sprite(path) is not null),
        ("icon", static path => Vessel.Content.Sprite(path) is not null),
        ("background", static path => Vessel.Content.Sprite(path) is not null),
        ("SpriteLocation", static path => Vessel.Content.Sprite(path) is not null),
        ("FontAsset", static path => Vessel.Content.Font(path) is not null),
        ("Color", static color => Color.TryParse(color, out _)),
        ("audioClipPath", static path => File.Exists(Path.Combine(Content.Folder, path + ".ogg"))),
        ("keeper", static who => Townsfolk.Find(who, talks: false) != Sprite.Missing),
        ("goods", static ware => Wares.Find(ware) != Sprite.Missing),
        ("pride", static ware => Wares.Find(ware) != Sprite.Missing),
        ("place", StoryPlaces.Exists),
        ("leaderboardId", static _ => true),   // any name, also one that looks like the id of a record
        ("systemEvent", static name => Enum.TryParse<SystemEventType>(name, out _)),
        ("Loc", static key => Content.Entity("Texts", LocData.DefaultLocModelKey)["loc"]![key] is not null),
        ("bodyLocKey", static key => Content.Entity("Texts", LocData.FTUELocModelKey)["loc"]![key] is not null),
        ("locKey", static key => key.Contains("{numTargets}", StringComparison.Ordinal)   // a quest holds the text itself
            || new[] { LocData.NarrativeLocModelKey, LocData.SpellbookLocModelKey }.Any(table => Content.Entity("Texts", table)["loc"]![key] is not null)),
    ];

    public ContentTests()
    {
        // The lookups of templates and pictures find only what has been registered, so this has to
        // happen before a test runs. As xUnit calls the constructor for every case, the
        // registrations are repeated many times in one process and have to tolerate that.
        Templates.AddFrom(typeof(TileController).Assembly);
        TileTemplates.AddPictures();
        Things.AddPictures();
        StoryCast.Register();
        ChapterArt.AddPictures();
    }

    [Theory, MemberData(nameof(Content.Records), MemberType = typeof(Content))]
    public void Every_field_of_a_record_is_known_and_refers_to_something_that_exists(string file)
    {
        var record = JObject.Parse(File.ReadAllText(Path.Combine(Content.Folder, "Entities", file)));
        // Mistakes are gathered here and asserted once at the end, so that one wrong field does
        // not hide the next.
        var mistakes = new List<string>();
        if ((string?)record["eTID"] != Path.GetFileNameWithoutExtension(file)) mistakes.Add("eTID: not the file's name");
        // The nearest enclosing property gives the key, so texts in an array are checked under the
        // name of the array. The empty key matches every name, so Last always finds an entry.
        // "textPrefab", for example, ends with "refab" as well as "textPrefab"; the later entry
        // wins, and a picture is looked for instead of a template. This has to run before parts
        // are removed from the record below.
        foreach (var text in record.Descendants().OfType<JValue>().Where(static value => value.Type == JTokenType.String))
            if (text.Ancestors().OfType<JProperty>().First().Name is var key && !names.Last(reference => key.EndsWith(reference.Key, StringComparison.Ordinal)).Exists((string)text!))
                mistakes.Add($"{text.Path}: there is no {text}");

        // The parts with a type of their own are read first, while they are still in the record.
        Read("components.level", typeof(Level));
        (record.SelectToken("components.event") as JObject)?.Remove("levels");   // not read by the serialiser
        Read("components.event", typeof(GameEvent));
        Read("playerSettings", typeof(PlayerData));
        Read("analyticsSettings", typeof(AnalyticsJSONSettings));
        var modelClass = (string?)record["modelClass"];
        // What has been checked by now is taken out, along with fields that are allowed in any
        // record, so that whatever remains must belong to the model class.
        foreach (var part in new[] { "about", "inherits", "prefab", "components", "playerSettings", "analyticsSettings", "notifications", "modelClass" }) record.Remove(part);
        // Without a model class nothing but the eTID may remain. With one, the remaining record is
        // read into that class, and a field unknown to it becomes a mistake.
        if (modelClass is null) mistakes.AddRange(record.Properties().Where(static other => other.Name != "eTID").Select(static other => $"{other.Name}: no code reads it"));
        else if (AssetManager.FindModelClass(modelClass) is { } type) Read("", type);
        else mistakes.Add($"modelClass: there is no {modelClass}");
        Assert.True(mistakes.Count == 0, string.Join('\n', mistakes));

        // Reads a part only to provoke errors; the resulting object is dropped. An empty path
        // stands for the whole record.
        void Read(string path, Type type)
        {
            // Few records have all of these parts, so an absent one is no mistake.
            if (record.SelectToken(path) is not { } part) return;
            var reader = JsonUtils.CreateSerializer();
            // Unknown fields are normally ignored by the serialiser; as errors they reveal
            // misspelt names.
            reader.MissingMemberHandling = MissingMemberHandling.Error;
            reader.Error += (_, failure) =>
            {
                mistakes.Add(failure.ErrorContext.Error.Message);
                // Marking the error as handled lets the reader go on after it, so several mistakes
                // in one part are found together.
                failure.ErrorContext.Handled = true;
            };
            part.ToObject(type, reader);
        }
    }

    /// <summary>
    /// Each ad is shown in both templates, and the test passes if presenting it throws nothing.
    /// </summary>
    [Theory, InlineData(AdView.FullScreen), InlineData(AdView.Banner)]
    public void Every_ad_can_be_shown(string template) => Assert.All(Content.Ids("Ads"), ad =>
        Vessel.Content.Template(template)!.Clone().Get<AdView>()!.Present(Content.Entity("Ads", ad).ToString(), seconds: 15, pays: true));

    [Fact]
    public void The_records_load_without_log_messages_and_have_the_texts_that_they_need()
    {
        ModelDatabase.Shutdown();   // it contains the records of the test's player
        using (var log = new CapturedEngineLog())
        {
            // Loading proceeds in steps that run only when it is advanced, so the loop drives it
            // to its end without waiting for frames.
            for (var loading = App.AssetManager.loadAssets(null, liveUpdate: false); loading.MoveNext();) { }
            Assert.Empty(log.Texts);
        }

        // The models queried from here on are those that the loop above has loaded, so these
        // checks cannot be moved before it.
        var texts = ModelDatabase.GetModel<LocData>(LocData.DefaultLocModelKey)!.Loc!;
        Assert.All(ModelDatabase.GetAllOfType<Item>(), item =>
            Assert.All(["_friendly_name", "_friendly_name_plural", "_friendly_desc"], text => Assert.Contains(item.ModelId + text, texts)));
        // Events and levels refer to each other, and both directions have to agree. A listed level
        // that does not exist gives null here and fails too.
        Assert.All(GameEventManager.GetEventList(), static gameEvent =>
            Assert.All(gameEvent.levelList!, level => Assert.Equal(gameEvent.eTID, Levelset.GetLevelByName(level)?.eventETID)));
        // Both sides are sorted and compared with repetitions, so a level that is listed in two
        // chapters fails as well.
        Assert.Equal(Levelset.GetAllLevels().Keys.Order(), GameEventManager.GetEventList().SelectMany(static gameEvent => gameEvent.levelList!).Order());   // a level without a chapter is never played
        Assert.All(GameEventManager.GetEventList(), static gameEvent =>   // without all four colours, its map would keep some of the chapter that was shown before
            Assert.Equal(["land", "path", "verge", "water"], gameEvent.nodeMap?.Colors?.Keys.Order()));
        var reasons = ModelDatabase.GetModel<LocData>("e_loc_requirements")!.Loc!;
        // Events without unlock requirements contribute nothing; for the others, the text's key is
        // the prefix followed by the subject of the check.
        Assert.All(GameEventManager.GetEventList().SelectMany(static gameEvent => gameEvent.requirements?.Unlock ?? []), closed => Assert.Contains("requirement_desc_" + closed.CheckSubject, reasons));
    }

    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void Rulesets_have_no_mistakes_and_no_unknown_names(string id)
    {
        var json = Content.Component("Rulesets", id, "ruleset");
        var mistakes = RulesetCheck.FindMistakes(json);
        // Names are looked up only in rules without mistakes, because the search reads parsed
        // effects and takes their parameters by position.
        if (mistakes.Count == 0) mistakes.AddRange(FindUnknownNames(Ruleset.Read(json)));
        Assert.True(mistakes.Count == 0, string.Join('\n', mistakes.Select(mistake => $"{id}.json, {mistake}")));
    }

    /// <summary>Describes each name in the rules that does not exist in the rest of the content: records, visual actions, and effects of the tileset.</summary>
    static IEnumerable<string> FindUnknownNames(Ruleset rules)
    {
        // The effects that a ruleset may name are those of the tileset that it chooses itself.
        var effects = JObject.Parse(Content.Component("Tilesets", rules.TileSettings.Tileset!, "tileset"))["prefabs"]!;
        foreach (var rule in rules.Rules)
        {
            // The word boundary keeps the pattern from matching inside other names: "bare_x"
            // contains "e_x", but not at the start of a word. Texts that a rule leaves out count
            // as empty.
            foreach (var text in new[] { rule.definitions, rule.preconditions, rule.effects, rule.failEffects })
                foreach (var name in Regex.Matches(text ?? "", @"\be_\w+").Select(static match => match.Value).Where(static name => !ids.Contains(name)))
                    yield return $"rule '{rule.name}': '{text}' names the record '{name}', which does not exist";
            // Effects for failure are checked like those for success; commands other than
            // visualize name no visual action and are passed over.
            foreach (var effect in rule.effect!.statements.Concat(rule.failEffect!.statements).Cast<ParsedObject.Effect>().Where(static effect => effect.command.method == "visualize"))
            {
                // Parameters may still carry their quotes, so 'TileVFX' is trimmed to TileVFX. The
                // first one is the visual action and, for TileVFX, the second is the name of an
                // effect in the tileset.
                var names = effect.command.parameters.Select(static parameter => $"{parameter.value}".Trim('\'')).ToList();
                if (!Enum.TryParse<VisualActions.VisualActionTypes>(names[0], out var action))
                    yield return $"rule '{rule.name}': '{effect}' names the visual action '{names[0]}', which does not exist";
                else if (action == VisualActions.VisualActionTypes.TileVFX && effects[names[1]] is null)
                    yield return $"rule '{rule.name}': '{effect}' names the effect '{names[1]}', which the tileset does not have";
            }
        }
    }

    /// <summary>
    /// Rulesets do not inherit, so they hold copies of the rules that levels share. A copy that is meant to differ has a description of its own.
    /// </summary>
    [Fact]
    public void Copies_of_a_rule_are_equal_unless_their_descriptions_differ()
    {
        // Each rule is paired with its file, so that a difference can be reported with the places
        // where each version stands.
        var copies = Content.Ids("Rulesets").SelectMany(static id => Content.Entity("Rulesets", id).SelectTokens("components.ruleset.rules[*]").Select(rule => (File: id + ".json", Rule: (JObject)rule)));
        // Copies count as the same rule if name and description match. For each property that any
        // of them has, the copies are grouped by its value, and more than one group is a
        // difference. A copy without the property has the value null and so forms a group of its
        // own. The cast to a string works only for plain values, so a rule with a nested object or
        // array would raise an exception here.
        var differences =
            from same in copies.GroupBy(static copy => ((string?)copy.Rule["name"], (string?)copy.Rule["description"]))
            from text in same.SelectMany(static copy => copy.Rule.Properties()).Select(static property => property.Name).Distinct()
            let versions = same.GroupBy(copy => (string?)copy.Rule[text], static copy => copy.File).ToList()
            where versions.Count > 1
            select $"rule '{same.Key.Item1}', {text}: " + string.Join(", but ", versions.Select(static version => $"'{version.Key}' in {string.Join(", ", version)}"));
        Assert.True(!differences.Any(), string.Join('\n', differences));
    }

    [Theory, MemberData(nameof(Content.Rulesets), MemberType = typeof(Content))]
    public void Every_ruleset_has_a_rule_for_each_power_up(string id)
    {
        var rules = Ruleset.Read(Content.Component("Rulesets", id, "ruleset"));
        // A rule that is not found yields null as its type, so it fails the same comparison as a
        // rule of another type.
        foreach (var item in Content.Ids("Items"))
            if ((string?)Content.Entity("Items", item)["gameAction"] is { } action) Assert.Equal((item, "UserAction"), (item, rules.getRuleByName(action)?.type));
    }

    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void Every_level_uses_only_dictionaries_and_tiles_that_exist(string id)
    {
        var level = Levelset.CreateLevelFromJSON(Content.Component("Levels", id, "level"), id);
        Assert.All([level.dictionary, level.NoHintsDictionary], static list => Assert.True(File.Exists(Path.Combine(Content.Folder, "Dictionaries", list + "_en.json")), list));
        // A level has no tileset of its own; the one that limits its symbols comes from its
        // ruleset.
        var rules = Ruleset.Read(Content.Component("Rulesets", level.ruleSet!, "ruleset"));
        var tileset = JObject.Parse(Content.Component("Tilesets", rules.TileSettings.Tileset!, "tileset"));
        var specials = tileset["specials"]!.Select(static special => (string?)special["symbol"]).ToHashSet();
        Assert.All(level.gridLayout!.Cast<string>(), tile => Assert.True(tile is [>= 'A' and <= 'Z'] or "*" || specials.Contains(tile), tile));
    }

    /// <summary>Counters of the level decide whether it is won, and have to match its stars: a win without a star would keep all later levels locked.</summary>
    [Theory, MemberData(nameof(Content.Levels), MemberType = typeof(Content))]
    public void Every_won_level_has_at_least_one_star(string id)
    {
        // These points are constants of the test and are not read from the rules, so they have to
        // be kept in step with them by hand.
        const int worthOfTreasure = 15, worthOfOrb = 20;
        var level = Levelset.CreateLevelFromJSON(Content.Component("Levels", id, "level"), id);
        var first = level.Stars[0].Threshold;
        // The counters tell the three kinds of level apart: collecting treasures, bringing the orb
        // down, or, without either counter, reaching a score.
        if (level.InitCounters.ContainsKey("allTreasures"))
        {
            Assert.InRange(Counter("someTreasures"), 1, Counter("allTreasures"));
            // The counter has to equal the number of treasures in the layout.
            Assert.Equal(level.gridLayout!.Cast<string>().Count(static tile => tile == "$"), Counter("allTreasures"));
            // The treasures needed for a win must alone be worth the first star: if two are
            // needed, its threshold may be at most 2 * 15 = 30.
            Assert.InRange(first, 1, worthOfTreasure * Counter("someTreasures"));
            Assert.InRange(level.gridLayout!.GetLength(0), 1, 6);   // treasures in deeper rows would never fall, since the board does not scroll
        }
        else if (level.InitCounters.ContainsKey("allDepth"))
        {
            // The deepest row is one less than the number of rows, so a layout of nine rows needs
            // a depth of 8.
            Assert.Equal(level.gridLayout!.GetLength(0) - 1, Counter("allDepth"));
            Assert.InRange(first, 1, worthOfOrb);
            // Adding 3 before the integer division rounds a quarter of the words up: 8 words give
            // 11 / 4 = 2, and 10 words give 13 / 4 = 3.
            Assert.Equal(((Counter("wordsLeft") + 3) / 4, level.Stars[^1].Threshold), (Counter("quarter"), Counter("threeStars")));
        }
        else Assert.True((first, level.Stars[^1].Threshold) == (Counter("oneStar"), Counter("threeStars")),
            "The counters oneStar and threeStars have to equal the first and the last of the starThresholds.");
        // Each star has one reward at the same threshold and in the same order.
        Assert.Equal(level.Stars.Select(static star => star.Threshold), level.RewardThresholds.Select(static reward => reward.Threshold));
        Assert.All(level.RewardThresholds, static reward => Assert.Equal(1, reward.MaxOccurrences));

        // A counter that is missing counts as 0, which is below the ranges above, so leaving it
        // out is noticed there.
        int Counter(string name) => level.InitCounters.GetValueOrDefault(name);
    }

    /// <summary>
    /// The folder also holds the record of the characters, which is no story; the prefix keeps it
    /// out.
    /// </summary>
    public static TheoryData<string> Stories => new(Content.Ids("Story").Where(static id => id.StartsWith("e_story_", StringComparison.Ordinal)));

    /// <summary>Lines after a missing frame number, and a second line on the same side, would never be shown.</summary>
    [Theory, MemberData(nameof(Stories))]
    public void The_frames_of_a_story_have_no_gaps_and_one_character_per_side(string id)
    {
        // The characters are keyed by their id, so an id that occurs twice, or a line spoken by an
        // unknown character, raises an exception.
        var cast = JsonUtils.DeserializeFromObject<NarrativeCharacterData>(Content.Entity("Story", "e_narrative_characters"))!.Characters!.ToDictionary(static one => one.CharacterId!);
        var story = JsonUtils.DeserializeFromObject<NarrativeConfigData>(Content.Entity("Story", id))!;
        var frames = story.NarrativeElementParameters!.GroupBy(static line => line.Frame).ToList();
        // Groups keep the order in which their frames first appear, so this also demands ascending
        // order: frames 0, 2, 1 fail although none is missing.
        Assert.Equal(Enumerable.Range(0, frames.Count), frames.Select(static frame => frame.Key));
        // The position belongs to the character, not to the line. Two lines in a frame therefore
        // need two characters with different positions; otherwise there are 2 lines but only 1
        // distinct position.
        Assert.All(frames, frame => Assert.Equal(frame.Count(), frame.Select(line => cast[line.CharacterId!].NarrativeCharacterPosition).Distinct().Count()));
        // A question must belong to a frame that exists: with four frames, 0 to 3. Stories without
        // questions pass.
        Assert.All(story.Feedbacks ?? [], question => Assert.InRange(question.Frame, 0, frames.Count - 1));
    }
}
