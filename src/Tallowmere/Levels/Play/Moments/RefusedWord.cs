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
    /// <summary>Milliseconds between two letters, and in which each one sinks, rises again, and loses the look of a selected letter.</summary>
    const float Apart = 25, Down = 90, Back = 120, Fading = 160;
    const float Depth = 5, Shrinking = .05f, Darkness = .42f;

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
