using System.Diagnostics.CodeAnalysis;
using Quarro.Qdk.Services.Common;
using Tallowmere.App;
using Tallowmere.Leaderboards;

namespace Tallowmere.Progress.Profile;

/// <summary>The profiles of the players whose names and pictures are shown, by player id.</summary>
public sealed class ProfileManager : IManager
{
    readonly Dictionary<Pid, PlayerProfile> profiles = [];
    AppManager appManager = AppManager.singleton;

    public void Initialize(AppManager appManager)
    {
        this.appManager = appManager;
        appManager.PlayerLoaded += OnPlayerLoaded;
    }

    public void FrameUpdate() { }

    public void Shutdown()
    {
        appManager.PlayerLoaded -= OnPlayerLoaded;
    }

    public void OnPause(bool paused) { }

    public bool TryGetProfile(Pid playerId, [NotNullWhen(true)] out PlayerProfile? profile) => profiles.TryGetValue(playerId, out profile);

    /// <summary>Updates a player's profile from leaderboard data, and raises OnProfileModified so that views update.</summary>
    public void CacheFromleaderboardData(Pid playerId, LeaderboardExtraData extraData)
    {
        if (!profiles.TryGetValue(playerId, out var profile)) profiles[playerId] = profile = new();
        (profile.PlayerName, profile.PlayerIcon) = (extraData.DisplayName, extraData.Icon);
        profile.MarkChanged();
    }

    void OnPlayerLoaded()
    {
        appManager.PlayerLoaded -= OnPlayerLoaded;
        if (appManager.GetPlayerId() is { } id && appManager.Context.Player?.Profile is { } own) profiles[id] = own;
    }
}
