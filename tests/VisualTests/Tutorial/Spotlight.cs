/*
 * Moves the tutorial spotlight between the power-ups and the spell button, with a different
 * pointer or direction each time. Furnish fetches the manager and provides the power-ups, and the
 * steps then call Focus, which fills in the settings they share. Only the last step clears the
 * spotlight; the others move it straight on.
 */
using System.Numerics;
using Tallowmere.App;
using Tallowmere.App.Tutorial;
using VisualTests.Levels;

namespace VisualTests.Tutorial;

/// <summary>The spotlight of tutorials: one object is lit, and a firefly or an arrow points at it.</summary>
public sealed class Spotlight() : LevelScene("e_level_103")
{
    FocusElementManager focus = null!;

    protected override void Furnish()
    {
        base.Furnish();
        focus = AppManager.singleton.FocusElementManager;
        // The steps focus on these two power-ups by id, so they must be in the level from the
        // start.
        BeginWith("e_item_hint", "e_item_tile_score_multiplier");
    }

    protected override void Build()
    {
        Step("begin", () => { }, 1.2);
        Step("tap", () => Focus("e_item_hint", FocusStyle.FingerTap), 1);
        Step("the firefly moves", () => { }, .6);
        Step("moving to another object", () => Focus("spell_button", FocusStyle.FingerTap), .12);
        Step("at the other object", () => { }, 1);
        Step("arrow", () => Focus("e_item_tile_score_multiplier", FocusStyle.ArrowDown, FocusOrientation.Up), .5);
        Step("another arrow", () => Focus("spell_button", FocusStyle.ArrowRight, FocusOrientation.Left), .5);
        Step("drag", () => Focus("e_item_hint", FocusStyle.FingerDrag, FocusOrientation.UpAndToTheRight), 1.4);
        Step("in a wide window", () =>
        {
            Scene.ScreenSize = new(1920, 1080);
            // The focus is set again after the window has changed, so that it is placed for the
            // new size.
            Focus("spell_button", FocusStyle.FingerTap);
        }, 1);
        Step("spotlight off", () => focus.CleanUpFocus(), .5);
    }

    /// <summary>
    /// The tap callback does nothing, since the steps decide what comes next. The drag time and
    /// distance are passed for every style.
    /// </summary>
    void Focus(string id, FocusStyle style, FocusOrientation orientation = FocusOrientation.Up) =>
        focus.FocusOnElement(id, () => { }, style, orientation, Vector2.Zero, allowTapAnywhere: false, dragTime: 2, dragDistance: 400,
            ignoreRaycast: false, exteriorOverride: default, registerOnPointerDown: false);
}
