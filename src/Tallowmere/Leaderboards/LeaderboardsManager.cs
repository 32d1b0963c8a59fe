using System.Collections;
using System.Diagnostics.CodeAnalysis;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Profile;
using Tallowmere.Util;

namespace Tallowmere.Leaderboards;

/// <summary>Uploads the player's scores, and loads leaderboards, which it caches for some seconds.</summary>
public class LeaderboardsManager : BaseManager
{
    const string Tier = "tier1";
    const int LongestExtraData = 2048;   // characters
    const int LongestName = 40;          // characters
    const int TopRows = 10;

    /// <summary>Seconds for which a profile is not updated from a leaderboard again.</summary>
    const double ProfileSeconds = 30;

    /// <summary>Seconds for which a cached leaderboard is returned without a new request.</summary>
    public int CachedLeaderboardFreshnessSeconds = 10;

    readonly Dictionary<LeaderboardId, CachedLeaderboardResult> cachedResults = [];
    Task nameUpload = Task.CompletedTask;
    bool isNameNew;

    LeaderboardServiceBase Service => AppManager.quarro?.Leaderboards ?? throw new InvalidOperationException("There are no leaderboards.");

    // ---- Cache ----

    public bool TryGetCachedResult(LeaderboardId id, [NotNullWhen(true)] out CachedLeaderboardResult? cachedResult) => cachedResults.TryGetValue(id, out cachedResult);

    /// <summary>Returns the cached result of a leaderboard or, if there is none, a new empty one. Returns whether it was cached.</summary>
    /// <exception cref="InvalidOperationException">No player is signed in.</exception>
    public bool TryGetOrNewCachedResult(LeaderboardId id, out CachedLeaderboardResult cachedResult)
    {
        if (TryGetCachedResult(id, out var known))
        {
            cachedResult = known;
            return true;
        }
        var player = AppManager.quarro?.getPlayerID() ?? throw new InvalidOperationException("Player id not available for leaderboards use");
        cachedResults[id] = cachedResult = new(id, player);
        return false;
    }

    /// <summary>Clears the cache, since its data belongs to the current player.</summary>
    protected override void OnShutdown()
    {
        cachedResults.Clear();
        nameUpload = Task.CompletedTask;   // an upload that still waits for the old services must not block the next one
    }

    // ---- Scores ----

    public virtual void UploadScore(LeaderboardId leaderboardId, int score)
    {
        TryGetOrNewCachedResult(leaderboardId, out var board);
        StartRoutine(Upload(board, score));
    }

    IEnumerator Upload(CachedLeaderboardResult board, int score)
    {
        var upload = board.UploadTask = SetScore(board, score);
        yield return new WaitForTask(upload, 0);
    }

    async Task SetScore(CachedLeaderboardResult board, int score)
    {
        try { await Service.SetScore(board.LeaderboardId, score, Tier, GetExtraDataString(board.MyPid), board.MyPid); }
        finally { (board.Dirty, board.UploadTask) = (true, null); }
    }

    /// <summary>
    /// Uploads the player's name to all leaderboards on which they appear. Otherwise, other players would see the old name until the next score.
    /// </summary>
    public void UploadName()
    {
        isNameNew = true;
        if (nameUpload.IsCompleted) nameUpload = UploadNames();
    }

    async Task UploadNames()
    {
        if (AppManager.quarro is not { Leaderboards: { } service } kit || kit.getPlayerID() is not { } player) return;
        try
        {
            while (isNameNew && AppManager.quarro == kit)   // after a restart, a new name belongs to the next upload
            {
                isNameNew = false;
                var scores = await service.GetPlayerData(player, extra: false, allPeriods: false, withRank: false, details: false);
                foreach (var score in scores.Entries ?? [])
                {
                    if (isNameNew || AppManager.quarro != kit) break;   // the player has changed it again, or the game has restarted
                    (await service.IncrementScore(score.Leaderboard, 0, Tier, GetExtraDataString(player), player)).DiscardErrors();
                    if (TryGetCachedResult(score.Leaderboard, out var board)) board.Dirty = true;
                }
            }
        }
        catch (Exception failure) { Log<LeaderboardsManager>.Warn(failure, "The player's name could not be uploaded."); }
    }

    // ---- Loading ----

    /// <summary>Returns a leaderboard from the cache if it is recent, or else requests it. Simultaneous calls share one request.</summary>
    public async Task<CachedLeaderboardResult> FetchResults(LeaderboardId id)
    {
        if (TryGetOrNewCachedResult(id, out var board))
        {
            if (board.FetchTask is { IsCompleted: false } running) return await running;
            if (board is { AllResult: not null, Dirty: false } && (TimeStamp.Now - board.CacheTime).Duration().TotalSeconds <= CachedLeaderboardFreshnessSeconds) return board;
        }
        return await (board.FetchTask = FetchPlacement(board, periodOffset: 0));
    }

    /// <summary>Requests the ten best players.</summary>
    public Task<GetLeaderboardDataResult> GetTopTen(LeaderboardId id, Pid pid, int periodOffset) => Ask(id, pid, rank: 0, TopRows, periodOffset);

    /// <summary>Requests only the player's own entry.</summary>
    public Task<GetLeaderboardDataResult> GetJustPlayerPlacement(LeaderboardId id, Pid pid, int periodOffset) => Ask(id, pid, rank: null, after: 0, periodOffset);

