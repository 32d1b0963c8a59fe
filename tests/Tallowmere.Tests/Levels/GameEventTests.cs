/*
 * Tests chapters as data, without any screen: how their JSON is read, when their levels open, and
 * when their grants are paid. Conditions and grants both work through the counters of the shared
 * GameState, which the tests set and read directly.
 */
using Tallowmere.Levels;
using Tallowmere.Progress.Grants;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Levels;

public class GameEventTests : GameTest
{
    readonly GameState counters = GameState.GetGameState();

    [Fact]
    public void A_level_opens_when_all_its_requirements_are_met_and_stays_open_afterwards()
    {
        // The level "free" is only listed and has no requirements. The others are appended to
        // levelList in their order. Counters are named here without the prefix "system." under
        // which the state keeps them.
        GameEventManager.AddEventFromJSON("chapter", """
            {
              "randomSeed": 5, "levelList": ["free"],
              "levels": [
                { "eTID": "next", "requirements": [{ "counterCheck": { "counterName": "stars_free", "check": ">=", "value": 1 } }, { "other": 1 }, { "counterCheck": { "counterName": "rainy", "check": "==", "value": 0 } }] },
                { "eTID": "open", "requirements": [{ "other": 1 }] }
              ],
              "nodeMap": { "colors": { "land": { "shades": [{ "variations": ["#ff0000", "no colour", "lime"] }, {}] } } }
            }
            """);
        var chapter = GameEventManager.GetEventByETID("chapter")!;
        Assert.Equal(["free", "next", "open"], chapter.levelList);
        var shades = chapter.nodeMap!.Colors!["land"].Shades!;
        // The text that is no colour is dropped, and the empty shade below yields an empty list,
        // not null.
        Assert.Equal([new(1, 0, 0), new(0, 1, 0)], shades[0].ParsedVariations);
        Assert.Empty(shades[1].ParsedVariations);

        // "next" lacks its star, while "open" passes because a requirement without a counterCheck
        // does not block.
        Assert.Equal((true, false, true), (Passes("free"), Passes("next"), Passes("open")));
        counters.setCounter("system.stars_free", 1);
        // Now the star is there but the other counter is wrong, so one unmet check is enough to
        // keep the level closed.
        counters.setCounter("system.rainy", 1);
        Assert.False(Passes("next"));
        counters.setCounter("system.rainy", 0);
        Assert.True(Passes("next"));
        // Takes the star away again; having passed once, the level stays open.
        counters.setCounter("system.stars_free", 0);
        Assert.True(Passes("next"));

        bool Passes(string level) => chapter.passChecks(new() { eTID = level });
    }

    [Fact]
    public void The_grants_for_starting_and_finishing_a_chapter_are_paid_once()
    {
        var chapter = new GameEvent { eTID = "chapter", startGrants = [Add("begun")], endGrants = [Add("ended")] };
        for (var i = 0; i < 2; i++)
        {
            chapter.TryExecuteStartGrants();
            chapter.TryExecuteEndGrants();
        }
        Assert.Equal((1, 1), (counters.getCounter("system.begun"), counters.getCounter("system.ended")));

        // Clearing the mark allows exactly one more payment, so the counter goes from 1 to 2.
        chapter.SetStartGrantsExecuted(false);
        chapter.TryExecuteStartGrants();
        Assert.Equal(2, counters.getCounter("system.begun"));

        static GrantData Add(string counter) => new() { Type = GrantType.CounterIncrement, Data = $"system.{counter}", Amount = 1 };
    }
}
