using System.Numerics;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>A number between two ends, picked anew each time.</summary>
public readonly record struct Span(float From, float To)
{
    public Span(float always) : this(always, always) { }

    public float Pick() => From + (To - From) * Chance.Generator.NextSingle();

    public static implicit operator Span(float always) => new(always);
}

/// <summary>What becomes of an object whose particles are all gone.</summary>
public enum ParticleEnd { Nothing, Destroy }

/// <summary>Lets many small pictures fly out of its object's rectangle: sparks, dust, confetti.</summary>
public sealed class Particles : Visual
{
    /// <summary>What flies. Its size is that of the sprite times <see cref="StartSize"/>.</summary>
    public Sprite? Sprite;

    /// <summary>How long new ones come, in scaled seconds.</summary>
    public float Duration = 1;

    /// <summary>Whether it begins again after its duration, until it is stopped.</summary>
    public bool Loops;

    /// <summary>How many come in a second, and how many at once at the beginning.</summary>
    public float Rate = 20;
    public int Burst;

    /// <summary>The most that fly at the same time.</summary>
    public int Most = 200;

    /// <summary>How long each lives, in seconds.</summary>
    public Span Life = new(.6f, 1.2f);

    /// <summary>Units in a second, and the direction in degrees, anticlockwise from the right.</summary>
    public Span Speed = new(100, 300);
    public Span Direction = new(0, 360);

    public Vector2 Gravity;

    /// <summary>Size and turning at the start; the size at the end is a share of it.</summary>
    public Span StartSize = new(.5f, 1);
    public float EndSize;
    public Span Spin = 0;

    /// <summary>Colours over its life, on top of the tint.</summary>
    public Color StartTint = Color.White, EndTint = Color.Clear;

    /// <summary>Whether those that fly stay behind when the object moves on, as a trail does.</summary>
    public bool StaysBehind;

    public ParticleEnd AtEnd = ParticleEnd.Nothing;

    readonly List<Particle> flying = [];
    float age, owed;

    /// <summary>Whether new ones still come.</summary>
    public bool IsEmitting { get; private set; }

    /// <summary>How many are in the air.</summary>
    public int Count => flying.Count;

    /// <summary>Begins, or begins again.</summary>
    public void Play()
    {
        (IsEmitting, age, owed) = (true, 0, Burst);
    }

    /// <summary>No new ones come; those that fly end their lives.</summary>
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
        var place = area.Min + area.Size * new Vector2(Chance.Generator.NextSingle(), Chance.Generator.NextSingle());
        var (speed, angle) = (Speed.Pick(), Direction.Pick() * MathF.PI / 180);
        var velocity = new Vector2(MathF.Cos(angle), MathF.Sin(angle)) * speed;
        return new()
        {
            Origin = StaysBehind ? Transform.Position : default,
            Place = place, Velocity = velocity, Life = Math.Max(Life.Pick(), .01f), Size = StartSize.Pick(), Spin = Spin.Pick(),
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

    /// <summary>What those in the air cover now: a faded group that they belong to is as large as that.</summary>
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
            // The colour changes in steps, or every particle would need a filter of its own in every frame.
            painter.Tint = tint * Color.Lerp(StartTint, EndTint, MathF.Round(t * 6) / 6).WithAlpha(StartTint.A + (EndTint.A - StartTint.A) * t);
            painter.Draw(sprite, place.X - rect.X, rect.MaxY - place.Y, size, one.Angle);
        }
        painter.Tint = tint;
    }

    /// <summary>From the world to here, for those that stay behind.</summary>
    Matrix4x4 ToLocal => StaysBehind && Matrix4x4.Invert(Transform.ToWorld, out var toLocal) ? toLocal : default;

    Vector2 PlaceOf(in Particle one, in Matrix4x4 toLocal)
    {
        if (!StaysBehind) return one.Place;
        var behind = Vector3.Transform(one.Origin, toLocal);
        return one.Place + new Vector2(behind.X, behind.Y);
    }

    struct Particle
    {
        /// <summary>Where the object was when it was launched; only for those that stay behind.</summary>
        public Vector3 Origin;
        public Vector2 Place, Velocity;
        public float Age, Life, Size, Spin, Angle;
    }
}
