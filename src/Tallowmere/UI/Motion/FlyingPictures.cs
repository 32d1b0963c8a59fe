using System.Numerics;
using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Motion;

/// <summary>A picture that flies for less than a second. Lengths are in units, times in milliseconds, speeds in units a second.</summary>
public struct FlyingPicture
{
    public Sprite Sprite;

    /// <summary>Is shown instead of the sprite when it turns.</summary>
    internal TurningSprite? Turning;
    public Vector2 Place, Velocity;

    /// <summary>How fast it falls after each second.</summary>
    public float Gravity;

    /// <summary>The share of its speed that it loses in a hundredth of a second.</summary>
    public float Drag;

    /// <summary>Its age. Below 0 it still waits, and is not seen.</summary>
    public float Age;
    public float Life;

    /// <summary>Its size at the start and at the end, as shares of the sprite's own.</summary>
    public float StartSize, EndSize;

    /// <summary>Degrees, and degrees a second.</summary>
    public float Angle, Spin;

    /// <summary>Its opacity, and the share of its life at whose end it fades.</summary>
    public float Opacity, Fading;
}

/// <summary>The sparks, crumbs and puffs that fly over a screen. There are at most <see cref="Most"/>; beyond that new ones are left out.</summary>
public sealed class FlyingPictures
{
    public const int Most = 96;

    readonly FlyingPicture[] alive = new FlyingPicture[Most];
    readonly Random random = new(7);   // not that of the game: which letters are dealt does not depend on sparks

    public int Count { get; private set; }

    public void Add(in FlyingPicture picture)
    {
        if (Count < Most) alive[Count++] = picture;
    }

    public void Clear() => Count = 0;

    /// <summary>The area that they cover now, in the layer's units.</summary>
    public SKRect Covers
    {
        get
        {
            if (Count == 0) return SKRect.Empty;
            Vector2 low = new(float.MaxValue), high = new(float.MinValue);
            foreach (ref readonly var one in alive.AsSpan(0, Count))
            {
                var sprite = one.Turning?.At(0) ?? one.Sprite;
                var reach = new Vector2((sprite.Size.Length() / 2 + sprite.Overhang) * Math.Max(one.StartSize, one.EndSize));
                (low, high) = (Vector2.Min(low, one.Place - reach), Vector2.Max(high, one.Place + reach));
            }
            return new(low.X, low.Y, high.X, high.Y);
        }
    }

    /// <summary>Lets sparks fly out of a place to all sides.</summary>
    /// <param name="from">The place, in the layer's units.</param>
    /// <param name="count">How many.</param>
    /// <param name="spark">A spark of <see cref="MomentArt"/>; the golden one when null.</param>
    /// <param name="speed">The speed of the fastest, in units a second.</param>
    /// <param name="life">How long the last one glows, in milliseconds.</param>
    /// <param name="size">The size of the largest: 10 is 26 units wide.</param>
    /// <param name="gravity">How fast they fall after a second.</param>
    /// <param name="spread">How far from the place they begin.</param>
    /// <param name="after">Milliseconds until they are seen.</param>
    internal void Burst(Vector2 from, int count, TurningSprite? spark = null, float speed = 420, float life = 420, float size = 15, float gravity = 500, float spread = 56, float after = 0)
    {
        for (var i = 0; i < count; i++)
        {
            var (sin, cos) = MathF.SinCos(random.NextSingle() * MathF.Tau);
            var largest = size * Between(.5f, 1) / MomentArt.SparkSize;
            Add(new()
            {
                Turning = spark ?? MomentArt.GoldSpark, Place = from + new Vector2(cos, sin) * spread, Velocity = new Vector2(cos, sin) * speed * Between(.4f, 1),
                Gravity = gravity, Age = -after, Life = life * Between(.6f, 1), StartSize = largest, EndSize = largest * .4f, Angle = Between(0, 90), Opacity = 1, Fading = .5f,
            });
        }
    }

