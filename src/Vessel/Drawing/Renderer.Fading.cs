using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Caches an image of each screen that fades in or out. The screen's content rarely changes meanwhile, so only the cached image is drawn with the
/// current opacity, in a fraction of the time of drawing the screen. Parts of the screen that do change are drawn again.
/// </summary>
sealed partial class Renderer
{
    /// <summary>Only screens with at least this number of visuals are cached. Fewer visuals are drawn fast enough in a transparent layer of the canvas.</summary>
    const int FewestFading = 20;

    /// <summary>How many screens fade at once: the old one, its popup and the new one.</summary>
    const int MostScreens = 3;

    readonly List<FadingScreen> fadingScreens = [];

    /// <summary>The parts of a screen's cached image that must be drawn again.</summary>
    readonly SKRegion stale = new();

    /// <summary>
    /// Unused surfaces of the frame's size, which are kept for later: to allocate memory of that size takes the system longer than the drawing.
    /// </summary>
    readonly List<SKSurface> spareSurfaces = [];

    Task<SKSurface[]>? newSurfaces;   // surfaces that are being created on another thread
    bool hasSurfaces;   // whether their creation was started

    /// <summary>For each visual of the list, whether it would draw something different than in the last frame.</summary>
    readonly List<bool> redrawn = [];

    /// <summary>The index of the first layer that differs from those of the last frame.</summary>
    int firstNewLayer;

    /// <summary>If the visual at an index is the first one of a screen that fades, draws that screen from its cached image.</summary>
    /// <returns>The index after the last visual that was drawn; the same index if there is no such screen.</returns>
    int DrawFadingScreen(int index, int to)
    {
        var all = CollectionsMarshal.AsSpan(items);
        var layer = all[index].Layer;
        if (layer < firstNewLayer) return index;
        while (layers[layer].Outer != NoLayer) layer = layers[layer].Outer;
        if (layer < firstNewLayer || layers[layer].Masked is not null) return index;
        var end = index + 1;
        while (end < to && IsWithin(all[end].Layer, layer)) end++;
        if (end - index < FewestFading) return index;

        Enter(NoLayer, SKMatrix.Identity);
        var area = SKRectI.Intersect(PixelsOf(layers[layer].Covers), SKRectI.Ceiling(frameArea));
        var screen = ScreenOf(all[index].Visual);
        var shown = FindStale(screen, index, end, layer, area);
        if (!stale.IsEmpty) PaintFadingScreen(screen, index, end, layer, area, shown);
        screen.IsShown = true;
        fading.Color = Color.White.WithAlpha(layers[layer].Alpha);
        painter.Canvas.SetMatrix(SKMatrix.Identity);
        painter.Canvas.DrawImage(screen.Image, area, area, new SKSamplingOptions(SKFilterMode.Nearest), fading);
        return end;
    }

    /// <summary>Returns the cached screen whose first visual is given, or a new one.</summary>
    FadingScreen ScreenOf(Visual first)
    {
        foreach (var known in fadingScreens)
            if (known.Items[0].Visual == first) return known;
        var made = new FadingScreen(TakeSurface());
        fadingScreens.Add(made);
        return made;
    }

    /// <summary>Finds what has changed in a screen since it was painted.</summary>
    /// <returns>If visuals were only added in front of the others: how many the image shows already. Otherwise 0.</returns>
    int FindStale(FadingScreen screen, int index, int end, int layer, SKRectI area)
    {
        var (known, count) = (screen.Items, end - index);
        var same = Match.Of(CollectionsMarshal.AsSpan(known), CollectionsMarshal.AsSpan(items).Slice(index, count));
        stale.SetEmpty();
        var areSame = same.First == known.Count;
        for (var i = 0; i < count; i++)
        {
            var now = Within(layer, items[index + i]);
            var before = same.IndexBefore(i);
            if (before >= 0 && !redrawn[index + i] && IsSame(known[before], now)) continue;
            stale.Op(PixelsOf(now.Covers), SKRegionOperation.Union);
            if (before < 0) continue;
            stale.Op(PixelsOf(known[before].Covers), SKRegionOperation.Union);
            areSame = false;
        }
        for (var i = same.First; i < known.Count - same.Last; i++) stale.Op(PixelsOf(known[i].Covers), SKRegionOperation.Union);

        var isSame = screen.Area == area;
        for (var i = 0; isSame && i < screen.Layers.Count && layer + 1 + i < layers.Count; i++) isSame = IsSame(screen.Layers[i], Within(layer, layers[layer + 1 + i]));
        if (!isSame) stale.SetRect(area);
        return isSame && areSame && same.First > 0 && same.First < count && !IsInGroup(index + same.First, layer) ? same.First : 0;
    }

