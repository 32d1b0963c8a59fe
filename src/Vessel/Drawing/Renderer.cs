using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Draws a scene. It first lists what is to be seen, from back to front, and then draws the list: so objects can be
/// sorted by depth whatever their parents, and keep the masks and the fading that they stand under.
/// </summary>
sealed partial class Renderer : IDisposable
{
    const int NoFrame = -1;
    const float HalfThere = .5f;

    /// <summary>For how many pictures a group that fades in stays unseen: in the first, what lies behind it comes to rest, in the second a picture of that is kept.</summary>
    const int PicturesUntilSeen = 2;

    /// <summary>In how many pictures a visual must have stayed in its place to count as at rest: what swings stands still for one at each end.</summary>
    const int PicturesUntilRest = 2;

    readonly Painter painter = new();
    readonly SKPaint fading = new(), copying = new() { BlendMode = SKBlendMode.Src };
    readonly SKRoundRect rounded = new();
    List<Item> items = [];
    List<Frame> frames = [];
    Camera? camera;
    View view;
    SKRect picture;
    int openFrame;

    /// <summary>Draws a whole picture on any canvas.</summary>
    public void Draw(Scene scene, SKCanvas canvas, int width, int height)
    {
        if (scene.MainCamera is not { } main) return;
        keptOn = null;
        ForgetStill();
        ForgetFadedScreens();
        List(scene, main, width, height);
        Paint(canvas, main.Background, 0, items.Count);
    }

    void List(Scene scene, Camera main, int width, int height)
    {
        items.Clear();
        frames.Clear();
        comingAt = int.MaxValue;
        picture = new(0, 0, width, height);
        LookThrough(main);
        Guard.Run((renderer: this, scene.Roots), static at => { foreach (var root in at.Roots) at.renderer.List(root, NoFrame); });
    }

    /// <summary>Draws some visuals of the list. The first one also draws the background, or the kept picture of what lies behind it.</summary>
    void Paint(SKCanvas canvas, Color background, int from, int to)
    {
        Painter.PicturesDrawn++;
        if (from == 0) canvas.Clear(background);
        else canvas.DrawImage(still, 0, 0, new SKSamplingOptions(SKFilterMode.Nearest), copying);
        painter.Canvas = canvas;
        openFrame = NoFrame;
        var ground = canvas.Save();
        Guard.Run((renderer: this, from, to), static part => part.renderer.DrawList(part.from, part.to));
        canvas.RestoreToCount(ground);
    }

    void DrawList(int from, int to)
    {
        var around = painter.Canvas.TotalMatrix;
        for (var i = from; i < to; i++)
        {
            if (keepsFading && items[i].Frame != openFrame && DrawFadingScreen(i, to) is var next && next > i)
            {
                i = next - 1;
                continue;
            }
            ref readonly var item = ref CollectionsMarshal.AsSpan(items)[i];
            if (changes is not null && !changes.Intersects(PixelsOf(item.Covers))) continue;
            if (item.Frame != openFrame) Enter(item.Frame, around);
            Draw(item, around);
        }
    }

    void Draw(in Item item, in SKMatrix around)
    {
        var visual = item.Visual;
        var size = visual.Transform.Size;
        painter.Width = size.X;
        painter.Height = size.Y;
        painter.Tint = item.Tint * Color.White.WithAlpha(item.Alpha);
        painter.Paleness = item.Paleness;
        painter.Scale = item.Place.Scale;
        painter.UsualScale = item.UsualScale;
        var place = (item.Place.X, item.Place.Y, item.Place.XX, item.Place.YX);
        var before = visual.LastPlace ?? place;
        painter.KeepsToPixels = Painter.MayKeepToPixels((before.X, before.Y), (place.X, place.Y));
        visual.PicturesAtRest = visual.LastPlace == place ? visual.PicturesAtRest + 1 : 0;
        painter.IsAtRest = visual.PicturesAtRest >= PicturesUntilRest;
        visual.LastPlace = place;
        painter.IsRough = !painter.KeepsToPixels;
        painter.Canvas.SetMatrix(item.Place.In(around));
        var saved = painter.Canvas.SaveCount;
        var failure = Guard.Run((visual, painter), static at => at.visual.Draw(at.painter));
        visual.IsRough = painter.IsRough;
        if (failure is null) return;
        visual.Enabled = false;   // or it would fail again in every frame
        painter.Canvas.RestoreToCount(saved);
    }