    Task<GetLeaderboardDataResult> Ask(LeaderboardId id, Pid pid, long? rank, int after, int periodOffset) =>
        Service.GetLeaderboardDataForPlayerId(id, pid, rank, before: 0, after, cardinality: false, extra: true, periodOffset, details: true);

    async Task<CachedLeaderboardResult> FetchPlacement(CachedLeaderboardResult board, int periodOffset)
    {
        var (id, player) = (board.LeaderboardId, board.MyPid);
        var top = await GetTopTen(id, player, periodOffset);
        if (!top.IsSuccessful)
        {
            board.ErrorInfo = top.ErrorInfo;
            return board;
        }
        var own = top.Entries?.Find(entry => entry.PlayerId == player);
        if (own is null && top.Entries is { Count: > 0 }) own = (await GetJustPlayerPlacement(id, player, periodOffset)).Entries?.Find(entry => entry.PlayerId == player);
        board.Update(top, own);
        board.FetchTask = null;
        CacheProfiles(board);
        return board;
    }

    // ---- Profiles ----

    /// <summary>Stores the names and icons of the other players on a leaderboard. The player's own profile is more recent, so it is skipped.</summary>
    public void CacheProfiles(CachedLeaderboardResult cachedResult)
    {
        var profiles = _appManager.Profiles;
        foreach (var (player, extra) in cachedResult.Rankings.Select(static entry => (entry.PlayerId, entry.Extra)))
        {
            if (string.IsNullOrEmpty(extra) || player == cachedResult.MyPid) continue;
            if (profiles.TryGetProfile(player, out var known) && (TimeStamp.Now - known.LastUpdatedThisSession).Duration().TotalSeconds < ProfileSeconds) continue;
            try
            {
                var data = JsonUtils.DeserializeFromString<LeaderboardExtraData>(extra) ?? throw new InvalidDataException("The extra data is empty.");
                (data.DisplayName, data.Icon) = (Tidy(data.DisplayName), HasIcon(data.Icon) ? data.Icon : null);
                profiles.CacheFromleaderboardData(player, data);
            }
            catch (Exception failure) { Log<LeaderboardsManager>.Error("Extra data failed to deserialize into profile data: {0}", failure.Message); }
        }
    }

    /// <summary>Reduces another player's name to one line of limited length, because it may be any text.</summary>
    static string Tidy(string? name)
    {
        var line = string.Join(' ', (name ?? "").Split(default(char[]), StringSplitOptions.RemoveEmptyEntries));
        return line.Length > LongestName ? line[..LongestName] + '…' : line;
    }

    /// <summary>Whether an icon is one of the game's own. Other players may send any name.</summary>
    static bool HasIcon(string? icon) => icon is not null && ModelDatabase.GetAllOfType<ProfileConfigData>().Any(config => config.Icons.Contains(icon) || config.EarlierIcons.Contains(icon));

    public LeaderboardExtraData? GetExtraData(Pid playerId) =>
        _appManager.Profiles.TryGetProfile(playerId, out var profile) ? new() { DisplayName = profile.PlayerName, Icon = profile.PlayerIcon } : null;

    public string? GetExtraDataString(Pid playerId)
    {
        try
        {
            if (GetExtraData(playerId) is not { } data) return null;
            var text = JsonUtils.SerializeAsString(data);
            return text.Length <= LongestExtraData ? text
                : throw new InvalidOperationException($"Extra data would be longer than {LongestExtraData} characters ({text.Length}) which cannot be stored in leaderboards service.");
        }
        catch (Exception failure)
        {
            Log<LeaderboardsManager>.Error("Failed to serialize leaderboard extra data for {0}: {1}", playerId, failure.Message);
            return null;
        }
    }

    /// <summary>A cached leaderboard.</summary>
    public sealed class CachedLeaderboardResult(LeaderboardId leaderboardId, Pid myPid)
    {
        /// <summary>Whether the player has uploaded a score or a name since the last request.</summary>
        public bool Dirty;

        public TimeStamp CacheTime;

        /// <summary>The entries of the best players, followed by the player's own entry if it is not among them.</summary>
        public List<GetLeaderboardDataResult.Entry> Rankings = [];

        public GetLeaderboardDataResult? AllResult;
        public GetLeaderboardDataResult.Entry? PersonalResult;
        public readonly LeaderboardId LeaderboardId = leaderboardId;
        public readonly Pid MyPid = myPid;
        public Task<CachedLeaderboardResult>? FetchTask;

        /// <summary>The upload of the player's score; null while none is running.</summary>
        public Task? UploadTask;

        /// <summary>The error of the last request; null if it succeeded.</summary>
        public ErrorInfo<LeaderboardError>? ErrorInfo;

        public bool WasSuccessful => AllResult is { IsSuccessful: true };

        internal void Update(GetLeaderboardDataResult top, GetLeaderboardDataResult.Entry? own)
        {
            AllResult = top;
            PersonalResult = own;
            CacheTime = TimeStamp.Now;
            Dirty = false;
            ErrorInfo = null;
            Rankings = [.. top.Entries ?? []];
            if (own is not null && !Rankings.Exists(entry => entry.PlayerId == own.PlayerId)) Rankings.Add(own);
        }
    }
}
