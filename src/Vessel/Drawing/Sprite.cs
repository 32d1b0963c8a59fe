using System.Numerics;
using System.Runtime.CompilerServices;
using SkiaSharp;
using Vessel.UI;

namespace Vessel.Drawing;

/// <summary>
/// A picture that can be drawn at any size and stays sharp: it is painted by code, from vector art or from pixels, once
/// for each size in which it is needed, and the result is kept. So soft shadows and glows cost nothing after that.
/// </summary>
public sealed class Sprite
{
    const int MostRasters = 12, MostTurnedRasters = 8, MostDyes = 16;

    /// <summary>From this many pixels on, a raster is only made for a size that has come to rest.</summary>
    const float CostlyPixels = 400_000;

    /// <summary>A raster that no picture of so many needed is dropped when another is made.</summary>
    const int IdlePictures = 180;

    readonly Action<SKCanvas, SKSize> paint;
    readonly List<Raster> rasters = [];
    readonly List<TurnedRaster> turned = [];
    readonly List<((float Width, float Height, float Scale) Size, Lazy<SKImage> Image)> beingPainted = [];
    (float Width, float Height, float Scale) wished;

    /// <param name="width">Width at which it looks as it was meant.</param>
    /// <param name="height">The height.</param>
    /// <param name="paint">Draws it in a size, from (0, 0) at the top left, y downwards.</param>
    /// <param name="overhang">How far shadows and glows reach beyond the size, on all sides.</param>
    public Sprite(float width, float height, Action<SKCanvas, SKSize> paint, float overhang = 0)
    {
        (Size, Overhang, this.paint) = (new(width, height), overhang, paint);
    }

    /// <summary>
    /// Whether large pictures are painted on other threads, and the last one, or a rough one, serves until the new one is there. A
    /// window never waits for them; a test wants every picture as it will be.
    /// </summary>
    public static bool PaintsBeside { get; set; }

    /// <summary>The most pixels that it is painted with along a side. What is soft all over needs few, however large it is shown.</summary>
    public int LargestSide { get; init; } = 4096;

    /// <summary>
    /// Whether one raster serves all sizes in which it is drawn. For what flies and changes its size in every frame: nothing is painted
    /// meanwhile, and no frame shows a difference.
    /// </summary>
    public bool IsPaintedOnce { get; init; }

    internal int RastersKept => rasters.Count;

    public Vector2 Size { get; }

    public float Overhang { get; }

    /// <summary>The mark that shows where a picture should be and is not.</summary>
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

    /// <summary>A picture of the content by its path without extension, or the mark for a missing one.</summary>
    public static Sprite At(string path, [CallerMemberName] string asker = "", [CallerFilePath] string askerFile = "") =>
        Content.Sprite(path, asker, askerFile) ?? Missing;

    public static Sprite From(SKImage image) => new(image.Width, image.Height, (canvas, size) =>
        canvas.DrawImage(image, SKRect.Create(size), new SKSamplingOptions(SKFilterMode.Linear, SKMipmapMode.Linear)));

    /// <summary>Vector art that was recorded with a certain size.</summary>
    public static Sprite From(SKPicture art, SKSize natural) => new(natural.Width, natural.Height, (canvas, size) =>
    {
        canvas.Scale(size.Width / natural.Width, size.Height / natural.Height);
        canvas.DrawPicture(art);
    });

    /// <summary>The same picture, of which the corners keep their size and only what lies between them stretches.</summary>
    public Sprite Sliced(Edges border) => new(Size.X, Size.Y, (canvas, size) =>
    {
        Span<float> fromX = [0, border.Left, Size.X - border.Right, Size.X], toX = [0, border.Left, size.Width - border.Right, size.Width];
        Span<float> fromY = [0, border.Top, Size.Y - border.Bottom, Size.Y], toY = [0, border.Top, size.Height - border.Bottom, size.Height];
        for (var y = 0; y < 3; y++)
            for (var x = 0; x < 3; x++)
            {
                var from = new SKRect(fromX[x], fromY[y], fromX[x + 1], fromY[y + 1]);
                var to = new SKRect(toX[x], toY[y], toX[x + 1], toY[y + 1]);
                if (from.Width <= 0 || from.Height <= 0 || to.Width <= 0 || to.Height <= 0) continue;
                canvas.Save();
                canvas.ClipRect(to);
                canvas.Translate(to.Left, to.Top);
                canvas.Scale(to.Width / from.Width, to.Height / from.Height);
                canvas.Translate(-from.Left, -from.Top);
                paint(canvas, new(Size.X, Size.Y));
                canvas.Restore();
            }
    });