    // ---- Listing ----

    void List(SceneObject at, int frame)
    {
        if (!at.IsActive) return;
        int first = items.Count, group = NoFrame;
        var comesIn = false;
        var components = at.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is CanvasGroup { IsOn: true, Alpha: < 1 } fading)
            {
                if (fading.Alpha <= 0 && (fading.PicturesUnseen == PicturesUntilSeen || !Sprite.PaintsBeside)) return;
                frame = group = Add(new Frame(default, null, 0, default, fading.Alpha, frame));
                comesIn = Sprite.PaintsBeside && fading.Alpha < 1 && fading.PicturesUnseen < PicturesUntilSeen && (fading.PicturesUnseen > 0 || fading.Alpha < HalfThere);
                fading.PicturesUnseen = comesIn ? fading.PicturesUnseen + 1 : PicturesUntilSeen;
            }

        var (ownCamera, sorts) = (camera, false);
        for (var i = 0; i < components.Count; i++)
        {
            if (!components[i].IsOn) continue;
            switch (components[i])
            {
                case Visual visual:
                    if (Guard.Run((renderer: this, visual, frame), static at => at.renderer.Add(at.visual, at.frame)) is not null) visual.Enabled = false;
                    break;
                case Canvas { Camera: { } other } when other.IsOn: LookThrough(other); break;
                case DepthSorted: sorts = true; break;
                case Mask mask: frame = Add(new Frame(view.Of(mask.Transform), mask.Transform.Size, mask.Radius, default, 1, frame)); break;
            }
        }
        foreach (var child in at.Transform) List(child.Object, frame);

