/*
 * Sends nine tiles along parallel lanes, one per easing function, and stops at several moments to
 * compare them. Build makes the lanes from the shown array, and Go later pairs tiles with
 * functions by index, so both must keep the same order.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Motion;
using Vessel.UI;

namespace VisualTests.Engine;

/// <summary>Easing functions: tiles that move the same distance within the same second, each with another function.</summary>
public sealed class Easings : VisualScene
{
    static readonly Ease[] shown = [Ease.Linear, Ease.InQuad, Ease.OutQuad, Ease.InOutCubic, Ease.InOutSine, Ease.InBack, Ease.OutBack, Ease.OutElastic, Ease.OutBounce];

    protected override void Build()
    {
        Heading("Easings");
        var tiles = shown.Select((ease, lane) => Lane(ease, 700 - lane * 176)).ToArray();

        Step("before", () => { });
        // The tweens last 1 second and run on through the next two steps, whose waits bring the
        // total to 1.16. After .33 seconds the linear tile has covered about 172 of its 520 units,
        // the InQuad tile about 57.
        Step("a third of the way", () => Go(tiles, 360), .33);
        Step("two thirds", () => { }, .33);
        Step("arrived", () => { }, .5);
        // Starts after the first run has ended, so no tile has two moves at once.
        Step("moved back", () => Go(tiles, -160), 1.1);
    }

    Transform Lane(Ease ease, float y)
    {
        var name = Text(ease.ToString(), -370, y, 260, 60, Theme.Label);
        name.Alignment = Alignment.Left;
        return Picture(Art.Tile, -160, y, 129, 137).Transform;
    }

    static void Go(Transform[] tiles, float to)
    {
        for (var i = 0; i < tiles.Length; i++)
            tiles[i].MoveLocalTo(tiles[i].LocalPosition with { X = to }, 1).Ease(shown[i]);
    }
}
