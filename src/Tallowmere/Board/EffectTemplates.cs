using SkiaSharp;
using Tallowmere.App.Audio;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>
/// What flashes, flies and sparkles, in colours that are seen both on parchment and before the night. All but those that
/// rules name are measured in units of a canvas.
/// </summary>
static class EffectTemplates
{
    static readonly Sprite spark = new(24, 24, static (canvas, size) =>
    {
        var r = size.Width / 2;
        canvas.DrawCircle(r, r, r * .8f, Brush.Blur(Color.White.WithAlpha(.5f), r * .3f));
        canvas.DrawCircle(r, r, r * .38f, Brush.Fill(Color.White));
    }, overhang: 6);

    /// <summary>A link over the gap between two tiles, or sparks from one to another that lies apart. Their letters stay clear.</summary>
    static readonly Sprite link = new(138, 36, static (canvas, size) =>
    {
        if (size.Height < 20)
        {
            for (var x = 60f; x <= size.Width - 60; x += 26)
            {
                canvas.DrawCircle(x, size.Height / 2, size.Height / 2, Brush.Fill(Color.Hex("#b45f16")));
                canvas.DrawCircle(x, size.Height / 2, size.Height * .32f, Brush.Fill(Color.Hex("#ffd873")));
            }
            return;
        }
        var (from, to, y) = (size.Width * .41f, size.Width * .59f, size.Height / 2);
        foreach (var (color, share) in new[] { ("#b45f16", 1f), ("#ffd873", .75f), ("#fffbe0", .3f) })
            canvas.DrawLine(from, y, to, y, Brush.Line(Color.Hex(color), size.Height * share));
    }, overhang: 16);

    static readonly Sprite smoke = new(100, 100, static (canvas, size) =>
        canvas.DrawCircle(size.Width / 2, size.Height / 2, size.Width * .46f, Brush.Down(0, size.Height, Color.Hex("#f3dccb"), Color.Hex("#a98a9c"))));

    static readonly Sprite flash = new(200, 200, static (canvas, size) =>
    {
        const string star = "M0 -62 L14 -26 L46 -44 L30 -12 L66 0 L30 14 L44 46 L13 28 L0 64 L-14 28 L-46 44 L-30 13 L-66 0 L-30 -13 L-44 -46 L-13 -27Z";
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.Scale(size.Width / 142);
        canvas.Draw(star, Brush.Line(Color.Hex("#e0592c"), 9));
        canvas.Draw(star, Brush.Down(-60, 60, Color.Hex("#ffd45e"), Color.Hex("#ff8a2e")));
        canvas.RotateDegrees(20);
        canvas.Scale(.55f);
        canvas.Draw(star, Brush.Fill(Color.Hex("#fffbe0")));
    });

    /// <summary>The corner of a tile that is no more.</summary>
    static readonly Sprite shard = new(64, 64, static (canvas, size) =>
    {
        const string corner = "M-26 26 V-8 Q-26 -26 -8 -26 H24 L8 -10 L14 2 L-6 6 L-8 20Z";
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.Draw(corner, Brush.Line(Theme.ParchmentEdge, 7));
        canvas.Draw(corner, Brush.Fill(Theme.Parchment));
    });

    /// <summary>Light around a tile, and a glint on its corner. The letter stays clear.</summary>
    static readonly Sprite hintLight = new(143, 143, static (canvas, size) =>
    {
        var (light, tile) = (Color.Hex("#8ff0dd"), new SKRect(5, 3, size.Width - 5, size.Height - 9));
        var glow = Brush.Blur(light, 9);
        (glow.Style, glow.StrokeWidth) = (SKPaintStyle.Stroke, 16);
        canvas.DrawRoundRect(tile, 29, 29, glow);
        canvas.Rim(tile, 29, Theme.Lagoon, 9);
        canvas.Rim(tile, 29, light, 6);
        canvas.Translate(26, 24);
        canvas.Scale(2.6f);
        const string star = "M0 -10 Q1.6 -1.6 10 0 Q1.6 1.6 0 10 Q-1.6 1.6 -10 0 Q-1.6 -1.6 0 -10Z";
        canvas.Draw(star, Brush.Line(Theme.LagoonLow, 3));
        canvas.Draw(star, Brush.Fill(Color.White));
    }, overhang: 26);

    /// <summary>A part of the line through the chosen letters; it begins at its left end.</summary>
    [Template("Prefabs/Effects/Line")]
    static SceneObject Line()
    {
        var line = Effect(138, 36).Show(link);
        line.Transform.Pivot = new(0, .5f);
        return line;
    }

    [Template("Prefabs/Effects/FlyingLetter")]
    static SceneObject FlyingLetter()
    {
        var tile = Effect(143, 143);
        tile.Fill("Face", 7).Show(Art.LitTile);
        tile.Fill("Letter").Say("", 86, Theme.LitBrown, Theme.Serif);
        return tile;
    }

    [Template("Prefabs/Effects/Firefly")]
    static SceneObject Firefly()
    {
        var firefly = Effect(110, 110).Show(Art.Glow, Theme.Candle);
        firefly.Add<Particles>(p =>
        {
            (p.Sprite, p.Loops, p.Rate, p.StaysBehind) = (spark, true, 60, true);
            (p.Life, p.Speed, p.StartSize, p.StartTint) = (new(.3f, .7f), new(10, 60), new(.5f, 1.3f), Theme.GoldLow);
        });
        return firefly;
    }

