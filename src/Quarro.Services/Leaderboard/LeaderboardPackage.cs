namespace Quarro.Qdk.Services.Leaderboard;

public abstract class LeaderboardPackageBase
{
    public abstract LeaderboardServiceBase? Leaderboard { get; }
}
