using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App;

namespace Tallowmere.Leaderboards;

/// <summary>Brings the player's scores to the leaderboards, and remembers what stands on them.</summary>
public abstract class LeaderboardsManager : BaseManager
{
    public abstract void UploadScore(LeaderboardId leaderboardId, int score);
}
