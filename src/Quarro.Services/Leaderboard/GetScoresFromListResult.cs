using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>The scores of selected players on one leaderboard.</summary>
public sealed class GetScoresFromListResult : Result<LeaderboardError>
{
    public GetScoresFromListResult(Dictionary<string, object?> dict, LeaderboardId lid, bool hasExtra, bool hasIncludeTier, long? PeriodOffset) => Entries =
    [
        .. from player in CollectionsUtil.GetDictionaryOrThrow(dict, lid.ToString())
           let row = (Dictionary<string, object?>)player.Value
           select new Entry(
               new(player.Key),
               lid,
               CollectionsUtil.GetLongOrThrow(row, "score"),
               hasExtra ? CollectionsUtil.GetStringOrThrow(row, "extra") : null,
               hasIncludeTier ? CollectionsUtil.GetStringOrThrow(row, "tier") : null,
               PeriodOffset),
    ];

    public GetScoresFromListResult(ErrorInfo<LeaderboardError> errorInfo) : base(errorInfo) { }

    /// <summary>Null if the request failed.</summary>
    public List<Entry>? Entries { get; }

    /// <summary>A player's score. Values that were not requested are null.</summary>
    public sealed record Entry(Pid PlayerId, LeaderboardId Leaderboard, long Score, string? Extra, string? Tier, long? PeriodOffset);
}
