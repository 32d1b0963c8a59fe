using System.Numerics;
using Quarro.Qdk.Services.Leaderboard;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Vessel;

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

    /// <summary>Lets items pop out of a place on the board and fly to their counters.</summary>
    void PopItems(IReadOnlyList<ItemAmount> items, Vector3 from, float delay, bool fansOut) { }

    /// <summary>Lets a text rise from a place; a unique one replaces the last.</summary>
    void ShowFlyoutText(string text, Vector3 at, bool isUnique) { }

    void ShowItemTooltip(Item item, int amount, string? style, SceneObject anchor) { }

    /// <summary>Whether something else wants the player's touches just now.</summary>
    bool BlocksGrid => false;

    /// <summary>Saves the player now, here and in the cloud.</summary>
    void SaveNow() { }

    void RegisterWord(WordContext context) { }

    void PlaySFX(string entityTemplateId, float pitch = 1) { }
}
