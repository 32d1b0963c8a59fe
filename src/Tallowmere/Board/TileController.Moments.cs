using System.Numerics;
using Tallowmere.UI.Motion;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>
/// How a <see cref="Moment"/> moves and scales the pictures of a tile. The position of the tile itself does not change, because rules, lines and falls
/// depend on it.
/// </summary>
/// <param name="Rise">How far the pictures are above the tile's position, in units; below it if negative.</param>
/// <param name="Growth">How much larger the pictures are, as a share of their size.</param>
/// <param name="LastLook">The opacity of the tile's previous look, which is drawn over the present one.</param>
/// <param name="Squeeze">How much a landing flattens the tile onto its lower edge, from 0 to 1.</param>
/// <param name="Revealed">How far the present look has spread over the previous one, from the badge's corner, in units.</param>
/// <param name="BadgeGrowth">How much larger the badge of a multiplier is, as a share of its size.</param>
/// <param name="PointsBelow">How far the tile's points are below their usual position, in units. They fade with the distance.</param>
public readonly record struct TilePose(float Rise = 0, float Growth = 0, float LastLook = 0, float Squeeze = 0, float Revealed = 0, float BadgeGrowth = 0, float PointsBelow = 0)
{
    const float Widening = .16f, Flattening = .2f;

    /// <summary>The scale of the tile's pictures.</summary>
    public Vector3 Scale => new(1 + Growth + Widening * Squeeze, 1 + Growth - Flattening * Squeeze, 1);

    /// <summary>How far the centre of the pictures is above the tile's position, in units.</summary>
    /// <param name="height">The height of the tile.</param>
    public float Offset(float height) => Rise - Flattening * Squeeze * height / 2;
}

/// <summary>The members of a tile that <see cref="Moment"/> animations read and change.</summary>
public sealed partial class TileController
{
    /// <summary>The width, in units, of a tile on a board with seven columns.</summary>
    public const float DefaultSize = 143;

    /// <summary>The tile's size as a share of the usual one.</summary>
    public float RelativeSize => Transform.Size.X / DefaultSize;

    /// <summary>The height of the points, in units.</summary>
    public const float DigitHeight = 26;

    const int WarmSteps = 8;

    /// <summary>The tints from white to gold. There are only a few of them, because each new tint needs a colour filter of its own.</summary>
    static readonly Color[] warmth = [.. Enumerable.Range(0, WarmSteps + 1).Select(static step => Color.Lerp(Color.White, Color.Hex("#ffd98a"), step / (float)WarmSteps))];

    Moment? posedBy;
    TilePose pose;

    /// <summary>Raised when the rules remove the tile, while all of its pictures are still there.</summary>
    public event Action? Removed;

    /// <summary>Whether the rules have removed the tile.</summary>
    public bool IsGone => willBeDestroyed;

    /// <summary>How far a falling tile is still shown above its cell, in units.</summary>
    public float FallHeight => _gravityAnimationContainer.Exists() ? _gravityAnimationContainer.Transform.LocalPosition.Y - originalGravityContainerLocalPosition.Y : 0;

    /// <summary>Gives a moment control of the tile's pose. The poses of earlier moments are ignored from now on.</summary>
    /// <param name="last">The state whose look is shown as the previous one.</param>
    public void BeginPoses(Moment moment, ColorState last)
    {
        posedBy = moment;
        if (_lastLook is not null && tsc is not null) _lastLook.Sprite = last switch { ColorState.VALID => tsc.Valid.Sprite, ColorState.INVALID => tsc.Invalid.Sprite, _ => tsc.Default.Sprite };
        if (_text.Exists()) Scene.Tweens.Kill(_text.Transform);   // stops the nudge of the last press
    }

    /// <summary>Sets the tile's pose, unless another moment has taken control. A moment must end with the default pose.</summary>
    public void Pose(Moment moment, in TilePose next)
    {
        if (posedBy != moment || IsDestroyed || next == pose) return;
        if (_body.Exists())
        {
            _body.Transform.AnchoredPosition = new(0, next.Offset(Transform.Size.Y));
            _body.Transform.LocalScale = next.Scale;
        }
        if (IsInLetterLayer(_text?.Object))
        {
            _text!.Transform.LocalPosition += new Vector3(0, next.Rise - pose.Rise, 0);
            _text.Transform.LocalScale = new(1 + next.Growth);
        }
        if (IsInLetterLayer(_badgePlace))
        {
            _badgePlace!.Transform.LocalPosition += new Vector3(0, next.Rise - pose.Rise, 0);
            _badgePlace.Transform.LocalScale = new(RelativeSize * (1 + next.Growth + next.BadgeGrowth));
        }
        if (_lastLook is not null)
        {
            _lastLook.Enabled = next.LastLook > 0;
            (_lastLook.Tint, _lastLook.Revealed) = (Color.White.WithAlpha(next.LastLook), next.Revealed);
        }
        if (next.PointsBelow != pose.PointsBelow) LowerPoints(next.PointsBelow, next.PointsBelow - pose.PointsBelow);
        pose = next;
    }

    /// <summary>Whether the tile has its usual look, not that of a selected letter.</summary>
    public bool IsPlain => lastColorState == ColorState.DEFAULT;

    void LowerPoints(float below, float change)
    {
        if (_pointImageListController is not { Transform: var points }) return;
        points.AnchoredPosition -= new Vector2(0, change);
        foreach (var digit in points)
            if (digit.Object.Get<Picture>() is { } picture) picture.Tint = picture.Tint.WithAlpha(1 - Math.Min(1, below / DigitHeight));
    }

    /// <summary>Tints the tile.</summary>
    /// <param name="share">From 0, its own colours, to 1, gold.</param>
    public void TintGold(float share)
    {
        if (_image is not null) _image.Tint = warmth[(int)MathF.Round(Math.Clamp(share, 0, 1) * WarmSteps)];
    }

    /// <summary>
    /// Moves the pictures of a removed tile to another parent, where they outlive the tile, and returns them; null if there are none. The caller has to
    /// destroy them. A fall is completed at once.
    /// </summary>
    public SceneObject? DetachPictures(SceneObject parent)
    {
        if (!_body.Exists()) return null;
        currentPositionTweener?.Kill();
        if (_gravityAnimationContainer.Exists()) _gravityAnimationContainer.Transform.LocalPosition = originalGravityContainerLocalPosition;
        var piece = _body;
        var (place, size) = (piece.Transform, piece.Transform.Size);
        (place.AnchorMin, place.AnchorMax, place.Size) = (new(.5f), new(.5f), size);   // the new parent is larger than a tile
        place.SetParent(parent.Transform);
        if (_text.Exists()) _text.Transform.SetParent(place);
        _badgePlace?.Transform.SetParent(place);
        (_body, _text, _badgePlace, _gravityAnimationContainer) = (null, null, null, null);
        return piece;
    }
}
