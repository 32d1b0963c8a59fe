using Tallowmere.App;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace VisualTests.Levels;

/// <summary>Base class of the scenes in a level, which simulated touches play.</summary>
/// <param name="level">The id of the level.</param>
/// <param name="showsTutorials">Whether the tutorials for new players are shown.</param>
public abstract class LevelScene(string level, bool showsTutorials = false) : VisualScene
{
    protected string LevelId { get; } = level;

    protected static GameState State => GameState.GetGameState();

    protected static IngameManager Engine => AppManager.singleton.InGameManager;

    protected override void Furnish()
    {
        Preferences.Current = new();   // a new player, without the saved game of another scene
        GameScene.Enter(Scene);
        foreach (var tutorial in new[] { "e_ftue_first_word", "e_ftue_letters_apart", "e_ftue_wand", "e_ftue_flask" })
            AppManager.singleton.ScriptableActionManager.DebugSetScriptableAction(tutorial, !showsTutorials);
        Change(Levelset.GetLevelByName(LevelId)!);
        Begin(LevelId);
    }

    /// <summary>Changes the level before it begins.</summary>
    protected virtual void Change(Level record) { }

    /// <summary>Starts a level, and closes the current one before.</summary>
    protected void Begin(string id)
    {
        var app = AppManager.singleton;
        if (app.UIManager.GameScreenController.OrNull() is { } last)
        {
            last.CloseImmediate();
            Frame();
        }
        var next = Levelset.GetLevelByName(id)!;
        app.SetupEvent(next.GetEvent()!);
        app.TryStartLevel(next);
    }

    /// <summary>Restarts the level with three of each of these power-ups, and without tutorials.</summary>
    protected void BeginWith(params ReadOnlySpan<string> powerups)
    {
        foreach (var item in powerups)
        {
            State.setCounter($"system.unlock_{item}", 1);
            State.setCounter($"player.inventory.{item}", 3);
        }
        AppManager.singleton.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no tutorials
        Begin(LevelId);
    }

    protected void Drag(bool lifts, params (int X, int Y)[] cells) => Touches.Drag(lifts, cells);

    protected void Press(string name) => Touches.Press(name);

    /// <summary>The button of a power-up, by its index from the left.</summary>
    protected SceneObject Helper(int index) => Scene.FindByName("Power-ups")!.Transform.Child(index).Object;

    protected void PressHelper(int index) => Helper(index).Get<PowerupActionButtonController>()!.OnClick();

    protected void Frame() => Touches.Frame();

    /// <summary>Returns neighbouring cells that spell a word; throws an exception if the board has none.</summary>
    protected static (int X, int Y)[] Find(string word) => LevelTouches.Find(word) ?? throw new InvalidOperationException($"{word} cannot be spelled on the board.");

    LevelTouches Touches => new(Scene);
}

/// <summary>Spelling a word, from the first touch to the score.</summary>
public sealed class SpellingWords() : LevelScene("e_level_102")
{
    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("drag over a word", () => Drag(lifts: false, Find("TREASON")), .3);
        Step("lift the finger", () => { Scene.Input.ReleasePointer(Scene.Input.PointerPosition); Frame(); }, .2);
        Step("spell it", () => Press("Spell"), .35);
        Step("the word is scored", () => { }, 1);
        Step("letters that are no word", () => Drag(lifts: false, Find("TREASO")), .3);
        Step("let go of them", () => { Scene.Input.ReleasePointer(Scene.Input.PointerPosition); Frame(); }, .3);
    }
}

/// <summary>A level in windows of different sizes.</summary>
public sealed class LevelWindowSizes() : LevelScene("e_level_107")
{
    protected override void Build()
    {
        Step("wide window", () => Show(1920, 1080), 1.2);
        Step("very wide window", () => Show(1570, 400), .2);
        Step("square window", () => Show(1000, 1000), .2);
        Step("high window", () => Show(800, 1900), .2);
        Step("small window", () => Show(240, 400), .2);
        Step("letters selected", () => Drag(lifts: false, Find("NNW")), .3);
    }

    void Show(int width, int height) => Scene.ScreenSize = new(width, height);
}

/// <summary>The effects of power-ups on the letters.</summary>
public sealed class PowerUps() : LevelScene("e_level_103")
{
    protected override void Furnish()
    {
        base.Furnish();
        BeginWith("e_item_hint", "e_item_tile_score_multiplier", "e_item_letter_bag");
    }

    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("multiply letters", () => Engine.submitAction("useMultiplier", Helper(1)), .7);
        Step("badges", () => { }, 1.5);
        Step("exchange letters", () => Engine.submitAction("useLetterBag", Helper(2)), 1.2);
        Step("new letters", () => { }, 1.2);
        Step("hint", () => Engine.submitAction("useHint", Helper(0)), .5);
        Step("sparkle", () => { }, 1.2);
    }
}

/// <summary>Tiles are removed, the orb falls through the gap, and the board scrolls.</summary>
public sealed class FallingOrb() : LevelScene("e_level_107")
{
    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("break a column", () => Break(5), .15);
        Step("the orb falls", () => { }, 1.5);
        Step("the board scrolls", () => { }, 4);
        Step("touch a row that has scrolled away", TouchAboveTheBoard, .3);
        Step("level over", () => Engine.DebugGameOverLoss(), 2);
    }

    void TouchAboveTheBoard()
    {
        var lastRow = State.getCounter("level.windowMin") - 1;
        var tile = LevelTouches.ScreenPlace((0, lastRow));
        Scene.Input.PressPointer(tile with { Y = tile.Y - 40 });   // on the tray's edge
        Frame();
        Scene.Input.ReleasePointer(tile);
        Frame();
        Assert.Empty(State.selected);
    }

    void Break(int rows)
    {
        var orb = State.FindTile("1", 0, -1)!;
        for (var y = 1; y <= rows; y++) State.removeTile(orb.X, orb.Y + y);
    }
}

/// <summary>Gems between the letters, which fall when the letters below them are removed.</summary>
public sealed class Treasures() : LevelScene("e_level_105")
{
    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("a word below a gem", () => Drag(lifts: true, Find("ROSE")), .3);
        Step("spell it", () => Press("Spell"), 1);
        Step("remove the tiles below a gem", () => DigOut(5), 1.2);
        Step("the gem is collected", () => { }, 5);
    }

    void DigOut(int column)
    {
        for (var y = 1; y < State.sizeY; y++) State.removeTile(column, y);
    }
}
