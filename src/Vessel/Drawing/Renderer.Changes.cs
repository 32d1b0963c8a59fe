using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>Finds what has changed since the last picture, so that only that is drawn.</summary>
sealed partial class Renderer
{
    readonly SKRegion changed = new();
    List<Item> itemsBefore = [];
    List<Frame> framesBefore = [];
    (SKCanvas Canvas, SKRect Picture, Color Background)? keptOn;

    bool looksNew;

    /// <summary>The area to which drawing is restricted; null for a whole picture.</summary>
    SKRegion? changes;

    /// <summary>Whether screens that fade are drawn from kept pictures.</summary>
    bool keepsFading;

    /// <inheritdoc cref="Scene.Redraw"/>
    public SKRegion Redraw(Scene scene, SKCanvas canvas, int width, int height, bool holdsPicture)
    {
        changed.SetEmpty();
        if (scene.MainCamera is not { } main) return changed;
        (items, itemsBefore, frames, framesBefore) = (itemsBefore, items, framesBefore, frames);
        List(scene, main, width, height);
        var unchanged = FindChanges();
        var (whole, now) = (new SKRectI(0, 0, width, height), (canvas, picture, main.Background));
        var isNew = keptOn != now;
        if (isNew) FreeSurfaces();
        else if (holdsPicture && !hasSurfaces) PrepareSurfaces(width, height);   // not for each size while a window is resized
        keptOn = now;
        if (!isNew && !changed.Op(whole, SKRegionOperation.Intersect))
        {
            if (holdsPicture && comingAt < int.MaxValue) KeepStill(unchanged, whole, main.Background);
            return changed;
        }
        if (isNew || !holdsPicture) changed.SetRect(whole);
        if (holdsPicture) KeepStill(isNew ? 0 : unchanged, whole, main.Background);

        canvas.Save();
        canvas.ClipRegion(changed);
        (changes, keepsFading) = (changed, holdsPicture && canvas.TotalMatrix.IsIdentity);
        Paint(canvas, main.Background, stillCount, items.Count);
        (changes, keepsFading) = (null, false);
        ForgetFadedScreens();
        canvas.Restore();
        return changed;
    }

    /// <summary>Compares the list with that of the last picture. Where visuals were added or removed, all between the first and the last of them counts as changed.</summary>
    /// <returns>How many visuals, from the backmost on, have not changed.</returns>
    int FindChanges()
    {
        var shorter = Math.Min(items.Count, itemsBefore.Count);
        var (first, last) = (0, 0);
        while (first < shorter && items[first].Visual == itemsBefore[first].Visual) first++;
        while (last < shorter - first && items[^(last + 1)].Visual == itemsBefore[^(last + 1)].Visual) last++;

        var sameFrames = 0;   // a frame comes after those around it
        while (sameFrames < frames.Count && sameFrames < framesBefore.Count && IsSame(frames[sameFrames], framesBefore[sameFrames])) sameFrames++;

        firstNewFrame = sameFrames;
        redrawn.Clear();
        var unchanged = first;
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            var looksNew = LooksNew(item.Visual) || item.Visual.IsRough;   // each is asked once for each picture
            redrawn.Add(looksNew);
            var before = i < first ? i : i >= items.Count - last ? i - items.Count + itemsBefore.Count : -1;
            if (before < 0) AddChange(item.Covers);
            else if (looksNew || item.Frame >= sameFrames || !IsSame(item, itemsBefore[before]))
            {
                AddChange(item.Covers);
                AddChange(itemsBefore[before].Covers);
                unchanged = Math.Min(unchanged, i);
            }
        }
        for (var i = first; i < itemsBefore.Count - last; i++) AddChange(itemsBefore[i].Covers);
        return unchanged;
    }

    bool LooksNew(Visual visual)
    {
        looksNew = true;
        if (Guard.Run((renderer: this, visual), static at => at.renderer.looksNew = at.visual.LooksNew()) is not null) visual.Enabled = false;
        return looksNew;
    }

    /// <summary>A layer's size follows from what is in it.</summary>
    static bool IsSame(in Frame one, in Frame other) => one with { Covers = default } == other with { Covers = default };

    static bool IsSame(in Item one, in Item other) => one with { Order = 0, Depth = 0 } == other with { Order = 0, Depth = 0 };

    void AddChange(SKRect covers) => changed.Op(PixelsOf(covers), SKRegionOperation.Union);

    /// <summary>The whole pixels that something touches, and one more around them, since pictures are moved to the nearest pixel.</summary>
    static SKRectI PixelsOf(SKRect covers)
    {
        const float most = 1 << 20;   // far outside every picture, and still a whole number for Skia
        return new((int)Math.Clamp(MathF.Floor(covers.Left) - 1, -most, most), (int)Math.Clamp(MathF.Floor(covers.Top) - 1, -most, most),
            (int)Math.Clamp(MathF.Ceiling(covers.Right) + 1, -most, most), (int)Math.Clamp(MathF.Ceiling(covers.Bottom) + 1, -most, most));
    }
}
