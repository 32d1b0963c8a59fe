using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>A number in the header. It shows the level's counter less what still flies towards it, and swells when some of that lands.</summary>
public sealed class LandingCounter : Component
{
    /// <summary>Where the swelling begins on its curve, from 0 to 1. Not at 0, so that the number jumps as if it were hit.</summary>
    const float Impact = .375f;

    [Cloned] internal CounterTextController _number = null!;

    /// <summary>The stars that are earned with it, if any.</summary>
    [Cloned] internal WayToStars? _stars;

    /// <summary>What swells, and by which share.</summary>
    [Cloned] internal Transform _swelling = null!;
    [Cloned] internal float _growth = .28f;

    /// <summary>The light behind the number.</summary>
    [Cloned] internal Picture _light = null!;

    float since = 1, seconds = 1;

    /// <summary>The counter's value by the rules.</summary>
    public int Counted => _number.Counted;

    /// <summary>What the rules have counted, and the header does not show yet.</summary>
    public int Flying { get; private set; }

    /// <summary>Takes an amount off the header. Whoever calls it also calls <see cref="Land"/> for that, whatever happens.</summary>
    public void Hold(int amount) => Show(Flying + amount);

    /// <summary>Adds an amount to the header.</summary>
    /// <param name="amount">As much as was held.</param>
    /// <param name="swelling">For how many milliseconds the number swells.</param>
    public void Land(int amount, float swelling = 100)
    {
        Show(Flying - amount);
        (since, seconds) = (0, swelling / 1000);
    }

    protected override void OnCreated() => _light.Enabled = false;

    protected override void OnUpdate()
    {
        if (since >= seconds) return;
        since += Scene.Clock.Delta;
        var swell = since >= seconds ? 0 : Moment.Hill(Impact + (1 - Impact) * since / seconds);
        _swelling.LocalScale = new(1 + _growth * swell);
        _light.Enabled = swell > 0;
        _light.Tint = _light.Tint.WithAlpha(swell);
    }

    void Show(int flying)
    {
        Flying = _number.Withheld = flying;
        _stars?.Withheld = flying;
    }
}