    [Template("Prefabs/Effects/Blast")]
    static SceneObject Blast()
    {
        var blast = Effect(60, 60);
        Burst(blast, 26, new(120, 420), Theme.GoldLow, new(0, -500));
        return blast;
    }

    [Template("Prefabs/Effects/Afterglow")]
    static SceneObject Afterglow()
    {
        var glow = Effect(150, 150);
        glow.Add<Particles>(p =>
        {
            (p.Sprite, p.Rate, p.Duration, p.Life) = (spark, 14, 1.4f, new(.6f, 1.2f));
            (p.Speed, p.Direction, p.StartSize, p.StartTint) = (new(10, 50), new(60, 120), new(.5f, 1.1f), Theme.GoldLow);
        });
        return glow;
    }

    /// <summary>It stays until the light has hopped to the last letter of a long word, and all of them have been seen together.</summary>
    [Template("Prefabs/Effects/Hint")]
    static SceneObject Hint()
    {
        var hint = Effect(143, 143).Show(hintLight);
        hint.Add<Fading>(static f => f.Seconds = 9);
        var sparks = hint.Fill("Sparks");
        sparks.Add<Particles>(p =>
        {
            (p.Sprite, p.Rate, p.Duration, p.Burst) = (spark, 12, 2.4f, 12);
            (p.Speed, p.StartSize, p.StartTint) = (new(20, 130), new(.5f, 1.2f), Color.Hex("#d8fff6"));
        });
        return hint;
    }

    [Template("Prefabs/Effects/FairyTrail")]
    static SceneObject FairyTrail()
    {
        var fairy = Effect(90, 90).Show(Art.Glow, Theme.Lagoon);
        fairy.Add<Particles>(p =>
        {
            (p.Sprite, p.Loops, p.Rate, p.StaysBehind) = (spark, true, 90, true);
            (p.Life, p.Speed, p.StartSize, p.StartTint) = (new(.4f, 1), new(5, 45), new(.5f, 1.2f), Theme.Lagoon);
        });
        return fairy;
    }

    /// <summary>A tile that breaks. Rules name it, and it lies in the world itself.</summary>
    [Template("Prefabs/Effects/Pop")]
    static SceneObject Pop()
    {
        var pop = Effect(100, 100);
        pop.Transform.LocalScale = new(1 / Camera.CanvasUnits);
        Burst(pop, 18, new(150, 380), Theme.ParchmentLow, new(0, -900));
        return pop;
    }

    /// <summary>A bomb that went off: a ring of smoke, a flash in it, and what is left of the tile on its way out. Rules name it, too.</summary>
    [Template("Prefabs/Effects/Explosion")]
    static SceneObject Explosion()
    {
        var explosion = Effect(100, 100);
        explosion.Transform.LocalScale = new(1 / Camera.CanvasUnits);
        Throw(explosion, smoke, 11, new(.6f, 1), new(60, 190), size: (.7f, 1.1f));
        Throw(explosion.Fill("Flash"), flash, 1, .42f, 0, size: (1.1f, 1.5f));
        Throw(explosion.Fill("Shards"), shard, 6, new(.5f, .8f), new(330, 560), size: (.9f, .5f), spin: new(-360, 360), fall: 1100);
        explosion.Add<SoundEffect>(static s => (s._soundETID, s._frameDelayBeforeNext) = ("e_sfx_bomb", 10));   // the letters around a large one follow one tick later
        return explosion;
    }

    static void Throw(SceneObject from, Sprite what, int count, Span life, Span speed, (float Start, float End) size, Span spin = default, float fall = 0) => from.Add<Particles>(p =>
    {
        (p.Sprite, p.Rate, p.Burst, p.Duration, p.AtEnd) = (what, 0, count, .1f, ParticleEnd.Destroy);
        (p.Life, p.Speed, p.StartSize, p.EndSize, p.Spin, p.Gravity) = (life, speed, size.Start, size.End, spin, new(0, -fall));
    });

    static SceneObject Effect(float width, float height)
    {
        var effect = new SceneObject("Effect");
        effect.Transform.Size = new(width, height);
        return effect;
    }

    static void Burst(SceneObject on, int count, Span speed, Color color, System.Numerics.Vector2 gravity) => on.Add<Particles>(p =>
    {
        (p.Sprite, p.Rate, p.Burst, p.Duration, p.AtEnd) = (spark, 0, count, .1f, ParticleEnd.Destroy);
        (p.Life, p.Speed, p.StartSize, p.StartTint, p.Gravity) = (new(.4f, .9f), speed, new(.6f, 1.5f), color, gravity);
    });
}

/// <summary>Lets its object's picture fade away when its time is over, and ends the object.</summary>
sealed class Fading : Component
{
    const float Way = 1.5f;

    public float Seconds = Way;
    float age;

    protected override void OnUpdate()
    {
        age += Scene.Clock.Delta;
        if (Object.Get<Visual>() is { } visual) visual.Tint = visual.Tint.WithAlpha(Math.Clamp((Seconds - age) / Way, 0, 1));
        if (age >= Seconds) Object.Destroy();
    }
}