    /// <summary>Draws it into a larger picture that code paints.</summary>
    public void PaintOn(SKCanvas canvas, SKRect area)
    {
        canvas.Save();
        canvas.Translate(area.Left, area.Top);
        paint(canvas, area.Size);
        canvas.Restore();
    }

    /// <summary>Paints it beside the running program, in its own size and as sharp as an object near it is shown.</summary>
    public void PaintAhead(SceneObject near)
    {
        if (Camera.Showing(near) is { } camera) PaintAhead(Size.X, Size.Y, camera.PixelsPerUnit / Camera.CanvasUnits);
    }

    /// <summary>Frees its rasters at once. Call it for art that is not shown any more; it is painted anew if it is.</summary>
    public void Release()
    {
        TakePainted();
        beingPainted.Clear();
        while (rasters.Count > 0) Drop(rasters.Count - 1);
        while (turned.Count > 0) DropTurned(turned.Count - 1);
    }

    /// <summary>Paints it beside the running program, so that the first picture that shows it need not wait for that.</summary>
    internal void PaintAhead(float width, float height, float scale)
    {
        scale = Math.Min(scale, FinestScale(width, height));
        var size = (width, height, scale);
        if (!PaintsBeside || Has(size) || beingPainted.Exists(one => one.Size == size)) return;
        var image = new Lazy<SKImage>(() => Rasterize(width, height, scale));   // whoever needs it first paints it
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
        float x = area.Width / raster.Width, y = area.Height / raster.Height;   // 1, but for a size that has not come to rest
        var covers = SKRect.Create(area.Left - Overhang * x, area.Top - Overhang * y, raster.Image.Width / raster.Scale * x, raster.Image.Height / raster.Scale * y);
        paint.IsAntialias = Overhang == 0 && painter.Canvas.TotalMatrix.SkewX != 0;   // what fills its image to the edge would show steps when turned
        var isMuchSmaller = IsPaintedOnce && 2 * painter.Scale < raster.Scale;   // without smaller copies, single pixels of it would flicker
        var sampling = isMuchSmaller ? new(SKFilterMode.Linear, SKMipmapMode.Nearest) : new SKSamplingOptions(SKFilterMode.Linear);
        if (x <= 1 && y <= 1)
        {
            painter.Canvas.DrawImage(image, covers, sampling, paint);
            return;
        }
        // Stretched, its shadow would reach out of the area that a visual says it covers.
        painter.Canvas.Save();
        painter.Canvas.ClipRect(SKRect.Inflate(area, Overhang, Overhang));
        painter.Canvas.DrawImage(image, covers, sampling, paint);
        painter.Canvas.Restore();
    }

    /// <summary>
    /// A dyed picture takes several times as long to draw, so that a copy in each colour is kept. A colour that glides is different
    /// in every frame: only one that is asked for twice is worth it, unless the picture covers far more than it has.
    /// </summary>
    static (SKImage, SKPaint) Dress(Painter painter, Raster raster, bool isEnlarged)
    {
        var dye = painter.Dye;
        if (dye == Painter.Undyed) return (raster.Image, painter.Faded());
        if (!raster.Dyed.TryGetValue(dye, out var dyed))
        {
            if (raster.Dyed.Count >= MostDyes) raster.ForgetDyes();
            raster.Dyed.Add(dye, null);
            if (!isEnlarged) return (raster.Image, painter.Picture());
        }
        return (dyed ?? (raster.Dyed[dye] = painter.Dyed(raster.Image)), painter.Faded());
    }

