using System.Globalization;
using System.Text;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Leaderboard;

/// <inheritdoc/>
public sealed class LeaderboardV2ServiceJson(ServiceClientBase serviceClient, ServicesSettings settings) : LeaderboardServiceBase
{
    // ---- Scores ----

    public override Task<Result<LeaderboardError>> SetScore(LeaderboardId leaderboard, long value, string? tier, string? extra, Pid? targetId) =>
        ChangeScore(leaderboard, targetId, WebMethod.Put, [("score", value), ("extra", extra), ("tier", tier)]);

    public override Task<Result<LeaderboardError>> IncrementScore(LeaderboardId leaderboard, long value, string? defaultTier, string? extra, Pid? targetId) =>
        ChangeScore(leaderboard, targetId, WebMethod.Post, [("incr", value), ("extra", extra), ("default_tier", defaultTier)]);

    public override Task<Result<LeaderboardError>> DeleteScore(LeaderboardId leaderboard) => ChangeScore(leaderboard, null, WebMethod.Delete, []);

    /// <param name="members">The members of the body. Null and empty texts are left out.</param>
    Task<Result<LeaderboardError>> ChangeScore(LeaderboardId leaderboard, Pid? targetId, WebMethod method, (string Name, object? Value)[] members)
    {
        var player = targetId ?? serviceClient.Session?.PlayerId ?? default;
        if (player == default) return Task.FromResult(Result<LeaderboardError>.Error(LeaderboardError.InternalError, "No player is signed in or specified."));

        var body = members.Where(static member => member.Value is not (null or "")).ToDictionary(static member => member.Name, static member => member.Value);
        return Request(leaderboard, $"/id/{player}", method, body, data =>
        {
            CollectionsUtil.GetObjectOrThrow<object>(CollectionsUtil.GetDictionaryOrThrow(data, leaderboard.ToString()), player.ToString());
            return Result<LeaderboardError>.Success();
        }, Result<LeaderboardError>.Error);
    }

    // ---- Queries ----

    public override Task<GetScoresFromListResult> GetScoresFromList(Pid[] playerIds, LeaderboardId leaderboard, bool extra, bool includeTier, int? periodOffset)
    {
        var body = new Dictionary<string, object?> { ["ids"] = playerIds.Select(static player => (object?)player.ToString()).ToList() };
        if (extra) body["extra"] = true;
        if (includeTier) body["include_tier"] = true;
        if (periodOffset is { } offset) body["period_offset"] = offset.ToString(CultureInfo.InvariantCulture);
        return Request(leaderboard, "/ids/get", WebMethod.Post, body,
            data => new GetScoresFromListResult(data, leaderboard, extra, includeTier, periodOffset), static error => new(error));
    }

    public override Task<GetPlayerDataResult> GetPlayerData(Pid playerId, bool extra, bool allPeriods, bool withRank, bool details) => Request(
        $"id/{playerId}{Query(("extra", If(extra)), ("all_periods", If(allPeriods)), ("with_rank", If(withRank)), ("details", If(details)))}", WebMethod.Get, null,
        data => new GetPlayerDataResult(data, playerId, extra, withRank, details), static error => new(error));

    public override Task<GetLeaderboardDataResult> GetLeaderboardData(
        LeaderboardId leaderboard, long? rank, int before, int after, string? tier, bool cardinality, bool extra, int? periodOffset, bool details) =>
        Request(leaderboard, PageQuery(rank, before, after, tier, cardinality, extra, periodOffset, details), WebMethod.Get, null,
            data => new GetLeaderboardDataResult(data, leaderboard, tier, extra, periodOffset), static error => new(error));

    public override Task<GetLeaderboardDataResult> GetLeaderboardDataForPlayerId(
        LeaderboardId leaderboard, Pid playerId, long? rank, int before, int after, bool cardinality, bool extra, int? periodOffset, bool details) =>
        Request(leaderboard, $"/id/{playerId}{PageQuery(rank, before, after, null, cardinality, extra, periodOffset, details)}", WebMethod.Get, null,
            data => new GetLeaderboardDataResult(data, leaderboard, playerId, extra, periodOffset), static error => new(error));

