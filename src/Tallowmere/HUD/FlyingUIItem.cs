using System.Globalization;
using System.Numerics;
using Tallowmere.Util.Effects;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>An icon that can fly across the screen in an arc. After the flight its trail of particles remains until the last one has faded.</summary>
public class FlyingUIItem : Component
{
    /// <summary>The duration and easing of the flight, and of the fading during it.</summary>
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

    /// <summary>Starts a flight, and stops the previous one.</summary>
    /// <param name="fromPosition">The starting point, in the world.</param>
    /// <param name="toPosition">The end point, in the world.</param>
    /// <param name="settings">The duration and easing.</param>
    /// <param name="destroyOnComplete">Whether to destroy the object after the flight.</param>
    /// <param name="camera">If not null, a starting point outside this camera's view is moved to the edge of the view.</param>
    /// <returns>The animation, to which callers can add steps.</returns>
    public Sequence SetupFlightPath(Vector3 fromPosition, Vector3 toPosition, TweenSettings settings, bool destroyOnComplete, Camera? camera)
    {
        var path = CalculateFlightPath(camera, fromPosition, toPosition);
        Transform.Position = path[0];
        Object.SetActive(true);
        Sequence?.Kill();
        Sequence = new Sequence(this).Append(Transform.PassThrough(path, settings.PositionDuration).Ease(settings.PositionEasing).OnComplete(() =>
        {
            DetachTrail();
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

    void DetachTrail()
    {
        if (Object.GetBelow<Particles>() is not { } trail || trail.Object == Object) return;
        trail.Transform.SetParent(Transform.Parent);
        trail.Stop();
        trail.Object.Get<DisableAfterTime>()?.SetDelay(trail.Duration);
        orphanedParticleSystem = trail;
    }

    /// <summary>Attaches the trail that the last flight has left behind to this object again.</summary>
    protected void ReattachTrail()
    {
        if (orphanedParticleSystem.OrNull() is not { } trail) return;
        orphanedParticleSystem = null;
        trail.Transform.SetParent(Transform);
        trail.Transform.LocalPosition = Vector3.Zero;
        trail.Object.SetActive(true);
        trail.Play();
        trail.Object.Get<DisableAfterTime>()?.Clear();
    }

    protected override void OnEnabled() => ReattachTrail();

    /// <summary>Stops the flight at the current position.</summary>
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
