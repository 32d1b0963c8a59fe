using System.Numerics;
using Vessel.Drawing;
using Vessel.Sound;

namespace Vessel.Motion;

/// <summary>Everything that can be moved, and how: <c>tile.MoveLocalTo(place, .3f).Ease(Ease.OutBack)</c>.</summary>
public static class Tweens
{
    static TweenRunner Runner => Scene.Current.Tweens;

    // ---- Places ----

    public static Tween MoveTo(this Transform item, Vector3 world, float seconds) =>
        Runner.Add(new Glide<Vector3>(item, seconds, () => item.Position, value => item.Position = value, Vector3.Lerp, world));

    public static Tween MoveLocalTo(this Transform item, Vector3 local, float seconds) =>
        Runner.Add(new Glide<Vector3>(item, seconds, () => item.LocalPosition, value => item.LocalPosition = value, Vector3.Lerp, local));

    public static Tween ScaleTo(this Transform item, Vector3 scale, float seconds) =>
        Runner.Add(new Glide<Vector3>(item, seconds, () => item.LocalScale, value => item.LocalScale = value, Vector3.Lerp, scale));

    /// <summary>Turns to an angle in degrees, anticlockwise.</summary>
    public static Tween RotateTo(this Transform item, float angle, float seconds) =>
        Runner.Add(new Glide<float>(item, seconds, () => item.LocalAngle, value => item.LocalAngle = value, float.Lerp, angle));

    /// <summary>Flies through the world on a cubic Bézier curve.</summary>
    public static Tween CurveTo(this Transform item, Vector3 to, Vector3 controlA, Vector3 controlB, float seconds) =>
        Runner.Add(new Glide<Vector3>(item, seconds, () => item.Position, value => item.Position = value, (from, _, t) =>
        {
            var rest = 1 - t;
            return rest * rest * rest * from + 3 * rest * rest * t * controlA + 3 * rest * t * t * controlB + t * t * t * to;
        }, to));

    /// <summary>Flies through the world past all points, on a smooth curve.</summary>
    public static Tween PassThrough(this Transform item, IReadOnlyList<Vector3> points, float seconds) =>
        Runner.Add(new Glide<Vector3>(item, seconds, () => item.Position, value => item.Position = value, (from, _, t) =>
        {
            var along = Math.Clamp(t, 0, 1) * points.Count;
            var leg = Math.Min((int)along, points.Count - 1);
            return CatmullRom(At(leg - 1), At(leg), At(leg + 1), At(leg + 2), along - leg);
            Vector3 At(int index) => index <= 0 ? from : points[Math.Min(index, points.Count) - 1];
        }, points[^1]));

    // ---- Swings: out of the place and back ----

    /// <param name="item">What swells.</param>
    /// <param name="punch">How much is added to the scale at the first swing.</param>
    /// <param name="seconds">How long it takes in all.</param>
    /// <param name="vibrato">Swings in a second; there is always one.</param>
    /// <param name="elasticity">How far it swings to the other side, from 0 to 1.</param>
    public static Tween PunchScale(this Transform item, Vector3 punch, float seconds, int vibrato = 10, float elasticity = 1)
    {
        var swings = Swings(seconds, vibrato);
        return Runner.Add(new Swing<Vector3>(item, seconds, () => item.LocalScale, value => item.LocalScale = value, (home, t) =>
        {
            var along = t * swings;
            var swing = (int)along;
            var height = MathF.Sin(along * MathF.PI) * (1 - swing / (float)swings);
            return home + punch * (swing % 2 == 0 ? height : height * elasticity);
        }));
    }

    /// <param name="item">What shakes.</param>
    /// <param name="seconds">For how long.</param>
    /// <param name="strength">How far, in local units.</param>
    /// <param name="vibrato">Shakes in a second; there is always one.</param>
    /// <param name="randomness">How much the directions scatter, in degrees; 0 is to and fro.</param>
    /// <param name="fadesOut">Whether it calms down towards the end.</param>
    public static Tween ShakePosition(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Runner.Add(new Swing<Vector3>(item, seconds, () => item.LocalPosition, value => item.LocalPosition = value, (home, t) => home + new Vector3(shakes.At(t), 0)));
    }

    /// <summary>Shakes the angle; the strength is in degrees.</summary>
    public static Tween ShakeRotation(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Runner.Add(new Swing<float>(item, seconds, () => item.LocalAngle, value => item.LocalAngle = value, (home, t) => home + shakes.At(t).X));
    }

    public static Tween ShakeScale(this Transform item, float seconds, float strength, int vibrato = 10, float randomness = 90, bool fadesOut = true)
    {
        var shakes = new Shakes(seconds, strength, vibrato, randomness, fadesOut);
        return Runner.Add(new Swing<Vector3>(item, seconds, () => item.LocalScale, value => item.LocalScale = value, (home, t) => home + new Vector3(shakes.At(t), 0)));
    }

    // ---- Looks ----

    public static Tween FadeTo(this Visual item, float alpha, float seconds) =>
        Runner.Add(new Glide<float>(item, seconds, () => item.Tint.A, value => item.Tint = item.Tint.WithAlpha(value), float.Lerp, alpha));

    public static Tween FadeTo(this CanvasGroup item, float alpha, float seconds) =>
        Runner.Add(new Glide<float>(item, seconds, () => item.Alpha, value => item.Alpha = value, float.Lerp, alpha));

    public static Tween ColorTo(this Visual item, Color color, float seconds) =>
        Runner.Add(new Glide<Color>(item, seconds, () => item.Tint, value => item.Tint = value, Color.Lerp, color));

    public static Tween FillTo(this Picture item, float amount, float seconds) =>
        Runner.Add(new Glide<float>(item, seconds, () => item.FillAmount, value => item.FillAmount = value, float.Lerp, amount));

    public static Tween VolumeTo(this SoundSource item, float volume, float seconds) =>
        Runner.Add(new Glide<float>(item, seconds, () => item.Volume, value => item.Volume = value, float.Lerp, volume));

    // ---- Anything else ----

    /// <summary>Lets a number glide, for a count that runs up and the like.</summary>
    public static Tween Number(object? target, float from, float to, float seconds, Action<float> write) =>
        Runner.Add(new Glide<float>(target, seconds, () => from, write, float.Lerp, to));

    /// <summary>Calls something later, unless the target is gone by then. It does not heed the time scale.</summary>
    public static Tween Later(object? target, float seconds, Action action) =>
        Runner.Add(new Pause(target, seconds)).InRealTime().OnComplete(action);

    static int Swings(float seconds, int vibrato) => Math.Max(1, (int)MathF.Round(vibrato * seconds));

    static Vector3 CatmullRom(Vector3 a, Vector3 b, Vector3 c, Vector3 d, float t) =>
        .5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);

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
