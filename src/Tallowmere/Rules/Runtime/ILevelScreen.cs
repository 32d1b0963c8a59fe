using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Levels;

namespace Tallowmere.Rules.Runtime;

/// <summary>The screen on which a level is played: a component on the scene object that is tagged "GameScreen".</summary>
public interface ILevelScreen
{
    /// <summary>Shows a level after its board was built and before play begins.</summary>
    void Setup(Level level, GameState gameState);

    void RenderSelectedTileTray(List<TileObject> selected);

    /// <summary>Shakes the screen a little, when a tile breaks.</summary>
    void Shake();

    /// <summary>Opens the popup that ends the level.</summary>
    void OpenGameOver(int won, bool bestScore, bool bestStars, LeaderboardId? leaderboardId, int levelIndex);
}
