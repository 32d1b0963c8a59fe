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
/// The animation of a treasure, or of the orb's tile, that falls through gaps. A light marks the cell where it will land, and a streak shows how far
/// it has fallen. The rules remove a treasure as soon as it has reached the ground, although the screen still shows it higher up. Its pictures
/// therefore fall the rest of the way first; then the item jumps out, and flies to the header together with the points.
/// </summary>
sealed class FallingTile : Moment
{
    /// <summary>The character of an empty cell.</summary>
    public const string Gap = "-";

    /// <summary>How long a removed treasure takes to fall the rest of the way, in milliseconds.</summary>
    const float Drop = 120;
    /// <summary>Milliseconds from the landing until the item jumps out.</summary>
    const float Jumps = 160;
    /// <summary>Milliseconds from the landing until the item flies off.</summary>
    const float Leaves = Jumps + 1000 * JumpStyle.Seconds;
    /// <summary>Milliseconds from the landing until the item reaches the header.</summary>
    const float Home = Leaves + 1000;

    /// <summary>The greatest length of the streak, in cells.</summary>
    const float LongestStreak = 2.5f;

    readonly LevelMoments level;
    readonly GameState state;
    readonly int firstRow;

    /// <summary>The orb, if it stands on the tile; else null.</summary>
    readonly GNCOrb? rider;

    /// <summary>Milliseconds from the start until the tile lands; infinite while that is unknown.</summary>
    float lands = float.PositiveInfinity;
    /// <summary>The row where the tile will land.</summary>
    int groundRow;
    /// <summary>How far the tile was shown above its cell at the last measurement, in units.</summary>
    float height;
    /// <summary>The size of the tile as a share of the usual one.</summary>
    float scale;
    /// <summary>The position of the tile's cell, in the layer's units.</summary>
    Vector2 place;

    /// <summary>The score before the removal of the treasure; then the points for it.</summary>
    int points;
    /// <summary>The depth counter before the removal of the treasure; then the amount that was added to it.</summary>
    int dugOut;
    /// <summary>Whether the item and the points have reached the header.</summary>
    bool hasLanded;

    /// <summary>The pictures of the removed treasure, until it breaks open.</summary>
    SceneObject? piece;
    /// <summary>The position of <see cref="piece"/> without its fall.</summary>
    Vector2 pieceAt;
    /// <summary>The item from the treasure; null until it jumps out.</summary>
    CollectibleItem? item;
    /// <summary>The end of the tail that follows the item, in the layer's units.</summary>
    Vector2 tail;
    /// <summary>The text of the points; null unless the treasure was removed.</summary>
    WaxPicture? sum;
    /// <summary>The position from which the points fly to the score, in the layer's units.</summary>
    Vector2 pointsAt;

    public FallingTile(LevelMoments level, GameState state, TileController view)
    {
        (this.level, this.state, View, firstRow) = (level, state, view, view.tileObject!.Y);
        rider = level.Scene.FindByTag("GNCOrb")?.Get<GNCOrb>() is { isFake: false } orb && orb.symbol == view.tileObject.GetCharacter() ? orb : null;
        view.BeginPoses(this, TileController.ColorState.VALID);
        Measure();
    }

    public TileController View { get; }

    /// <summary>The position where the tile will land, in the layer's units.</summary>
    public Vector2 Ground => level.PlaceOf(View.tileObject!.X, groundRow);

    /// <summary>Whether the treasure's points fly off in about this frame.</summary>
    public bool SendsPoints => sum is not null && Math.Abs(Now - lands - Leaves) < 100;

    /// <summary>
    /// Prepares for the removal of the treasure, which the rules complete right after this call. Returns how the item flies out, and the seconds until
    /// then.
    /// </summary>
    public (IItemFlyOutStyle Style, float After) PrepareRemoval()
    {
        (points, dugOut) = (level.Score.Counted, level.Depth.Counted);
        View.Removed += OnRemoved;
        return (new JumpStyle(icon => (item, tail) = (icon, place)), (Drop + Jumps) / 1000);
    }

    public override void Complete(float within)
    {
        OnArrived();
        piece.OrNull()?.Destroy();
        Squeeze(0);
        IsOver = true;
    }

    /// <summary>
    /// Called when the rules remove the treasure. The header does not show its points, nor count it, until the item and the points arrive there.
    /// </summary>
    void OnRemoved()
    {
        Measure();
        (points, dugOut) = (level.Score.Counted - points, level.Depth.Counted - dugOut);
        level.BonusPoints.Expect(points, words: 0);
        level.Score.Hold(points);
        level.Depth.Hold(dugOut);
        sum = level.PaintPoints(points);
        piece = level.Keep(View);
        if (piece is not null) pieceAt = piece.Transform.AnchoredPosition;
        lands = Now + Drop;
        PosePiece(height);
    }

    /// <summary>How far the tile is shown above its cell now, in units.</summary>
    float HeightNow => Now >= lands ? 0 : sum is null ? height : height * (1 - Ease.InQuad.At(1 - (lands - Now) / Drop));

    /// <summary>Updates the tile's position and the row where it will land: it falls by as many rows as there are gaps below it.</summary>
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
            if (height <= 0 && groundRow == View.tileObject!.Y) lands = Now;   // it lies on letters, or it is the orb's tile, which the rules do not remove
        }
        if (Now < lands)
        {
            PosePiece(HeightNow);
            return;
        }
        if (Reaches(lands)) PlayLanding();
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
        if (Reaches(lands + Leaves))
            pointsAt = place - new Vector2(100, 200 + 110 * level.CountPointsBeside(View.tileObject!.X));   // above the points to the right, which would overlap them
        if (Now >= lands + Home) OnArrived();
        IsOver = hasLanded;
    }

    void PlayLanding()
    {
        level.Layer.PlaySound("e_sfx_thud");
        level.Layer.Particles.Dust(place + new Vector2(0, 58 * scale), scale);
    }

    void BreakOpen()
    {
        piece.OrNull()?.Destroy();
        level.Layer.Particles.Crumble(place, scale);
        level.Layer.PlaySound("e_sfx_reward_collect");
    }

    void OnArrived()
    {
        if (hasLanded || sum is null) return;
        hasLanded = true;
        level.Score.Release(points, swelling: 200);
        level.Depth.Release(dugOut, swelling: 200);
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
        piece.Transform.AnchoredPosition = pieceAt + new Vector2(0, pose.Offset(TileController.DefaultSize * scale));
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
        Vector2 from = pointsAt, to = level.Layer.PlaceOf(level.Score.Transform);
        var points = Arc(from, new(float.Lerp(to.X, from.X, .25f), float.Lerp(to.Y, from.Y, .5f)), to, go);
        sum.Draw(painter, points.X, points.Y, float.Lerp(92, 50, go));
    }
}
