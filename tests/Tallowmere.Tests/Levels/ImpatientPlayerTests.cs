using System.Numerics;
using Tallowmere.Levels;
using Tallowmere.Levels.Play;
using Tallowmere.Util;
using Vessel;
using Vessel.UI;

namespace Tallowmere.Tests.Levels;

/// <summary>
/// Somebody who presses whatever is seen, also several times and while it moves. Wherever that leads, there must be a way on, and only one
/// level at a time.
/// </summary>
public sealed class ImpatientPlayerTests : ReadyGameTest
{
    const int Turns = 2200;
    const double LongestWait = 20;

    /// <summary>What leads away from the levels, to what needs the game's services.</summary>
    const string Elsewhere = "e_hud_settings";

    /// <summary>What leads from one level to the next, and is pressed more often.</summary>
    static readonly HashSet<string> waysOn = ["Top", "Play", "OK", "On", "Spell", "Confirm", "Continue"];

    [Theory]
    [InlineData(10)]
    [InlineData(12)]
    public void There_is_always_a_way_on(int seed)
    {
        var (random, chapter, free) = (new Random(seed), GameEventManager.GetEventByETID("e_event_tallowmere")!, 0d);
        App.SetupEvent(chapter);
        App.TryStartLevel(Levelset.GetLevelByName(chapter.levelList![0])!);
        for (var turn = 0; turn < Turns; turn++)
        {
            Act(random);
            Pass(random.Next(random.Next(3) == 0 ? 40 : 6) + 1);
            Assert.True(UI.Object.GetAllBelow<GameScreenController>().Count() < 2, $"Two levels at once in turn {turn}");
            if (!UI.InputBlocked && !UniqueTask.IsTaskInProgress && IsSomewhere) free = Scene.Clock.Time;
            Assert.True(Scene.Clock.Time - free < LongestWait, $"No way on in turn {turn}");
        }
        Pass(600);
        var waiting = App.CollectibleManager.GetAmount("e_item_coin");   // for their celebration
        Assert.Equal(FormattableString.Invariant($"{App.Context.Player!.Inventory.GetAmount("e_item_coin") - waiting:N0}"), UI.Hud!.GetCounter("e_item_coin")!.TextCount!.Content);
    }

    bool IsSomewhere => UI.PopupsOpen || UI.LevelMenuController!.IsOpen || UI.EventCoordinationController!.IsOpen || UI.GameScreenController.OrNull()?.IsOpen == true;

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
        var seen = UI.Object.GetAllBelow<Button>().Where(button => button.IsOn && button.Object.Parent?.Name != Elsewhere && IsSeen(button)).ToList();
        if (random.Next(3) > 0 && seen.FindAll(static button => waysOn.Contains(button.Object.Name)) is { Count: > 0 } better) seen = better;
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
