using Tallowmere.Progress;

namespace Tallowmere.App;

/// <summary>Returns the player who is signed in, and their type.</summary>
public partial class AppManager
{
    const string clusterKey = "inkvale_dataservice.player_cluster";

    public PlayerData? getPlayer() => InGameManager.GetPlayerModelData();

    /// <summary>
    /// The player's type: the one that the maker's services have assigned, or one of four derived from the player id. Null without a player id.
    /// </summary>
    public string? getPlayerCluster()
    {
        if (getPlayer()?.getAttribute(clusterKey) is { } known) return $"{known}";
        return GetPlayerId() is not { } id ? null : (id.Value % 4) switch { 0 => "achiever", 1 => "explorer", 2 => "killer", 3 => "socializer", _ => "default" };
    }
}
