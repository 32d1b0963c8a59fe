/*
 * Shows two looping particle emitters and one burst that removes itself. Build starts the embers
 * and the trail at once; the burst is created by a step, and its object is kept in a local
 * variable that the last step checks. That check throws if the object still exists, so the waits
 * between the two steps must outlast the longest star.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace VisualTests.Engine;

/// <summary>Particles: candle sparks that rise, a burst of stars, and a trail that stays behind.</summary>
public sealed class ParticleEffects : VisualScene
{
    protected override Sprite? Backdrop => Town.Low;

    protected override void Build()
    {
        Heading("Particles");
        var embers = Box("Embers", 0, -900, 1000, 20).Add<Particles>(p =>
        {
            p.Sprite = Art.Glow;
            p.Loops = true;
            p.Rate = 60;
            p.Life = new(2, 4);
            // Angles in degrees around 90, which is straight up, so the sparks spread 15 degrees
            // to either side.
            p.Direction = new(75, 105);
            p.Speed = new(120, 420);
            p.StartSize = new(.08f, .3f);
            p.EndSize = .2f;
            p.StartTint = Theme.GoldTop;
            p.EndTint = Theme.Ember.WithAlpha(0);
        });
        var trail = Box("Trail", -400, 300, 10, 10).Add<Particles>(p =>
        {
            p.Sprite = Art.Glow;
            p.Loops = true;
            p.Rate = 120;
            p.Life = new(.5f, .9f);
            // Particles keep their place when the emitter moves on; otherwise they would travel
            // along and leave no trail.
            p.StaysBehind = true;
            p.Speed = new(10, 60);
            p.StartSize = new(.15f, .4f);
            p.StartTint = Theme.Lagoon;
            p.EndTint = Theme.Violet.WithAlpha(0);
        });
        SceneObject? burst = null;

        Step("sparks rise", () => { }, 3);
        Step("a burst of stars", () => burst = Burst(), .45);
        Step("a light flies and leaves a trail", () => trail.Transform.MoveLocalTo(new(400, 500, 0), .8f), .8);
        // Stopping ends the two looping emitters. The burst needs no call: it lasts at most .1 +
        // 1.4 = 1.5 seconds, and 2.45 have passed since its start when this step ends.
        Step("all stop; the burst removes its object", () => { embers.Stop(); trail.Stop(); }, 1.2);
        Step("the burst is removed", () =>
        {
            // The variable still refers to the object after its removal, so a plain null check
            // would not tell; Exists does.
            if (burst.Exists()) throw new InvalidOperationException("The burst is still there.");
        });
    }

    SceneObject Burst()
    {
        var burst = Box("Burst", 0, 300, 40, 40);
        burst.Add<Particles>(p =>
        {
            p.Sprite = Sprite.At("Icons/star");
            // All 60 stars come at once, and the rate of 0 adds none later.
            p.Burst = 60;
            p.Rate = 0;
            p.Duration = .1f;
            p.AtEnd = ParticleEnd.Destroy;
            p.Life = new(.8f, 1.4f);
            p.Speed = new(200, 900);
            // A star that shoots straight up at 900 units a second slows to a halt after 1 second
            // and then falls.
            p.Gravity = new(0, -900);
            p.Spin = new(-300, 300);
            p.StartSize = new(.06f, .16f);
            p.EndSize = .6f;
            p.StartTint = Theme.GoldTop;
            p.EndTint = Theme.Candle.WithAlpha(0);
        });
        return burst;
    }
}
