using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace VisualTests.Levels;

/// <summary>The map of a chapter, in a tall and in a wide window, as the player gets on.</summary>
public abstract class MapScene(string chapter) : VisualScene
{
    protected AppManager App { get; private set; } = null!;

    protected GameEvent Chapter { get; private set; } = null!;

    protected override void Furnish()
    {
        Preferences.Current = new();
        App = GameScene.Enter(Scene);
        Chapter = GameEventManager.GetEventByETID(chapter)!;
        App.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no story covers the map
    }

    protected override void Build()
    {
        Open(won: 0);
        Step("new", () => { }, 2);
        Step("half won", () => Open(won: 6), 5);
        Step("in a wide window", () => Show(1920, 1080), .1);
        Step("won", () => Open(won: Chapter.levelList!.Count), 5);
        Step("in a tall window", () => Show(800, 1900), .1);
    }

    /// <summary>Comes back to the map after so many levels.</summary>
    protected void Open(int won)
    {
        var counters = GameState.GetGameState();
        for (var i = 0; i < won; i++) counters.setCounter($"system.stars_{Chapter.levelList![i]}", 1 + (i + 2) % 3);
        counters.setCounter(Chapter.GetEventLevelCounter(), won);
        App.UIManager.LevelMenuController!.CloseImmediate();
        App.StartGame(Chapter, null);
    }

    void Show(int width, int height) => Scene.ScreenSize = new(width, height);
}

public sealed class MapOfTallowmere() : MapScene("e_event_tallowmere");

public sealed class MapOfTheLagoon() : MapScene("e_event_lagoon");

public sealed class MapOfTheObservatory() : MapScene("e_event_observatory");

/// <summary>After the last chapter the game says what is left.</summary>
public sealed class TheLastChapterEnds() : MapScene("e_event_observatory")
{
    protected override void Build()
    {
        foreach (var chapter in GameEventManager.GetEventList().Where(chapter => chapter != Chapter)) GameState.GetGameState().setCounter($"system.{chapter.eTID}_completed_event", 1);
        Open(won: Chapter.levelList!.Count);
        Step("the map", () => { }, 1);
        Step("that was all", () => { }, 9);
    }
}

/// <summary>The title makes way for the map, and the map for a level.</summary>
public sealed class WayToTheMap() : MapScene("e_event_tallowmere")
{
    protected override void Build()
    {
        var ui = App.UIManager;
        ui.OpenDialog(ui.LoadingController);
        ui.LoadingController!.OnLoadingComplete();
        Step("title", () => { }, 2);
        Step("it makes way", () => App.StartGame(Chapter, ui.LoadingController), .4);
        Step("map", () => { }, 3);
        Step("a level", () => ui.LevelMenuController!.StartLevel(Chapter.levelList![0]), .25);
        Step("it is there", () => { }, 1);
    }
}

/// <summary>What follows the first win of a level.</summary>
public sealed class StepOnTheMap() : MapScene("e_event_tallowmere")
{
    protected override void Build()
    {
        Open(won: 3);
        Step("stars settle", () => { }, .2);
        Step("a light sets out", () => { }, .55);
        Step("and runs along the cobbles", () => { }, .35);
        Step("the next level wakes", () => { }, .35);
        Step("it waits", () => { }, 1.5);
    }
}

/// <summary>From the map into a level, and back by both ways: left in the middle, and won.</summary>
public sealed class ThereAndBack() : MapScene("e_event_tallowmere")
{
    LevelTouches Touches => new(Scene);

    UIManager UI => App.UIManager;

    protected override void Build()
    {
        Open(won: 3);
        Step("the next level waits", () => { }, 5);
        Step("what it is", PressNext, 1);
        Step("it comes", () => Touches.Press("Play"), .3);
        Step("the level", () => { }, 2);
        Step("leave?", () =>
        {
            Assert.False(UI.LevelMenuController!.IsOpen);
            Touches.Press("Back");
        }, 1);
        Step("back", () => Touches.Press("Confirm"), .35);
        Step("as it was", () => { }, 3);
        Step("once more", () =>
        {
            AssertOnTheMap();
            PressNext();
            Touches.Press("Play");
        }, 2);
        Step("won", () => App.InGameManager.DebugGameOverWin(3), 6);
        Step("back again", () => Touches.Press("OK"), .35);
        Step("a level of experience", () => { }, 4);
        Step("what the level has unlocked", () => Touches.Press("On"), 3);
        Step("a step further", () => Touches.Press("On"), 1.2);
        Step("the one after it waits", () => { }, 4);
        Step("what that is", () => { AssertOnTheMap(); PressNext(); }, 1);
    }

    /// <summary>Nothing of the level is left, and the map can be pressed.</summary>
    void AssertOnTheMap()
    {
        Assert.Equal((true, false, false), (UI.LevelMenuController!.IsOpen, UI.InputBlocked, UI.PopupsOpen));
        Assert.Null(Scene.Find<GameScreenController>());
        Assert.Equal(HudAnimationState.Showing, UI.HudAnimationState);
    }

    void PressNext()
    {
        var next = GameState.GetGameState().getCounter(Chapter.GetEventLevelCounter()) + 1;
        var button = UI.LevelMenuController!.Object.GetBelow<NodeMapGenerator>()!.FindNode(next)!.Button!;
        Scene.Input.Tap(button.Object.PlaceOnScreen(), Touches.Frame);
        Assert.True(UI.PopupsOpen);
    }
}
