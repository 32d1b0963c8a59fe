using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Keeps a picture of each screen that fades in or out, since its contents rarely change meanwhile: only the picture is faded, in a
/// fraction of the time of drawing the screen. It is drawn anew as soon as anything in it changes.
/// </summary>
sealed partial class Renderer
{
    /// <summary>Fewer visuals are faded as quickly by a layer of the canvas.</summary>
    const int WorthAPicture = 20;

    /// <summary>How many screens fade at once: the old one, its popup and the new one.</summary>
    const int MostScreens = 3;

    readonly List<FadingScreen> fadingScreens = [];

    readonly SKRegion stale = new();

    /// <summary>Surfaces of the picture's size for others to draw on. The system takes longer to provide memory of that size than the drawing.</summary>
    readonly List<SKSurface> spareSurfaces = [];

    Task<SKSurface[]>? newSurfaces;
    bool hasSurfaces;

    /// <summary>For each visual of the list, whether it would draw something else than in the last picture.</summary>
    readonly List<bool> redrawn = [];

    /// <summary>The first frame of the list that differs from the last picture's.</summary>
    int firstNewFrame;

    /// <summary>Draws a screen that fades from its kept picture, if the visual at an index is its first one.</summary>
    /// <returns>The index after the last visual that was drawn; the same index if there is no such screen.</returns>
    int DrawFadingScreen(int index, int to)
    {
        var all = CollectionsMarshal.AsSpan(items);
        var frame = all[index].Frame;
        if (frame < firstNewFrame) return index;
        while (frames[frame].Outer != NoFrame) frame = frames[frame].Outer;
        if (frame < firstNewFrame || frames[frame].Masked is not null) return index;
        var end = index + 1;
        while (end < to && IsWithin(all[end].Frame, frame)) end++;
        if (end - index < WorthAPicture) return index;

        Enter(NoFrame, SKMatrix.Identity);
        var area = SKRectI.Intersect(PixelsOf(frames[frame].Covers), SKRectI.Ceiling(picture));
        var screen = ScreenOf(all[index].Visual);
        FindStale(screen, index, end, frame, area);
        if (!stale.IsEmpty) PaintFadingScreen(screen, index, end, frame, area);
        screen.IsShown = true;
        fading.Color = Color.White.WithAlpha(frames[frame].Alpha);
        painter.Canvas.SetMatrix(SKMatrix.Identity);
        painter.Canvas.DrawImage(screen.Image, area, area, new SKSamplingOptions(SKFilterMode.Nearest), fading);
        return end;
    }

    /// <summary>The kept screen whose first visual is given, or a new one.</summary>
    FadingScreen ScreenOf(Visual first)
    {
        foreach (var known in fadingScreens)
            if (known.Items[0].Visual == first) return known;
        var made = new FadingScreen(TakeSurface());
        fadingScreens.Add(made);
        return made;
    }

    /// <summary>Finds what has changed in a screen since it was painted.</summary>
    void FindStale(FadingScreen screen, int index, int end, int frame, SKRectI area)
    {
        stale.SetEmpty();
        var isSame = screen.Area == area && screen.Items.Count == end - index;
        for (var i = 0; isSame && i < screen.Frames.Count; i++) isSame = frame + 1 + i < frames.Count && IsSame(screen.Frames[i], Within(frame, frames[frame + 1 + i]));
        for (var i = index; isSame && i < end; i++)
        {
            var (before, now) = (screen.Items[i - index], Within(frame, items[i]));
            isSame = before.Visual == now.Visual;
            if (!redrawn[i] && IsSame(before, now)) continue;
            stale.Op(PixelsOf(before.Covers), SKRegionOperation.Union);
            stale.Op(PixelsOf(now.Covers), SKRegionOperation.Union);
        }
        if (!isSame) stale.SetRect(area);
    }

    /// <summary>Brings the stale parts of a screen's picture up to date.</summary>
    void PaintFadingScreen(FadingScreen screen, int index, int end, int frame, SKRectI area)
    {
        screen.Image?.Dispose();   // first, or the surface would copy it
        screen.Items.Clear();
        screen.Frames.Clear();
        var last = frame;
        for (var i = index; i < end; i++)
        {
            screen.Items.Add(Within(frame, items[i]));
            last = Math.Max(last, items[i].Frame);
        }
        for (var i = frame + 1; i <= last; i++) screen.Frames.Add(Within(frame, frames[i]));

        var (canvas, region) = (painter.Canvas, changes);
        (painter.Canvas, changes, openFrame) = (screen.Surface.Canvas, stale, frame);
        var ground = painter.Canvas.Save();
        painter.Canvas.ClipRegion(stale);
        painter.Canvas.Clear();
        for (var i = index; i < end; i++)
        {
            var item = items[i];
            if (!stale.Intersects(PixelsOf(item.Covers))) continue;
            if (item.Frame != openFrame) Enter(item.Frame, SKMatrix.Identity);
            Draw(item, SKMatrix.Identity);
        }
        painter.Canvas.RestoreToCount(ground);
        (painter.Canvas, changes, openFrame) = (canvas, region, NoFrame);
        (screen.Image, screen.Area) = (screen.Surface.Snapshot(), area);
    }

    static Item Within(int frame, in Item item) => item with { Frame = item.Frame - frame };

    static Frame Within(int frame, in Frame inner) => inner with { Outer = inner.Outer - frame };

    /// <summary>Forgets the screens that the last picture did not show. Nobody knows whether they still look the same.</summary>
    void ForgetFadedScreens()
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
            spareSurfaces.Add(screen.Surface);
            fadingScreens.RemoveAt(i);
        }
    }

    /// <summary>Creates the usual number of surfaces beside the running program.</summary>
    void PrepareSurfaces(int width, int height)
    {
        hasSurfaces = true;
        newSurfaces = Task.Run(() =>
        {
            var made = new SKSurface[MostScreens];
            for (var i = 0; i < made.Length; i++) (made[i] = SKSurface.Create(new SKImageInfo(width, height))).Canvas.Clear(SKColors.Black);   // touches its memory
            return made;
        });
    }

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
        return SKSurface.Create(new SKImageInfo((int)picture.Width, (int)picture.Height));
    }

    /// <summary>Frees all kept pictures, also when the window's picture gets another size.</summary>
    void FreeSurfaces()
    {
        ForgetStill();
        foreach (var screen in fadingScreens) screen.IsShown = false;
        ForgetFadedScreens();
        foreach (var surface in spareSurfaces) surface.Dispose();
        spareSurfaces.Clear();
        newSurfaces?.ContinueWith(static made => { foreach (var surface in made.Result) surface.Dispose(); }, TaskScheduler.Default);
        (newSurfaces, hasSurfaces) = (null, false);
    }

    /// <summary>A screen as it was painted last. The numbers of its frames are counted from its own.</summary>
    sealed class FadingScreen(SKSurface surface)
    {
        public readonly SKSurface Surface = surface;
        public readonly List<Item> Items = [];
        public readonly List<Frame> Frames = [];
        public SKImage? Image;
        public SKRectI Area;

        /// <summary>Whether the present picture shows it.</summary>
        public bool IsShown;
    }
}
