using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>A progress bar for the stars of a level. Each star lies at the share of the bar at which it is earned.</summary>
public sealed class StarProgressBar : Component
{
    [Cloned] internal Picture _light = null!;

    /// <summary>The pictures of the stars. Their parents are positioned on the bar.</summary>
    [Cloned] internal Picture[] _stars = [];

    /// <summary>Points that are still flying to the score, which the bar does not count yet.</summary>
    public int Withheld;

    Level? level;
    float shown;
    int lit;

    public void Setup(Level level)
    {
        (this.level, shown, lit, _light.FillAmount) = (level, 0, 0, 0);
        var most = (float)Math.Max(1, level.GetPointsForMaxStars());
        for (var i = 0; i < _stars.Length; i++)
        {
            var points = level.GetPointsForStarThreshold(i + 1);
            var place = _stars[i].Object.Parent!;
            place.SetActive(points > 0);
            place.At(points / most, .5f);
            _stars[i].Sprite = Things.StoneStar;
        }
    }

    protected override void OnUpdate()
    {
        if (level is not { Stars: [var first, ..] }) return;
        var state = GameState.GetGameState();
        var earned = state.getCounter(first.Counter) - Withheld;
        if (shown < earned) shown = Math.Min(earned, shown + Math.Max(8, earned - shown) * 3 * Scene.Clock.Delta);
        _light.FillAmount = Math.Clamp(shown / Math.Max(1, level.GetPointsForMaxStars()), 0, 1);
        if (!level.MayLightStars(state)) return;
        for (; lit < _stars.Length && lit < level.Stars.Count && shown >= level.GetPointsForStarThreshold(lit + 1); lit++)
        {
            _stars[lit].Sprite = Things.Star;
            _stars[lit].Transform.PunchScale(new(.6f), .5f, vibrato: 4, elasticity: .4f);
        }
    }
}
