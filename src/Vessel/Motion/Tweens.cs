using System.Numerics;
using Vessel.Drawing;
using Vessel.Sound;

namespace Vessel.Motion;

/// <summary>Everything that can be moved, and how: <c>tile.MoveLocalTo(place, .3f).Ease(Ease.OutBack)</c>.</summary>
public static class Tweens
{
    static readonly Property<Transform, Vector3> place = new(static t => t.LocalPosition, static (t, value) => t.LocalPosition = value, Vector3.Add);
    static readonly Property<Transform, Vector3> scale = new(static t => t.LocalScale, static (t, value) => t.LocalScale = value, Vector3.Add);
    static readonly Property<Transform, float> angle = new(static t => t.LocalAngle, static (t, value) => t.LocalAngle = value, Sum);
    static readonly Property<Visual, Color> tint = new(static v => v.Tint, static (v, value) => v.Tint = value, static (value, _) => value);
    static readonly Property<Visual, float> opacity = new(static v => v.Tint.A, static (v, value) => v.Tint = v.Tint.WithAlpha(value), Sum);
    static readonly Property<CanvasGroup, float> groupOpacity = new(static g => g.Alpha, static (g, value) => g.Alpha = value, Sum);
    static readonly Property<Picture, float> fill = new(static p => p.FillAmount, static (p, value) => p.FillAmount = value, Sum);
    static readonly Property<SoundSource, float> volume = new(static s => s.Volume, static (s, value) => s.Volume = value, Sum);

    // ---- Places ----

    public static Tween MoveTo(this Transform item, Vector3 world, float seconds) =>
        Travel(item, seconds, from => t => Vector3.Lerp(from, world, t));

    /// <summary>
    /// Moves something as large as a screen. It keeps a distance of whole pixels to where it will rest: so everything on it is copied pixel
    /// by pixel in the slow parts of the way, too, which is several times as fast as between pixels.
    /// </summary>
    public static Tween SlideTo(this Transform item, Vector3 world, float seconds) => Travel(item, seconds, from => t =>
    {
        var left = Vector3.Lerp(from, world, t) - world;
        return world + (Camera.Showing(item.Object) is { } camera ? new(camera.InWholePixels(new(left.X, left.Y)), left.Z) : left);
    });

    public static Tween MoveLocalTo(this Transform item, Vector3 local, float seconds) => Glide(item, seconds, place, local, Vector3.Lerp);

    public static Tween ScaleTo(this Transform item, Vector3 to, float seconds) => Glide(item, seconds, scale, to, Vector3.Lerp);

    /// <summary>The scale that an object will have when nothing moves it any more.</summary>
    internal static Vector3 ScaleAhead(this Transform item) => Scene.Current.Tweens.GoalOf(item, scale);

    /// <summary>Turns to an angle in degrees, anticlockwise.</summary>
    public static Tween RotateTo(this Transform item, float to, float seconds) => Glide(item, seconds, angle, to, float.Lerp);

    /// <summary>Flies through the world on a cubic Bézier curve.</summary>
    public static Tween CurveTo(this Transform item, Vector3 to, Vector3 controlA, Vector3 controlB, float seconds) =>
        Travel(item, seconds, from => Route.Bezier(from, controlA, controlB, to).At);

    /// <summary>Flies through the world past all points, on a smooth curve. The first may be where it is already.</summary>
    public static Tween PassThrough(this Transform item, IReadOnlyList<Vector3> points, float seconds) =>
        Travel(item, seconds, from => Route.Through([from, .. Vector3.DistanceSquared(from, points[0]) < 1e-6f && points.Count > 1 ? points.Skip(1) : points]).At);

    // ---- Swings: out of the place and back ----

