/*
 * Describes two state machines as data and plays them on a ribbon and a candle. Build gives each
 * picture an Animator with its layer, and the steps only set the switch "Wanted" or the trigger
 * "Jump"; the animators do the rest as time passes. The seconds of a step therefore decide which
 * moment of a movement is seen, and must be adjusted together with the curve keys.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.Motion;

namespace VisualTests.Engine;

/// <summary>Animators: a ribbon that slides in and out, and a candle whose looping animation is interrupted by a jump.</summary>
public sealed class Animations : VisualScene
{
    /// <summary>
    /// Goes round from Hidden through Show, Showing and Hide, steered by "Wanted". An exit without
    /// a condition follows when the state's tracks are over: Show slides from 500 to 0 in .6
    /// seconds and then becomes Showing. Hide fades only from .2 to .4 seconds, so the ribbon is
    /// already moving when it starts to vanish.
    /// </summary>
    static readonly AnimationLayer plaque = new(
        new("Hidden") { Tracks = [new(Animated.Y, new(new CurveKey(0, 500))), new(Animated.Alpha, new(new CurveKey(0, 0)))], Exits = [new("Show", "Wanted")] },
        new("Show") { Tracks = [new(Animated.Y, new(new(0, 500), new(.6f, 0, Ease.OutBack))), new(Animated.Alpha, new(new(0, 0), new(.2f, 1)))], Exits = [new("Hide", "!Wanted"), new("Showing")] },
        new("Showing") { Exits = [new("Hide", "!Wanted")] },
        new("Hide") { Tracks = [new(Animated.Y, new(new(0, 0), new(.4f, 500, Ease.InCubic))), new(Animated.Alpha, new(new(.2f, 1), new(.4f, 0)))], Exits = [new("Hidden")] });

    /// <summary>
    /// Breathe ends after 2 seconds with the values it began with, height 1 and angle -2, so the
    /// loop has no visible seam. Jump crouches until .15, is highest at .45, lands at .75 and is
    /// squashed most at .82; width grows while height shrinks. At 1 second it returns to Breathe.
    /// </summary>
    static readonly AnimationLayer candle = new(
        new("Breathe")
        {
            Loops = true,
            Tracks = [new(Animated.ScaleY, new(new(0, 1), new(1, 1.06f, Ease.InOutSine), new(2, 1, Ease.InOutSine))), new(Animated.Angle, new(new(0, -2), new(1, 2, Ease.InOutSine), new(2, -2, Ease.InOutSine)))],
            Exits = [new("Jump", "Jump")],
        },
        new("Jump")
        {
            Tracks =
            [
                new(Animated.Y, new(new(.15f, 0), new(.45f, 260, Ease.OutQuad), new(.75f, 0, Ease.InQuad), new(.9f, 0))),
                new(Animated.ScaleY, new(new(0, 1), new(.15f, .7f, Ease.OutQuad), new(.3f, 1.15f), new(.75f, 1.1f), new(.82f, .75f), new(1, 1, Ease.OutBack))),
                new(Animated.ScaleX, new(new(0, 1), new(.15f, 1.2f, Ease.OutQuad), new(.3f, .9f), new(.75f, .95f), new(.82f, 1.2f), new(1, 1, Ease.OutBack))),
            ],
            Exits = [new("Breathe")],
        });

    protected override void Build()
    {
        var sign = Picture(Art.Ribbon, 0, 620, 940, 112);
        Text("Good evening", 0, 0, 800, 100, Theme.Heading, sign.Object).Tint = Theme.InkBrown;
        // The words are a child of the ribbon, so the alpha of this group fades both together.
        sign.Object.Add<CanvasGroup>();
        var bar = sign.Object.Add<Animator>(a => a.Layers = [plaque]);
        var flame = Picture(Sprite.At("Icons/candle"), 0, -300, 420, 420);
        flame.Tint = Theme.GoldTop;
        // The pivot is at the foot, so that the candle stretches and leans from where it stands.
        flame.Transform.Pivot = new(.5f, 0);
        var jumper = flame.Object.Add<Animator>(a => a.Layers = [candle]);

        Step("the candle moves gently", () => { }, 1);
        Step("the ribbon slides in", () => bar.SetBool("Wanted", true), .3);
        Step("the ribbon is shown", () => { }, .5);
        // After .47 seconds the candle is just past its highest point at .45. The next step adds
        // .36, which makes .83, right after the strongest squash at .82.
        Step("the candle jumps", () => jumper.SetTrigger("Jump"), .47);
        Step("the candle lands", () => { }, .36);
        Step("the ribbon slides out", () => bar.SetBool("Wanted", false), .35);
        Step("the ribbon is hidden", () => { }, .5);
    }
}
