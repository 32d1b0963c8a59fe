using System.Numerics;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// A level is won. From the last tile on the board lights up, and stays warm; the points for words and time that were left fly to the score. Then
/// the header makes way for the purse.
/// </summary>
sealed class LastWord : Moment
{
    /// <summary>Milliseconds until the header makes way.</summary>
    public const float HeaderLeaves = 1500;

    /// <summary>Milliseconds until the first tile lights up, and between two tiles that lie side by side.</summary>
    const float Spread = 300, TileApart = 75;

    /// <summary>When the first points leave, how far apart they are at most, within which time all leave, and how long they fly.</summary>
    const float FirstLeaves = 560, Apart = 130, AllLeave = 570, Flight = 320;
    const float Ends = 3400;
    const float HopHeight = 10, HopGrowth = .03f, Warmth = .35f;

    readonly LevelMoments level;
    readonly Vector2 from;
    readonly (TileController View, Vector2 Place, float Start)[] tiles;
    readonly (Saving Saving, WaxPicture Sum)[] savings;
    readonly float apart;
    int left, landed;
    bool hasCleared;

    /// <param name="level">The level that has ended.</param>
    /// <param name="from">The place where it was won.</param>
    /// <param name="savings">The points that still have to fly to the score.</param>
    public LastWord(LevelMoments level, Vector2 from, Saving[] savings)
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
        var sums = savings.Select(static saving => saving.Points).Distinct().ToDictionary(static points => points, level.PaintPoints);
        this.savings = [.. savings.Select(saving => (saving, sums[saving.Points]))];
        apart = Math.Min(Apart, AllLeave / Math.Max(1, savings.Length - 1));
    }

    public override void Land(float within)
    {
        while (left < savings.Length) Leave();
        while (landed < savings.Length) Arrive();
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
            view.Warm(Warmth * Math.Min(1, since / 120) + (1 - Warmth) * Struck(since, 120, 500));
        }
        if (Reaches(Spread)) level.Layer.PlaySound("e_sfx_word_long");
        while (left < savings.Length && Now >= FirstLeaves + left * apart) Leave();
        while (landed < savings.Length && Now >= FirstLeaves + landed * apart + Flight) Arrive();
        if (Now >= HeaderLeaves) ClearHeader();
        IsOver = Now > Ends;   // the sheet lies over the board by then
    }

    void Leave()
    {
        level.Savings.Leave(savings[left++].Saving);
        if (!IsOver) level.Layer.PlaySound("e_sfx_coin_fly");
    }

    void Arrive()
    {
        level.Score.Land(savings[landed++].Saving.Points, swelling: 120);
        level.Layer.PlaySound("e_sfx_coin_land");
        if (landed == savings.Length)
            foreach (var (_, sum) in savings) sum.Dispose();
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
            if (since is > 0 and < 230) painter.Draw(MomentArt.Gleam, place.X, place.Y - HopHeight * Hill(since / 200), 1, 0, .5f * Struck(since, 70, 160));
        }
        for (var i = landed; i < left; i++) DrawSaving(painter, savings[i].Saving, savings[i].Sum, Share(FirstLeaves + i * apart, Flight));
    }

    void DrawSaving(Painter painter, Saving saving, WaxPicture sum, float share)
    {
        var go = Ease.InOutQuad.At(share);
        var to = level.Layer.PlaceOf(level.Score.Transform) + new Vector2(20, 16);
        var start = saving.IsWord || !level.CountsDepth ? level.Layer.PlaceOf(level.Left) + new Vector2(0, 30) : from;
        var over = new Vector2(float.Lerp(to.X, start.X, .53f), to.Y + 304);
        var at = Arc(start, over, to, go);
        MomentArt.DrawTail(painter, MomentArt.GoldTail, Arc(start, over, to, Math.Max(0, go - .3f)), at, 50);
        painter.Draw(MomentArt.SumLight, at.X, at.Y - 20, 1, 0, .7f);
        sum.Draw(painter, at.X, at.Y, float.Lerp(60, 92, Hill(go)));
    }
}
