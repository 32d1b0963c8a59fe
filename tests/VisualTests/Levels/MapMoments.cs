using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Util;

namespace VisualTests.Levels;

/// <summary>Base class of the scenes that show the map at exact times after a level was won for the first time.</summary>
/// <param name="number">The level's number in its chapter.</param>
public abstract class MapMomentScene(string chapter, int number, string level) : MomentScene(level, Words)
{
    protected override void Furnish()
    {
        base.Furnish();
        var ids = GameEventManager.GetEventByETID(chapter)!.levelList!;
        for (var i = 0; i < number - 1; i++)
        {
            State.setCounter($"system.stars_{ids[i]}", 2 + i % 2);
            foreach (var (counter, value) in Levelset.GetLevelByName(ids[i])!.CompletionCounters) State.setCounter(counter, value);
        }
        State.setCounter($"system.{chapter}_level_index", number - 1);
        AppManager.singleton.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no story covers the map
        Begin(ids[number - 1]);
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
public sealed class LightRunsToNextLevel() : MapMomentScene("e_event_tallowmere", 5, "e_level_105")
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
public sealed class AChapterEnds() : MapMomentScene("e_event_tallowmere", 12, "e_level_112")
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
