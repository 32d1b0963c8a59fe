using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;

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
    /// <summary>A tutorial that still runs ends with the level.</summary>
    void StopTutorial() { }

    void OnLevelAttempted() { }

    void UploadScore(LeaderboardId leaderboardId, int score) { }

    /// <summary>Shows what was won, flying to its counters.</summary>
    void ShowRewards(IReadOnlyList<ItemAmount> rewards) { }

    /// <summary>Saves the player now, here and in the cloud.</summary>
    void SaveNow() { }

    void RegisterWord(WordContext context) { }

    void PlaySFX(string entityTemplateId, float pitch = 1) { }
}
