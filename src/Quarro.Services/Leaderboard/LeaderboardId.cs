namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>The name of one leaderboard.</summary>
public readonly record struct LeaderboardId(string? Value)
{
    public override string ToString() => Value ?? "not set";
}