    static string PageQuery(long? rank, int before, int after, string? tier, bool cardinality, bool extra, int? periodOffset, bool details) => Query(
        ("rank", rank),
        ("before", before >= 0 ? before : null),
        ("after", after >= 0 ? after : null),
        ("tier", string.IsNullOrEmpty(tier) ? null : tier),
        ("card", If(cardinality)),
        ("extra", If(extra)),
        ("period_offset", periodOffset),
        ("details", If(details)));

    /// <summary>Returns the query argument for a flag: true, or null, which is left out.</summary>
    static object? If(bool flag) => flag ? true : null;

    static string Query(params ReadOnlySpan<(string Key, object? Value)> arguments)
    {
        var query = new StringBuilder();
        foreach (var (key, value) in arguments) AppendQueryArg(query, key, value);
        return query.ToString();
    }

    static void AppendQueryArg(StringBuilder sb, string key, object? value)
    {
        if (value is null) return;
        sb.Append(sb.Length is 0 ? '?' : '&').Append(Uri.EscapeDataString(key)).Append('=').Append(Uri.EscapeDataString(StringUtil.ToStringInvariant(value)));
    }

    // ---- Requests ----

    static string GetLeaderboardUrl(string? appId, string uri) => $"/leaderboards/v2/app/{appId}/{uri}";

    /// <param name="rest">The part of the path after the leaderboard's name.</param>
    Task<T> Request<T>(
        LeaderboardId leaderboard, string rest, WebMethod method, Dictionary<string, object?>? body,
        Func<Dictionary<string, object?>, T> success, Func<ErrorInfo<LeaderboardError>, T> error) =>
        PathPart.IsUsable(leaderboard.ToString(), "leaderboard")
            ? Request($"leaderboard/{Uri.EscapeDataString(leaderboard.ToString())}{rest}", method, body, success, error)
            : Task.FromResult(error(new(LeaderboardError.InternalError, "The leaderboard's name cannot be used.")));

    Task<T> Request<T>(
        string uri, WebMethod method, Dictionary<string, object?>? body,
        Func<Dictionary<string, object?>, T> success, Func<ErrorInfo<LeaderboardError>, T> error) =>
        serviceClient.RequestJson(GetLeaderboardUrl(settings.QuarroAppId, uri), method, body)
            .CallbackOrForwardErrors(answered => ExtractLeaderboardResponse(answered.Result, success, error));

    static T ExtractLeaderboardResponse<T>(
        ServiceClientResult<Dictionary<string, object?>> content, Func<Dictionary<string, object?>, T> success, Func<ErrorInfo<LeaderboardError>, T> error)
    {
        if (content.IsSuccessful)
        {
            try { return success(ParseLeaderboardResponse(content.ResponseValue)); }
            catch (Exception e) { return error(new(LeaderboardError.Unknown, "Unexpected JSON response.", null, e)); }
        }

        if (content.Response is not { } response) return error(new(LeaderboardError.InternalError, "Service returned empty response"));
        if (response.GetHeader("ERROR-CODE") is not { } code) return error(new(LeaderboardError.InternalError, "Service reported an error.", content.ErrorInfo));

        var known = int.TryParse(code, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) && Enum.IsDefined((LeaderboardError)(-number));
        return error(new(known ? (LeaderboardError)(-number) : LeaderboardError.Unknown, $"{response.GetHeader("ERROR-CATEGORY")} - {response.GetHeader("ERROR-MESSAGE")}"));
    }

    static Dictionary<string, object?> ParseLeaderboardResponse(Dictionary<string, object?> response)
    {
        Log<LeaderboardV2ServiceJson>.Trace("Leaderboard response data: {0}", new JsonToStringWrapper(response));
        return CollectionsUtil.GetDictionaryOrThrow(response, "data");
    }
}
