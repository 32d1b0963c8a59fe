/*
 * Builds the flyout object and its animation, while BasicFlyoutTextController fills in the text
 * and reacts to the end. The tracks move, scale and fade only the child "Body", which leaves the
 * root's position to the controller. Leaving "Show" leads to "Exit", and either change completes
 * the flyout.
 */
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

/// <summary>The template of the short texts that rise and fade out.</summary>
static class FlyoutTemplate
{
    public const string Path = "Prefabs/UICommon/BasicFlyout";

    static readonly Curve size = new(new(0, .7f), new(Theme.Usual, 1, Ease.OutBack));

    /// <summary>
    /// The controller compares the state names "Show" and "Exit", so renaming them only here would
    /// stop flyouts from completing.
    /// </summary>
    static readonly AnimationLayer life = new(
        new("Show")
        {
            Tracks =
            [
                new(Animated.Y, new(new(0, 0), new(1.6f, 160, Ease.OutQuad)), "Body"),
                new(Animated.Alpha, new(new(0, 0), new(.1f, 1), new(1, 1), new(1.6f, 0)), "Body"),
                new(Animated.ScaleX, size, "Body"), new(Animated.ScaleY, size, "Body"),
            ],
            Exits = [new("Exit")],
        },
        new("Exit")) { Behaviours = [new NotifyAnimatorStateChange()] };

    [Template(Path)]
    static SceneObject BasicFlyout()
    {
        var flyout = new SceneObject("Flyout");
        var body = flyout.Box("Body", 0, 0, 900, 120);
        body.Add<CanvasGroup>();
        var ground = body.Box("Ground", 0, 0, 900, 130).Show(Art.SoftNight);
        var text = body.Box("Text", 0, 0, 900, 170).ShowText("", 56, Theme.Cream, Theme.Serif);
        flyout.Add<Animator>(a => a.Layers = [life]);
        // _destroyOnComplete is left false here, so completion just invokes the callback passed to
        // Setup.
        return flyout.Add<BasicFlyoutTextController>(f => (f._text, f._bgRect) = (text, ground.Transform)).Object;
    }
}
