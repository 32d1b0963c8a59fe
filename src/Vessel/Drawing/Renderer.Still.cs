using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Keeps a picture of everything that lies behind the first change, while large parts of the screen change: a screen rests behind a popup
/// that opens, for example. To copy it takes a tenth of the time of drawing it.
/// </summary>
sealed partial class Renderer
{
    /// <summary>Fewer visuals are drawn as quickly as a picture of them is copied.</summary>
    const int WorthKeeping = 100;

    /// <summary>Pictures in which visuals must not change before they are kept, and after which a new picture may replace one that became wrong.</summary>
    const int RestsFor = 3, Waits = 20;

    /// <summary>Where in the list something large is about to fade in, or the largest number. What lies behind it is kept before drawing it costs time, too.</summary>
    int comingAt;

    SKSurface? stillSurface;
    SKImage? still;
    int stillCount, resting, restingFor, waiting;

    /// <summary>Decides how many visuals, from the backmost on, come from the kept picture in this frame. Draws that picture if it is worth it.</summary>
    /// <param name="unchanged">How many visuals, from the backmost on, look as in the last picture.</param>
    void KeepStill(int unchanged, SKRectI whole, Color background)
    {
        if (waiting > 0) waiting--;
        if (still is not null && (unchanged < stillCount || still.Width != whole.Width || still.Height != whole.Height))
        {
            ForgetStill();
            waiting = Waits;
        }
        var isSomethingComing = comingAt < int.MaxValue;
        unchanged = Math.Min(unchanged, comingAt);
        if (unchanged < resting || unchanged < WorthKeeping || unchanged >= resting + WorthKeeping) restingFor = 0;
        (resting, restingFor) = (unchanged, restingFor + 1);
        if ((isSomethingComing || restingFor >= RestsFor) && unchanged >= stillCount + WorthKeeping) ForgetStill();   // much more has come to rest since
        if (still is not null || (!isSomethingComing && (waiting > 0 || restingFor < RestsFor))) return;

        var changes = changed.Bounds;
        var count = SplitAt(unchanged);
        if (count < WorthKeeping || (!isSomethingComing && (long)changes.Width * changes.Height * 3 < (long)whole.Width * whole.Height)) return;
        stillSurface = TakeSurface();
        Paint(stillSurface.Canvas, background, 0, count);
        (still, stillCount) = (stillSurface.Snapshot(), count);
    }

    /// <summary>The last place up to a number of visuals where no faded layer is open, since a layer is drawn as a whole.</summary>
    int SplitAt(int count)
    {
        for (; count > 0 && count < items.Count; count--)
        {
            var layer = items[count].Frame;
            while (layer != NoFrame && (frames[layer].Masked is not null || !IsWithin(items[count - 1].Frame, layer))) layer = frames[layer].Outer;
            if (layer == NoFrame) break;
        }
        return count;
    }

    void ForgetStill()
    {
        still?.Dispose();
        if (stillSurface is not null) spareSurfaces.Add(stillSurface);
        (still, stillSurface, stillCount) = (null, null, 0);
    }
}
