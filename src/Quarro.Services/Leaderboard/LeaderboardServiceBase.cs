using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>
/// The scores of all players on named boards. Ranks begin at 0. A period offset of 0 means the running period of a board, -1 the
/// one before it; null leaves that to the service.
/// </summary>
public interface ILeaderboardV2Service
{
    /// <param name="extra">A text that others see beside the score.</param>
    /// <param name="targetId">Whose score it is; null for the signed-in player.</param>
    Task<Result<LeaderboardError>> SetScore(LeaderboardId leaderboard, long value, string? tier = null, string? extra = null, Pid? targetId = null);

    /// <inheritdoc cref="SetScore"/>
    /// <param name="defaultTier">For a player who has no tier yet.</param>
    Task<Result<LeaderboardError>> IncrementScore(LeaderboardId leaderboard, long value, string? defaultTier = null, string? extra = null, Pid? targetId = null);

    Task<GetScoresFromListResult> GetScoresFromList(Pid[] playerIds, LeaderboardId leaderboard, bool extra, bool includeTier, int? periodOffset);

    /// <summary>A player's scores on all boards.</summary>
    Task<GetPlayerDataResult> GetPlayerData(Pid playerId, bool extra, bool allPeriods, bool withRank, bool details);

    /// <summary>The rows around a rank.</summary>
    /// <param name="before">How many rows to give before that rank; the service decides when this is negative.</param>
    /// <param name="after">How many to give after it.</param>
    /// <param name="details">Whether to tell of the board itself, too.</param>
    Task<GetLeaderboardDataResult> GetLeaderboardData(
        LeaderboardId leaderboard, long? rank, int before, int after, string? tier, bool cardinality, bool extra, int? periodOffset, bool details);

    /// <summary>The rows around a rank, as a player sees them, or with no rank those around the player.</summary>
    /// <inheritdoc cref="GetLeaderboardData"/>
    Task<GetLeaderboardDataResult> GetLeaderboardDataForPlayerId(
        LeaderboardId leaderboard, Pid playerId, long? rank, int before, int after, bool cardinality, bool extra, int? periodOffset, bool details);

    /// <summary>Takes the signed-in player off a board.</summary>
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
