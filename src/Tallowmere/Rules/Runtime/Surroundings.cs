using System.Numerics;
using Quarro.Qdk.Services.Leaderboard;

namespace Tallowmere.Rules.Runtime;

/// <summary>The screen on which a level is played. It hangs on the object tagged "GameScreen".</summary>
public interface ILevelScreen
{
    void RenderSelectedTileTray(List<TileObject> selected);

    /// <summary>Shakes the screen a little, when a tile breaks.</summary>
    void Shake();

    /// <summary>Opens the popup that ends the level.</summary>
    void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex);
}

/// <summary>What a level sets off in the game around it. Whoever is not there yet does nothing.</summary>
public interface ILevelSurroundings
{
    /// <summary>Lets a text rise from a place; a unique one replaces the last.</summary>
    void ShowFlyoutText(string text, Vector3 at, bool isUnique) { }
}
