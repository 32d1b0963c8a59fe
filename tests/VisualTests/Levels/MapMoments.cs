using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Util;

namespace VisualTests.Levels;

/// <summary>Base class of the scenes that show the map at exact times after a level was won for the first time.</summary>
public abstract class MapMomentScene(string level) : MomentScene(level, Words)
{
    protected override void Furnish()
    {
        base.Furnish();
        var chapter = Levelset.GetLevelByName(LevelId)!.GetEvent()!;
        var index = chapter.GetIndexOfLevel(LevelId);
        for (var i = 0; i < index; i++)
        {
            var won = chapter.levelList![i];
            State.setCounter($"system.stars_{won}", 2 + i % 2);
            foreach (var (counter, value) in Levelset.GetLevelByName(won)!.CompletionCounters) State.setCounter(counter, value);
        }
        State.setCounter($"system.{chapter.eTID}_level_index", index);
        AppManager.singleton.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no story covers the map
        Begin(LevelId);
    }

    /// <summary>Adds steps that win the level, return to the map, and show it after some milliseconds.</summary>
    protected void WinAndBegin(float milliseconds)
    {
        Step("won", () => Engine.DebugGameOverWin(3), 7);
        Begin("back", milliseconds, () =>
        {
            Press("OK");
            do Frame();
            while (UniqueTask.IsTaskInProgress);
        });
    }
}

/// <summary>The light runs to the next level. Popups open only after that.</summary>
public sealed class LightRunsToNextLevel() : MapMomentScene("e_level_105")
{
    protected override void Build()
    {
        WinAndBegin(380);
        Then(1150);
        Then(1300);
        Then(1580);
        Then(1960);
        Then(2150);
        Then(2600);
    }
}

/// <summary>The last level of a chapter was won: the light runs to the end of the street, the rewards are shown, and the next chapter opens.</summary>
public sealed class AChapterEnds() : MapMomentScene("e_level_112")
{
    protected override void Furnish()
    {
        base.Furnish();
        AppManager.singleton.ScriptableActionManager.DebugSetScriptableAction("e_tale_tallowmere_end", false);
    }

    protected override void Build()
    {
        WinAndBegin(500);
        Then(1150);
        Then(2400);
        Then(3150);
        Then(3600);
        Then(3900);
        Step("other rewards", () => { }, 1);
        Step("the story", () => Press("On"), 3);
        Step("the chapter screen opens", FinishStory, 1);
        Step("the page of the completed chapter", () => { }, .6);
        Step("the page turns", () => { }, .5);
        Step("the next chapter", () => { }, 1.5);
    }

    void FinishStory()
    {
        var story = AppManager.singleton.UIManager.NarrativeController!;
        Assert.True(story.IsOpen);
        while (story.IsOpen)
        {
            if (!story.IsAnimating()) story.AdvanceFrame();
            Frame();
        }
    }
}
