using SkiaSharp;
using Tallowmere.App.Audio;
using Tallowmere.App.Tutorial;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>
/// Builds the templates of the board's effects, in colours that are visible both on parchment and in front of a night sky. They are measured in canvas
/// units; <see cref="Pop"/> and <see cref="Explosion"/>, which rules create directly in the world, are scaled to match.
/// </summary>
static class EffectTemplates
{
    static readonly Sprite spark = new(24, 24, static (canvas, size) =>
    {
        var r = size.Width / 2;
        canvas.DrawCircle(r, r, r * .8f, Brush.Blur(Color.White.WithAlpha(.5f), r * .3f));
        canvas.DrawCircle(r, r, r * .38f, Brush.Fill(Color.White));
    }, overhang: 6);

    /// <summary>
    /// A segment of the line through the selected letters: a link over the gap between neighbouring tiles, or a row of sparks between distant ones. It
    /// does not cover the letters.
    /// </summary>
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

    /// <summary>A fragment of a broken tile.</summary>
    static readonly Sprite shard = new(64, 64, static (canvas, size) =>
    {
        const string corner = "M-26 26 V-8 Q-26 -26 -8 -26 H24 L8 -10 L14 2 L-6 6 L-8 20Z";
        canvas.Translate(size.Width / 2, size.Height / 2);
        canvas.Draw(corner, Brush.Line(Theme.ParchmentEdge, 7));
        canvas.Draw(corner, Brush.Fill(Theme.Parchment));
    });

    /// <summary>A rim of light around a tile, which does not cover its face and letter.</summary>
    static readonly Sprite hintLight = new(143, 143, static (canvas, size) =>
    {
        var (light, face) = (Color.Hex("#8ff0dd"), new SKRect(7, 5, size.Width - 7, size.Height - 11));
        using (var tile = new SKRoundRect(face with { Bottom = face.Bottom + Art.TileDepth }, Theme.TileRadius))
        {
            canvas.Save();
            canvas.ClipRoundRect(tile, SKClipOperation.Difference, antialias: true);
            canvas.Soft(SKRect.Inflate(face, 5, 6), 30, light, 14);
            canvas.Block(SKRect.Inflate(face, 6, 7), 32, light, light);
            canvas.Restore();
        }
        canvas.Rim(SKRect.Inflate(face, -4, -4), 23, Color.Hex("#3fcdbb"), 7);
    }, overhang: 40);

    /// <summary>A segment of the line through the selected letters. Its pivot is its left end.</summary>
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
        tile.Fill("Letter").ShowText("", 86, Theme.LitBrown, Theme.Serif);
        return tile;
    }

    [Template("Prefabs/Effects/Firefly")]
    static SceneObject Firefly()
    {
        var firefly = Effect(110, 110);
        firefly.Add<Particles>(p =>
        {
            (p.Sprite, p.Loops, p.Rate, p.StaysBehind) = (spark, true, 90, true);
            (p.Life, p.Speed, p.StartSize, p.StartTint) = (new(.25f, .4f), new(0, 20), new(.9f, 1.4f), Theme.GoldLow);
        });
        firefly.Add<FlyingFirefly>(static f => f.CatchesPointer = false);
        return firefly;
    }

    [Template("Prefabs/Effects/Blast")]
    static SceneObject Blast()
    {
        var blast = Effect(130, 130);
        Throw(blast, MomentArt.GoldSpark.At(0), 12, new(.25f, .42f), new(170, 420), size: (.7f, .4f), fall: 500);
        return blast;
    }

    /// <summary>A firefly on its way. It stays upright, although its object turns to where it flies.</summary>
    sealed class FlyingFirefly : Picture
    {
        protected override SKRect Bounds => SKRect.Inflate(base.Bounds, 100, 100);

        protected override void Draw(Painter painter)
        {
            painter.Canvas.Translate(painter.Width / 2, painter.Height / 2);
            painter.Canvas.RotateDegrees(Transform.LocalAngle);
            Wisp.Firefly(painter, default, (float)(Scene.Clock.RealTime % 3600), .56f, looksLeft: MathF.Abs(Transform.LocalAngle) < 180 && Transform.LocalAngle > 0);
        }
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

    [Template("Prefabs/Effects/Hint")]
    static SceneObject Hint() => Effect(143, 143).Show(hintLight);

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

    /// <summary>The effect of a tile that breaks. Rules create it by name.</summary>
    [Template("Prefabs/Effects/Pop")]
    static SceneObject Pop()
    {
        var pop = Effect(100, 100);
        pop.Transform.LocalScale = new(1 / Camera.CanvasUnits);
        Burst(pop, 18, new(150, 380), Theme.ParchmentLow, new(0, -900));
        return pop;
    }

    /// <summary>The explosion of a bomb: a ring of smoke, a flash and fragments of the tile. Rules create it by name.</summary>
    [Template("Prefabs/Effects/Explosion")]
    static SceneObject Explosion()
    {
        var explosion = Effect(100, 100);
        explosion.Transform.LocalScale = new(1 / Camera.CanvasUnits);
        Throw(explosion, smoke, 11, new(.6f, 1), new(60, 190), size: (.7f, 1.1f));
        Throw(explosion.Fill("Flash"), flash, 1, .42f, 0, size: (1.1f, 1.5f));
        Throw(explosion.Fill("Shards"), shard, 6, new(.5f, .8f), new(330, 560), size: (.9f, .5f), spin: new(-360, 360), fall: 1100);
        explosion.Add<SoundEffect>(static s => (s._soundETID, s._frameDelayBeforeNext) = ("e_sfx_bomb", 10));   // a large bomb removes the letters around it one tick later, without another sound
        return explosion;
    }

    static void Throw(SceneObject from, Sprite what, int count, Span life, Span speed, (float Start, float End) size, Span spin = default, float fall = 0) => from.Add<Particles>(p =>
    {
        p.Sprite = what;
        p.Rate = 0;
        p.Burst = count;
        p.Duration = .1f;
        p.AtEnd = ParticleEnd.Destroy;
        p.Life = life;
        p.Speed = speed;
        p.StartSize = size.Start;
        p.EndSize = size.End;
        p.Spin = spin;
        p.Gravity = new(0, -fall);
    });

    static SceneObject Effect(float width, float height)
    {
        var effect = new SceneObject("Effect");
        effect.Transform.Size = new(width, height);
        return effect;
    }

    static void Burst(SceneObject on, int count, Span speed, Color color, System.Numerics.Vector2 gravity) => on.Add<Particles>(p =>
    {
        p.Sprite = spark;
        p.Rate = 0;
        p.Burst = count;
        p.Duration = .1f;
        p.AtEnd = ParticleEnd.Destroy;
        p.Life = new(.4f, .9f);
        p.Speed = speed;
        p.StartSize = new(.6f, 1.5f);
        p.StartTint = color;
        p.Gravity = gravity;
    });
}
