using SkiaSharp;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>A letter is worth more: the badge drops onto the tile, its new look spreads from there, and the points roll over.</summary>
sealed class MultipliedTile : Moment
{
    /// <summary>Milliseconds in which the badge drops and the look spreads, and when the points roll over.</summary>
    const float Drop = 180, Spread = 200, RollsAfter = 40, Roll = 120;
    const float BadgeGrowth = .8f, Reach = 190;

    readonly TileController tile;
    readonly bool isPlain;

    public MultipliedTile(TileController tile)
    {
        (this.tile, isPlain) = (tile, tile.IsPlain);   // a chosen letter keeps its gold
        tile.BeginPoses(this, TileController.ColorState.DEFAULT);
        Show();
    }

    public override void Land(float within)
    {
        tile.Pose(this, default);
        IsOver = true;
    }

    /// <summary>It poses the tile, and draws nothing itself.</summary>
    protected internal override SKRect? Covers => SKRect.Empty;

    protected override void Update()
    {
        Show();
        if (Now > Spread) Land(0);
    }

    void Show()
    {
        var (badge, spread, points) = (1 - Ease.OutBack.At(Share(0, Drop)), Ease.OutQuad.At(Share(0, Spread)), 1 - Ease.OutQuad.At(Share(RollsAfter, Roll)));
        tile.Pose(this, new(LastLook: isPlain && spread < 1 ? 1 : 0, Revealed: 1 + Reach * spread, BadgeGrowth: BadgeGrowth * badge, PointsBelow: TileController.DigitHeight * points));
    }
}
