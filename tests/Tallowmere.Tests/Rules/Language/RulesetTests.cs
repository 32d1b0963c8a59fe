using Tallowmere.Rules.Language;
using Vessel;

namespace Tallowmere.Tests.Rules.Language;

public class RulesetTests : GameTest
{
    const string Good = """
        {"rules":[
          {"name":"tap","type":"UserAction","definitions":"","preconditions":"","effects":"toggleSelect this;"},
          {"name":"tap","type":"UserAction","definitions":"","preconditions":"","effects":"log 'second';","failEffects":"log 'no';"}],
         "tileSettings":{"tileset":"e_tileset","actionType":"tap","actionName":"tap"}}
        """;

    void Load(string id, string json)
    {
        var loader = Scene.Create(id).Add<RuleDataController>();
        loader.setName(id);
        loader.ModifyFromJSON(json);
    }

    [Fact]
    public void A_ruleset_is_found_by_its_id_and_its_rules_by_the_first_of_a_name()
    {
        Load("rules", Good);
        var rules = Ruleset.GetRulesetByETID("rules")!;
        Assert.Equal("toggleSelect this\n", rules.getRuleByName("tap")!.effect!.ToString());
        Assert.Null(rules.getRuleByName("drag"));
        Assert.True(rules.TileSettings.TryGetTileAction("tap", out var action));
        Assert.Equal("tap", action.ActionName);
        Frames(1);
        Assert.Null(Scene.FindByName("rules"));
    }

    [Theory]
    [InlineData("""{"rules":[{"name":"broken","effects":"","preconditions":""}],"tileSettings":{}}""", "definitions for rule: broken")]
    [InlineData("""{"rules":[{"name":"broken","definitions":"","preconditions":"","effects":"score"}],"tileSettings":{}}""", "effects for rule: broken")]
    [InlineData("""{"rules":[]}""", "tileSettings")]
    [InlineData("""{"rules":7""", "Ruleset skipped")]
    public void A_broken_ruleset_is_named_and_left_out(string json, string complaint)
    {
        var errors = new List<string>();
        void Listen(LogEntry entry) => errors.Add(entry.Text);
        EngineLog.Written += Listen;
        try { Load("rules", json); } catch (System.Text.Json.JsonException failure) { errors.Add($"Ruleset skipped: {failure.Message}"); }
        Assert.Null(Ruleset.GetRulesetByETID("rules"));
        EngineLog.Written -= Listen;
        Assert.Contains(errors, error => error.Contains(complaint));
    }

    [Fact]
    public void The_designers_check_names_what_nothing_stands_behind()
    {
        var mistakes = RulesetCheck.FindMistakes("""
            {"rules":[{"name":"a","type":"EngineAction","definitions":"x = tileX nobody;","preconditions":"checkCounter moves = 3;","effects":"setCounter x y; # 1 'b';"}],
             "tileSettings":{"actions":[{"actionType":"tap","actionName":"a"}]}}
            """);
        Assert.Equal(["'nobody' is never bound", "is refused at", "'y' is never bound", "'b' is no rule", "'a' is no UserAction"],
            mistakes.Select(mistake => new[] { "'nobody' is never bound", "is refused at", "'y' is never bound", "'b' is no rule", "'a' is no UserAction" }.FirstOrDefault(mistake.Contains) ?? mistake));
    }
}
