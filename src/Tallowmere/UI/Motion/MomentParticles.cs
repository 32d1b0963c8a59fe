using System.Numerics;
using SkiaSharp;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Motion;

/// <summary>A particle: a small picture that flies for less than a second. Lengths are in units, times in milliseconds, speeds in units a second.</summary>
public struct MomentParticle
{
    public Sprite Sprite;

    /// <summary>The pre-rotated sprites that are drawn instead of <see cref="Sprite"/>; null for a particle that does not turn.</summary>
    internal PrerotatedSprite? Turning;
    public Vector2 Place;
    public Vector2 Velocity;

    /// <summary>The downward acceleration, in units a second squared.</summary>
    public float Gravity;

    /// <summary>The share of its speed that the particle loses in a hundredth of a second.</summary>
    public float Drag;

    /// <summary>The time since the particle became visible. Negative while it is still waiting to appear.</summary>
    public float Age;
    public float Life;

    /// <summary>The scale of the sprite when the particle appears.</summary>
    public float StartSize;

    /// <summary>The scale of the sprite at the end of the particle's life.</summary>
    public float EndSize;

    /// <summary>The rotation in degrees.</summary>
    public float Angle;

    /// <summary>The speed of the rotation in degrees a second.</summary>
    public float Spin;

    public float Opacity;

    /// <summary>The last part of the particle's life, in which it fades out, as a share from 0 to 1.</summary>
    public float Fading;
}

/// <summary>
/// The particle system of a <see cref="MomentLayer"/>: sparks, crumbs and puffs of dust. It holds at most <see cref="Most"/> particles, and ignores
/// further ones.
/// </summary>
public sealed class MomentParticles
{
    public const int Most = 96;

    readonly MomentParticle[] alive = new MomentParticle[Most];
    readonly Random random = new(7);   // separate from the game's generator, so that particles do not change which letters are dealt

    public int Count { get; private set; }

    public void Add(in MomentParticle picture)
    {
        if (Count < Most) alive[Count++] = picture;
    }

    public void Clear() => Count = 0;

    /// <summary>The bounding rectangle of all particles, in the layer's units; empty when there are none.</summary>
    public SKRect Bounds
    {
        get
        {
            if (Count == 0) return SKRect.Empty;
            Vector2 low = new(float.MaxValue), high = new(float.MinValue);
            foreach (ref readonly var particle in alive.AsSpan(0, Count))
            {
                var sprite = particle.Turning?.At(0) ?? particle.Sprite;
                var reach = new Vector2((sprite.Size.Length() / 2 + sprite.Overhang) * Math.Max(particle.StartSize, particle.EndSize));
                (low, high) = (Vector2.Min(low, particle.Place - reach), Vector2.Max(high, particle.Place + reach));
            }
            return new(low.X, low.Y, high.X, high.Y);
        }
    }

    /// <summary>Adds sparks that fly from a point in all directions.</summary>
    /// <param name="from">The point, in the layer's units.</param>
    /// <param name="count">The number of sparks.</param>
    /// <param name="spark">The picture, one of the sparks in <see cref="MomentArt"/>; null for the golden one.</param>
    /// <param name="speed">The speed of the fastest spark, in units a second.</param>
    /// <param name="life">The longest time for which a spark is visible, in milliseconds.</param>
    /// <param name="size">The size of the largest spark: 10 is 26 units wide.</param>
    /// <param name="gravity">The downward acceleration, in units a second squared.</param>
    /// <param name="spread">The distance from the point at which the sparks start.</param>
    /// <param name="after">The delay until the sparks appear, in milliseconds.</param>
    internal void Burst(Vector2 from, int count, PrerotatedSprite? spark = null, float speed = 420, float life = 420, float size = 15, float gravity = 500, float spread = 56, float after = 0)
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

    /// <summary>Adds the particles of a tile that crumbles: a puff of dust, and six crumbs that jump up a little, turn and fall.</summary>
    /// <param name="from">The centre of the tile, in the layer's units.</param>
    /// <param name="scale">The scale of the tile; 1 is its usual size.</param>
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

    /// <summary>Adds a puff of dust that grows and fades. Does nothing when the CPU draws, for which large transparent pictures are too slow.</summary>
    /// <param name="from">The centre of the puff, in the layer's units.</param>
    /// <param name="reach">The radius at the start.</param>
    /// <param name="grownReach">The radius at the end.</param>
    public void Puff(Vector2 from, float reach, float grownReach, float opacity, float life, Vector2 velocity)
    {
        if (Painter.DrawsInMemory) return;
        Add(new()
        {
            Sprite = MomentArt.Puff, Place = from, Velocity = velocity, Life = life, StartSize = reach / MomentArt.PuffReach, EndSize = grownReach / MomentArt.PuffReach,
            Opacity = opacity, Fading = 1,
        });
    }

    /// <summary>Adds dust that rolls to both sides from the point at which something has landed. Does nothing when the CPU draws.</summary>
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
        var kept = 0;
        for (var i = 0; i < Count; i++)
        {
            var particle = alive[i];
            particle.Age += milliseconds;
            if (particle.Age >= particle.Life) continue;
            if (particle.Age > 0)
            {
                particle.Velocity.Y += particle.Gravity * seconds;
                if (particle.Drag > 0) particle.Velocity *= MathF.Pow(1 - particle.Drag, 100 * seconds);
                particle.Place += particle.Velocity * seconds;
                particle.Angle += particle.Spin * seconds;
            }
            alive[kept++] = particle;
        }
        Count = kept;
    }

    internal void Draw(Painter painter)
    {
        for (var i = 0; i < Count; i++)
        {
            ref readonly var particle = ref alive[i];
            if (particle.Age < 0) continue;
            var share = particle.Age / particle.Life;
            var size = float.Lerp(particle.StartSize, particle.EndSize, particle.EndSize > particle.StartSize ? Ease.OutQuad.At(share) : share);
            painter.Draw(particle.Turning?.At(particle.Angle) ?? particle.Sprite, particle.Place.X, particle.Place.Y, size, particle.Turning is null ? particle.Angle : 0, particle.Opacity * Math.Min(1, (1 - share) / particle.Fading));
        }
    }

    float Between(float from, float to) => from + (to - from) * random.NextSingle();
}
