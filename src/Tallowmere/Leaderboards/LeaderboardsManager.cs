using System.Diagnostics.CodeAnalysis;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App;

namespace Tallowmere.Leaderboards;

/// <summary>Brings the player's scores to the leaderboards, and remembers what stands on them.</summary>
public abstract class LeaderboardsManager : BaseManager
{
    /// <summary>What is known of a leaderboard.</summary>
    public class CachedLeaderboardResult
    {
        /// <summary>The player's score is on its way; null when it is not.</summary>
        public Task? UploadTask;
    }

    public abstract void UploadScore(LeaderboardId leaderboardId, int score);

    public virtual bool TryGetCachedResult(LeaderboardId id, [NotNullWhen(true)] out CachedLeaderboardResult? cachedResult)
    {
        cachedResult = null;
        return false;
    }
}
