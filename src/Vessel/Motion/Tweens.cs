using System.Numerics;
using Vessel.Drawing;

namespace Vessel.Motion;

/// <summary>Starts tweens, as in <c>tile.MoveLocalTo(place, .3f).Ease(Ease.OutBack)</c>. The fields at the top list the properties that can be animated.</summary>
public static class Tweens
{
    static readonly Property<Transform, Vector3> place = new(static t => t.LocalPosition, static (t, value) => t.LocalPosition = value, Vector3.Add);
    static readonly Property<Transform, Vector3> scale = new(static t => t.LocalScale, static (t, value) => t.LocalScale = value, Vector3.Add);
    static readonly Property<Transform, float> angle = new(static t => t.LocalAngle, static (t, value) => t.LocalAngle = value, Sum);
    static readonly Property<Visual, float> opacity = new(static v => v.Tint.A, static (v, value) => v.Tint = v.Tint.WithAlpha(value), Sum);
    static readonly Property<CanvasGroup, float> groupOpacity = new(static g => g.Alpha, static (g, value) => g.Alpha = value, Sum);
    static readonly Property<Picture, float> fill = new(static p => p.FillAmount, static (p, value) => p.FillAmount = value, Sum);

    // ---- Positions ----

    public static Tween MoveTo(this Transform item, Vector3 world, float seconds) =>
        Travel(item, seconds, from => t => Vector3.Lerp(from, world, t));

    /// <summary>
    /// Moves an object as large as a screen to a position in the world. Its distance from that position is rounded to whole pixels, so that
    /// everything on it can be copied pixel by pixel, which is several times as fast as drawing between pixels.
    /// </summary>
    public static Tween SlideTo(this Transform item, Vector3 world, float seconds) => Travel(item, seconds, from => t =>
    {
        var left = Vector3.Lerp(from, world, t) - world;
        return world + (Camera.Showing(item.Object) is { } camera ? new(camera.InWholePixels(new(left.X, left.Y)), left.Z) : left);
    });

    public static Tween MoveLocalTo(this Transform item, Vector3 local, float seconds) => Glide(item, seconds, place, local, Vector3.Lerp);

    public static Tween ScaleTo(this Transform item, Vector3 to, float seconds) => Glide(item, seconds, scale, to, Vector3.Lerp);

    /// <summary>Returns the scale that an object will have when its tweens have ended.</summary>
    internal static Vector3 ScaleAhead(this Transform item) => Scene.Current.Tweens.GoalOf(item, scale);

    /// <summary>Rotates an object to an angle in degrees, anticlockwise.</summary>
    public static Tween RotateTo(this Transform item, float to, float seconds) => Glide(item, seconds, angle, to, float.Lerp);

    /// <summary>Moves an object to a position in the world on a cubic Bézier curve.</summary>
    public static Tween CurveTo(this Transform item, Vector3 to, Vector3 controlA, Vector3 controlB, float seconds) =>
        Travel(item, seconds, from => Route.Bezier(from, controlA, controlB, to).At);

    /// <summary>Moves an object through all points in the world on a smooth curve. The first point may be its current position.</summary>
    public static Tween PassThrough(this Transform item, IReadOnlyList<Vector3> points, float seconds) =>
        Travel(item, seconds, from => Route.Through([from, .. Vector3.DistanceSquared(from, points[0]) < 1e-6f && points.Count > 1 ? points.Skip(1) : points]).At);

    // ---- Swings, which return to the original value ----

