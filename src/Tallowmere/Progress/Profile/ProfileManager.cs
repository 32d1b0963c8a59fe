using System.Diagnostics.CodeAnalysis;
using Quarro.Qdk.Services.Common;
using Tallowmere.App;
using Tallowmere.Leaderboards;

namespace Tallowmere.Progress.Profile;

/// <summary>Who the players are whose names and pictures are seen.</summary>
public sealed class ProfileManager : IManager
{
    readonly Dictionary<Pid, PlayerProfile> _profiles = [];
    AppManager? _appManager;

    public void Initialize(AppManager appManager)
    {
        _appManager = appManager;
        appManager.PlayerLoaded += OnPlayerLoaded;
    }

    public void FrameUpdate() { }

    public void Shutdown()
    {
        if (_appManager is not null) _appManager.PlayerLoaded -= OnPlayerLoaded;
    }

    public void OnPause(bool paused) { }

    public bool TryGetProfile(Pid playerId, [NotNullWhen(true)] out PlayerProfile? profile) => _profiles.TryGetValue(playerId, out profile);

    /// <summary>Takes over what a player says of themselves on a leaderboard. Views of that profile hear of it.</summary>
    public void CacheFromleaderboardData(Pid playerId, LeaderboardExtraData extraData)
    {
        if (!_profiles.TryGetValue(playerId, out var profile)) _profiles[playerId] = profile = new();
        (profile.PlayerName, profile.PlayerIcon) = (extraData.DisplayName, extraData.Icon);
        profile.MarkChanged();
    }

    void OnPlayerLoaded()
    {
        _appManager!.PlayerLoaded -= OnPlayerLoaded;
        if (_appManager.GetPlayerId() is { } id && _appManager.Context?.Player?.Profile is { } own) _profiles[id] = own;
    }
}
