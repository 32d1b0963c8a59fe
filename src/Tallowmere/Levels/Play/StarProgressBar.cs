using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play;

/// <summary>
/// A progress bar for the stars of a level. Each star lies at the share of the bar at which it is earned. Where points alone do not earn the stars, each
/// one shows what the player has to save or to dig out as well, and it lights up with the win.
/// </summary>
public sealed class StarProgressBar : Component
{
    /// <summary>The opacity of the pictures in stars whose points the player does not have yet.</summary>
    const float Sleeping = .5f;

    [Cloned] internal Picture _light = null!;

    /// <summary>The pictures of the stars. Their parents are positioned on the bar.</summary>
    [Cloned] internal Picture[] _stars = [];

    /// <summary>The pictures in the stars that show what is needed besides points.</summary>
    [Cloned] internal Picture[] _needs = [];

    /// <summary>Points that are still flying to the score, which the bar does not count yet.</summary>
    public int Withheld;

    Level? level;
    /// <summary>The points that the bar shows now. They grow gradually.</summary>
    float shown;
    /// <summary>How many stars the bar has reached.</summary>
    int reached;
    /// <summary>How many of the reached stars are lit.</summary>
    int lit;

    public void Setup(Level level)
    {
        this.level = level;
        shown = 0;
        reached = 0;
        lit = 0;
        _light.FillAmount = 0;
        var most = (float)Math.Max(1, level.GetPointsForMaxStars());
        var needsMore = !level.MayLightStars(GameState.GetGameState());
        for (var i = 0; i < _stars.Length; i++)
        {
            var points = level.GetPointsForStarThreshold(i + 1);
            var place = _stars[i].Object.Parent!;
            place.SetActive(points > 0);
            place.At(points / most, .5f);
            _stars[i].Sprite = Things.StoneStar;
            _needs[i].Object.SetActive(needsMore);
            _needs[i].Sprite = level.InitCounters.ContainsKey("allTreasures") ? Things.Gem : Things.Flame;
            _needs[i].Tint = Color.White.WithAlpha(Sleeping);
        }
    }

    protected override void OnUpdate()
    {
        if (level is not { Stars: [var first, ..] }) return;
        var state = GameState.GetGameState();
        var earned = state.getCounter(first.Counter) - Withheld;
        if (shown < earned) shown = Math.Min(earned, shown + Math.Max(8, earned - shown) * 3 * Scene.Clock.Delta);
        _light.FillAmount = Math.Clamp(shown / Math.Max(1, level.GetPointsForMaxStars()), 0, 1);
        for (; reached < _stars.Length && reached < level.Stars.Count && shown >= level.GetPointsForStarThreshold(reached + 1); reached++)
            if (_needs[reached].Object.IsActive)
            {
                _stars[reached].Sprite = Things.WaitingStar;
                _needs[reached].Tint = Color.White;
                Swell(reached);
            }
        if (!level.MayLightStars(state)) return;
        for (; lit < reached; lit++)
        {
            _stars[lit].Sprite = Things.Star;
            _needs[lit].Object.SetActive(false);
            Swell(lit);
        }
    }

    void Swell(int star) => _stars[star].Transform.PunchScale(new(.6f), .5f, vibrato: 4, elasticity: .4f);
}
