/*
 * Tests which edges of the head-up display slide into view, how its animation state follows, and
 * how a button is created, unlocked and removed. The tests give visibility options as plain
 * numbers and run enough frames for the movement to end before they look at positions.
 */
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.HUD;
using Tallowmere.Rules.Runtime;
using Tallowmere.Tests.UI;
using Tallowmere.UI.Elements;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.HUD;

public class HudTests : ScreenTest
{
    public HudTests() => Frames(2);

    Hud Hud => UI.Hud!;

    sealed class Button : HudElement;

    /// <summary>A template like those of the real buttons: the button is a child of the element on which tutorials focus.</summary>
    static SceneObject Template()
    {
        var root = new SceneObject("button");
        root.Add<CanvasGroup>();
        root.Add<FocusElement>(f => f.ElementId = "e_hud_bell");
        var icon = new SceneObject("icon", root);
        icon.Add<CanvasGroup>();
        icon.Add<Button>();
        return root;
    }

    bool IsSeen(string group)
    {
        // A group is in view when it rests exactly at its origin, so this is also false while the
        // group is still moving.
        var middle = Hud.Object.Find(group)!.Transform.LocalPosition;
        return middle.X == 0 && middle.Y == 0;
    }

    /// <summary>
    /// The options are bits: 1 is the top, 2 is both sides, and 5 adds the bottom to the top with
    /// 4.
    /// </summary>
    [Theory]
    [InlineData(0, "")]
    [InlineData(1, "Top")]
    [InlineData(2, "Left Right")]
    [InlineData(5, "Top Bottom")]
    [InlineData(7, "Top Left Right Bottom")]
    public void Only_the_requested_edges_of_the_display_are_visible(int options, string seen)
    {
        // All edges are shown first, so that each case has to hide the ones it leaves out.
        Hud.SetHudVisibility((HudVisibilityOptions)7);
        Frames(60);
        Hud.SetHudVisibility((HudVisibilityOptions)options);
        Frames(60);
        Assert.Equal(seen, string.Join(' ', new[] { "Top", "Left", "Right", "Bottom" }.Where(IsSeen)));
    }

    [Fact]
    public void The_display_counts_as_showing_only_after_it_has_settled()
    {
        Hud.SetHudVisibility((HudVisibilityOptions)7);
        Frames(60);
        // The positions settle within a second, but the state changes later, so it is still
        // animating here. Hiding now must cancel the pending change to Showing.
        Assert.Equal(HudAnimationState.Animating, UI.HudAnimationState);
        Hud.SetHudVisibility(0);
        Frames(120);
        Assert.Equal(HudAnimationState.Hidden, UI.HudAnimationState);   // and not Showing, since the delayed change to that was dropped
        Hud.SetHudVisibility((HudVisibilityOptions)7);
        Frames(120);
        Assert.Equal(HudAnimationState.Showing, UI.HudAnimationState);
    }

    [Fact]
    public void A_button_appears_once_it_is_unlocked()
    {
        var made = Hud.CreateHudButton(Template(), "e_hud_bell", new() { HudPosition = HudPosition.LeftMiddle })!;
        var button = made.GetBelow<Button>()!;
        Hud.Refresh();
        // The element is already open although its object is inactive, since only the unlocking is
        // missing.
        Assert.Equal((false, true), (made.IsActive, button.IsOpen));

        GameState.GetGameState().setCounter("system.e_hud_bell_hud_element_unlocked", 1);
        App.SystemEventManager.RaiseEvent(SystemEventType.OnGrantExecuted);
        Frames(1);
        Assert.True(button.Object.IsActive);
        Assert.Null(Hud.CreateHudButton(Template(), "e_hud_bell", new() { HudPosition = (HudPosition)9 }));

        Hud.OnAppRestart();
        // No frame runs after the restart, so the button must be destroyed within the call.
        Assert.True(made.IsDestroyed);
    }
}
