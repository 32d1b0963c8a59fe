using System.Numerics;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>A range from which random numbers are picked.</summary>
public readonly record struct Span(float From, float To)
{
    public Span(float always) : this(always, always) { }

    public float Pick() => From + (To - From) * SharedRandom.Generator.NextSingle();

    public static implicit operator Span(float always) => new(always);
}

/// <summary>What happens to an object when all its particles have disappeared.</summary>
public enum ParticleEnd { Nothing, Destroy }

/// <summary>Emits many small sprites from its object's rectangle, such as sparks, dust or confetti.</summary>
public sealed class Particles : Visual
{
    /// <summary>The sprite of each particle. Null for none.</summary>
    public Sprite? Sprite;

    /// <summary>How long particles are emitted, in scaled seconds.</summary>
    public float Duration = 1;

    /// <summary>Whether the emission begins again after its duration, until it is stopped.</summary>
    public bool Loops;

    /// <summary>The number of particles per second.</summary>
    public float Rate = 20;

    /// <summary>The number of particles that are emitted at once at the beginning.</summary>
    public int Burst;

    /// <summary>The maximum number of particles at the same time.</summary>
    public int Most = 200;

    /// <summary>How long each particle exists, in seconds.</summary>
    public Span Life = new(.6f, 1.2f);

    /// <summary>The initial speed in units per second.</summary>
    public Span Speed = new(100, 300);

    /// <summary>The initial direction in degrees, anticlockwise from the right.</summary>
    public Span Direction = new(0, 360);

    /// <summary>The acceleration in units per second squared.</summary>
    public Vector2 Gravity;

    /// <summary>The initial size, relative to that of the sprite.</summary>
    public Span StartSize = new(.5f, 1);

    /// <summary>The size at the end, relative to the initial one.</summary>
    public float EndSize;

    /// <summary>The speed of rotation in degrees per second, anticlockwise.</summary>
    public Span Spin = 0;

    /// <summary>The initial colour, which is multiplied by the tint.</summary>
    public Color StartTint = Color.White;

    /// <summary>The colour at the end, which is multiplied by the tint.</summary>
    public Color EndTint = Color.Clear;

    /// <summary>Whether particles keep their place in the world when the object moves, as in a trail.</summary>
    public bool StaysBehind;

    public ParticleEnd AtEnd = ParticleEnd.Nothing;

    readonly List<Particle> flying = [];
    float age;   // the seconds since the emission began
    float owed;   // the number of particles that are still to be emitted

    /// <summary>Whether particles are being emitted.</summary>
    public bool IsEmitting { get; private set; }

    /// <summary>The number of particles that exist now.</summary>
    public int Count => flying.Count;

    /// <summary>Starts or restarts the emission.</summary>
    public void Play()
    {
        IsEmitting = true;
        age = 0;
        owed = Burst;
    }

    /// <summary>Ends the emission. Particles that exist already are not removed.</summary>
    public void Stop() => IsEmitting = false;

    protected override void OnEnabled() => Play();

    protected override void OnDisabled()
    {
        Stop();
        flying.Clear();
    }

    protected override void OnUpdate()
    {
        var seconds = Scene.Clock.Delta;
        Fly(seconds);
        if (IsEmitting) Emit(seconds);
        if (IsEmitting || flying.Count > 0 || AtEnd != ParticleEnd.Destroy) return;
        Object.Destroy();
    }

    void Emit(float seconds)
    {
        age += seconds;
        owed += Rate * seconds;
        for (; owed >= 1; owed--)
            if (flying.Count < Most) flying.Add(Launch());
        if (age < Duration) return;
        age -= Duration;
        owed += Burst;
        IsEmitting = Loops;
    }