    /// <summary>
    /// What stands upright is copied pixel by pixel, at the nearest whole one: that is sharper and faster. In slow motion it
    /// would tremble.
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
    /// Draws what is turned and at rest from a raster that was painted turned: to turn a raster takes ten times as long as to copy it.
    /// </summary>
    /// <returns>False when too many of its turned rasters are on the screen.</returns>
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
                if (Painter.PicturesDrawn - turned[idlest].Raster.LastUsed <= IdlePictures) return false;
                DropTurned(idlest);
            }
            turned.Add(known = PaintTurned(key, area, place));
        }
        known.Raster.LastUsed = Painter.PicturesDrawn;
        var (image, paint) = Dress(painter, known.Raster, isEnlarged: false);
        var corner = place.MapPoint(area.Left, area.Top);
        painter.Canvas.SetMatrix(SKMatrix.Identity);
        painter.Canvas.DrawImage(image, MathF.Round(corner.X) + known.Left, MathF.Round(corner.Y) + known.Top, new SKSamplingOptions(SKFilterMode.Nearest), paint);
        painter.Canvas.SetMatrix(place);
        return true;
    }

    static bool IsTurned(Painter painter, SKRect area) =>
        painter.Canvas.TotalMatrix is not { SkewX: 0, SkewY: 0 } && area.Width * area.Height * painter.Scale * painter.Scale <= CostlyPixels;

    float FinestScale(float width, float height) => LargestSide / (Math.Max(width, height) + 2 * Overhang);

    /// <summary>
    /// At rest exactly the pixels of the picture; for what is scaled, one of a few steps, or a growing thing would be painted
    /// anew in every frame. Each is at most a seventh too coarse, which nobody sees in motion.
    /// </summary>
    static float ScaleFor(Painter painter)
    {
        var zoom = painter.Scale / painter.UsualScale;
        if (Math.Abs(zoom - 1) < .01f) return painter.UsualScale;
        var step = Math.Max(MathF.Ceiling(2 * MathF.Log2(zoom) - .4f), -4);
        return painter.UsualScale * MathF.Pow(2, step / 2);
    }

    /// <param name="isRough">Whether a better raster is still to come.</param>
    Raster Find(float width, float height, float scale, float usualScale, out bool isRough)
    {
        isRough = false;
        if (beingPainted.Count > 0) TakePainted();
        var isCostly = width * height * scale * scale > CostlyPixels;
        foreach (var known in rasters)
            if (known.Width == width && known.Height == height && Serves(known.Scale))
            {
                known.LastUsed = Painter.PicturesDrawn;
                return known;
            }

        // While a window is being resized its background would be painted anew for every frame: the last one serves.
        if (isCostly && rasters.Count > 0 && (PaintsBeside || wished != (width, height, scale)))
        {
            if (beingPainted.Count == 0 && wished == (width, height, scale)) PaintAhead(width, height, scale);
            wished = (width, height, scale);
            isRough = true;
            return rasters.MaxBy(r => r.LastUsed)!;
        }

        // It does not wait for the first one either, but for its own first picture: until then there is nothing to look at.
        if (isCostly && PaintsBeside && Painter.PicturesDrawn > 1)
        {
            PaintAhead(width, height, scale);
            isRough = true;
            return Make(scale / 4);   // enlarged, it serves for a moment
        }
        return Make(scale);

        Raster Make(float scale)
        {
            var made = new Raster(width, height, scale, AwaitPainted((width, height, scale)) ?? Rasterize(width, height, scale));
            Keep(made);
            return made;
        }

        // What changes its size can do with one that is up to twice as fine; and a large one, for those few frames, with a coarser one.
        bool Serves(float known) => known == scale
            || (scale != usualScale && known <= 2.01f * scale && known > (isCostly ? scale / 1.5f : scale));
    }

    /// <summary>Takes in what has been painted beside the program meanwhile.</summary>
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

    /// <summary>Waits for what somebody is painting already, instead of painting the same once more. A failure shows here.</summary>
    SKImage? AwaitPainted((float, float, float) size)
    {
        var index = beingPainted.FindIndex(one => one.Size == size);
        if (index < 0) return null;
        var image = beingPainted[index].Image;
        beingPainted.RemoveAt(index);
        return image.Value;
    }

    /// <summary>Makes room for one more: drops what is idle, and the idlest if there are too many.</summary>
    void Keep(Raster made)
    {
        made.LastUsed = Painter.PicturesDrawn;
        for (var i = rasters.Count - 1; i >= 0; i--)
            if (made.LastUsed - rasters[i].LastUsed > IdlePictures) Drop(i);
        if (rasters.Count >= MostRasters) Drop(rasters.IndexOf(rasters.MinBy(r => r.LastUsed)!));
        rasters.Add(made);
    }

    void Drop(int index)
    {
        rasters[index].ForgetDyes();
        rasters[index].Image.Dispose();
        rasters.RemoveAt(index);
    }

    void DropTurned(int index)
    {
        turned[index].Raster.ForgetDyes();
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
        public readonly float Width = width, Height = height, Scale = scale;
        public readonly SKImage Image = image;
        public int LastUsed;
        public readonly Dictionary<(Color, float), SKImage?> Dyed = [];

        public void ForgetDyes()
        {
            foreach (var image in Dyed.Values) image?.Dispose();
            Dyed.Clear();
        }
    }

    /// <param name="Key">The size, and how the picture is scaled and turned.</param>
    /// <param name="Raster">The raster. It is as large as the screen shows it.</param>
    /// <param name="Left">The distance of its left side from the picture's upper left corner, in pixels.</param>
    /// <param name="Top">The distance of its upper side.</param>
    sealed record TurnedRaster((float, float, float, float, float, float) Key, Raster Raster, int Left, int Top);
}
