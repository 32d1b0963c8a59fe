using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests;

/// <summary>Creates a chapter for tests, with levels L1, L2 and so on. Each level requires a star in the one before it.</summary>
static class TestChapter
{
    public static GameEvent Chapter(int levels, int seed = 7)
    {
        var chapter = new GameEvent { eTID = "chapter", randomSeed = seed };
        for (var i = 1; i <= levels; i++)
        {
            Levelset.AddLevel(new() { eTID = $"L{i}" });
            chapter.addLevel($"L{i}");
            if (i > 1) chapter.addRequirement($"L{i}", new() { counterName = $"stars_L{i - 1}", check = ">=", value = 1 });
        }
        return chapter;
    }

    /// <summary>Marks the first levels as won, with two stars each.</summary>
    public static void Win(GameEvent chapter, int levels)
    {
        var counters = GameState.GetGameState();
        for (var i = 1; i <= levels; i++) counters.setCounter($"system.stars_L{i}", 2);
        counters.setCounter(chapter.GetEventLevelCounter(), levels);
    }
}
