using System.Numerics;
using System.Runtime.InteropServices;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Draws a scene. First lists all visible components from back to front, and then draws the list. Therefore, objects can be sorted by depth
/// regardless of their parents, while the masks and groups above them still apply.
/// </summary>
sealed partial class Renderer : IDisposable
{
    const int NoLayer = -1;   // the index for visuals that are in no layer

    /// <summary>A group that appears with at least this opacity does not begin to fade in, so it is drawn at once.</summary>
    const float ShownAtOnce = .5f;

    /// <summary>
    /// The number of frames from which a group is left out when it begins to fade in. In the first one, everything behind the group comes to rest; in
    /// the second one, an image of that is cached.
    /// </summary>
    const int FramesUntilSeen = 2;

    /// <summary>
    /// The number of frames for which a visual must not have moved to count as at rest. One is not enough, since a swinging object does not move for
    /// one frame at each end.
    /// </summary>
    const int FramesUntilRest = 2;

    readonly Painter painter = new();
    readonly SKPaint fading = new(), copying = new() { BlendMode = SKBlendMode.Src };
    readonly SKRoundRect rounded = new();
    List<Item> items = [];
    List<Layer> layers = [];
    Camera? camera;
    View view;
    SKRect frameArea;   // the area of the whole frame in pixels
    int frame = 1;   // the number of the current frame
    int openLayer;   // the index of the innermost layer that is open on the canvas

    /// <summary>Draws a whole frame on any canvas.</summary>
    public void Draw(Scene scene, SKCanvas canvas, int width, int height)
    {
        if (scene.MainCamera is not { } main) return;
        (lastFrame, isInMemory) = (null, false);
        RemoveStill();
        RemoveFadedScreens();
        List(scene, main, width, height);
        canvas.Clear(main.Background);
        Paint(canvas, 0, items.Count, width * height);
    }

    /// <summary>Lists all visible components of a scene.</summary>
    void List(Scene scene, Camera main, int width, int height)
    {
        items.Clear();
        layers.Clear();
        fadeInIndex = int.MaxValue;
        frame++;
        frameArea = new(0, 0, width, height);
        UseCamera(main);
        Guard.Run((renderer: this, scene.Roots), static at => { foreach (var root in at.Roots) at.renderer.List(root, NoLayer); });

        var all = CollectionsMarshal.AsSpan(items);
        var backdrop = all.Length - 1;
        while (backdrop >= 0 && !Hides(all[backdrop])) backdrop--;
        if (backdrop <= 0) return;
        items.RemoveRange(0, backdrop);
        if (fadeInIndex < int.MaxValue) fadeInIndex = Math.Max(0, fadeInIndex - backdrop);
    }

    /// <summary>Whether a visual hides everything behind it.</summary>
    bool Hides(in Item item) =>
        item.Visual is Picture { IsSolid: true } && item is { Layer: NoLayer, Alpha: >= 1, Tint.A: >= 1, Place: { XY: 0, YX: 0 } } && SKRect.Inflate(item.Covers, .01f, .01f).Contains(frameArea);

    /// <summary>Draws the visuals of the list from one index to before another. If the area is large, several threads draw it.</summary>
    /// <param name="area">The number of pixels that are drawn, at most.</param>
    /// <param name="outer">The layer that contains all these visuals, and that the caller draws.</param>
    void Paint(SKCanvas canvas, int from, int to, float area, int outer = NoLayer)
    {
        if (outer == NoLayer) Painter.FramesDrawn++;
        using var pixels = PixelsForThreads(canvas, area);
        using var recorder = pixels is null ? null : new SKPictureRecorder();
        var drawn = painter.Canvas = recorder?.BeginRecording(frameArea) ?? canvas;
        openLayer = outer;
        var ground = drawn.Save();
        Guard.Run((renderer: this, from, to), static part => part.renderer.DrawList(part.from, part.to));
        drawn.RestoreToCount(ground);
        if (pixels is null) return;
        using var commands = recorder!.EndRecording();
        DrawOnThreads(canvas, pixels, commands);
    }

