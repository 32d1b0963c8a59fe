using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>
/// Changes and reads the scores on named leaderboards. Ranks begin at 0. A period offset of 0 is the current period of a leaderboard, -1
/// the previous one; if it is null, the service chooses.
/// </summary>
public interface ILeaderboardV2Service
{
    /// <param name="extra">A text that other players see beside the score.</param>
    /// <param name="targetId">The player whose score is changed; null for the signed-in player.</param>
    Task<Result<LeaderboardError>> SetScore(LeaderboardId leaderboard, long value, string? tier = null, string? extra = null, Pid? targetId = null);

    /// <inheritdoc cref="SetScore"/>
    /// <param name="defaultTier">The tier of a player who has none yet.</param>
    Task<Result<LeaderboardError>> IncrementScore(LeaderboardId leaderboard, long value, string? defaultTier = null, string? extra = null, Pid? targetId = null);

    Task<GetScoresFromListResult> GetScoresFromList(Pid[] playerIds, LeaderboardId leaderboard, bool extra, bool includeTier, int? periodOffset);

    /// <summary>Returns a player's scores on all leaderboards.</summary>
    Task<GetPlayerDataResult> GetPlayerData(Pid playerId, bool extra, bool allPeriods, bool withRank, bool details);

    /// <summary>Returns the rows around a rank.</summary>
    /// <param name="before">The number of rows before that rank. If it is negative, the service chooses.</param>
    /// <param name="after">The number of rows after that rank. If it is negative, the service chooses.</param>
    /// <param name="details">Whether to return the metadata of the leaderboard, too.</param>
    Task<GetLeaderboardDataResult> GetLeaderboardData(
        LeaderboardId leaderboard, long? rank, int before, int after, string? tier, bool cardinality, bool extra, int? periodOffset, bool details);

    /// <summary>Returns the rows around a rank within the player's tier; if the rank is null, those around the player.</summary>
    /// <inheritdoc cref="GetLeaderboardData"/>
    Task<GetLeaderboardDataResult> GetLeaderboardDataForPlayerId(
        LeaderboardId leaderboard, Pid playerId, long? rank, int before, int after, bool cardinality, bool extra, int? periodOffset, bool details);

    /// <summary>Removes the signed-in player from a leaderboard.</summary>
    Task<Result<LeaderboardError>> DeleteScore(LeaderboardId leaderboard);
}

/// <inheritdoc/>
public abstract class LeaderboardServiceBase : ILeaderboardV2Service
{
    public abstract Task<Result<LeaderboardError>> SetScore(LeaderboardId leaderboard, long value, string? tier = null, string? extra = null, Pid? targetId = null);
    public abstract Task<Result<LeaderboardError>> IncrementScore(LeaderboardId leaderboard, long value, string? defaultTier = null, string? extra = null, Pid? targetId = null);
    public abstract Task<GetScoresFromListResult> GetScoresFromList(Pid[] playerIds, LeaderboardId leaderboard, bool extra, bool includeTier, int? periodOffset);
    public abstract Task<GetPlayerDataResult> GetPlayerData(Pid playerId, bool extra, bool allPeriods, bool withRank, bool details);
    public abstract Task<GetLeaderboardDataResult> GetLeaderboardData(
        LeaderboardId leaderboard, long? rank, int before, int after, string? tier, bool cardinality, bool extra, int? periodOffset, bool details);
    public abstract Task<GetLeaderboardDataResult> GetLeaderboardDataForPlayerId(
        LeaderboardId leaderboard, Pid playerId, long? rank, int before, int after, bool cardinality, bool extra, int? periodOffset, bool details);
    public abstract Task<Result<LeaderboardError>> DeleteScore(LeaderboardId leaderboard);
}
