using SkiaSharp;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>Draws the previous look of a tile over the present one. The present one can be revealed in a growing circle around the corner with the badge.</summary>
public sealed class LastLook : Picture
{
    readonly SKRoundRect reach = new();
    float shown;

    /// <summary>The radius of the revealed circle, in units.</summary>
    public float Revealed;

    protected override bool LooksNew()
    {
        var isNew = base.LooksNew() | shown != Revealed;
        shown = Revealed;
        return isNew;
    }

    protected override void Draw(Painter painter)
    {
        if (Revealed <= 0)
        {
            base.Draw(painter);
            return;
        }
        reach.SetOval(new(20 - Revealed, 16 - Revealed, 20 + Revealed, 16 + Revealed));
        painter.Canvas.Save();
        painter.Canvas.ClipRoundRect(reach, SKClipOperation.Difference, antialias: true);
        base.Draw(painter);
        painter.Canvas.Restore();
    }

    protected override void OnDestroyed()
    {
        reach.Dispose();
        base.OnDestroyed();
    }
}
