using System.Numerics;
using System.Runtime.CompilerServices;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// An image that is sharp at any size: it is painted by code, from vector art or from pixels, once for each size in which it is drawn. The results,
/// called rasters, are cached, so soft shadows and glows cost nothing after that.
/// </summary>
public sealed class Sprite
{
    /// <summary>The maximum number of cached rasters that were not painted rotated.</summary>
    const int MostRasters = 12;

    /// <summary>The maximum number of cached rasters that were painted rotated.</summary>
    const int MostTurnedRasters = 8;

    /// <summary>The maximum number of tinted copies of a small raster.</summary>
    const int MostDyes = 16;

    /// <summary>The maximum number of tinted copies of a raster with more than <see cref="CostlyPixels"/>.</summary>
    const int MostLargeDyes = 3;

    /// <summary>A raster with more pixels takes long to paint, so it is only painted when the size of the sprite no longer changes.</summary>
    const float CostlyPixels = 400_000;

    /// <summary>A raster that was not used for this number of frames is removed when another one is added.</summary>
    const int IdleFrames = 180;

    readonly Action<SKCanvas, SKSize> paint;
    readonly List<Raster> rasters = [];
    readonly List<TurnedRaster> turned = [];
    readonly List<((float Width, float Height, float Scale) Size, Lazy<SKImage> Image)> beingPainted = [];
    (float Width, float Height, float Scale) wished;   // the last size for which a large raster was missing

    /// <param name="width">The natural width.</param>
    /// <param name="height">The natural height.</param>
    /// <param name="paint">Paints the sprite in a size, with (0, 0) at the top left and y downwards.</param>
    /// <param name="overhang">How far shadows and glows reach beyond the size, on all sides.</param>
    public Sprite(float width, float height, Action<SKCanvas, SKSize> paint, float overhang = 0)
    {
        Size = new(width, height);
        Overhang = overhang;
        this.paint = paint;
    }

    /// <summary>
    /// Whether large rasters are painted on other threads. Until one is ready, the last one or a coarse one is drawn. A window uses this, so that it
    /// never waits for a raster; tests do not, so that every frame is final.
    /// </summary>
    public static bool PaintsOnOtherThreads { get; set; }

    /// <summary>The maximum width and height of a raster in pixels. A blurred sprite needs only a few pixels, however large it is shown.</summary>
    public int LargestSide { get; init; } = 4096;

    /// <summary>
    /// Whether one raster is used for all sizes. For sprites that fly and change their size in every frame: no other rasters are painted meanwhile,
    /// and the difference cannot be seen.
    /// </summary>
    public bool IsPaintedOnce { get; init; }

    internal int RastersKept => rasters.Count;

    /// <summary>The natural width and height.</summary>
    public Vector2 Size { get; }

    /// <summary>How far shadows and glows reach beyond the size, on all sides.</summary>
    public float Overhang { get; }

    /// <summary>A cross that is shown in place of a sprite that cannot be loaded.</summary>
    public static Sprite Missing { get; } = new(100, 100, static (canvas, size) =>
    {
        using var ground = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#7d2447") };
        using var line = new SKPaint { IsAntialias = true, Color = SKColor.Parse("#ffd976"), Style = SKPaintStyle.Stroke, StrokeWidth = 6, StrokeCap = SKStrokeCap.Round };
        var (w, h) = (size.Width, size.Height);
        canvas.DrawRoundRect(3, 3, w - 6, h - 6, 12, 12, ground);
        canvas.DrawRoundRect(3, 3, w - 6, h - 6, 12, 12, line);
        canvas.DrawLine(w * .3f, h * .3f, w * .7f, h * .7f, line);
        canvas.DrawLine(w * .7f, h * .3f, w * .3f, h * .7f, line);
    });

    /// <summary>Loads a sprite of the content by its path without extension. Returns <see cref="Missing"/> if that fails.</summary>
    public static Sprite At(string path, [CallerMemberName] string caller = "", [CallerFilePath] string callerFile = "") =>
        Content.Sprite(path, caller, callerFile) ?? Missing;

