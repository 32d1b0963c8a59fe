using System.Numerics;
using Tallowmere.Board;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>
/// The animation of selected letters that are not accepted as a word: the ribbon shakes, and the letters sink and rise again, from the last to the first.
/// </summary>
sealed class RefusedWord : Moment
{
    /// <summary>Milliseconds between two letters.</summary>
    const float Apart = 25;
    /// <summary>How long a letter sinks, in milliseconds.</summary>
    const float Down = 90;
    /// <summary>How long a letter takes to rise again, in milliseconds.</summary>
    const float Back = 120;
    /// <summary>How long a letter takes to lose the look of a selected one, in milliseconds.</summary>
    const float Fading = 160;

    /// <summary>How far a letter sinks, in units.</summary>
    const float Depth = 5;
    /// <summary>How much smaller a sunken letter is, as a share of its size.</summary>
    const float Shrinking = .05f;
    /// <summary>The opacity of the shade on a sunken letter.</summary>
    const float Darkness = .42f;

    readonly (TileController View, Vector2 Place, float Scale, float Start)[] letters;

    public RefusedWord(LevelMoments level, List<TileController> tiles, bool isKnown)
    {
        letters = [.. tiles.Select((view, place) => (view, level.Layer.PlaceOf(view.Transform), view.RelativeSize, (tiles.Count - 1 - place) * Apart))];
        foreach (var (view, _, _, _) in letters)
        {
            view.StopNudge();   // else the tile would grow beyond its shade
            view.BeginPoses(this, isKnown ? TileController.ColorState.VALID : TileController.ColorState.INVALID);   // a word that was counted before has the look of a valid one
        }
        level.Ribbon.Refuse();
        if (!isKnown) level.Layer.PlaySound("e_sfx_no_word");
    }

    public override void Complete(float within)
    {
        foreach (var letter in letters) letter.View.Pose(this, default);
        IsOver = true;
    }

    protected override void Update()
    {
        foreach (var (view, _, scale, start) in letters)
            view.Pose(this, new(-Depth * scale * DepthAt(start), -Shrinking * DepthAt(start), 1 - Share(start, Fading)));
        IsOver = Now > letters[0].Start + Down + Back;
    }

    protected internal override void Draw(Painter painter)
    {
        foreach (var (_, place, scale, start) in letters)
        {
            var depth = DepthAt(start);
            painter.Draw(MomentArt.Shade, place.X, place.Y + (Depth * depth - 1) * scale, scale * (1 - Shrinking * depth), 0, Darkness * depth);
        }
    }

    /// <summary>How deep a letter is, from 0 to 1. It sinks quickly and rises slowly.</summary>
    float DepthAt(float start) => Ease.InQuad.At(Share(start, Down)) - Ease.OutQuad.At(Share(start + Down, Back));
}
