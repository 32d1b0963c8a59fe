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
            (p.Sprite, p.Loops, p.Rate, p.Life) = (Art.Glow, true, 60, new(2, 4));
            (p.Direction, p.Speed, p.StartSize, p.EndSize) = (new(75, 105), new(120, 420), new(.08f, .3f), .2f);
            (p.StartTint, p.EndTint) = (Theme.GoldTop, Theme.Ember.WithAlpha(0));
        });
        var trail = Box("Trail", -400, 300, 10, 10).Add<Particles>(p =>
        {
            (p.Sprite, p.Loops, p.Rate, p.Life, p.StaysBehind) = (Art.Glow, true, 120, new(.5f, .9f), true);
            (p.Speed, p.StartSize, p.StartTint, p.EndTint) = (new(10, 60), new(.15f, .4f), Theme.Lagoon, Theme.Violet.WithAlpha(0));
        });
        SceneObject? burst = null;

        Step("sparks rise", () => { }, 3);
        Step("a burst of stars", () => burst = Burst(), .45);
        Step("a light flies and leaves a trail", () => trail.Transform.MoveLocalTo(new(400, 500, 0), .8f), .8);
        Step("all stop; the burst removes its object", () => { embers.Stop(); trail.Stop(); }, 1.2);
        Step("the burst is removed", () =>
        {
            if (burst.Exists()) throw new InvalidOperationException("The burst is still there.");
        });
    }

    SceneObject Burst()
    {
        var burst = Box("Burst", 0, 300, 40, 40);
        burst.Add<Particles>(p =>
        {
            (p.Sprite, p.Burst, p.Rate, p.Duration, p.AtEnd) = (Sprite.At("Icons/star"), 60, 0, .1f, ParticleEnd.Destroy);
            (p.Life, p.Speed, p.Gravity, p.Spin) = (new(.8f, 1.4f), new(200, 900), new(0, -900), new(-300, 300));
            (p.StartSize, p.EndSize, p.StartTint, p.EndTint) = (new(.06f, .16f), .6f, Theme.GoldTop, Theme.Candle.WithAlpha(0));
        });
        return burst;
    }
}
