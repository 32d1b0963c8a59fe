using System.Numerics;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Util;
using Vessel;
using Vessel.UI;

namespace Tallowmere.Tests.Levels;

/// <summary>
/// Simulates a player who presses random buttons, also several times and while they move. The game must never get stuck, and never open
/// two levels at once.
/// </summary>
public sealed class ImpatientPlayerTests : ReadyGameTest
{
    const int Turns = 2200;
    const double LongestWait = 20;

    /// <summary>The object whose buttons are not pressed: it opens the settings, which need the game's services.</summary>
    const string ExcludedObject = "e_hud_settings";

    /// <summary>The names of the buttons that lead from one level to the next. They are pressed more often than others.</summary>
    static readonly HashSet<string> onwardButtons = ["Top", "Play", "OK", "On", "Spell", "Confirm", "Continue"];

    [Theory]
    [InlineData(10)]
    [InlineData(12)]
    public void Random_presses_never_leave_the_player_stuck(int seed)
    {
        var (random, chapter, lastReady) = (new Random(seed), GameEventManager.GetEventByETID("e_event_tallowmere")!, 0d);
        App.SetupEvent(chapter);
        App.TryStartLevel(Levelset.GetLevelByName(chapter.levelList![0])!);
        for (var turn = 0; turn < Turns; turn++)
        {
            Act(random);
            Pass(random.Next(random.Next(3) == 0 ? 40 : 6) + 1);
            Assert.True(UI.Object.GetAllBelow<GameScreenController>().Count() < 2, $"Two levels at once in turn {turn}");
            if (!UI.InputBlocked && !UniqueTask.IsTaskInProgress && IsScreenOpen) lastReady = Scene.Clock.Time;
            Assert.True(Scene.Clock.Time - lastReady < LongestWait, $"Stuck in turn {turn}");
        }
        Pass(600);
        var waiting = App.CollectibleManager.GetAmount("e_item_coin");   // coins that are added to the counter after their celebration
        Assert.Equal(FormattableString.Invariant($"{App.Context.Player!.Inventory.GetAmount("e_item_coin") - waiting:N0}"), UI.Hud!.GetCounter("e_item_coin")!.TextCount!.Content);
    }

    bool IsScreenOpen => UI.PopupsOpen || UI.LevelMenuController!.IsOpen || UI.EventCoordinationController!.IsOpen || UI.GameScreenController.OrNull()?.IsOpen == true;

    void Act(Random random)
    {
        switch (random.Next(10))
        {
            case < 6: PressSomething(random); break;
            case < 8: PressEscape(); break;
            case < 9 when App.InGameManager is { Playing: true } engine && engine.GameState.getCounter("system_time") > 1:
                if (random.Next(3) > 0) engine.DebugGameOverWin(random.Next(1, 4));
                else engine.DebugGameOverLoss();
                break;
        }
    }

    void PressSomething(Random random)
    {
        var seen = UI.Object.GetAllBelow<Button>().Where(button => button.IsOn && button.Object.Parent?.Name != ExcludedObject && IsSeen(button)).ToList();
        if (random.Next(3) > 0 && seen.FindAll(static button => onwardButtons.Contains(button.Object.Name)) is { Count: > 0 } better) seen = better;
        if (seen.Count == 0) return;
        var at = seen[random.Next(seen.Count)].Object.PlaceOnScreen();
        for (var presses = random.Next(1, 4); presses > 0; presses--)
        {
            Scene.Input.PressPointer(at);
            Pass(random.Next(2));
            Scene.Input.ReleasePointer(at);
            Pass(random.Next(2));
        }
    }

    bool IsSeen(Button button) => button.Object.PlaceOnScreen() is var place && place == Vector2.Clamp(place, Vector2.Zero, Scene.ScreenSize);

    void Pass(int frames) => Frames(frames, 1 / 30d);
}
