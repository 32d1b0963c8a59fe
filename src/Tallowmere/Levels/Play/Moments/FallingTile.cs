using System.Numerics;
using Tallowmere.Board;
using Tallowmere.HUD;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// A treasure or the orb's tile falls through gaps. Light shows the cell where it will land, and a streak how far it has come. When a treasure
/// reaches the ground, the rules remove it while it is still seen above that. So its picture drops the rest of the way first; then the item jumps
/// out of it, and flies to the header together with the points.
/// </summary>
sealed class FallingTile : Moment
{
    /// <summary>The character of an empty cell.</summary>
    public const string Gap = "-";

    /// <summary>Milliseconds for the rest of the way; and after the landing: until the item jumps out, flies off, and is at home.</summary>
    const float Drop = 120, Jumps = 160, Leaves = Jumps + 1000 * JumpStyle.Seconds, Home = Leaves + 1000;

    /// <summary>The streak is so many cells long at most.</summary>
    const float LongestStreak = 2.5f;

    readonly LevelMoments level;
    readonly GameState state;
    readonly int firstRow;

    /// <summary>The orb, if it rides on the tile.</summary>
    readonly GNCOrb? rider;
    float lands = float.PositiveInfinity, height, scale;
    int groundRow, points, dugOut;
    bool hasLanded;
    Vector2 place, pieceAt, tail;
    SceneObject? piece;
    CollectibleItem? item;
    WaxPicture? sum;

    public FallingTile(LevelMoments level, GameState state, TileController view)
    {
        (this.level, this.state, View, firstRow) = (level, state, view, view.tileObject!.Y);
        rider = level.Scene.FindByTag("GNCOrb")?.Get<GNCOrb>() is { isFake: false } orb && orb.symbol == view.tileObject.GetCharacter() ? orb : null;
        view.BeginPoses(this, TileController.ColorState.VALID);
        Measure();
    }

    public TileController View { get; }

    /// <summary>Where it will land, in the layer's units.</summary>
    public Vector2 Ground => level.PlaceOf(View.tileObject!.X, groundRow);

    /// <summary>Prepares the landing: the rules will remove the tile in this very call.</summary>
    public (IItemFlyOutStyle Style, float After) TakeUp()
    {
        (points, dugOut) = (level.Score.Counted, level.Depth.Counted);
        View.Removed += OnRemoved;
        return (new JumpStyle(icon => (item, tail) = (icon, place)), (Drop + Jumps) / 1000);
    }

    public override void Land(float within)
    {
        Arrive();
        piece.OrNull()?.Destroy();
        Squeeze(0);
        IsOver = true;
    }

    /// <summary>All that the rule has counted is on its way now.</summary>
    void OnRemoved()
    {
        Measure();
        (points, dugOut) = (level.Score.Counted - points, level.Depth.Counted - dugOut);
        level.Savings.Expect(points, words: 0);
        level.Score.Hold(points);
        level.Depth.Hold(dugOut);
        sum = level.PaintPoints(points);
        piece = level.Keep(View);
        if (piece is not null) pieceAt = piece.Transform.AnchoredPosition;
        lands = Now + Drop;
        PosePiece(height);
    }

    /// <summary>How far it is seen above its cell.</summary>
    float HeightNow => Now >= lands ? 0 : sum is null ? height : height * (1 - Ease.InQuad.At(1 - (lands - Now) / Drop));

    /// <summary>Finds out where it is, and where it will land: the gaps below it are all that it can fall through.</summary>
    void Measure()
    {
        var tile = View.tileObject!;
        (height, scale, groundRow) = (View.FallHeight, View.RelativeSize, tile.Y);
        for (var y = tile.Y + 1; y < state.sizeY; y++)
        {
            var below = state.GetTile(tile.X, y);
            if (below.GetCharacter() == Gap) groundRow++;
            else if (below.GetTileController() is not { gravity: true }) break;
        }
        place = level.PlaceOf(tile.X, tile.Y);
    }

