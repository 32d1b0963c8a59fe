/*
 * Keeps a list of points and strokes them as one connected line. Changes to the points drop the
 * cached path, and the next Draw traces it again. Bounds and Draw must map points in the same way:
 * from y upwards to y downwards, measured from the rectangle's upper left corner.
 */
using System.Numerics;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>A line through points in its object's local coordinates, with round joins and ends.</summary>
public sealed class Line : Visual
{
    [Cloned] readonly List<Vector2> points = [];
    SKPath? path;

    /// <summary>
    /// Not part of the cached path, since Draw passes it to the stroke; changing it needs no new
    /// trace.
    /// </summary>
    public float Width = 10;

    public IReadOnlyList<Vector2> Points => points;

    public void Add(Vector2 point)
    {
        points.Add(point);
        ClearPath();
    }

    /// <summary>Moves a point, for example the end of a line that follows a finger.</summary>
    public void Move(int index, Vector2 point)
    {
        // An unmoved point keeps the cached path.
        if (points[index] == point) return;
        points[index] = point;
        ClearPath();
    }

    public void Set(params ReadOnlySpan<Vector2> all)
    {
        points.Clear();
        points.AddRange(all);
        ClearPath();
    }

    public void Clear() => Set();

    protected internal override SKRect Bounds
    {
        get
        {
            if (points.Count == 0) return SKRect.Empty;
            var (min, max) = (points[0], points[0]);
            foreach (var point in points) (min, max) = (Vector2.Min(min, point), Vector2.Max(max, point));
            var rect = Transform.Rect;
            // With rect.X = -50 and rect.MaxY = 50, the point (0, 20) becomes (50, 30). The larger
            // y gives the top edge.
            var bounds = new SKRect(min.X - rect.X, rect.MaxY - max.Y, max.X - rect.X, rect.MaxY - min.Y);
            // The stroke reaches half its width beyond the points.
            bounds.Inflate(Width / 2, Width / 2);
            return bounds;
        }
    }

    protected internal override void Draw(Painter painter)
    {
        var rect = Transform.Rect;
        painter.Canvas.Translate(-rect.X, rect.MaxY);
        painter.Canvas.DrawPath(path ??= Trace(), painter.Stroke(Color.White, Width));
    }

    /// <summary>
    /// Needs at least one point. Negates y, which Draw's translation by rect.MaxY completes.
    /// </summary>
    SKPath Trace()
    {
        using var outline = new SKPathBuilder();
        outline.MoveTo(points[0].X, -points[0].Y);
        if (points.Count == 1) outline.LineTo(points[0].X, -points[0].Y);   // a dot
        for (var i = 1; i < points.Count; i++) outline.LineTo(points[i].X, -points[i].Y);
        return outline.Detach();
    }

    /// <summary>Disposes the cached path after a change.</summary>
    void ClearPath()
    {
        path?.Dispose();
        path = null;
    }

    protected override void OnDestroyed() => ClearPath();
}
