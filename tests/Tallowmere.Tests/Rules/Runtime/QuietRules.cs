using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Rules.Runtime;

/// <summary>Twelve engine rules with typical preconditions that are not met. A level at rest evaluates such rules all the time.</summary>
public static class QuietRules
{
    const string id = "quiet";

    static readonly string[] conditions =
    [
        "isWord;", "!isWord; isValid this;", "checkCounter level.score > 5000;", "checkCounter level.score > level.goal;", "alreadySpelled selected;", "isAction;",
        "isGameState this; checkCounter level.missing == 1;", "checkCounter system.stars > 3;", "isValid this; isWord; !alreadySpelled selected;",
        "checkCounter level.score < 0;", "!isGameState this;", "checkCounter player.inventory.e_gem > 3;",
    ];

    /// <summary>Replaces the rules of the current level by these, and selects three letters that spell no word.</summary>
    public static void Enter(IngameManager engine)
    {
        ModelDatabase.AddModel(new Item { ModelId = "e_gem" });
        Ruleset.AddRuleset(id, Ruleset.Read(JsonUtils.SerializeAsString(new
        {
            tileSettings = new { },
            rules = conditions.Select(static (condition, i) => new
            {
                type = "EngineAction", name = $"rule {i}", definitions = "score = getCounter level.score;", preconditions = condition, effects = "setCounter 'fired' 1;",
            }),
        })));
        engine.fetchRuleset(id);
        var state = engine.GameState;
        state.setCounter("score", 4000);
        state.setCounter("goal", 9000);
        for (var x = 0; x < 3; x++) state.toggleSelected(x, 0);
    }
}
