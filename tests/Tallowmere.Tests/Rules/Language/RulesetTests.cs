/*
 * Tests how rulesets are loaded, replaced, looked up and checked. Load passes JSON to a
 * RuleDataController, which registers the ruleset under its id, and GetRulesetByETID finds it
 * again. Problems do not reach the caller as exceptions but are logged, so the tests read them
 * from the captured log. Ruleset.Read and RulesetCheck.FindMistakes work on a JSON text alone,
 * without a scene object.
 */
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.Tests.Rules.Language;

public class RulesetTests : GameTest
{
    /// <summary>
    /// The two rules share a name and differ in their effects, which shows which of them is used.
    /// The action stands directly in tileSettings, the short form without a list.
    /// </summary>
    const string Good = """
        {"rules":[
          {"name":"tap","type":"UserAction","definitions":"","preconditions":"","effects":"toggleSelect this;"},
          {"name":"tap","type":"UserAction","definitions":"","preconditions":"","effects":"log 'second';","failEffects":"log 'no';"}],
         "tileSettings":{"tileset":"e_tileset","actionType":"tap","actionName":"tap"}}
        """;

    readonly CapturedEngineLog log;

    /// <summary>
    /// Created here and not in a field initializer, which would run before the base constructor:
    /// the capture starts once the base is set up, and Dispose ends it before the base is taken
    /// down.
    /// </summary>
    public RulesetTests() => log = new();

    public override void Dispose()
    {
        log.Dispose();
        base.Dispose();
    }

    void Load(string id, string json)
    {
        var loader = Scene.Create(id).Add<RuleDataController>();
        // The name must be set before the JSON is read, because the ruleset is registered and
        // reported under it.
        loader.setName(id);
        loader.ModifyFromJSON(json);
    }

    [Fact]
    public void A_ruleset_is_found_by_its_id_and_of_rules_with_the_same_name_the_first_is_used()
    {
        Load("rules", Good);
        var rules = Ruleset.GetRulesetByETID("rules")!;
        Assert.Equal("toggleSelect this\n", rules.getRuleByName("tap")!.effect!.ToString());
        Assert.Null(rules.getRuleByName("drag"));
        Assert.Equal(["Ruleset rules: 2 rules are named 'tap'"], log.Texts);
        Assert.True(rules.TileSettings.TryGetTileAction("tap", out var action));
        Assert.Equal("tap", action.ActionName);
        Frames(1);
        // The object that carried the data is gone after one frame.
        Assert.Null(Scene.FindByName("rules"));
    }

    /// <summary>
    /// The rows lack the definitions of a rule, the semicolon after an effect, and the
    /// tileSettings. The complaint has to name the part concerned.
    /// </summary>
    [Theory]
    [InlineData("""{"rules":[{"name":"broken","effects":"","preconditions":""}],"tileSettings":{}}""", "definitions for rule: broken")]
    [InlineData("""{"rules":[{"name":"broken","definitions":"","preconditions":"","effects":"score"}],"tileSettings":{}}""", "effects for rule: broken")]
    [InlineData("""{"rules":[]}""", "tileSettings")]
    public void An_invalid_ruleset_is_logged_and_skipped(string json, string complaint)
    {
        // A valid ruleset is loaded first under the same id, so the test can show that a refused
        // one leaves it in place.
        Load("rules", Good);
        Load("rules", json);
        Assert.Contains(log.Texts, line => line.StartsWith("Parse error in rules - Ruleset skipped", StringComparison.Ordinal) && line.Contains(complaint));
        Assert.NotNull(Ruleset.GetRulesetByETID("rules")!.getRuleByName("tap"));
        // Must come before the check of the last log line, since this failed lookup writes it.
        Assert.Null(Ruleset.GetRulesetByETID("others"));
        Assert.Equal("Ruleset not found", log.Texts.Last());
    }

    [Fact]
    public void A_later_ruleset_replaces_one_of_the_same_id()
    {
        Load("rules", Good);
        // Reusing an id is allowed but logged as a possible clash. The precondition is accepted
        // without its "=5", and this is logged too.
        Load("rules", """{"rules":[{"name":"new","definitions":"","preconditions":"checkCounter moves =5;","effects":""}],"tileSettings":{}}""");
        Assert.NotNull(Ruleset.GetRulesetByETID("rules")!.getRuleByName("new"));
        Assert.Contains("Potential ruleset naming clash - did you mean to override: rules", log.Texts);
        Assert.Contains(log.Texts, static line => line.StartsWith("Rule 'new', preconditions: 'checkCounter moves =5;'", StringComparison.Ordinal));   // accepted, but with another meaning than intended
    }

    [Fact]
    public void Tile_actions_are_read_for_each_game_mode_and_the_short_form_is_added_last()
    {
        // The short form is added after the listed actions and a lookup returns the first match,
        // so "tap" gives "first" and not "last". Names of game modes match without regard to case,
        // and a mode without actions has an empty list, not null.
        var settings = Ruleset.Read("""
            {"rules":[],"tileSettings":{"actions":[{"actionType":"tap","actionName":"first"}],"actionType":"tap","actionName":"last",
             "modes":{"bomb":{"actions":[{"actionType":"tap","actionName":"explode"}]},"BigBomb":{}}}}
            """).TileSettings;
        Assert.Equal(["first", "last"], settings.Actions.Select(static action => action.ActionName));
        Assert.True(settings.TryGetTileAction("tap", out var tap));
        Assert.Equal("first", tap.ActionName);
        Assert.False(settings.TryGetTileAction("drag", out _));
        Assert.Equal("explode", Assert.Single(settings.GameModes[GameMode.bomb].Actions).ActionName);
        Assert.Empty(settings.GameModes[GameMode.bigbomb].Actions);
    }

    /// <summary>
    /// Mistakes shared by several rules come first, then those of each rule in order, then the tile
    /// settings. Columns count from 0: in "checkCounter moves = 3;" the "=" is at 19 and the 3 at
    /// 21. In the first rule x counts as bound although its own definition is faulty, so only y is
    /// reported. The definitions of the second rule are refused, and its x is not reported as
    /// unbound.
    /// </summary>
    [Fact]
    public void The_designers_check_names_each_mistake_with_its_rule_and_text() => Assert.Equal(
        [
            "2 rules are named 'a'",
            "rule 'a', definitions: 'nobody' is never bound",
            "rule 'a', preconditions: 'checkCounter moves = 3;' is refused: column 19: token recognition error at: '= '; column 21: missing OPERATOR at '3'",
            "rule 'a', effects: 'y' is never bound",
            "rule 'a', effects: 'b' is no rule",
            "rule 'a', definitions: 'x = 5' is refused: column 5: missing ';' at '<EOF>'",
            "rule 'a', preconditions: '' is missing",
            "rule 'a', effects: 'score x;\n' column 8: token recognition error at: '\\n'",
            "tileSettings: 'tap' is no UserAction",
        ],
        RulesetCheck.FindMistakes("""
            {"rules":[{"name":"a","type":"EngineAction","definitions":"x = tileX nobody;","preconditions":"checkCounter moves = 3;","effects":"setCounter x y; # 1 'b';"},
                      {"name":"a","type":"EngineAction","definitions":"x = 5","effects":"score x;\n"}],
             "tileSettings":{"actionType":"tap","actionName":"tap"}}
            """));
}
