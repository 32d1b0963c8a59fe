/*
 * Opens a chapter's map, lays the developers' menu over it and visits each page the menu offers,
 * going back after each. The pages are drawn in immediate mode, so Press and Field find controls
 * by their label in the GuiView and then act through simulated input. Later steps close the menu
 * with Escape and open it again over a level.
 */
using System.Numerics;
using Tallowmere.Levels;
using Vessel;
using Vessel.Immediate;
using Vessel.Input;

namespace VisualTests.Developers;

/// <summary>The developers' menu over the game, and each of its pages.</summary>
public class DebugMenu : MenuScene
{
    protected override void Furnish()
    {
        base.Furnish();
        App.ScriptableActionManager.DebugSetAllScriptableActions(true);   // no story covers the map
    }

    protected override void Build()
    {
        Step("a chapter's map", () => App.StartGame(GameEventManager.GetEventByETID("e_event_tallowmere")!, null), 2.5);
        Step("the menu", () => App.DebugMenu.DebugMenuShowing = true, .1);
        // The names are read while the steps are being listed, so the menu must already exist; a
        // page added to Views gets its own steps.
        foreach (var (name, _) in App.DebugMenu.Views.ToArray())
        {
            Step(name, () =>
            {
                // Written before the page opens, so that the log has an entry to show.
                if (name == "Log") EngineLog.Warning("The baker has run out of flour.");
                Press(name);
                if (name == "Log") Press("Warn");
            }, .1);
            if (name == "Items") Step("removing items that the player does not have", () => Press("-ALL"), .1);
            // Puts the focus into the field, which the next step needs for its typed text.
            if (name == "Items") Step("a filter", () => Scene.Input.Tap(Field("Filter:")), .1);
            if (name == "Items") Step("power-ups", () => Scene.Input.EnterText("powerup"), .1);
            Step($"back from {name}", () => Press("Back"), .1);
        }
        Step("closed with Escape", () => Scene.Input.PressKey(Key.Escape), .1);
        Step("a level", () => App.UIManager.LevelMenuController!.StartLevel(GameEventManager.GetEventByETID("e_event_tallowmere")!.levelList![0]), 3);
        Step("its layout", () =>
        {
            App.DebugMenu.DebugMenuShowing = true;
            Press("Levels");
        }, .1);
    }

    /// <summary>
    /// Taps the control with this label, scrolling to it if necessary. It scrolls by 5 at most 20
    /// times, with a frame after each so that the view is drawn anew before the next search. A
    /// label that is still missing then makes the step fail. The tap itself is handled only in a
    /// later frame.
    /// </summary>
    void Press(string label)
    {
        var view = Scene.Find<GuiView>()!;
        Scene.Step(TimeSpan.FromSeconds(.016));   // so that the last press is handled
        for (var i = 0; i < 20 && view.Find(label) is null; i++)
        {
            // The pointer rests in the middle, at (800, 450) in the wide window, so that the
            // scrolling reaches the page there.
            Scene.Input.MovePointer(Size / 2);
            Scene.Input.Scroll(new(0, -5));
            Scene.Step(TimeSpan.FromSeconds(.016));
        }
        Scene.Input.Tap(view.Find(label)!.Value);
    }

    /// <summary>
    /// A point 200 to the right of the label, inside the input field: a label at (100, 300) gives
    /// (300, 300).
    /// </summary>
    Vector2 Field(string label) => Scene.Find<GuiView>()!.Find(label)!.Value + new Vector2(200, 0);
}

/// <summary>The developers' menu in a window that is wider than high.</summary>
public sealed class WideDebugMenu : DebugMenu
{
    protected override Vector2 Size => new(1600, 900);
}
