using SkiaSharp;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>The animation of a new score multiplier: its badge drops onto the tile, the tile's new look spreads from there, and the new points slide in.</summary>
sealed class MultipliedTile : Moment
{
    /// <summary>How long the badge drops, in milliseconds.</summary>
    const float Drop = 180;
    /// <summary>How much larger the badge is when it starts to drop, as a share of its size.</summary>
    const float BadgeGrowth = .8f;
    /// <summary>How long the new look spreads, in milliseconds.</summary>
    const float Spread = 200;
    /// <summary>How far the new look spreads, in units.</summary>
    const float Reach = 190;
    /// <summary>Milliseconds from the start until the points slide in.</summary>
    const float RollsAfter = 40;
    /// <summary>How long the points take to slide in, in milliseconds.</summary>
    const float Roll = 120;

    readonly TileController tile;
    readonly bool isPlain;

    public MultipliedTile(TileController tile)
    {
        (this.tile, isPlain) = (tile, tile.IsPlain);   // a selected letter keeps its look
        tile.BeginPoses(this, TileController.ColorState.DEFAULT);
        Show();
    }

    public override void Complete(float within)
    {
        tile.Pose(this, default);
        IsOver = true;
    }

    /// <summary>Empty, because the animation only changes the tile's pose and draws nothing itself.</summary>
    protected internal override SKRect? DrawnArea => SKRect.Empty;

    protected override void Update()
    {
        Show();
        if (Now > Spread) Complete(0);
    }

    void Show()
    {
        var (badge, spread, points) = (1 - Ease.OutBack.At(Share(0, Drop)), Ease.OutQuad.At(Share(0, Spread)), 1 - Ease.OutQuad.At(Share(RollsAfter, Roll)));
        tile.Pose(this, new(LastLook: isPlain && spread < 1 ? 1 : 0, Revealed: 1 + Reach * spread, BadgeGrowth: BadgeGrowth * badge, PointsBelow: TileController.DigitHeight * points));
    }
}