    Particle Launch()
    {
        var area = Transform.Rect;
        var place = area.Min + area.Size * new Vector2(SharedRandom.Generator.NextSingle(), SharedRandom.Generator.NextSingle());
        var (speed, angle) = (Speed.Pick(), Direction.Pick() * MathF.PI / 180);
        var velocity = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * speed;
        return new()
        {
            Origin = StaysBehind ? Transform.Position : default,
            Place = place,
            Velocity = velocity,
            Life = Math.Max(Life.Pick(), .01f),
            Size = StartSize.Pick(),
            Spin = Spin.Pick(),
        };
    }

    void Fly(float seconds)
    {
        var all = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(flying);
        var left = 0;
        for (var i = 0; i < all.Length; i++)
        {
            var one = all[i];
            one.Age += seconds;
            if (one.Age >= one.Life) continue;
            one.Velocity += Gravity * seconds;
            one.Place += one.Velocity * seconds;
            one.Angle += one.Spin * seconds;
            all[left++] = one;
        }
        flying.RemoveRange(left, flying.Count - left);
    }

    /// <summary>The area that the particles cover now, which also determines the size of a faded group around them.</summary>
    protected internal override SKRect Bounds
    {
        get
        {
            if (flying.Count == 0 || Sprite is not { } sprite) return SKRect.Empty;
            var (rect, toLocal) = (Transform.Rect, ToLocal);
            Vector2 low = new(float.MaxValue), high = new(float.MinValue);
            foreach (ref readonly var one in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(flying))
            {
                var place = PlaceOf(one, toLocal);
                var reach = new Vector2((sprite.Size.Length() / 2 + sprite.Overhang) * one.Size * Math.Max(1, EndSize));
                (low, high) = (Vector2.Min(low, place - reach), Vector2.Max(high, place + reach));
            }
            return new(low.X - rect.X, rect.MaxY - high.Y, high.X - rect.X, rect.MaxY - low.Y);
        }
    }

    protected internal override void Draw(Painter painter)
    {
        if (Sprite is not { } sprite) return;
        var (rect, toLocal, tint) = (Transform.Rect, ToLocal, painter.Tint);
        foreach (ref readonly var one in System.Runtime.InteropServices.CollectionsMarshal.AsSpan(flying))
        {
            var t = one.Age / one.Life;
            var size = one.Size * (1 + (EndSize - 1) * t);
            if (size <= 0) continue;
            var place = PlaceOf(one, toLocal);
            // The colour changes in steps. Otherwise every particle would need its own filter in every frame.
            painter.Tint = tint * Color.Lerp(StartTint, EndTint, MathF.Round(t * 6) / 6).WithAlpha(StartTint.A + (EndTint.A - StartTint.A) * t);
            painter.Draw(sprite, place.X - rect.X, rect.MaxY - place.Y, size, one.Angle);
        }
        painter.Tint = tint;
    }

    /// <summary>Converts from the world's coordinates to the object's. Only set if particles stay behind.</summary>
    Matrix4x4 ToLocal => StaysBehind && Matrix4x4.Invert(Transform.ToWorld, out var toLocal) ? toLocal : default;

    Vector2 PlaceOf(in Particle one, in Matrix4x4 toLocal)
    {
        if (!StaysBehind) return one.Place;
        var behind = Vector3.Transform(one.Origin, toLocal);
        return one.Place + new Vector2(behind.X, behind.Y);
    }

    struct Particle
    {
        /// <summary>The position of the object when the particle was emitted. Only set if particles stay behind.</summary>
        public Vector3 Origin;

        /// <summary>The position relative to the object or, if particles stay behind, to <see cref="Origin"/>.</summary>
        public Vector2 Place;

        /// <summary>In units per second.</summary>
        public Vector2 Velocity;

        /// <summary>The seconds since the particle was emitted.</summary>
        public float Age;

        /// <summary>The age in seconds at which the particle disappears.</summary>
        public float Life;

        /// <summary>The initial size, relative to that of the sprite.</summary>
        public float Size;

        /// <summary>The speed of rotation in degrees per second, anticlockwise.</summary>
        public float Spin;

        /// <summary>The current rotation in degrees, anticlockwise.</summary>
        public float Angle;
    }
}
