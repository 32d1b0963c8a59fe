using System.Diagnostics.CodeAnalysis;
using Quarro.Qdk.Services.Common;
using Tallowmere.App;
using Tallowmere.Leaderboards;

namespace Tallowmere.Progress.Profile;

/// <summary>Who the players are whose names and pictures are seen.</summary>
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

    /// <summary>Takes over what a player says of themselves on a leaderboard. Views of that profile hear of it.</summary>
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
