using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Caches an image of everything behind the first change while large parts of the window change: a screen is at rest behind a popup that opens, for
/// example. Copying the image takes a tenth of the time of drawing the screen.
/// </summary>
sealed partial class Renderer
{
    /// <summary>An image is cached only if it shows at least this number of visuals. Fewer are drawn as quickly as an image is copied.</summary>
    const int FewestStill = 100;

    /// <summary>For how many frames visuals must not have changed before an image of them is cached.</summary>
    const int FramesUntilStill = 3;

    /// <summary>For how many frames no new image is cached after a cached one has become invalid.</summary>
    const int FramesUntilRetry = 20;

    /// <summary>
    /// The index in the list at which a large group is about to fade in; int.MaxValue if there is none. Everything behind the group is cached before
    /// the group appears, since drawing both in one frame would take too long.
    /// </summary>
    int fadeInIndex;

    SKSurface? stillSurface;
    SKImage? still;
    int stillCount;   // the number of visuals, counted from the backmost one, that the cached image shows
    int resting, restingFor;   // the number of visuals that have not changed, and for how many frames
    int waiting;   // the number of frames until another image may be cached

    /// <summary>Removes the cached image if it is invalid, and draws a new one if that saves time.</summary>
    /// <param name="unchanged">The number of visuals, counted from the backmost one, that have not changed since the last frame.</param>
    void CacheStill(int unchanged, SKRectI whole, Color background)
    {
        if (waiting > 0) waiting--;
        if (still is not null && (unchanged < stillCount || SplitAt(stillCount) < stillCount || still.Width != whole.Width || still.Height != whole.Height))
        {
            RemoveStill();
            waiting = FramesUntilRetry;
        }
        var isFadingIn = fadeInIndex < int.MaxValue;
        unchanged = Math.Min(unchanged, fadeInIndex);
        if (unchanged < resting || unchanged < FewestStill || unchanged >= resting + FewestStill) restingFor = 0;
        (resting, restingFor) = (unchanged, restingFor + 1);
        if (unchanged < stillCount + FewestStill || (!isFadingIn && restingFor < FramesUntilStill) || (still is null && !isFadingIn && waiting > 0)) return;

        var changes = changed.Bounds;
        var count = SplitAt(unchanged);
        if (count < stillCount + FewestStill || (!isFadingIn && (long)changes.Width * changes.Height * 3 < (long)whole.Width * whole.Height)) return;
        still?.Dispose();   // before the surface is changed, which would copy the image otherwise
        stillSurface ??= TakeSurface();
        if (stillCount == 0) stillSurface.Canvas.Clear(background);
        else MarkAsChanged(stillSurface.Canvas);
        Paint(stillSurface.Canvas, stillCount, count, whole.Width * whole.Height);   // only what has come to rest since
        (still, stillCount) = (stillSurface.Snapshot(), count);
    }

    /// <summary>
    /// Returns the greatest number of visuals, up to a given one, after which no transparent layer is open, since a layer must be drawn as a whole.
    /// </summary>
    int SplitAt(int count)
    {
        while (count > 0 && count < items.Count && IsInGroup(count, NoLayer)) count--;
        return count;
    }

    /// <summary>Whether the visuals before and at an index are in the same transparent group, within an outer layer.</summary>
    bool IsInGroup(int index, int outer)
    {
        var layer = items[index].Layer;
        while (layer != outer && (layers[layer].Masked is not null || !IsWithin(items[index - 1].Layer, layer))) layer = layers[layer].Outer;
        return layer != outer;
    }

    void RemoveStill()
    {
        still?.Dispose();
        if (stillSurface is not null) Keep(stillSurface);
        (still, stillSurface, stillCount) = (null, null, 0);
    }
}