    public static Sprite From(SKImage image) => new(image.Width, image.Height, (canvas, size) =>
        canvas.DrawImage(image, SKRect.Create(size), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)));

    /// <summary>Creates a sprite from vector art that was recorded with a certain size.</summary>
    public static Sprite From(SKPicture art, SKSize natural) => new(natural.Width, natural.Height, (canvas, size) =>
    {
        canvas.Scale(size.Width / natural.Width, size.Height / natural.Height);
        canvas.DrawPicture(art);
    });

    /// <summary>Paints the sprite on any canvas, without a raster.</summary>
    public void PaintOn(SKCanvas canvas, SKRect area)
    {
        canvas.Save();
        canvas.Translate(area.Left, area.Top);
        paint(canvas, area.Size);
        canvas.Restore();
    }

    /// <summary>Paints a raster on another thread: for the sprite's natural size, at the resolution at which the camera shows a given object.</summary>
    public void PaintAhead(SceneObject near)
    {
        if (Camera.Showing(near) is { } camera) PaintAhead(Size.X, Size.Y, camera.PixelsPerUnit / Camera.CanvasUnits);
    }

    /// <summary>Frees all rasters at once. Call it for art that is no longer shown; if it is shown again, it is painted again.</summary>
    public void Release()
    {
        TakePainted();
        beingPainted.Clear();
        while (rasters.Count > 0) Drop(rasters.Count - 1);
        while (turned.Count > 0) DropTurned(turned.Count - 1);
    }

    /// <summary>Paints a raster on another thread, so that the first frame that shows it does not have to wait.</summary>
    internal void PaintAhead(float width, float height, float scale)
    {
        scale = Math.Min(scale, FinestScale(width, height));
        var size = (width, height, scale);
        if (!PaintsOnOtherThreads || Has(size) || beingPainted.Exists(one => one.Size == size)) return;
        var image = new Lazy<SKImage>(() => Rasterize(width, height, scale));   // painted by the first thread that needs it
        beingPainted.Add((size, image));
        Task.Run(() => image.Value);
    }

    bool Has((float, float, float) size) => rasters.Exists(r => (r.Width, r.Height, r.Scale) == size);

    internal void Draw(Painter painter, SKRect area)
    {
        if (area.Width <= 0 || area.Height <= 0) return;
        if (painter.IsAtRest is { } isAtRest && IsTurned(painter, area))
        {
            if (isAtRest && TryDrawTurned(painter, area)) return;
            painter.IsRough |= !isAtRest;
        }
        var raster = Find(area.Width, area.Height, Math.Min(IsPaintedOnce ? painter.UsualScale : ScaleFor(painter), FinestScale(area.Width, area.Height)), painter.UsualScale, out var isRough);
        painter.IsRough |= isRough;
        var (image, paint) = Dress(painter, raster, isEnlarged: 2 * raster.Scale < painter.Scale);
        if (painter.KeepsToPixels && raster.Scale == painter.UsualScale && raster.Width == area.Width && raster.Height == area.Height && TryBlit(painter.Canvas, raster.Scale, image, paint, area)) return;
        float x = area.Width / raster.Width, y = area.Height / raster.Height;   // 1, except while the size changes
        var covers = SKRect.Create(area.Left - Overhang * x, area.Top - Overhang * y, raster.Image.Width / raster.Scale * x, raster.Image.Height / raster.Scale * y);
        paint.IsAntialias = Overhang == 0 && painter.Canvas.TotalMatrix.SkewX != 0;   // without an overhang, the edges of a rotated image would show steps
        var isMuchSmaller = IsPaintedOnce && 2 * painter.Scale < raster.Scale;   // without mipmaps, single pixels would flicker
        var sampling = isMuchSmaller ? new(SKFilterMode.Linear, SKMipmapMode.Nearest) : new SKSamplingOptions(SKFilterMode.Linear);
        if (x <= 1 && y <= 1)
        {
            painter.Canvas.DrawImage(image, covers, sampling, paint);
            return;
        }
        // The shadow of a stretched raster would reach beyond the visual's bounds.
        painter.Canvas.Save();
        painter.Canvas.ClipRect(SKRect.Inflate(area, Overhang, Overhang));
        painter.Canvas.DrawImage(image, covers, sampling, paint);
        painter.Canvas.Restore();
    }

    /// <summary>
    /// Returns the image and the paint that draw a raster in the painter's colours. Drawing through a colour filter takes several times as long as
    /// copying, so a tinted copy is cached. With OpenGL, a colour filter costs less than a new copy. A colour that changes gradually is different in
    /// every frame, so the copy is then only made when a colour is used for the second time, or at once for an enlarged image.
    /// </summary>
    static (SKImage, SKPaint) Dress(Painter painter, Raster raster, bool isEnlarged)
    {
        var dye = painter.Dye;
        if (dye == Painter.Undyed) return (raster.Image, painter.Faded());
        if (!raster.Dyed.TryGetValue(dye, out var dyed))
        {
            if (raster.Dyed.Count >= (raster.Image.Width * raster.Image.Height > CostlyPixels ? MostLargeDyes : MostDyes))
            {
                if (Painter.FramesDrawn - raster.LastCleared < MostLargeDyes) return (raster.Image, painter.Picture());   // more tints are in use at once than can be kept
                raster.ClearDyed();
            }
            raster.Dyed.Add(dye, null);
            if (!isEnlarged && !Painter.DrawsInMemory) return (raster.Image, painter.Picture());
        }
        return (dyed ?? (raster.Dyed[dye] = painter.Dyed(raster.Image)), painter.Faded());
    }

    /// <summary>
    /// Copies an image pixel by pixel to the nearest whole pixel, which is sharper and faster than drawing it. Returns false if it is rotated or
    /// scaled.
    /// </summary>
    bool TryBlit(SKCanvas canvas, float scale, SKImage image, SKPaint paint, SKRect area)
    {
        var place = canvas.TotalMatrix;
        if (place.SkewX != 0 || place.SkewY != 0 || Math.Abs(place.ScaleX - scale) > .001f || Math.Abs(place.ScaleY - scale) > .001f) return false;
        var corner = place.MapPoint(area.Left - Overhang, area.Top - Overhang);
        canvas.SetMatrix(SKMatrix.Identity);
        canvas.DrawImage(image, MathF.Round(corner.X), MathF.Round(corner.Y), new SKSamplingOptions(SKFilterMode.Nearest), paint);
        canvas.SetMatrix(place);
        return true;
    }

    /// <summary>
    /// Draws a rotated sprite that does not move from a raster that was painted rotated: copying that is ten times as fast as rotating a raster.
    /// </summary>
    /// <returns>False if too many rotated rasters of this sprite are in use.</returns>
    bool TryDrawTurned(Painter painter, SKRect area)
    {
        var place = painter.Canvas.TotalMatrix;
        var key = (area.Width, area.Height, place.ScaleX, place.SkewX, place.SkewY, place.ScaleY);
        TurnedRaster? known = null;
        var idlest = 0;
        for (var i = 0; i < turned.Count; i++)
        {
            if (turned[i].Key == key) known = turned[i];
            if (turned[i].Raster.LastUsed < turned[idlest].Raster.LastUsed) idlest = i;
        }
        if (known is null)
        {
            if (turned.Count >= MostTurnedRasters)
            {
                if (Painter.FramesDrawn - turned[idlest].Raster.LastUsed <= IdleFrames) return false;
                DropTurned(idlest);
            }
            turned.Add(known = PaintTurned(key, area, place));
        }
        known.Raster.LastUsed = Painter.FramesDrawn;
        var (image, paint) = Dress(painter, known.Raster, isEnlarged: false);
        var corner = place.MapPoint(area.Left, area.Top);
        painter.Canvas.SetMatrix(SKMatrix.Identity);
        painter.Canvas.DrawImage(image, MathF.Round(corner.X) + known.Left, MathF.Round(corner.Y) + known.Top, new SKSamplingOptions(SKFilterMode.Nearest), paint);
        painter.Canvas.SetMatrix(place);
        return true;
    }

    /// <summary>Whether the sprite is rotated, and small enough for a rotated raster.</summary>
    static bool IsTurned(Painter painter, SKRect area) =>
        painter.Canvas.TotalMatrix is not { SkewX: 0, SkewY: 0 } && area.Width * area.Height * painter.Scale * painter.Scale <= CostlyPixels;

    /// <summary>Returns the highest number of pixels per unit that <see cref="LargestSide"/> allows.</summary>
    float FinestScale(float width, float height) => LargestSide / (Math.Max(width, height) + 2 * Overhang);

    /// <summary>
    /// Returns the number of pixels per unit for a raster: exactly that of the screen or, for scaled objects, one of a few steps. Otherwise a growing
    /// object would be painted again in every frame. Each step is at most a seventh too coarse, which cannot be seen in motion.
    /// </summary>
    static float ScaleFor(Painter painter)
    {
        var zoom = painter.Scale / painter.UsualScale;
        if (Math.Abs(zoom - 1) < .01f) return painter.UsualScale;
        var step = Math.Max(MathF.Ceiling(2 * MathF.Log2(zoom) - .4f), -4);
        return painter.UsualScale * MathF.Pow(2, step / 2);
    }

    /// <summary>Returns a raster for a size: a cached one that is good enough, or a new one.</summary>
    /// <param name="isRough">Whether a better raster will follow.</param>
    Raster Find(float width, float height, float scale, float usualScale, out bool isRough)
    {
        isRough = false;
        if (beingPainted.Count > 0) TakePainted();
        var isCostly = width * height * scale * scale > CostlyPixels;
        foreach (var known in rasters)
            if (known.Width == width && known.Height == height && Serves(known.Scale))
            {
                known.LastUsed = Painter.FramesDrawn;
                return known;
            }

        // While a window is resized, its background would be painted again for every frame. The last raster is drawn instead.
        if (isCostly && rasters.Count > 0 && (PaintsOnOtherThreads || wished != (width, height, scale)))
        {
            if (beingPainted.Count == 0 && wished == (width, height, scale)) PaintAhead(width, height, scale);
            wished = (width, height, scale);
            isRough = true;
            return rasters.MaxBy(r => r.LastUsed)!;
        }

        // The first raster is also painted on another thread, and a coarse one is drawn until then. Only the program's first frame waits for it.
        if (isCostly && PaintsOnOtherThreads && Painter.FramesDrawn > 1)
        {
            PaintAhead(width, height, scale);
            isRough = true;
            return Make(scale / 4);   // it is enlarged for a moment
        }
        return Make(scale);

        Raster Make(float scale)
        {
            var made = new Raster(width, height, scale, AwaitPainted((width, height, scale)) ?? Rasterize(width, height, scale));
            Keep(made);
            return made;
        }

        // While the size changes, a raster that is up to twice as fine is good enough; for a large sprite, also one that is slightly coarser.
        bool Serves(float known) => known == scale
            || (scale != usualScale && known <= 2.01f * scale && known > (isCostly ? scale / 1.5f : scale));
    }

    /// <summary>Adds the rasters that were painted on other threads to the cache.</summary>
    void TakePainted()
    {
        for (var i = beingPainted.Count - 1; i >= 0; i--)
        {
            var (size, image) = beingPainted[i];
            if (!image.IsValueCreated) continue;
            beingPainted.RemoveAt(i);
            if (Has(size)) image.Value.Dispose();
            else Keep(new(size.Width, size.Height, size.Scale, image.Value));
        }
    }

    /// <summary>
    /// Waits for a raster that is being painted on another thread, and returns it. Null if there is none of that size. Throws the exception with
    /// which the painting has failed.
    /// </summary>
    SKImage? AwaitPainted((float, float, float) size)
    {
        var index = beingPainted.FindIndex(one => one.Size == size);
        if (index < 0) return null;
        var image = beingPainted[index].Image;
        beingPainted.RemoveAt(index);
        return image.Value;
    }

    /// <summary>Adds a raster to the cache. Removes those that are no longer used, and the one that was unused for longest if there are too many.</summary>
    void Keep(Raster made)
    {
        made.LastUsed = Painter.FramesDrawn;
        for (var i = rasters.Count - 1; i >= 0; i--)
            if (made.LastUsed - rasters[i].LastUsed > IdleFrames) Drop(i);
        if (rasters.Count >= MostRasters) Drop(rasters.IndexOf(rasters.MinBy(r => r.LastUsed)!));
        rasters.Add(made);
    }

    void Drop(int index)
    {
        rasters[index].ClearDyed();
        rasters[index].Image.Dispose();
        rasters.RemoveAt(index);
    }

    void DropTurned(int index)
    {
        turned[index].Raster.ClearDyed();
        turned[index].Raster.Image.Dispose();
        turned.RemoveAt(index);
    }

    TurnedRaster PaintTurned((float, float, float, float, float, float) key, SKRect area, SKMatrix place)
    {
        (place.TransX, place.TransY) = (0, 0);
        var covers = SKRectI.Ceiling(place.MapRect(SKRect.Create(-Overhang, -Overhang, area.Width + 2 * Overhang, area.Height + 2 * Overhang)), outwards: true);
        using var surface = SKSurface.Create(new SKImageInfo(Math.Max(1, covers.Width), Math.Max(1, covers.Height)));
        surface.Canvas.Translate(-covers.Left, -covers.Top);
        surface.Canvas.Concat(place);
        paint(surface.Canvas, new(area.Width, area.Height));
        return new(key, new(area.Width, area.Height, 1, surface.Snapshot()), covers.Left, covers.Top);
    }

    SKImage Rasterize(float width, float height, float scale)
    {
        int w = Side(width), h = Side(height);
        using var surface = SKSurface.Create(new SKImageInfo(w, h));
        var canvas = surface.Canvas;
        canvas.Scale(scale);
        canvas.Translate(Overhang, Overhang);
        paint(canvas, new(width, height));
        return surface.Snapshot();

        int Side(float length) => Math.Max((int)MathF.Ceiling((length + 2 * Overhang) * scale - .01f), 1);
    }

    sealed class Raster(float width, float height, float scale, SKImage image)
    {
        /// <summary>The width of the sprite in its own units, without the overhang.</summary>
        public readonly float Width = width;

        /// <summary>The height of the sprite in its own units, without the overhang.</summary>
        public readonly float Height = height;

        /// <summary>The number of pixels per unit.</summary>
        public readonly float Scale = scale;

        public readonly SKImage Image = image;

        /// <summary>The last frame in which the raster was drawn.</summary>
        public int LastUsed;

        /// <summary>Tinted copies. Null for a colour that was used only once.</summary>
        public readonly Dictionary<Dye, SKImage?> Dyed = [];

        /// <summary>The frame in which the tinted copies were last removed.</summary>
        public int LastCleared;

        public void ClearDyed()
        {
            LastCleared = Painter.FramesDrawn;
            foreach (var image in Dyed.Values) image?.Dispose();
            Dyed.Clear();
        }
    }

    /// <summary>A raster that was painted rotated.</summary>
    /// <param name="Key">The size, and the scale and rotation.</param>
    /// <param name="Raster">The raster, in screen pixels.</param>
    /// <param name="Left">The distance of its left side from the sprite's upper left corner, in pixels.</param>
    /// <param name="Top">The distance of its upper side.</param>
    sealed record TurnedRaster((float, float, float, float, float, float) Key, Raster Raster, int Left, int Top);
}