    void DrawList(int from, int to)
    {
        var around = painter.Canvas.TotalMatrix;
        for (var i = from; i < to; i++)
        {
            if (cachesFading && items[i].Layer != openLayer && DrawFadingScreen(i, to) is var next && next > i)
            {
                i = next - 1;
                continue;
            }
            ref readonly var item = ref CollectionsMarshal.AsSpan(items)[i];
            if (changes is not null && !changes.Intersects(PixelsOf(item.Covers))) continue;
            if (item.Layer != openLayer) Enter(item.Layer, around);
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
        visual.FramesAtRest = visual.LastPlace == place ? visual.FramesAtRest + 1 : 0;
        painter.IsAtRest = visual.FramesAtRest >= FramesUntilRest;
        visual.LastPlace = place;
        painter.IsRough = !painter.KeepsToPixels;
        painter.Canvas.SetMatrix(item.Place.In(around));
        var saved = painter.Canvas.SaveCount;
        var failure = Guard.Run((visual, painter), static at => at.visual.Draw(at.painter));
        visual.IsRough = painter.IsRough;
        if (failure is null) return;
        visual.Enabled = false;   // otherwise it would fail again in every frame
        painter.Canvas.RestoreToCount(saved);
    }

    // ---- Listing ----

    void List(SceneObject at, int layer)
    {
        if (!at.IsActive) return;
        int first = items.Count, group = NoLayer;
        var fadesIn = false;
        var components = at.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is CanvasGroup { IsOn: true } fading && !IsOpaque(fading))
            {
                if (fading.Alpha <= 0 && (fading.FramesUnseen == FramesUntilSeen || !Sprite.PaintsOnOtherThreads)) return;
                layer = group = Add(new Layer(default, null, 0, default, fading.Alpha, layer));
                fadesIn = Sprite.PaintsOnOtherThreads && fading.Alpha < 1 && fading.FramesUnseen < FramesUntilSeen && (fading.FramesUnseen > 0 || fading.Alpha < ShownAtOnce);
                fading.FramesUnseen = fadesIn ? fading.FramesUnseen + 1 : FramesUntilSeen;
            }

        var (ownCamera, sorts) = (camera, false);
        for (var i = 0; i < components.Count; i++)
        {
            if (!components[i].IsOn) continue;
            switch (components[i])
            {
                case Visual visual:
                    if (Guard.Run((renderer: this, visual, layer), static at => at.renderer.Add(at.visual, at.layer)) is not null) visual.Enabled = false;
                    break;
                case Canvas { Camera: { } other } when other.IsOn: UseCamera(other); break;
                case DepthSorted: sorts = true; break;
                case Mask mask: layer = Add(new Layer(view.Of(mask.Transform), mask.Transform.Size, mask.Radius, default, 1, layer)); break;
            }
        }
        foreach (var child in at.Transform) List(child.Object, layer);

        if (sorts) SortByDepth(first);
        if (fadesIn) PaintAhead(first);
        else if (group != NoLayer) Close(group, first);
        if (ownCamera != camera) UseCamera(ownCamera!);
    }

    /// <summary>
    /// Whether a group is drawn without transparency. This includes the first frame in which it begins to fade out: in that frame, something else often
    /// begins that takes long, such as a level, and players cannot notice the delay.
    /// </summary>
    bool IsOpaque(CanvasGroup group)
    {
        if (group.Alpha < 1) return group.LastOpaque == frame - 1 && group.Alpha >= ShownAtOnce && Sprite.PaintsOnOtherThreads;
        group.LastOpaque = frame;
        return true;
    }

    /// <summary>
    /// Removes a group that begins to fade in from the list, and paints its sprites on other threads. Players cannot notice that the group is missing
    /// for two frames.
    /// </summary>
    void PaintAhead(int first)
    {
        for (var i = first; i < items.Count; i++) (items[i].Visual as Picture)?.PaintAhead(items[i].UsualScale);
        if (items.Count - first >= FewestFading) fadeInIndex = Math.Min(fadeInIndex, first);
        items.RemoveRange(first, items.Count - first);
    }

    void Add(Visual visual, int layer)
    {
        if (visual.Tint.A <= 0) return;
        var bounds = visual.Bounds;
        if (bounds.Width <= 0 || bounds.Height <= 0) return;
        var place = view.Of(visual.Transform);
        var covers = place.Covers(bounds);
        if (!covers.IntersectsWith(frameArea)) return;
        items.Add(new(visual, place, covers, visual.Tint * visual.Shade, visual.Paleness, 1, layer, visual.Transform.ToWorld.M43, items.Count, view.UsualScale));
    }

    int Add(Layer layer)
    {
        layers.Add(layer);
        return layers.Count - 1;
    }

    /// <summary>Calculates the area of a transparent group. If it contains only one visual, makes that transparent instead, which is faster.</summary>
    void Close(int group, int first)
    {
        var part = CollectionsMarshal.AsSpan(items)[first..];
        if (part.Length == 1 && part[0].Layer == group)
        {
            part[0] = part[0] with { Layer = layers[group].Outer, Alpha = part[0].Alpha * layers[group].Alpha };
            return;
        }
        var covers = SKRect.Empty;
        foreach (ref readonly var item in part) covers = covers.IsEmpty ? item.Covers : SKRect.Union(covers, item.Covers);
        layers[group] = layers[group] with { Covers = covers };
    }

