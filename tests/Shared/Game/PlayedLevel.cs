using Tallowmere.Levels;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests;

/// <summary>The result of one play of a level, updated after each turn.</summary>
sealed class PlayedLevel(Level level)
{
    public Level Level => level;

    public bool IsWon { get; private set; }

    /// <summary>Whether the player has reached enough to win, so that the level only has to end.</summary>
    public bool IsSafe { get; private set; }

    public int Stars { get; private set; }

    public int Score { get; private set; }

    /// <summary>The share of the words or seconds that the player had used when the win was certain, from 0 to 1. 1 if the level was lost.</summary>
    public double Effort { get; private set; } = 1;

    /// <summary>The score after each turn.</summary>
    public List<int> Scores { get; } = [];

    public void Update(GameState state)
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
