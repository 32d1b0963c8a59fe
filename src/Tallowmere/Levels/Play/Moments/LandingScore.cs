using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>The score in the header. It shows the level's counter less the points that still fly towards it, and swells when some land.</summary>
public sealed class LandingScore : Component
{
    const float Growth = .28f;

    /// <summary>The number begins to swell this share of the way up, since its points hit it.</summary>
    const float Impact = .375f;

    [Cloned] internal CounterTextController _number = null!;
    [Cloned] internal WayToStars _stars = null!;

    /// <summary>The light behind the number.</summary>
    [Cloned] internal Picture _light = null!;

    float since = 1, seconds = 1;

    /// <summary>Points that the rules have counted, and the header does not show yet.</summary>
    public int Flying { get; private set; }

    /// <summary>Takes points off the header. Whoever calls it also calls <see cref="Land"/> for them, whatever happens.</summary>
    public void Hold(int points) => Show(Flying + points);

    /// <summary>Adds points to the header.</summary>
    /// <param name="points">As many as were held.</param>
    /// <param name="swelling">For how many milliseconds the number swells.</param>
    public void Land(int points, float swelling = 100)
    {
        Show(Flying - points);
        (since, seconds) = (0, swelling / 1000);
    }

    protected override void OnCreated() => _light.Enabled = false;

    protected override void OnUpdate()
    {
        if (since >= seconds) return;
        since += Scene.Clock.Delta;
        var swell = since >= seconds ? 0 : Moment.Hill(Impact + (1 - Impact) * since / seconds);
        _number.Transform.LocalScale = new(1 + Growth * swell);
        _light.Enabled = swell > 0;
        _light.Tint = _light.Tint.WithAlpha(swell);
    }

    void Show(int flying) => Flying = _number.Withheld = _stars.Withheld = flying;
}
