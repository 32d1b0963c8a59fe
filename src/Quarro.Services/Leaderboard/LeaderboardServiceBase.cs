namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>The scores of all players on named boards.</summary>
public abstract class LeaderboardServiceBase;
