using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

/// <summary>Some rows of a leaderboard, best first.</summary>
public sealed class GetLeaderboardDataResult : Result<LeaderboardError>
{
    /// <summary>Reads rows around a rank. All belong to the requested tier.</summary>
    public GetLeaderboardDataResult(Dictionary<string, object?> dict, LeaderboardId lid, string? tier, bool hasExtra, int? periodOffset)
    {
        Entries = ParseEntries(CollectionsUtil.GetObjectOrThrow<List<object?>>(dict, lid.ToString()), lid, tier, periodOffset, hasExtra);
        Metadata = ParseMetadata(dict, lid);
    }

    /// <summary>Reads rows around a player. All belong to the player's tier.</summary>
    public GetLeaderboardDataResult(Dictionary<string, object?> dict, LeaderboardId lid, Pid playerId, bool hasExtra, int? periodOffset)
    {
        Metadata = ParseMetadata(dict, lid);
        var players = CollectionsUtil.GetDictionaryOrThrow(dict, lid.ToString());
        Entries = ParseEntries(CollectionsUtil.GetObjectOrThrow<List<object?>>(players, playerId.ToString()), lid, Metadata?.Tier, periodOffset, hasExtra);
    }

    public GetLeaderboardDataResult(ErrorInfo<LeaderboardError> errorInfo) : base(errorInfo) { }

    /// <summary>Null if the request failed.</summary>
    public List<Entry>? Entries { get; }

    /// <summary>Null if it was not requested.</summary>
    public LeaderboardMetadata? Metadata { get; }

    static List<Entry> ParseEntries(List<object?> playerList, LeaderboardId lid, string? tier, int? periodOffset, bool hasExtra) =>
    [
        .. playerList.Select(item => (Dictionary<string, object?>)item!).Select(row => new Entry(
            lid,
            new(CollectionsUtil.GetStringOrThrow(row, "id")),
            CollectionsUtil.GetLongOrThrow(row, "rank"),
            CollectionsUtil.GetLongOrThrow(row, "score"),
            hasExtra ? CollectionsUtil.GetStringOrThrow(row, "extra") : null,
            tier,
            periodOffset)),
    ];

    static LeaderboardMetadata? ParseMetadata(Dictionary<string, object?> dict, LeaderboardId lid)
    {
        var boards = CollectionsUtil.GetDictionaryOrDefault(dict, "metadata");
        return CollectionsUtil.GetDictionary(boards, lid.ToString(), null) is not { } board ? null : new(
            CollectionsUtil.GetBool(board, "is_active", false),
            GetNullableDateTime(board, "start_time"),
            GetNullableDateTime(board, "end_time"),
            GetNullableTimeSpan(board, "time_left"),
            CollectionsUtil.GetNullableLong(board, "period_number"),
            ParseWindows(CollectionsUtil.GetListOrDefault<Dictionary<string, object?>>(board, "in_windows")),
            CollectionsUtil.GetString(board, "tier", null));
    }

    static List<LeaderboardMetadata.ActiveWindow> ParseWindows(List<Dictionary<string, object?>> windows)
    {
        var parsed = new List<LeaderboardMetadata.ActiveWindow>();
        foreach (var window in windows)
        {
            if (GetNullableDateTime(window, "start") is { } start && GetNullableDateTime(window, "end") is { } end) parsed.Add(new(start, end));
            else Log<GetLeaderboardDataResult>.Warn("Could not parse start/end times for leaderboard active window.  Skipping.  {0}", () => Json.Serialize(window));
        }
        return parsed;
    }

    static DateTime? GetNullableDateTime(Dictionary<string, object?> dict, string key) =>
        CollectionsUtil.GetNullableLong(dict, key) is { } seconds ? TimeUtil.TimestampToDateTime(seconds) : null;

    static TimeSpan? GetNullableTimeSpan(Dictionary<string, object?> dict, string key) =>
        CollectionsUtil.GetNullableLong(dict, key) is { } seconds ? TimeSpan.FromSeconds(seconds) : null;

    /// <param name="Rank">0 is the best rank.</param>
    /// <param name="Extra">Null if it was not requested.</param>
    public sealed record Entry(LeaderboardId Leaderboard, Pid PlayerId, long Rank, long Score, string? Extra, string? Tier, long? PeriodOffset) : IComparable<Entry>
    {
        /// <summary>Sorts by score, highest first, then by player id, lowest first.</summary>
        public int CompareTo(Entry? other)
        {
            if (other is null) return 1;
            return other.Score.CompareTo(Score) is not 0 and var order ? order : PlayerId.CompareTo(other.PlayerId);
        }
    }

    /// <summary>The times at which a leaderboard accepts scores, and the tier of the player who requested them.</summary>
    public sealed record LeaderboardMetadata(
        bool IsActive, DateTime? StartTime, DateTime? EndTime, TimeSpan? TimeLeft, long? PeriodNumber, List<LeaderboardMetadata.ActiveWindow> InWindows, string? Tier)
    {
        public sealed record ActiveWindow(DateTime Start, DateTime End);
    }
}
