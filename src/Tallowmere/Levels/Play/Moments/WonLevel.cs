using System.Numerics;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// The animation at the end of a won level. The board lights up, from the last tile on, and the points for the words and the time that were left fly to
/// the score. Then the header makes room for the head-up display.
/// </summary>
sealed class WonLevel : Moment
{
    /// <summary>Milliseconds until the header slides away.</summary>
    public const float HeaderSlidesAt = 1500;

    /// <summary>How long the whole animation lasts, in milliseconds.</summary>
    const float Duration = 3400;

    /// <summary>Milliseconds from the start until the first tile lights up.</summary>
    const float Spread = 300;
    /// <summary>Milliseconds between two tiles that lie side by side.</summary>
    const float TileApart = 75;
    /// <summary>How high a tile hops, in units.</summary>
    const float HopHeight = 10;
    /// <summary>How much larger a tile is at the top of its hop, as a share of its size.</summary>
    const float HopGrowth = .03f;
    /// <summary>The strength of the golden tint that a tile keeps after its flash, from 0 to 1.</summary>
    const float Warmth = .35f;

    /// <summary>Milliseconds from the start until the first points fly off.</summary>
    const float FirstLaunch = 560;
    /// <summary>The longest delay between two points that fly off, in milliseconds.</summary>
    const float Apart = 130;
    /// <summary>The longest time between the first and the last points that fly off, in milliseconds.</summary>
    const float AllLaunches = 570;
    /// <summary>How long the points fly, in milliseconds.</summary>
    const float Flight = 320;

    readonly LevelMoments level;
    readonly Vector2 from;
    readonly (TileController View, Vector2 Place, float Start)[] tiles;
    readonly (Bonus Bonus, WaxPicture Sum)[] bonuses;
    /// <summary>Milliseconds between two <see cref="bonuses"/> that fly off.</summary>
    readonly float apart;
    /// <summary>How many of the <see cref="bonuses"/> have flown off.</summary>
    int left;
    /// <summary>How many of the <see cref="bonuses"/> have reached the score.</summary>
    int landed;

    bool hasCleared;

    /// <param name="level">The moments of the level that has ended.</param>
    /// <param name="from">The position from which the light spreads, in the layer's units: that of the last word's last letter or of the last treasure.</param>
    /// <param name="bonuses">The points that the header does not show yet. They fly to the score.</param>
    public WonLevel(LevelMoments level, Vector2 from, Bonus[] bonuses)
    {
        (this.level, this.from) = (level, from);
        var found = new List<(TileController, Vector2, float)>();
        var (grid, pitch) = (level.Board.Grid, level.Board.Grid.GetArea(0, 0, 1, 1).Width);
        if (!Painter.DrawsInMemory)
            GameState.GetGameState().ForEachRow(grid.winMin, grid.winMax, tile =>
            {
                if (tile.GetTileController() is not TileController { IsGone: false, FallHeight: <= 0 } view) return;   // the orb may still be landing
                var place = level.Layer.PlaceOf(view.Transform);
                found.Add((view, place, Spread + TileApart * Vector2.Distance(place, from) / pitch));
            });
        tiles = [.. found];
        var sums = bonuses.Select(static bonus => bonus.Points).Distinct().ToDictionary(static points => points, level.PaintPoints);
        this.bonuses = [.. bonuses.Select(bonus => (bonus, sums[bonus.Points]))];
        apart = Math.Min(Apart, AllLaunches / Math.Max(1, bonuses.Length - 1));
    }

    public override void Complete(float within)
    {
        while (left < bonuses.Length) LaunchBonus();
        while (landed < bonuses.Length) OnBonusArrived();
        ClearHeader();
        foreach (var (view, _, _) in tiles) view.Pose(this, default);
        IsOver = true;
    }

    protected override void Update()
    {
        foreach (var (view, _, start) in tiles)
        {
            var since = Now - start;
            if (since <= 0 || view.IsDestroyed) continue;
            if (Reaches(start)) view.BeginPoses(this, TileController.ColorState.VALID);
            var hop = Hill(Math.Min(1, since / 200));
            view.Pose(this, new(HopHeight * hop, HopGrowth * hop));
            view.TintGold(Warmth * Math.Min(1, since / 120) + (1 - Warmth) * FlashStrength(since, 120, 500));
        }
        if (Reaches(Spread)) level.Layer.PlaySound("e_sfx_word_long");
        while (left < bonuses.Length && Now >= FirstLaunch + left * apart) LaunchBonus();
        while (landed < bonuses.Length && Now >= FirstLaunch + landed * apart + Flight) OnBonusArrived();
        if (Now >= HeaderSlidesAt) ClearHeader();
        IsOver = Now > Duration;   // the popup covers the board by then
    }

    void LaunchBonus()
    {
        level.BonusPoints.UpdateWordsLeft(bonuses[left++].Bonus);
        if (!IsOver) level.Layer.PlaySound("e_sfx_coin_fly");
    }

    void OnBonusArrived()
    {
        level.Score.Release(bonuses[landed++].Bonus.Points, swelling: 120);
        level.Layer.PlaySound("e_sfx_coin_land");
        if (landed == bonuses.Length)
            foreach (var (_, sum) in bonuses) sum.Dispose();
    }

    void ClearHeader()
    {
        if (hasCleared) return;
        hasCleared = true;
        level.ClearHeader();
    }

    protected internal override void Draw(Painter painter)
    {
        level.DrawRim(painter, Share(Spread, 500));
        foreach (var (_, place, start) in tiles)
        {
            var since = Now - start;
            if (since is > 0 and < 230) painter.Draw(MomentArt.Gleam, place.X, place.Y - HopHeight * Hill(since / 200), 1, 0, .5f * FlashStrength(since, 70, 160));
        }
        for (var i = landed; i < left; i++) DrawBonus(painter, bonuses[i].Bonus, bonuses[i].Sum, Share(FirstLaunch + i * apart, Flight));
    }

    void DrawBonus(Painter painter, Bonus bonus, WaxPicture sum, float share)
    {
        var go = Ease.InOutQuad.At(share);
        var to = level.Layer.PlaceOf(level.Score.Transform) + new Vector2(20, 16);
        var start = bonus.IsWord || !level.CountsDepth ? level.Layer.PlaceOf(level.Left) + new Vector2(0, 30) : from;
        var over = new Vector2(float.Lerp(to.X, start.X, .53f), to.Y + 304);
        var at = Arc(start, over, to, go);
        MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(start, over, to, Math.Max(0, go - .3f)), at, 50);
        painter.Draw(MomentArt.SumLight, at.X, at.Y - 20, 1, 0, .7f);
        sum.Draw(painter, at.X, at.Y, float.Lerp(60, 92, Hill(go)));
    }
}
