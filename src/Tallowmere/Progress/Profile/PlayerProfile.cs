using Newtonsoft.Json;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Util;

namespace Tallowmere.Progress.Profile;

/// <summary>The name and the face under which a player is known to others.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerProfile
{
    /// <summary>Where the pictures lie that players choose from.</summary>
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

    /// <summary>When it last changed in this run.</summary>
    public TimeStamp LastUpdatedThisSession { get; private set; }

    public bool IsLocalPlayer { get; set; }

    public string PlayerIconPath => string.IsNullOrEmpty(PlayerIcon) ? "" : IconFolder + PlayerIcon;

    public void MarkChanged()
    {
        LastUpdatedThisSession = TimeStamp.Now;
        AppManager.singleton.SystemEventManager.RaiseEvent(SystemEventType.OnProfileModified, this);
    }

    /// <summary>A generator of the player's own, so that no two players who begin together get the same.</summary>
    public QRandom GetPersonalRandom() => personalRand ??= new((AppManager.singleton.GetPlayerId()?.Value ?? 0) + (long)TimeStamp.Now.TotalSeconds);

    public string GetRandomName(ProfileConfigData config, QRandom? rand) => config.GenerateRandomName(rand ?? GetPersonalRandom());
}
