using System.Numerics;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Util.Scenes;

public enum Edge { Left, Right, Top, Bottom }

/// <summary>Reads and changes the sizes, anchors and edges of rectangles.</summary>
public static class QRectTransformExtensions
{
    public static float GetWidth(this Transform RT) => RT.Size.X;

    public static float GetHeight(this Transform RT) => RT.Size.Y;

    public static Vector2 GetSize(this Transform RT) => RT.Size;

    /// <summary>Resizes the rectangle without moving its anchors.</summary>
    public static void SetWidth(this Transform RT, float width) => RT.Size = RT.Size with { X = width };

    /// <inheritdoc cref="SetWidth"/>
    public static void SetHeight(this Transform RT, float height) => RT.Size = RT.Size with { Y = height };

    public static void SetSize(this Transform RT, float width, float height) => RT.Size = new(width, height);

    public static void SetSize(this Transform RT, Vector2 size) => RT.Size = size;

    public static MinMax GetAnchors(this Transform RT) => new(RT.AnchorMin, RT.AnchorMax);

    public static void SetAnchors(this Transform RT, MinMax anchors) => (RT.AnchorMin, RT.AnchorMax) = (anchors.min, anchors.max);

    public static Transform? GetParent(this Transform RT) => RT.Parent;

    // The position of each edge, relative to the anchors.
    public static Vector2 GetLeft(this Transform RT) => new(RT.OffsetMin.X, RT.AnchoredPosition.Y);
    public static Vector2 GetRight(this Transform RT) => new(RT.OffsetMax.X, RT.AnchoredPosition.Y);
    public static Vector2 GetTop(this Transform RT) => new(RT.AnchoredPosition.X, RT.OffsetMax.Y);
    public static Vector2 GetBottom(this Transform RT) => new(RT.AnchoredPosition.X, RT.OffsetMin.Y);

    public static Canvas? GetParentCanvas(this Transform RT) => RT.Object.GetAbove<Canvas>();

    public static Canvas? GetRootCanvas(this Transform RT)
    {
        var canvas = RT.GetParentCanvas();
        while (canvas is { IsRoot: false }) canvas = canvas.Transform.Parent!.GetParentCanvas();
        return canvas;
    }

    public static Transform? GetParentCanvasRectTransform(this Transform RT) => RT.GetParentCanvas()?.Transform;

    public static Transform? GetRootCanvasRectTransform(this Transform RT) => RT.GetRootCanvas()?.Transform;

    /// <summary>Returns the rectangle in the world, with a y axis that points down: its Y is the negated y coordinate of the upper edge.</summary>
    public static Rect GetWorldRect(this Transform RT)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        RT.GetWorldCorners(corners);
        var (lowerLeft, upperLeft, upperRight) = (corners[0], corners[1], corners[2]);
        return new(upperLeft.X, -upperLeft.Y, upperRight.X - upperLeft.X, upperLeft.Y - lowerLeft.Y);
    }

    /// <summary>Returns how far to move a rectangle in the world, so that an edge is aligned with the same edge of another.</summary>
    public static Vector3 AlignEdges(this Transform RT, Transform other, Edge edge) => RT.AlignEdges(other, edge, edge);

    /// <summary>
    /// Returns how far to move a rectangle in the world, so that an edge is aligned with an edge of another. Both edges must be vertical, or both
    /// horizontal.
    /// </summary>
    public static Vector3 AlignEdges(this Transform RT, Transform other, Edge myEdge, Edge otherEdge)
    {
        var (mine, theirs) = (Coordinate(RT.GetWorldRect(), myEdge), Coordinate(other.GetWorldRect(), otherEdge));
        return myEdge switch
        {
            Edge.Left or Edge.Right => new(theirs - mine, 0, 0),
            Edge.Top or Edge.Bottom => new(0, mine - theirs, 0),
            _ => Vector3.Zero,
        };
    }

    /// <summary>
    /// Returns how far to move a horizontal range to the right (negative for left), so that it lies inside the rectangle. If the range is too
    /// wide, aligns one end: the left one if that was outside, otherwise the right one.
    /// </summary>
    public static float OffsetToFit(this Rect around, float from, float to) =>
        around.X > from ? around.X - from : Math.Min(0, around.MaxX - to);

    static float Coordinate(Rect rect, Edge edge) => edge switch
    {
        Edge.Left => rect.X,
        Edge.Right => rect.MaxX,
        Edge.Top => rect.Y,
        Edge.Bottom => rect.MaxY,
        _ => 0,
    };
}
