using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.UI.Elements;

namespace Tallowmere.Leaderboards;

/// <summary>A shelf with the best players of a level, and the player among them.</summary>
public abstract class LeaderboardShelfController : UIElement
{
    public abstract void ClearLeaderboard();

    /// <summary>Shows a leaderboard as soon as it is known.</summary>
    public abstract void Setup(LeaderboardId leaderboardId);
}
