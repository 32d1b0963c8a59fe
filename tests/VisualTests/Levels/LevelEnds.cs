using Tallowmere.App;
using Tallowmere.UI.Elements;

namespace VisualTests.Levels;

/// <summary>The end of a won level: the animation of the board, then the result with its stars.</summary>
public sealed class LevelWon() : LevelScene("e_level_102")
{
    protected override void Build()
    {
        Step("the last word", () => { Drag(lifts: true, Find("TREASON")); Press("Spell"); }, 1);
        Step("the level is over", () =>
        {
            Engine.GameState.setCounter(Engine.GameState.GetLevel()!.GetSystemScoreKey(), 1);   // an earlier win
            Engine.DebugGameOverWin(2);
        }, .3);
        Step("the result opens", () => { }, 2.5);
        Step("the first star", () => { }, .7);
        Step("all stars", () => { }, 2);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .5);
        Step("back", () => Press("OK"), 2);
    }
}

/// <summary>The end of a lost level.</summary>
public sealed class LevelLost() : LevelScene("e_level_104")
{
    protected override void Build()
    {
        Step("the level is over", () => Engine.DebugGameOverLoss(), 1);
        Step("the result opens", () => { }, .8);
        Step("the result", () => { }, 2);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .5);
        Step("once more", () => Press("OK"), 2.5);
    }
}

/// <summary>Leaving a level: the player has to confirm it, and the level's clock is paused until then.</summary>
public sealed class LeavingALevel() : LevelScene("e_level_108")
{
    protected override void Build()
    {
        var left = 0f;
        Step("in the middle of a level", () => { }, 3);
        Step("confirmation", () => { Press("Back"); left = Engine.GetTimer(); }, 3);
        Step("stay", () =>
        {
            Assert.Equal(left, Engine.GetTimer());
            Press("Cancel");
        }, 1.5);
        Step("confirmation again", () => Press("Back"), .6);
        Step("leave", () => Press("Confirm"), .3);
        Step("level closed", () => Assert.False(AppManager.singleton.UIManager.CheckStack(UIStack.Popup)), 1);
    }
}
