using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>A player's scores on all leaderboards.</summary>
public sealed class GetPlayerDataResult : Result<LeaderboardError>
{
    public GetPlayerDataResult(Dictionary<string, object?> dict, Pid pid, bool hasExtra, bool hasWithRank, bool hasDetails) => Entries =
    [
        .. from board in CollectionsUtil.GetDictionaryOrThrow(dict, pid.ToString())
           from item in (List<object?>)board.Value
           let row = (Dictionary<string, object?>)item
           select new Entry(
               pid,
               new(board.Key),
               CollectionsUtil.GetLongOrThrow(row, "score"),
               CollectionsUtil.GetLongOrThrow(row, "period_offset"),
               hasWithRank ? CollectionsUtil.GetLongOrThrow(row, "rank") : null,
               hasDetails ? CollectionsUtil.GetStringOrThrow(row, "tier") : null,
               hasDetails ? CollectionsUtil.GetStringOrThrow(row, "bucket") : null,
               hasExtra ? CollectionsUtil.GetStringOrThrow(row, "extra") : null),
    ];

    public GetPlayerDataResult(ErrorInfo<LeaderboardError> errorInfo) : base(errorInfo) { }

    /// <summary>Null if the request failed.</summary>
    public List<Entry>? Entries { get; }

    /// <summary>A player's score on one leaderboard. Values that were not requested are null.</summary>
    /// <param name="Bucket">The group of players, within the tier, in which the score is ranked.</param>
    public sealed record Entry(Pid PlayerId, LeaderboardId Leaderboard, long Score, long PeriodOffset, long? Rank, string? Tier, string? Bucket, string? Extra);
}