    /// <summary>Enlarges an object, and lets its scale swing back.</summary>
    /// <param name="item">The object.</param>
    /// <param name="punch">How much the first swing adds to the scale.</param>
    /// <param name="seconds">The whole duration.</param>
    /// <param name="vibrato">The number of swings per second. There is always at least one swing.</param>
    /// <param name="elasticity">How far it swings to the other side, as a share of the path from 0 to 1.</param>
    public static Tween PunchScale(this Transform item, Vector3 punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        Punch(item, scale, punch, seconds, vibrato, elasticity);

    /// <summary>Pushes an object by an offset in local units, and lets it swing back, like <see cref="PunchScale"/>.</summary>
    public static Tween PunchPosition(this Transform item, Vector3 punch, float seconds, int vibrato = 10, float elasticity = 1) =>
        Punch(item, place, punch, seconds, vibrato, elasticity);

    /// <summary>Adds an offset to an object's local position, which a function calculates for a progress from 0 to 1. In the end it is removed again.</summary>
    public static Tween SwingPosition(this Transform item, float seconds, Func<float, Vector3> offset) => Add(new Swing<Vector3>(item, seconds, place, offset));

    /// <summary>Shakes an object's position.</summary>
    /// <param name="item">The object.</param>
    /// <param name="seconds">The duration.</param>
    /// <param name="strength">The greatest distance from the original position, in local units.</param>
    /// <param name="vibrato">The number of shakes per second. There is always at least one shake.</param>
    /// <param name="randomness">How much the directions vary, in degrees; with 0, all shakes are along one line.</param>
    /// <param name="fadesOut">Whether the shakes become weaker towards the end.</param>
    public static Tween ShakePosition(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Add(new Swing<Vector3>(item, seconds, place, t => new(shakes.At(t), 0)));
    }

    /// <summary>Shakes an object's angle, like <see cref="ShakePosition"/>, but with the strength in degrees.</summary>
    public static Tween ShakeRotation(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Add(new Swing<float>(item, seconds, angle, t => shakes.At(t).X));
    }

    /// <summary>Shakes an object's scale, like <see cref="ShakePosition"/>, but with the strength as a change of scale.</summary>
    public static Tween ShakeScale(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Add(new Swing<Vector3>(item, seconds, scale, t => new(shakes.At(t), 0)));
    }

    // ---- Looks and sounds ----

    public static Tween FadeTo(this Visual item, float alpha, float seconds) => Glide(item, seconds, opacity, alpha, float.Lerp);

    public static Tween FadeTo(this CanvasGroup item, float alpha, float seconds) => Glide(item, seconds, groupOpacity, alpha, float.Lerp);

    public static Tween FillTo(this Picture item, float amount, float seconds) => Glide(item, seconds, fill, amount, float.Lerp);

    // ---- Anything else ----

    /// <summary>Passes a number that changes gradually to a callback, for a counter that runs up for example.</summary>
    public static Tween Number(object? target, float from, float to, float seconds, Action<float> write) => Add(new Count(target, seconds, from, to, write));

    /// <summary>Calls an action after a delay in real time, unless the target is destroyed by then.</summary>
    public static Tween Later(object? target, float seconds, Action action) => Add(new Pause(target, seconds)).InRealTime().OnComplete(action);

    // ---- Implementation ----

    static Tween Add(Tween tween) => Scene.Current.Tweens.Add(tween);

    static Tween Glide<T>(object item, float seconds, Property<T> property, T to, Func<T, T, float, T> mix) =>
        Add(new Glide<T>(item, seconds, property, from => t => mix(from, to, t)));

    /// <summary>Moves an object along a path in world coordinates, even if its parent moves meanwhile.</summary>
    static Tween Travel(Transform item, float seconds, Func<Vector3, Func<float, Vector3>> plan) => Add(new Glide<Vector3>(item, seconds, place, from =>
    {
        var path = plan(item.Parent?.ToWorldPoint(from) ?? from);
        return t => item.Parent?.ToLocal(path(t)) ?? path(t);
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
            var height = MathF.Sin(along * MathF.PI) * left * left;   // falls quickly at first, and slowly towards the end
            return punch * (swing % 2 == 0 ? height : height * elasticity);
        }));
    }

    static int Swings(float seconds, int vibrato) => Math.Max(1, (int)MathF.Round(vibrato * seconds));

    /// <summary>A series of random offsets around (0, 0), each roughly opposite to the one before.</summary>
    sealed class Shakes
    {
        readonly Vector2[] stops;

        public Shakes(float seconds, float strength, int vibrato, float randomness, bool fadesOut)
        {
            stops = new Vector2[Swings(seconds, vibrato) + 2];   // the first and the last are (0, 0)
            var angle = SharedRandom.Generator.NextSingle() * 360;
            for (var i = 1; i < stops.Length - 1; i++)
            {
                var reach = fadesOut ? strength * (1 - (i - 1) / (float)(stops.Length - 2)) : strength;
                var (sin, cos) = MathF.SinCos(angle * MathF.PI / 180);
                stops[i] = new(cos * reach, sin * reach);
                angle += 180 + (SharedRandom.Generator.NextSingle() * 2 - 1) * randomness;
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
