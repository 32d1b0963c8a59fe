using System.Numerics;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Draws a scene. It first lists what is to be seen, from back to front, and then draws the list: so objects can be
/// sorted by depth whatever their parents, and keep the fading and the masks that they stand under.
/// </summary>
sealed class Renderer : IDisposable
{
    const int NoMask = -1;

    readonly Painter painter = new();
    readonly List<Item> items = [];
    readonly List<Opening> openings = [];
    Camera? camera;
    View view;
    SKRect picture;

    public void Draw(Scene scene, SKCanvas canvas, int width, int height)
    {
        if (scene.MainCamera is not { } main) return;
        Painter.PicturesDrawn++;
        items.Clear();
        openings.Clear();
        picture = new(0, 0, width, height);
        LookThrough(main);
        foreach (var root in scene.Roots) List(root, new(1, NoMask));

        canvas.Clear(main.Background);
        painter.Canvas = canvas;
        var ground = canvas.Save();
        var around = canvas.TotalMatrix;
        var mask = NoMask;
        for (var i = 0; i < items.Count; i++)
        {
            ref readonly var item = ref System.Runtime.InteropServices.CollectionsMarshal.AsSpan(items)[i];
            if (item.Mask != mask)
            {
                canvas.RestoreToCount(ground + 1);
                canvas.Save();
                Cut(canvas, mask = item.Mask, around);
            }
            Draw(item, around);
        }
        canvas.RestoreToCount(ground);
    }

    void Draw(in Item item, in SKMatrix around)
    {
        var visual = item.Visual;
        var size = visual.Transform.Size;
        painter.Width = size.X;
        painter.Height = size.Y;
        painter.Tint = visual.Tint with { A = visual.Tint.A * item.Alpha };
        painter.Scale = item.Place.Scale;
        painter.UsualScale = item.UsualScale;
        var corner = (item.Place.X, item.Place.Y);
        painter.IsStill = (visual.LastPlace ?? corner) == corner;
        visual.LastPlace = corner;
        painter.Canvas.SetMatrix(item.Place.In(around));
        try { visual.Draw(painter); }
        catch (Exception failure)
        {
            visual.Enabled = false;   // or it would fail again in every frame
            EngineLog.Exception(failure);
        }
    }

    // ---- Listing ----

    void List(SceneObject at, Surroundings around)
    {
        if (!at.IsActive) return;
        int first = items.Count, before = openings.Count;
        var (ownCamera, sorts) = (camera, false);
        var components = at.Components;
        // A group fades its own object's visuals too, wherever it stands among the components.
        for (var i = 0; i < components.Count; i++)
            if (components[i] is CanvasGroup { IsOn: true } group) around.Alpha *= Math.Clamp(group.Alpha, 0, 1);
        for (var i = 0; i < components.Count; i++)
        {
            var component = components[i];
            if (!component.IsOn) continue;
            switch (component)
            {
                case Visual visual: Add(visual, around); break;
                case Canvas { Camera: { } other } when other.IsOn: LookThrough(other); break;
                case DepthSorted: sorts = true; break;
                case Mask mask: around.Mask = Open(mask, around.Mask); break;
            }
        }
        if (around.Alpha > 0)
            foreach (var child in at.Transform) List(child.Object, around);

        if (sorts) SortByDepth(first);
        if (ownCamera != camera) LookThrough(ownCamera!);
    }

    void Add(Visual visual, in Surroundings around)
    {
        if (around.Alpha * visual.Tint.A <= 0) return;
        var bounds = visual.Bounds;
        if (bounds.Width <= 0 || bounds.Height <= 0) return;
        var place = view.Of(visual.Transform);
        if (!place.Covers(bounds).IntersectsWith(picture)) return;
        items.Add(new(visual, place, around.Alpha, around.Mask, visual.Transform.ToWorld.M43, items.Count, view.UsualScale));
    }

    int Open(Mask mask, int outer)
    {
        openings.Add(new(mask, view.Of(mask.Transform), outer));
        return openings.Count - 1;
    }

    void SortByDepth(int first)
    {
        var part = System.Runtime.InteropServices.CollectionsMarshal.AsSpan(items)[first..];
        part.Sort(static (a, b) => a.Depth != b.Depth ? b.Depth.CompareTo(a.Depth) : a.Order.CompareTo(b.Order));
        for (var i = 0; i < part.Length; i++) part[i] = part[i] with { Order = first + i };
    }

    void LookThrough(Camera by)
    {
        camera = by;
        view = new(by, picture.Width, picture.Height);
    }

    void Cut(SKCanvas canvas, int mask, in SKMatrix around)
    {
        if (mask == NoMask) return;
        var opening = openings[mask];
        Cut(canvas, opening.Outer, around);
        canvas.SetMatrix(opening.Place.In(around));
        var size = opening.Mask.Transform.Size;
        var area = new SKRect(0, 0, size.X, size.Y);
        if (opening.Mask.Radius <= 0) canvas.ClipRect(area, antialias: true);
        else
        {
            using var rounded = new SKRoundRect(area, opening.Mask.Radius);
            canvas.ClipRoundRect(rounded, antialias: true);
        }
    }

    public void Dispose() => painter.Dispose();

    /// <summary>What an object inherits from those above it.</summary>
    record struct Surroundings(float Alpha, int Mask);

    readonly record struct Item(Visual Visual, Place Place, float Alpha, int Mask, float Depth, int Order, float UsualScale);

    readonly record struct Opening(Mask Mask, Place Place, int Outer);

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
