using Tallowmere.App;
using Tallowmere.UI.Elements;

namespace VisualTests.Levels;

/// <summary>A level that is won: the board has its moment, then the stars land.</summary>
public sealed class LevelWon() : LevelScene("e_level_102")
{
    protected override void Build()
    {
        Step("the last word", () => { Drag(lifts: true, Find("TREASON")); Press("Spell"); }, 1);
        Step("it is over", () =>
        {
            Engine.GameState.setCounter(Engine.GameState.GetLevel()!.GetSystemScoreKey(), 1);   // an earlier win
            Engine.DebugGameOverWin(2);
        }, .3);
        Step("the sheet comes", () => { }, 2.5);
        Step("the first star", () => { }, .7);
        Step("all that were won", () => { }, 2);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .5);
        Step("back", () => Press("OK"), 2);
    }
}

/// <summary>The same in moonlight.</summary>
public sealed class LevelLost() : LevelScene("e_level_104")
{
    protected override void Build()
    {
        Step("it is over", () => Engine.DebugGameOverLoss(), 1);
        Step("the sheet comes", () => { }, .8);
        Step("moonlight", () => { }, 2);
        Step("in a wide window", () => Scene.ScreenSize = new(1920, 1080), .5);
        Step("once more", () => Press("OK"), 2.5);
    }
}

/// <summary>Whoever leaves a level is asked whether they mean it, and the clock waits for the answer.</summary>
public sealed class Quitting() : LevelScene("e_level_108")
{
    protected override void Build()
    {
        var left = 0f;
        Step("in the middle of a level", () => { }, 3);
        Step("asked", () => { Press("Back"); left = Engine.GetTimer(); }, 3);
        Step("stay", () =>
        {
            Assert.Equal(left, Engine.GetTimer());
            Press("Cancel");
        }, 1.5);
        Step("asked again", () => Press("Back"), .6);
        Step("leave", () => Press("Confirm"), .3);
        Step("gone", () => Assert.False(AppManager.singleton.UIManager.CheckStack(UIStack.Popup)), 1);
    }
}