        if (sorts) SortByDepth(first);
        if (comesIn) PaintAhead(first);
        else if (group != NoFrame) Close(group, first);
        if (ownCamera != camera) LookThrough(ownCamera!);
    }

    /// <summary>What begins to fade in is not missed for two frames: nothing of it is drawn, while its pictures are painted beside the program.</summary>
    void PaintAhead(int first)
    {
        for (var i = first; i < items.Count; i++) (items[i].Visual as Picture)?.PaintAhead(items[i].UsualScale);
        if (items.Count - first >= WorthAPicture) comingAt = Math.Min(comingAt, first);
        items.RemoveRange(first, items.Count - first);
    }

    void Add(Visual visual, int frame)
    {
        if (visual.Tint.A <= 0) return;
        var bounds = visual.Bounds;
        if (bounds.Width <= 0 || bounds.Height <= 0) return;
        var place = view.Of(visual.Transform);
        var covers = place.Covers(bounds);
        if (!covers.IntersectsWith(picture)) return;
        items.Add(new(visual, place, covers, visual.Tint * visual.Shade, visual.Paleness, 1, frame, visual.Transform.ToWorld.M43, items.Count, view.UsualScale));
    }

    int Add(Frame frame)
    {
        frames.Add(frame);
        return frames.Count - 1;
    }

    /// <summary>Measures what a faded group covers. A single visual is faded by its own tint, which is cheaper.</summary>
    void Close(int group, int first)
    {
        var part = CollectionsMarshal.AsSpan(items)[first..];
        if (part.Length == 1 && part[0].Frame == group)
        {
            part[0] = part[0] with { Frame = frames[group].Outer, Alpha = part[0].Alpha * frames[group].Alpha };
            return;
        }
        var covers = SKRect.Empty;
        foreach (ref readonly var item in part) covers = covers.IsEmpty ? item.Covers : SKRect.Union(covers, item.Covers);
        frames[group] = frames[group] with { Covers = covers };
    }

    void SortByDepth(int first)
    {
        var part = CollectionsMarshal.AsSpan(items)[first..];
        part.Sort(static (a, b) => a.Depth != b.Depth ? b.Depth.CompareTo(a.Depth) : a.Order.CompareTo(b.Order));
        for (var i = 0; i < part.Length; i++) part[i] = part[i] with { Order = first + i };
    }

    void LookThrough(Camera by)
    {
        camera = by;
        view = new(by, picture.Width, picture.Height);
    }

    // ---- Frames ----

    /// <summary>Leaves the frames that don't hold the wanted one, and enters those that do.</summary>
    void Enter(int frame, in SKMatrix around)
    {
        while (openFrame != NoFrame && !IsWithin(frame, openFrame))
        {
            painter.Canvas.Restore();
            openFrame = frames[openFrame].Outer;
        }
        if (frame != openFrame) Open(frame, around);
    }

    bool IsWithin(int frame, int outer)
    {
        while (frame > outer) frame = frames[frame].Outer;   // an outer frame is always older
        return frame == outer;
    }

    void Open(int index, in SKMatrix around)
    {
        var frame = frames[index];
        if (frame.Outer != openFrame) Open(frame.Outer, around);
        openFrame = index;
        var canvas = painter.Canvas;
        if (frame.Masked is not { } size)
        {
            canvas.SetMatrix(around);
            fading.Color = Color.White.WithAlpha(frame.Alpha);
            canvas.SaveLayer(frame.Covers, fading);
            return;
        }
        canvas.Save();
        canvas.SetMatrix(frame.Place.In(around));
        var area = new SKRect(0, 0, size.X, size.Y);
        if (frame.Radius <= 0) canvas.ClipRect(area, antialias: true);
        else
        {
            rounded.SetRect(area, frame.Radius, frame.Radius);
            canvas.ClipRoundRect(rounded, antialias: true);
        }
    }

    public void Dispose()
    {
        FreeSurfaces();
        painter.Dispose();
        fading.Dispose();
        copying.Dispose();
        rounded.Dispose();
    }

    readonly record struct Item(Visual Visual, Place Place, SKRect Covers, Color Tint, float Paleness, float Alpha, int Frame, float Depth, int Order, float UsualScale);

    /// <summary>What a part of the list is drawn through: a mask, or a layer that is faded as a whole.</summary>
    /// <param name="Masked">Size of the mask; null for a layer.</param>
    readonly record struct Frame(Place Place, Vector2? Masked, float Radius, SKRect Covers, float Alpha, int Outer);

    /// <summary>Where a rectangle's own drawing space lies on the picture.</summary>
    readonly record struct Place(float XX, float XY, float YX, float YY, float X, float Y)
    {
        public float Scale => MathF.Sqrt(Math.Max(XX * XX + YX * YX, XY * XY + YY * YY));

        public SKMatrix In(in SKMatrix around)
        {
            var own = new SKMatrix(XX, XY, X, YX, YY, Y, 0, 0, 1);
            return around.IsIdentity ? own : SKMatrix.Concat(around, own);
        }

        public SKRect Covers(SKRect area)
        {
            float x = XX * area.MidX + XY * area.MidY + X, y = YX * area.MidX + YY * area.MidY + Y;
            float w = (Math.Abs(XX) * area.Width + Math.Abs(XY) * area.Height) / 2, h = (Math.Abs(YX) * area.Width + Math.Abs(YY) * area.Height) / 2;
            return new(x - w, y - h, x + w, y + h);
        }
    }

    /// <summary>The way from the world to the picture, where y grows downwards.</summary>
    readonly struct View
    {
        readonly Matrix4x4 toPicture;

        public View(Camera camera, float width, float height)
        {
            var scale = camera.PixelsPerUnit;
            toPicture = camera.FromWorld * Matrix4x4.CreateScale(scale, -scale, 1) * Matrix4x4.CreateTranslation(width / 2, height / 2, 0);
            UsualScale = scale / Camera.CanvasUnits;
        }

        public float UsualScale { get; }

        public Place Of(Transform item)
        {
            // Only the six numbers that are needed of the product of both matrices, with the rectangle's own y turned over.
            var m = item.ToWorld;
            var rect = item.Rect;
            ref readonly var v = ref toPicture;
            float xx = m.M11 * v.M11 + m.M12 * v.M21 + m.M13 * v.M31, yx = m.M11 * v.M12 + m.M12 * v.M22 + m.M13 * v.M32;
            float xy = m.M21 * v.M11 + m.M22 * v.M21 + m.M23 * v.M31, yy = m.M21 * v.M12 + m.M22 * v.M22 + m.M23 * v.M32;
            float x = m.M41 * v.M11 + m.M42 * v.M21 + m.M43 * v.M31 + v.M41, y = m.M41 * v.M12 + m.M42 * v.M22 + m.M43 * v.M32 + v.M42;
            return new(xx, -xy, yx, -yy, x + xx * rect.X + xy * rect.MaxY, y + yx * rect.X + yy * rect.MaxY);
        }
    }
}