    /// <summary>Draws the stale parts of a screen's cached image again, or only the visuals that were added in front of those that it shows.</summary>
    void PaintFadingScreen(FadingScreen screen, int index, int end, int layer, SKRectI area, int shown)
    {
        screen.Image?.Dispose();   // before the surface is changed, which would copy the image otherwise
        screen.Items.Clear();
        screen.Layers.Clear();
        var last = layer;
        for (var i = index; i < end; i++)
        {
            screen.Items.Add(Within(layer, items[i]));
            last = Math.Max(last, items[i].Layer);
        }
        for (var i = layer + 1; i <= last; i++) screen.Layers.Add(Within(layer, layers[i]));

        var (canvas, region) = (painter.Canvas, changes);
        (changes, cachesFading) = (stale, false);
        var own = screen.Surface.Canvas;
        MarkAsChanged(own);
        own.Save();
        own.ClipRegion(stale);
        if (shown == 0) own.Clear();
        Paint(own, index + shown, end, stale.Bounds.Width * stale.Bounds.Height, layer);
        own.Restore();
        (painter.Canvas, changes, cachesFading, openLayer) = (canvas, region, true, NoLayer);
        (screen.Image, screen.Area) = (screen.Surface.Snapshot(), area);
    }

    /// <summary>
    /// If a screen begins to fade out, and the cached image of what is at rest shows it already, uses that image for the screen. That is possible if
    /// the screen has a backdrop that hides everything behind it.
    /// </summary>
    void FadeStill()
    {
        if (still is null || layers is not [{ Masked: null }, ..] || !Hides(itemsBefore[0])) return;
        var first = items.FindIndex(item => IsWithin(item.Layer, 0));
        if (first < 0 || items[first].Visual != itemsBefore[0].Visual) return;

        var screen = new FadingScreen(stillSurface!) { Image = still, Area = SKRectI.Ceiling(frameArea) };
        var last = NoLayer;
        for (var i = 0; i < stillCount; i++)
        {
            screen.Items.Add(Within(NoLayer, itemsBefore[i]));
            last = Math.Max(last, itemsBefore[i].Layer);
        }
        for (var i = 0; i <= last; i++) screen.Layers.Add(Within(NoLayer, layersBefore[i]));
        fadingScreens.Add(screen);
        (still, stillSurface, stillCount, waiting) = (null, null, 0, FramesUntilRetry);
    }

    /// <summary>Numbers the layer of an item relative to that of its screen, so that items of different frames can be compared.</summary>
    static Item Within(int layer, in Item item) => item with { Layer = item.Layer - layer };

    static Layer Within(int layer, in Layer inner) => inner with { Outer = inner.Outer - layer };

    /// <summary>Removes the screens that the last frame did not show, since it is unknown whether they have changed.</summary>
    void RemoveFadedScreens()
    {
        for (var i = fadingScreens.Count - 1; i >= 0; i--)
        {
            var screen = fadingScreens[i];
            if (screen.IsShown)
            {
                screen.IsShown = false;
                continue;
            }
            screen.Image?.Dispose();
            Keep(screen.Surface);
            fadingScreens.RemoveAt(i);
        }
    }

    /// <summary>Starts to create the usual number of surfaces on another thread.</summary>
    void PrepareSurfaces(int width, int height)
    {
        hasSurfaces = true;
        newSurfaces = Task.Run(() =>
        {
            var made = new SKSurface[MostScreens];
            for (var i = 0; i < made.Length; i++) (made[i] = SKSurface.Create(new SKImageInfo(width, height))).Canvas.Clear(SKColors.Black);   // forces the system to provide the memory now
            return made;
        });
    }

    /// <summary>Returns an unused surface, or a new one.</summary>
    SKSurface TakeSurface()
    {
        if (newSurfaces is { IsCompletedSuccessfully: true } made)
        {
            spareSurfaces.AddRange(made.Result);
            newSurfaces = null;
        }
        if (spareSurfaces is [.., var spare])
        {
            spareSurfaces.RemoveAt(spareSurfaces.Count - 1);
            return spare;
        }
        return SKSurface.Create(new SKImageInfo((int)frameArea.Width, (int)frameArea.Height));
    }

    /// <summary>Keeps a surface that is no longer used for later, or frees it if there are enough.</summary>
    void Keep(SKSurface surface)
    {
        if (spareSurfaces.Count <= MostScreens) spareSurfaces.Add(surface);
        else surface.Dispose();
    }

    /// <summary>Frees all cached images and surfaces. Also called when the size of the frame changes.</summary>
    void FreeSurfaces()
    {
        RemoveStill();
        foreach (var screen in fadingScreens) screen.IsShown = false;
        RemoveFadedScreens();
        foreach (var surface in spareSurfaces) surface.Dispose();
        spareSurfaces.Clear();
        newSurfaces?.ContinueWith(static made => { foreach (var surface in made.Result) surface.Dispose(); }, TaskScheduler.Default);
        (newSurfaces, hasSurfaces) = (null, false);
    }

    /// <summary>A screen that fades, as it was drawn last. Its layers are numbered relative to its outermost one.</summary>
    sealed class FadingScreen(SKSurface surface)
    {
        public readonly SKSurface Surface = surface;
        public readonly List<Item> Items = [];
        public readonly List<Layer> Layers = [];
        public SKImage? Image;
        public SKRectI Area;

        /// <summary>Whether the current frame shows the screen.</summary>
        public bool IsShown;
    }
}
