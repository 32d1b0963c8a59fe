using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Map;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace VisualTests.Levels;

/// <summary>Base class of the scenes on a map. By default, they show the map of a chapter before, during and after it is played, in windows of different sizes.</summary>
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
        Step("no level won", () => { }, 2);
        Step("half of the levels won", () => Open(won: 6), 5);
        Step("in a wide window", () => Show(1920, 1080), .1);
        Step("won", () => Open(won: Chapter.levelList!.Count), 5);
        Step("in a tall window", () => Show(800, 1900), .1);
    }

    /// <summary>Opens the map as it is after this number of won levels.</summary>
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

/// <summary>The message after the last chapter, which tells what is left to do.</summary>
public sealed class TheLastChapterEnds() : MapScene("e_event_observatory")
{
    protected override void Build()
    {
        foreach (var chapter in GameEventManager.GetEventList().Where(chapter => chapter != Chapter)) GameState.GetGameState().setCounter($"system.{chapter.eTID}_completed_event", 1);
        Open(won: Chapter.levelList!.Count);
        Step("the map", () => { }, 1);
        Step("the message", () => { }, 9);
    }
}

/// <summary>The transitions from the title to the map, and from there to a level.</summary>
public sealed class TitleToMapToLevel() : MapScene("e_event_tallowmere")
{
    protected override void Build()
    {
        var ui = App.UIManager;
        ui.OpenDialog(ui.LoadingController);
        ui.LoadingController!.OnLoadingComplete();
        Step("title", () => { }, 2);
        Step("title slides out", () => App.StartGame(Chapter, ui.LoadingController), .4);
        Step("map", () => { }, 3);
        Step("a level", () => ui.LevelMenuController!.StartLevel(Chapter.levelList![0]), .25);
        Step("the level", () => { }, 1);
    }
}

/// <summary>The map after the first win of a level: a light runs to the next level.</summary>
public sealed class NextLevelLightsUp() : MapScene("e_event_tallowmere")
{
    protected override void Build()
    {
        Open(won: 3);
        Step("stars settle", () => { }, .2);
        Step("a light starts", () => { }, .55);
        Step("it runs along the street", () => { }, .35);
        Step("the next level lights up", () => { }, .35);
        Step("the next level waits", () => { }, 1.5);
    }
}

/// <summary>From the map into a level and back: once the player leaves the level, and once they win it.</summary>
public sealed class MapToLevelAndBack() : MapScene("e_event_tallowmere")
{
    LevelTouches Touches => new(Scene);

    UIManager UI => App.UIManager;

    protected override void Build()
    {
        Open(won: 3);
        Step("the next level waits", () => { }, 5);
        Step("the popup about it", PressNext, 1);
        Step("the level slides in", () => Touches.Press("Play"), .3);
        Step("the level", () => { }, 2);
        Step("confirmation", () =>
        {
            Assert.False(UI.LevelMenuController!.IsOpen);
            Touches.Press("Back");
        }, 1);
        Step("the map slides in", () => Touches.Press("Confirm"), .35);
        Step("the map is unchanged", () => { }, 3);
        Step("the level again", () =>
        {
            AssertOnTheMap();
            PressNext();
            Touches.Press("Play");
        }, 2);
        Step("won", () => App.InGameManager.DebugGameOverWin(3), 6);
        Step("back again", () => Touches.Press("OK"), .35);
        Step("a new experience level", () => { }, 4);
        Step("what the level has unlocked", () => Touches.Press("On"), 3);
        Step("a light runs to the next level", () => Touches.Press("On"), 1.2);
        Step("that level waits", () => { }, 4);
        Step("the popup about that level", () => { AssertOnTheMap(); PressNext(); }, 1);
    }

    /// <summary>Asserts that the level is closed, and that the map accepts touches.</summary>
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