    void SortByDepth(int first)
    {
        var part = CollectionsMarshal.AsSpan(items)[first..];
        part.Sort(static (a, b) => a.Depth != b.Depth ? b.Depth.CompareTo(a.Depth) : a.Order.CompareTo(b.Order));
        for (var i = 0; i < part.Length; i++) part[i] = part[i] with { Order = first + i };
    }

    /// <summary>Uses another camera for the following objects.</summary>
    void UseCamera(Camera by)
    {
        camera = by;
        view = new(by, frameArea.Width, frameArea.Height);
    }

    // ---- Layers: masks and transparent groups ----

    /// <summary>Closes the layers on the canvas that do not contain the given one, and opens the given one with all layers around it.</summary>
    void Enter(int layer, in SKMatrix around)
    {
        while (openLayer != NoLayer && !IsWithin(layer, openLayer))
        {
            painter.Canvas.Restore();
            openLayer = layers[openLayer].Outer;
        }
        if (layer != openLayer) Open(layer, around);
    }

    bool IsWithin(int layer, int outer)
    {
        while (layer > outer) layer = layers[layer].Outer;   // an outer layer always has a lower index
        return layer == outer;
    }

    void Open(int index, in SKMatrix around)
    {
        var layer = layers[index];
        if (layer.Outer != openLayer) Open(layer.Outer, around);
        openLayer = index;
        var canvas = painter.Canvas;
        if (layer.Masked is not { } size)
        {
            canvas.SetMatrix(around);
            fading.Color = Color.White.WithAlpha(layer.Alpha);
            canvas.SaveLayer(layer.Covers, fading);
            return;
        }
        canvas.Save();
        canvas.SetMatrix(layer.Place.In(around));
        var area = new SKRect(0, 0, size.X, size.Y);
        if (layer.Radius <= 0) canvas.ClipRect(area, antialias: true);
        else
        {
            rounded.SetRect(area, layer.Radius, layer.Radius);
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

    /// <summary>A visual in the list, with everything that determines how it is drawn.</summary>
    readonly record struct Item(Visual Visual, Place Place, SKRect Covers, Color Tint, float Paleness, float Alpha, int Layer, float Depth, int Order, float UsualScale);

    /// <summary>A part of the list that is drawn together: clipped by a mask, or transparent as a whole.</summary>
    /// <param name="Masked">The size of the mask; null for a transparent group.</param>
    /// <param name="Covers">The area of a transparent group, in pixels.</param>
    /// <param name="Outer">The index of the layer that contains this one, or <see cref="NoLayer"/>.</param>
    readonly record struct Layer(Place Place, Vector2? Masked, float Radius, SKRect Covers, float Alpha, int Outer);

    /// <summary>Converts the drawing coordinates of a rectangle to pixels of the frame.</summary>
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

    /// <summary>Converts the world's coordinates to pixels of the frame, where y grows downwards.</summary>
    readonly struct View
    {
        readonly Matrix4x4 toPixels;

        public View(Camera camera, float width, float height)
        {
            var scale = camera.PixelsPerUnit;
            toPixels = camera.FromWorld * Matrix4x4.CreateScale(scale, -scale, 1) * Matrix4x4.CreateTranslation(width / 2, height / 2, 0);
            UsualScale = scale / Camera.CanvasUnits;
        }

        public float UsualScale { get; }

        public Place Of(Transform item)
        {
            // Calculates only the six elements that are needed from the product of both matrices. The rectangle's own y is inverted.
            var m = item.ToWorld;
            var rect = item.Rect;
            ref readonly var v = ref toPixels;
            float xx = m.M11 * v.M11 + m.M12 * v.M21 + m.M13 * v.M31, yx = m.M11 * v.M12 + m.M12 * v.M22 + m.M13 * v.M32;
            float xy = m.M21 * v.M11 + m.M22 * v.M21 + m.M23 * v.M31, yy = m.M21 * v.M12 + m.M22 * v.M22 + m.M23 * v.M32;
            float x = m.M41 * v.M11 + m.M42 * v.M21 + m.M43 * v.M31 + v.M41, y = m.M41 * v.M12 + m.M42 * v.M22 + m.M43 * v.M32 + v.M42;
            return new(xx, -xy, yx, -yy, x + xx * rect.X + xy * rect.MaxY, y + yx * rect.X + yy * rect.MaxY);
        }
    }
}