    protected override void Update()
    {
        if (float.IsInfinity(lands))
        {
            if (View.IsDestroyed || !state.IsPlaying && height <= 0)
            {
                IsOver = true;
                return;
            }
            Measure();
            if (height <= 0 && groundRow == View.tileObject!.Y) lands = Now;   // on letters, or an orb that stays
        }
        if (Now < lands)
        {
            PosePiece(HeightNow);
            return;
        }
        if (Reaches(lands)) Touch();
        var squeeze = 1 - Ease.OutBack.At(Share(lands + 20, 140));
        if (sum is null)
        {
            Squeeze(squeeze);
            IsOver = Now > lands + Jumps;
            return;
        }
        PosePiece(0, squeeze);
        if (Reaches(lands + Jumps)) BreakOpen();
        if (item.Exists()) tail = Vector2.Lerp(level.Layer.PlaceOf(item.Transform), tail, MathF.Exp(-level.Scene.Clock.Delta * 14));
        if (Now >= lands + Home) Arrive();
        IsOver = hasLanded;
    }

    void Touch()
    {
        level.Layer.PlaySound("e_sfx_thud");
        level.Layer.Flying.Dust(place + new Vector2(0, 58 * scale), scale);
    }

    void BreakOpen()
    {
        piece.OrNull()?.Destroy();
        level.Layer.Flying.Crumble(place, scale);
        level.Layer.PlaySound("e_sfx_reward_collect");
    }

    void Arrive()
    {
        if (hasLanded || sum is null) return;
        hasLanded = true;
        level.Score.Land(points, swelling: 200);
        level.Depth.Land(dugOut, swelling: 200);
        sum.Dispose();
    }

    /// <summary>Squeezes a tile that stays, and the orb on it.</summary>
    void Squeeze(float squeeze)
    {
        var pose = new TilePose(Squeeze: squeeze);
        View.Pose(this, pose);
        if (rider.Exists()) rider.Transform.LocalScale = pose.Scale;
    }

    void PosePiece(float rise, float squeeze = 0)
    {
        if (!piece.Exists()) return;
        var pose = new TilePose(rise, Squeeze: squeeze);
        piece.Transform.AnchoredPosition = pieceAt + new Vector2(0, pose.Offset(TileController.UsualSize * scale));
        piece.Transform.LocalScale = pose.Scale;
    }

    // ---- Light ----

    protected internal override void DrawBehind(Painter painter)
    {
        if (Now > lands + Jumps || groundRow == firstRow) return;
        var cell = level.PlaceOf(View.tileObject!.X, groundRow) - level.PlaceOf(View.tileObject.X, firstRow);
        var (pitch, seen) = (cell.Y / (groundRow - firstRow), place.Y - HeightNow);
        var fallen = Math.Max(0, seen - place.Y + (View.tileObject.Y - firstRow) * pitch);
        var bottom = place + new Vector2(0, (groundRow - View.tileObject.Y) * pitch);
        var light = Ease.OutQuad.At(Share(0, 250)) * (.45f + .55f * fallen / cell.Y) * (1 - Share(lands + 60, 100));
        painter.Draw(MomentArt.GroundLight, bottom.X, bottom.Y, scale, 0, light);

        var (length, half) = (Math.Min(fallen, LongestStreak * pitch), 60 * scale);
        if (length > 0) MomentArt.Stretch(painter, MomentArt.Streak, new(place.X - half, seen - half - length + 20, place.X + half, seen - half + 20), 1 - Share(lands, 100));
    }

    protected internal override void Draw(Painter painter)
    {
        if (sum is null || hasLanded || !item.Exists()) return;
        var at = level.Layer.PlaceOf(item.Transform);
        MomentArt.DrawTail(painter, MomentArt.LagoonTail, tail, at, 60);
        painter.Draw(MomentArt.GemLight, at.X, at.Y, 1, 0, .8f);

        var go = Ease.InCubic.At(Share(lands + Leaves, Home - Leaves));
        if (go <= 0) return;
        Vector2 from = place - new Vector2(100, 200), to = level.Layer.PlaceOf(level.Score.Transform);
        var points = Arc(from, new(float.Lerp(to.X, from.X, .25f), float.Lerp(to.Y, from.Y, .5f)), to, go);
        sum.Draw(painter, points.X, points.Y, float.Lerp(92, 50, go));
    }
}
