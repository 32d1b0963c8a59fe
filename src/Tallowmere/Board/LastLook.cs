using SkiaSharp;
using Vessel.Drawing;

namespace Tallowmere.Board;

/// <summary>A tile's face as it was before. The present one can spread over it, out of the corner where the badge lies.</summary>
public sealed class LastLook : Picture
{
    readonly SKRoundRect reach = new();
    float shown;

    /// <summary>How far the present face has spread, in units.</summary>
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
