using System.Globalization;
using System.Numerics;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Something that can fly over the screen in an arc. Its trail stays behind at the end, until the last spark has gone out.</summary>
public class FlyingUIItem : Component
{
    /// <summary>How it flies, and how it fades on the way.</summary>
    public sealed record TweenSettings
    {
        public static readonly TweenSettings Defaults = new();

        public Ease PositionEasing { get; init; } = Ease.InCubic;
        public float PositionDuration { get; init; } = 1;
        public Ease AlphaEasing { get; init; } = Ease.InCubic;
        public float AlphaDuration { get; init; } = .2f;
        public float AlphaDelay { get; init; } = .8f;
    }

    [Cloned] internal Picture? _icon;
    [Cloned] internal Text? _amount;
    Particles? orphanedParticleSystem;

    public Sequence? Sequence { get; private set; }

    public void Setup(string iconPath, int amount)
    {
        if (_icon.Exists()) _icon.Sprite = Sprite.At(iconPath);
        if (_amount.Exists()) _amount.Content = amount.ToString(CultureInfo.InvariantCulture);
    }

    // ---- The flight ----

    /// <param name="fromPosition">Where it begins, in the world.</param>
    /// <param name="toPosition">Where it ends.</param>
    /// <param name="settings">How it flies.</param>
    /// <param name="destroyOnComplete">Whether its object ends with it.</param>
    /// <param name="camera">If given, whatever comes from beyond what this camera sees comes in at the edge.</param>
    /// <returns>The flight, to which more can be added.</returns>
    public Sequence SetupFlightPath(Vector3 fromPosition, Vector3 toPosition, TweenSettings settings, bool destroyOnComplete, Camera? camera)
    {
        var path = CalculateFlightPath(camera, fromPosition, toPosition);
        Transform.Position = path[0];
        Object.SetActive(true);
        Sequence?.Kill();
        Sequence = new Sequence(this).Append(Transform.PassThrough(path, settings.PositionDuration).Ease(settings.PositionEasing).OnComplete(() =>
        {
            LeaveTrail();
            if (destroyOnComplete) Object.Destroy();
        }));
        if (Object.Get<CanvasGroup>() is { } group) Sequence.Join(group.FadeTo(0, settings.AlphaDuration).Ease(settings.AlphaEasing).After(settings.AlphaDelay));
        return Sequence;
    }

    public static Vector3[] CalculateFlightPath(Camera? camera, Vector3 from, Vector3 to)
    {
        var control = (new Vector3(to.X, from.Y, from.Z) + (from + to) / 2) / 2;
        if (camera is not null)
        {
            var (seen, screen) = (camera.WorldToScreen(from), camera.Scene.ScreenSize);
            var inside = Vector2.Clamp(new(seen.X, seen.Y), Vector2.Zero, screen);
            if (inside != new Vector2(seen.X, seen.Y))
            {
                var depth = camera.WorldToScreen(to).Z;
                (from, control) = (camera.ScreenToWorld(new(inside, depth)), camera.ScreenToWorld(new(screen / 2, depth)));
            }
        }
        return [from, control, to];
    }

    // ---- The trail ----

    void LeaveTrail()
    {
        if (Object.GetBelow<Particles>() is not { } trail || trail.Object == Object) return;
        trail.Transform.SetParent(Transform.Parent);
        trail.Stop();
        trail.Object.Get<DisableAfterTime>()?.SetDelay(trail.Duration);
        orphanedParticleSystem = trail;
    }

    /// <summary>Brings the trail of the last flight home.</summary>
    protected void TakeBackTrail()
    {
        if (orphanedParticleSystem.OrNull() is not { } trail) return;
        orphanedParticleSystem = null;
        trail.Transform.SetParent(Transform);
        trail.Transform.LocalPosition = Vector3.Zero;
        trail.Object.SetActive(true);
        trail.Play();
        trail.Object.Get<DisableAfterTime>()?.Clear();
    }

    protected override void OnEnabled() => TakeBackTrail();

    /// <summary>Ends the flight where it is.</summary>
    public void Cleanup()
    {
        Sequence?.Kill();
        Sequence = null;
    }

    protected override void OnDestroyed()
    {
        Cleanup();
        orphanedParticleSystem.OrNull()?.Object.Destroy();
    }
}
