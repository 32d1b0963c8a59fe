using Newtonsoft.Json;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Util;

namespace Tallowmere.Progress.Profile;

/// <summary>The name and the picture that other players see.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerProfile
{
    /// <summary>The folder of the pictures that players can have.</summary>
    public const string IconFolder = "Images/Runeleaf/PlayerIcons/";

    public static readonly PlayerProfile Unknown = new() { PlayerName = "Unknown" };

    QRandom? personalRand;

    public PlayerProfile() => MarkChanged();

    public PlayerProfile(ProfileConfigData? config)
    {
        if (config is not null)
        {
            var rand = GetPersonalRandom();
            (PlayerName, PlayerIcon) = (GetRandomName(config, rand), config.GetRandomIcon(rand));
        }
        MarkChanged();
    }

    [JsonProperty("name")] public string? PlayerName { get; set; }

    [JsonProperty("icon")] public string? PlayerIcon { get; set; }

    /// <summary>When the profile last changed since the start of the program.</summary>
    public TimeStamp LastUpdatedThisSession { get; private set; }

    public bool IsLocalPlayer { get; set; }

    public string PlayerIconPath => string.IsNullOrEmpty(PlayerIcon) ? "" : IconFolder + PlayerIcon;

    public void MarkChanged()
    {
        LastUpdatedThisSession = TimeStamp.Now;
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnProfileModified, this);
    }

    /// <summary>
    /// Returns the player's own random generator. The player's id is part of its seed, so that players who start at the
    /// same moment get different results.
    /// </summary>
    public QRandom GetPersonalRandom() => personalRand ??= new((AppManager.singleton.GetPlayerId()?.Value ?? 0) + (long)TimeStamp.Now.TotalSeconds);

    public string GetRandomName(ProfileConfigData config, QRandom? rand) => config.GenerateRandomName(rand ?? GetPersonalRandom());
}
