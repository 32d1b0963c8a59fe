using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Popups;
using Tallowmere.Util;
using Vessel;
using Vessel.Input;

namespace Tallowmere.Tests.App.Tutorial;

/// <summary>Plays the tutorials of the first levels with simulated touches.</summary>
[Collection(nameof(GameCollection))]
public sealed class FirstWordTests : IDisposable
{
    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) };
    Scene scene = null!;
    AppManager app = null!;

    public FirstWordTests()
    {
        Preferences.Current = new();
        TimeStamp.Clock = clock;
        Begin();
    }

    public void Dispose()
    {
        scene.Dispose();
        GameState.Reset();
        TimeStamp.Clock = TimeProvider.System;
    }

    void Begin()
    {
        scene = new();
        app = GameScene.Enter(scene);
        Play("e_level_101");
    }

    void Play(string level)
    {
        scene.FindByTag("GameScreen")?.Get<GameScreenController>()!.CloseImmediate();
        Seconds(.1);
        app.TryStartLevel(Levelset.GetLevelByName(level)!);
        Seconds(.2);
    }

    void Seconds(double seconds)
    {
        for (var frame = 0; frame < seconds * 60; frame++)
        {
            clock.Time += TimeSpan.FromSeconds(1 / 60d);
            scene.Step(TimeSpan.FromSeconds(1 / 60d));
        }
    }

    void Drag(params (int X, int Y)[] cells)
    {
        foreach (var (x, y) in cells)
        {
            var place = PlaceOf(x, y);
            if ((x, y) == cells[0]) scene.Input.PressPointer(place);
            else scene.Input.MovePointer(place);
            Seconds(.1);
        }
        Lift();
    }

    void Tap(string name)
    {
        scene.Input.PressPointer(scene.FindByName(name)!.PlaceOnScreen());
        Seconds(.1);
        Lift();
    }

    void Lift()
    {
        scene.Input.ReleasePointer(scene.Input.PointerPosition);
        Seconds(.1);
    }

    static Vector2 PlaceOf(int x, int y) => GameState.GetGameState().GetTile(x, y).GetSceneObject()!.PlaceOnScreen();

    static string Word => string.Concat(GameState.GetGameState().getSelected().Select(static tile => tile.GetCharacter()));

    static int Score => GameState.GetGameState().getCounter("level.levelScore");

    bool IsTutorialRunning => app.ScriptableActionManager.IsScriptActive();

    [Fact]
    public void The_first_tutorial_leads_to_a_word_and_is_shown_only_once()
    {
        Tap("Back");   // must not open the pause menu, which the tutorial's dark overlay would cover
        Assert.True(IsTutorialRunning);
        Seconds(2);
        Drag((0, 0), (1, 0));
        Assert.Equal("", Word);

        Drag((1, 0), (2, 0), (3, 0), (4, 0), (4, 1));
        Assert.Equal(("CAN", 0), (Word, Score));
        Tap("Spell");
        Assert.Equal(("", true), (Word, Score > 0));
        Seconds(1);
        Drag((2, 0), (3, 0), (4, 0), (4, 1), (4, 2), (4, 3));
        Assert.Equal(("CANDLE", false), (Word, IsTutorialRunning));
        Assert.Equal(1, GameState.GetGameState().getCounter("system.FTUECompleted"));

        Play("e_level_101");
        Assert.False(IsTutorialRunning);
        app.Context.TrySaveLocalBlob().AssertSuccess();
        scene.Dispose();
        Begin();
        Assert.False(IsTutorialRunning);
    }

    [Fact]
    public void Dragging_back_to_the_first_letter_within_one_frame_selects_no_word()
    {
        Seconds(2);
        scene.Input.PressPointer(PlaceOf(2, 0));
        foreach (var x in new[] { 3, 4, 3, 2 }) scene.Input.MovePointer(PlaceOf(x, 0));   // in one frame
        Lift();
        Assert.Equal("", Word);
        Drag((2, 0), (3, 0), (4, 0));
        Tap("Spell");
        Assert.True(Score > 0);
    }

    [Fact]
    public void The_tutorial_for_separate_letters_highlights_them_one_by_one()
    {
        app.ScriptableActionManager.InterruptAndCleanup();
        Play("e_level_102");
        Drag((5, 5));   // before the tutorial has started
        Seconds(2);
        Drag((3, 3));
        Assert.Equal("", Word);
        Drag((0, 0), (1, 2));   // dragging on to the next letter does not select it
        Assert.Equal("S", Word);
        Drag((0, 0));   // the letter stays selected
        foreach (var cell in new[] { (1, 2), (4, 1), (2, 4) }) Drag(cell);
        Assert.Equal(("STAR", true), (Word, IsTutorialRunning));
        Tap("Spell");
        Assert.Equal(("", true, false), (Word, Score > 0, IsTutorialRunning));
        Play("e_level_102");
        Assert.False(IsTutorialRunning);
    }

    [Fact]
    public void The_back_key_asks_to_leave_the_level_only_if_no_tutorial_is_running()
    {
        app.ScriptableActionManager.InterruptAndCleanup();
        Play("e_level_103");
        Seconds(2);
        Escape();
        Assert.Null(scene.Find<ConfirmationModalController>());
        scene.Input.PressPointer(scene.FindByName("Power-ups")!.Transform.Child(0).Object.PlaceOnScreen());
        Seconds(.1);
        Lift();
        Assert.False(IsTutorialRunning);
        Drag((0, 0));
        Assert.Equal("I", Word);   // the board accepts touches at once
        Escape();
        scene.Find<ConfirmationModalController>()!.OnConfirm();
        Seconds(1);
        Assert.False(scene.FindByTag("GameScreen")?.Get<GameScreenController>() is { IsOpen: true });

        void Escape()
        {
            scene.Input.PressKey(Key.Escape);
            scene.Input.ReleaseKey(Key.Escape);
            Seconds(.5);
        }
    }

    [Fact]
    public void The_firefly_flask_is_explained_in_its_level_to_players_who_have_one_and_have_not_won_that_level()
    {
        app.ScriptableActionManager.InterruptAndCleanup();
        var state = GameState.GetGameState();
        foreach (var (flasks, stars) in new[] { (0, 0), (3, 1), (3, 0) })
        {
            state.setCounter("player.inventory.e_item_tile_score_multiplier", flasks);
            state.setCounter("system.stars_e_level_106", stars);
            Play("e_level_106");
            Assert.Equal(flasks > 0 && stars == 0, IsTutorialRunning);
        }

        Seconds(2);
        Drag((0, 0));
        Assert.Equal("", Word);
        scene.Input.PressPointer(scene.FindByName("Power-ups")!.Transform.Child(1).Object.PlaceOnScreen());
        Seconds(.1);
        Lift();
        Assert.Equal((false, 2), (IsTutorialRunning, state.getCounter("player.inventory.e_item_tile_score_multiplier")));
        Play("e_level_106");
        Assert.False(IsTutorialRunning);
    }

    [Fact]
    public void An_interrupted_tutorial_starts_again_with_its_level()
    {
        Seconds(2);
        Drag((2, 0), (3, 0), (4, 0));
        app.InGameManager.DebugGameOverLoss();
        Assert.False(IsTutorialRunning);
        app.SystemEventManager.RaiseEvent(SystemEventType.OnLevelStarted, "e_level_101");   // delivered when the level is already over
        app.SystemEventManager.ProcessSystemEvents();
        app.ScriptableActionManager.InterruptAndCleanup();
        Seconds(.1);
        Assert.False(IsTutorialRunning);
        Play("e_level_104");
        Assert.False(IsTutorialRunning);
        Play("e_level_101");
        Assert.True(IsTutorialRunning);
    }
}