    /// <summary>Lets a tile crumble: a puff, and six crumbs that are thrown up a little, turn and fall.</summary>
    /// <param name="from">Its middle, in the layer's units.</param>
    /// <param name="scale">Its size, as a share of the usual one.</param>
    public void Crumble(Vector2 from, float scale = 1)
    {
        const float life = 420;
        Puff(from + new Vector2(0, 20 * scale), 46 * scale, 106 * scale, .42f, life, default);
        for (var i = 0; i < 6; i++)
        {
            var (column, row, size) = (i % 3 - 1, i / 3 - .5f, Between(.8f, 1.8f) * scale / MomentArt.CrumbSize);
            Add(new()
            {
                Turning = MomentArt.Crumbs[random.Next(MomentArt.Crumbs.Length)], Place = from + new Vector2(column * 40, row * 50) * scale,
                Velocity = new(column * 120 + Between(-80, 80), -Between(40, 460)), Gravity = 1400, Life = life, StartSize = size, EndSize = size * .55f,
                Angle = Between(0, 360), Spin = Between(-360, 360), Opacity = 1, Fading = .42f,
            });
        }
    }

    /// <summary>Lets a puff of dust spread. Where the processor draws, it is left out.</summary>
    /// <param name="from">Its middle, in the layer's units.</param>
    /// <param name="reach">How far it reaches at first.</param>
    /// <param name="grownReach">How far at the end.</param>
    public void Puff(Vector2 from, float reach, float grownReach, float opacity, float life, Vector2 velocity)
    {
        if (Painter.DrawsInMemory) return;
        Add(new()
        {
            Sprite = MomentArt.Puff, Place = from, Velocity = velocity, Life = life, StartSize = reach / MomentArt.PuffReach, EndSize = grownReach / MomentArt.PuffReach,
            Opacity = opacity, Fading = 1,
        });
    }

    /// <summary>Lets dust roll to both sides of a foot on which something has landed. Where the processor draws, it is left out.</summary>
    public void Dust(Vector2 foot, float scale = 1)
    {
        const float life = 420, drag = .07f;
        if (Painter.DrawsInMemory) return;
        for (var i = 0; i < 12; i++)
        {
            var (side, size) = (i % 2 == 0 ? -1 : 1, Between(16, 34) * scale / MomentArt.DustReach);
            Add(new()
            {
                Sprite = MomentArt.Dust, Place = foot + new Vector2(side * 70, -8) * scale, Velocity = new Vector2(side * Between(30, 160), -Between(0, 70)) * 7 * scale, Drag = drag,
                Life = life, StartSize = size * .6f, EndSize = size * 1.2f, Opacity = 1, Fading = 1,
            });
        }
    }

    internal void Step(float milliseconds)
    {
        var seconds = milliseconds / 1000;
        var left = 0;
        for (var i = 0; i < Count; i++)
        {
            var one = alive[i];
            one.Age += milliseconds;
            if (one.Age >= one.Life) continue;
            if (one.Age > 0)
            {
                one.Velocity.Y += one.Gravity * seconds;
                if (one.Drag > 0) one.Velocity *= MathF.Pow(1 - one.Drag, 100 * seconds);
                one.Place += one.Velocity * seconds;
                one.Angle += one.Spin * seconds;
            }
            alive[left++] = one;
        }
        Count = left;
    }

    internal void Draw(Painter painter)
    {
        for (var i = 0; i < Count; i++)
        {
            ref readonly var one = ref alive[i];
            if (one.Age < 0) continue;
            var share = one.Age / one.Life;
            var size = float.Lerp(one.StartSize, one.EndSize, one.EndSize > one.StartSize ? Ease.OutQuad.At(share) : share);
            painter.Draw(one.Turning?.At(one.Angle) ?? one.Sprite, one.Place.X, one.Place.Y, size, one.Turning is null ? one.Angle : 0, one.Opacity * Math.Min(1, (1 - share) / one.Fading));
        }
    }

    float Between(float from, float to) => from + (to - from) * random.NextSingle();
}
