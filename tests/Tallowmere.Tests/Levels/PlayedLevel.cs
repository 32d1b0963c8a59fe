using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Levels;

/// <summary>How a level went.</summary>
sealed class PlayedLevel(Level level)
{
    public Level Level => level;

    public bool IsWon { get; private set; }

    /// <summary>Whether the level is won as soon as its words or its time are spent.</summary>
    public bool IsSafe { get; private set; }

    public int Stars { get; private set; }

    public int Score { get; private set; }

    /// <summary>The share of the words or seconds that was spent when the level was as good as won.</summary>
    public double Effort { get; private set; } = 1;

    /// <summary>The score after each turn.</summary>
    public List<int> Scores { get; } = [];

    public void WriteDown(GameState state)
    {
        (IsWon, Stars, Score) = (state.getCounter("level.won") == 1, level.GetStarCount(), state.getCounter("levelScore"));
        Scores.Add(Score);
        IsSafe = HasEnough(state);
        if (IsWon || IsSafe) Effort = Math.Min(Effort, Spent(state));
    }

    bool HasEnough(GameState state) =>
        level.InitCounters.TryGetValue("oneStar", out var points) && Score >= points
        || level.InitCounters.TryGetValue("someTreasures", out var treasures) && state.getCounter("treasures") >= treasures;

    double Spent(GameState state) => level.InitCounters.TryGetValue("maxTime", out var seconds)
        ? 1 - state.getCounter("time_remaining") / (double)seconds
        : state.getPreviouslySpelledList().Count / (double)level.InitCounters["wordsLeft"];
}
