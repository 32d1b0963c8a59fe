using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>Finds what has changed since the last frame, so that only that is drawn.</summary>
sealed partial class Renderer
{
    readonly SKRegion changed = new();
    float changedPixels;   // their number, in which some are counted several times
    List<Item> itemsBefore = [];
    List<Layer> layersBefore = [];
    (SKCanvas Canvas, SKRect Picture, Color Background)? lastFrame;   // null if the next frame must be drawn as a whole
    bool looksNew;   // the result of the last call of a visual's LooksNew

    /// <summary>The area to which drawing is restricted; null for the whole frame.</summary>
    SKRegion? changes;

    /// <summary>Whether screens that fade are drawn from cached images.</summary>
    bool cachesFading;

    /// <inheritdoc cref="Scene.Redraw"/>
    public SKRegion Redraw(Scene scene, SKCanvas canvas, int width, int height, bool holdsPicture)
    {
        changed.SetEmpty();
        if (scene.MainCamera is not { } main) return changed;
        (items, itemsBefore, layers, layersBefore) = (itemsBefore, items, layersBefore, layers);
        List(scene, main, width, height);
        var unchanged = FindChanges();
        var (whole, now) = (new SKRectI(0, 0, width, height), (canvas, frameArea, main.Background));
        var isNew = lastFrame != now;
        if (isNew) FreeSurfaces();
        else if (holdsPicture && !hasSurfaces) PrepareSurfaces(width, height);   // not for each size while a window is resized
        lastFrame = now;
        isInMemory = holdsPicture && canvas.TotalMatrix.IsIdentity;
        if (!isNew && !changed.Op(whole, SKRegionOperation.Intersect))
        {
            if (holdsPicture && fadeInIndex < int.MaxValue) CacheStill(unchanged, whole, main.Background);
            return changed;
        }
        if (isNew || !holdsPicture) changed.SetRect(whole);
        if (holdsPicture && unchanged < stillCount) FadeStill();
        if (holdsPicture) CacheStill(isNew ? 0 : unchanged, whole, main.Background);

        canvas.Save();
        canvas.ClipRegion(changed);
        (changes, cachesFading) = (changed, isInMemory);
        if (still is null) canvas.Clear(main.Background);
        else canvas.DrawImage(still, 0, 0, new SKSamplingOptions(SKFilterMode.Nearest), copying);
        Paint(canvas, stillCount, items.Count, isNew ? 0 : changedPixels);   // threads are only worth it if more such frames follow
        (changes, cachesFading) = (null, false);
        RemoveFadedScreens();
        canvas.Restore();
        return changed;
    }

    /// <summary>
    /// Compares the list with that of the last frame. If visuals were added or removed, everything between the first and the last of them counts as
    /// changed.
    /// </summary>
    /// <returns>The number of visuals, counted from the backmost one, that have not changed.</returns>
    int FindChanges()
    {
        var same = Match.Of(CollectionsMarshal.AsSpan(itemsBefore), CollectionsMarshal.AsSpan(items));
        var sameLayers = 0;   // a layer comes after those that contain it
        while (sameLayers < layers.Count && sameLayers < layersBefore.Count && IsSame(layers[sameLayers], layersBefore[sameLayers])) sameLayers++;

        firstNewLayer = sameLayers;
        redrawn.Clear();
        changedPixels = 0;
        var unchanged = same.First;
        for (var i = 0; i < items.Count; i++)
        {
            var item = items[i];
            var looksNew = LooksNew(item.Visual) || item.Visual.IsRough;   // must be called once per frame for each visual
            redrawn.Add(looksNew);
            var before = same.IndexBefore(i);
            if (before < 0) AddChange(item.Covers);
            else if (looksNew || item.Layer >= sameLayers || !IsSame(item, itemsBefore[before]))
            {
                AddChange(item.Covers);
                AddChange(itemsBefore[before].Covers);
                unchanged = Math.Min(unchanged, i);
            }
        }
        for (var i = same.First; i < itemsBefore.Count - same.Last; i++) AddChange(itemsBefore[i].Covers);
        return unchanged;
    }

    /// <summary>Which visuals two lists have in common at both ends. Those between them were added, removed or reordered.</summary>
    /// <param name="First">How many are the same at the beginning.</param>
    /// <param name="Last">How many are the same at the end.</param>
    /// <param name="Count">The length of the new list.</param>
    /// <param name="Growth">By how much the list has grown; negative if it has shrunk.</param>
    readonly record struct Match(int First, int Last, int Count, int Growth)
    {
        public static Match Of(ReadOnlySpan<Item> before, ReadOnlySpan<Item> now)
        {
            var shorter = Math.Min(before.Length, now.Length);
            var (first, last) = (0, 0);
            while (first < shorter && before[first].Visual == now[first].Visual) first++;
            while (last < shorter - first && before[^(last + 1)].Visual == now[^(last + 1)].Visual) last++;
            return new(first, last, now.Length, now.Length - before.Length);
        }

        /// <summary>Returns the index that a visual had before; -1 if it was added or has moved within the list.</summary>
        public int IndexBefore(int now) => now < First ? now : now >= Count - Last ? now - Growth : -1;
    }

    bool LooksNew(Visual visual)
    {
        looksNew = true;
        if (Guard.Run((renderer: this, visual), static at => at.renderer.looksNew = at.visual.LooksNew()) is not null) visual.Enabled = false;
        return looksNew;
    }

    /// <summary>Whether two layers are equal. Ignores the area of a transparent group, since that depends only on its content.</summary>
    static bool IsSame(in Layer one, in Layer other) => one with { Covers = default } == other with { Covers = default };

    static bool IsSame(in Item one, in Item other) => one with { Order = 0, Depth = 0 } == other with { Order = 0, Depth = 0 };

    void AddChange(SKRect covers)
    {
        changed.Op(PixelsOf(covers), SKRegionOperation.Union);
        changedPixels += covers.Width * covers.Height;
    }

    /// <summary>Returns the pixels that an area touches, and one more on each side, since images are moved to the nearest pixel.</summary>
    static SKRectI PixelsOf(SKRect covers)
    {
        const float most = 1 << 20;   // far outside every frame, and within the range of Skia's integers
        return new((int)Math.Clamp(MathF.Floor(covers.Left) - 1, -most, most), (int)Math.Clamp(MathF.Floor(covers.Top) - 1, -most, most),
            (int)Math.Clamp(MathF.Ceiling(covers.Right) + 1, -most, most), (int)Math.Clamp(MathF.Ceiling(covers.Bottom) + 1, -most, most));
    }
}