    /// <param name="item">What swells.</param>
    /// <param name="punch">How much is added to the scale at the first swing.</param>
    /// <param name="seconds">How long it takes in all.</param>
    /// <param name="vibrato">Swings in a second; there is always one.</param>
    /// <param name="elasticity">How far it swings to the other side, from 0 to 1.</param>
    public static Tween PunchScale(this Transform item, Vector3 punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        Punch(item, scale, punch, seconds, vibrato, elasticity);

    /// <summary>The same with the place: it is pushed so far in local units, and swings back.</summary>
    public static Tween PunchPosition(this Transform item, Vector3 punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        Punch(item, place, punch, seconds, vibrato, elasticity);

    /// <summary>Moves it out of its place by what a function returns for the share of the time, from 0 to 1.</summary>
    public static Tween SwingPosition(this Transform item, float seconds, Func<float, Vector3> offset) => Add(new Swing<Vector3>(item, seconds, place, offset));

    /// <param name="item">What shakes.</param>
    /// <param name="seconds">For how long.</param>
    /// <param name="strength">How far, in local units.</param>
    /// <param name="vibrato">Shakes in a second; there is always one.</param>
    /// <param name="randomness">How much the directions scatter, in degrees; 0 is to and fro.</param>
    /// <param name="fadesOut">Whether it calms down towards the end.</param>
    public static Tween ShakePosition(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Add(new Swing<Vector3>(item, seconds, place, t => new(shakes.At(t), 0)));
    }

    /// <summary>Shakes the angle; the strength is in degrees.</summary>
    public static Tween ShakeRotation(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Add(new Swing<float>(item, seconds, angle, t => shakes.At(t).X));
    }

    public static Tween ShakeScale(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Add(new Swing<Vector3>(item, seconds, scale, t => new(shakes.At(t), 0)));
    }

    // ---- Looks and sounds ----

    public static Tween FadeTo(this Visual item, float alpha, float seconds) => Glide(item, seconds, opacity, alpha, float.Lerp);

    public static Tween FadeTo(this CanvasGroup item, float alpha, float seconds) => Glide(item, seconds, groupOpacity, alpha, float.Lerp);

    public static Tween ColorTo(this Visual item, Color color, float seconds) => Glide(item, seconds, tint, color, Color.Lerp);

    public static Tween FillTo(this Picture item, float amount, float seconds) => Glide(item, seconds, fill, amount, float.Lerp);

    public static Tween VolumeTo(this SoundSource item, float to, float seconds) => Glide(item, seconds, volume, to, float.Lerp);

    // ---- Anything else ----

    /// <summary>Lets a number glide, for a count that runs up and the like.</summary>
    public static Tween Number(object? target, float from, float to, float seconds, Action<float> write) => Add(new Count(target, seconds, from, to, write));

    /// <summary>Calls something later, unless the target is gone by then. It does not heed the time scale.</summary>
    public static Tween Later(object? target, float seconds, Action action) => Add(new Pause(target, seconds)).InRealTime().OnComplete(action);

    // ---- How ----

    static Tween Add(Tween tween) => Scene.Current.Tweens.Add(tween);

    static Tween Glide<T>(object item, float seconds, Property<T> property, T to, Func<T, T, float, T> mix) =>
        Add(new Glide<T>(item, seconds, property, from => t => mix(from, to, t)));

    /// <summary>Glides along a way in the world, whatever the parent does meanwhile.</summary>
    static Tween Travel(Transform item, float seconds, Func<Vector3, Func<float, Vector3>> plan) => Add(new Glide<Vector3>(item, seconds, place, from =>
    {
        var way = plan(item.Parent?.ToWorldPoint(from) ?? from);
        return t => item.Parent?.ToLocal(way(t)) ?? way(t);
    }));

    static float Sum(float a, float b) => a + b;

    static Tween Punch(Transform item, Property<Transform, Vector3> property, Vector3 punch, float seconds, int vibrato, float elasticity)
    {
        var swings = Swings(seconds, vibrato);
        return Add(new Swing<Vector3>(item, seconds, property, t =>
        {
            var along = t * swings;
            var swing = (int)along;
            var left = 1 - swing / (float)swings;
            var height = MathF.Sin(along * MathF.PI) * left * left;   // calms down soon, and settles gently
            return punch * (swing % 2 == 0 ? height : height * elasticity);
        }));
    }

    static int Swings(float seconds, int vibrato) => Math.Max(1, (int)MathF.Round(vibrato * seconds));

    /// <summary>A row of places around the middle, each roughly across from the one before.</summary>
    sealed class Shakes
    {
        readonly Vector2[] stops;

        public Shakes(float seconds, float strength, int vibrato, float randomness, bool fadesOut)
        {
            stops = new Vector2[Swings(seconds, vibrato) + 2];   // the first and the last are the middle
            var angle = Chance.Generator.NextSingle() * 360;
            for (var i = 1; i < stops.Length - 1; i++)
            {
                var reach = fadesOut ? strength * (1 - (i - 1) / (float)(stops.Length - 2)) : strength;
                var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
                stops[i] = new(cos * reach, sin * reach);
                angle += 180 + (Chance.Generator.NextSingle() * 2 - 1) * randomness;
            }
        }

        public Vector2 At(float t)
        {
            var along = Math.Clamp(t, 0, 1) * (stops.Length - 1);
            var at = Math.Min((int)along, stops.Length - 2);
            return Vector2.Lerp(stops[at], stops[at + 1], Easing.At(Ease.InOutQuad, along - at));
        }
    }
}
