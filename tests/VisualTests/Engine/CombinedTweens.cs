/*
 * Runs three animations in turn: a tile that moves and shakes, seven stars that fly into a purse,
 * and a tile that follows a path. Build places the objects and keeps their transforms; its steps
 * then start tweens on them, and Collect builds one sequence per star. Steps with an empty action
 * start nothing and give running tweens time to go on, so their waits belong together with the
 * tween durations.
 */
using System.Numerics;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace VisualTests.Engine;

/// <summary>Combined tweens: a tile that shakes while it moves, stars that fly to a purse one after the other, and a path through several points.</summary>
public sealed class CombinedTweens : VisualScene
{
    protected override void Build()
    {
        Heading("Flights");
        var tile = Picture(Art.Tile, -300, 500, 129, 137).Transform;
        var stars = Enumerable.Range(0, 7).Select(i => Icon("star", -400 + i * 133, -700, 110, Theme.Gold)).ToArray();
        var purse = Icon("swap-bag", 0, 150, 260, Theme.Rim);

        Step("a tile shakes while it moves", () =>
        {
            // The move and both shakes last 1 second; this wait and the next add up to 1.1, so the
            // tile has come to rest by then.
            tile.MoveLocalTo(new(300, 500, 0), 1).Ease(Ease.InOutCubic);
            tile.ShakePosition(1, 40, fadesOut: false);
            tile.ShakeRotation(1, 25);
        }, .5);
        Step("it arrives without rotation", () => { }, .6);
        Step("stars fly to the purse", () =>
        {
            // Each star starts .09 seconds after the one before, the seventh at .54. With .3 for
            // the punch and .6 for the flight, the first lands after .9 seconds, when the next
            // step ends (.65 + .25), and the last after 1.44.
            for (var i = 0; i < stars.Length; i++) Collect(stars[i], purse, i * .09f);
        }, .65);
        Step("the purse swells with each star", () => { }, .25);
        Step("all stars have arrived", () => { }, 1.5);
        Step("the tile follows a path", () =>
        {
            // Read before the tween moves the tile; as the last point of the path it brings the
            // tile back to where it began.
            var home = tile.Position;
            tile.PassThrough([tile.Position - Vector3.UnitY * 6, tile.Position - new Vector3(6, 8, 0), tile.Position - Vector3.UnitX * 6, home], 2).Ease(Ease.InOutSine);
        }, 1);
    }

    Transform Icon(string name, float x, float y, float size, Color tint)
    {
        var icon = Picture(Sprite.At($"Icons/{name}"), x, y, size, size);
        icon.Tint = tint;
        return icon.Transform;
    }

    static void Collect(Transform star, Transform purse, float after)
    {
        var (from, to) = (star.Position, purse.Position);
        // The first control point takes its sideways offset from the sign of from.X, so stars on
        // the left swing out to the left and stars on the right to the right. The callback comes
        // last because it hides the star, which must have arrived by then.
        new Sequence()
            .Append(star.PunchScale(new(.4f), .3f, vibrato: 4))
            .Append(star.CurveTo(to, from + new Vector3(from.X * .6f, 3, 0), to - Vector3.UnitY * 4, .6f).Ease(Ease.InQuad))
            .Join(star.ScaleTo(new(.5f), .6f).Ease(Ease.InCubic))
            .AppendCallback(() => { star.Object.SetActive(false); purse.PunchScale(new(.25f), .3f, vibrato: 4); })
            .After(after);
    }
}
