using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// A number in the header. It shows a counter of the level without the amount that is still flying towards it, and swells when some of that arrives.
/// </summary>
public sealed class LandingCounter : Component
{
    /// <summary>The point of the curve, from 0 to 1, at which the swelling starts. It is not 0, so that the number jumps as if it were hit.</summary>
    const float Impact = .375f;

    [Cloned] internal CounterTextController _number = null!;

    /// <summary>The progress bar for the stars that are earned with this counter; null if there is none.</summary>
    [Cloned] internal StarProgressBar? _stars;

    /// <summary>The object that is enlarged while the number swells.</summary>
    [Cloned] internal Transform _swelling = null!;
    /// <summary>How much larger that object becomes, as a share of its size.</summary>
    [Cloned] internal float _growth = .28f;

    /// <summary>The light behind the number.</summary>
    [Cloned] internal Picture _light = null!;

    /// <summary>The seconds since the number began to swell.</summary>
    float since = 1;
    /// <summary>How long the number swells, in seconds.</summary>
    float seconds = 1;

    /// <summary>The value of the counter in the game state.</summary>
    public int Counted => _number.Counted;

    /// <summary>The amount that the rules have counted, but the header does not show yet.</summary>
    public int Flying { get; private set; }

    /// <summary>
    /// Subtracts an amount from the number in the header. The caller must pass the same amount to <see cref="Release"/> later, whatever happens.
    /// </summary>
    public void Hold(int amount) => Show(Flying + amount);

    /// <summary>Adds an amount that was held to the number in the header.</summary>
    /// <param name="amount">The amount that was passed to <see cref="Hold"/>.</param>
    /// <param name="swelling">For how many milliseconds the number swells.</param>
    public void Release(int amount, float swelling = 100)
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
