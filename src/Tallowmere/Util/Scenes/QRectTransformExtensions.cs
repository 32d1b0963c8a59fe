using System.Numerics;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Util.Scenes;

/// <summary>An edge of a rectangle.</summary>
public enum Edge { Left, Right, Top, Bottom }

/// <summary>Sizes, ties and edges of rectangles.</summary>
public static class QRectTransformExtensions
{
    public static float GetWidth(this Transform RT) => RT.Size.X;

    public static float GetHeight(this Transform RT) => RT.Size.Y;

    public static Vector2 GetSize(this Transform RT) => RT.Size;

    /// <summary>Changes the size and keeps the ties.</summary>
    public static void SetWidth(this Transform RT, float width) => RT.Size = RT.Size with { X = width };

    /// <inheritdoc cref="SetWidth"/>
    public static void SetHeight(this Transform RT, float height) => RT.Size = RT.Size with { Y = height };

    public static void SetSize(this Transform RT, float width, float height) => RT.Size = new(width, height);

    public static void SetSize(this Transform RT, Vector2 size) => RT.Size = size;

    public static MinMax GetAnchors(this Transform RT) => new(RT.AnchorMin, RT.AnchorMax);

    public static void SetAnchors(this Transform RT, MinMax anchors) => (RT.AnchorMin, RT.AnchorMax) = (anchors.min, anchors.max);

    public static Transform? GetParent(this Transform RT) => RT.Parent;

    // Where each edge is, seen from the ties.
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

    /// <summary>The rectangle in the world, its y axis pointing down: its least y is minus the height of its top.</summary>
    public static Rect GetWorldRect(this Transform RT)
    {
        Span<Vector3> corners = stackalloc Vector3[4];
        RT.GetWorldCorners(corners);
        var (lowerLeft, upperLeft, upperRight) = (corners[0], corners[1], corners[2]);
        return new(upperLeft.X, -upperLeft.Y, upperRight.X - upperLeft.X, upperLeft.Y - lowerLeft.Y);
    }

    /// <summary>How far to move a rectangle in the world, so that an edge lies on the same edge of another.</summary>
    public static Vector3 AlignEdges(this Transform RT, Transform other, Edge edge) => RT.AlignEdges(other, edge, edge);

    /// <summary>How far to move a rectangle in the world, so that its edge lies on another's. Both edges run the same way.</summary>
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

    /// <summary>How far to the right to move what reaches from one x to another, so that it lies inside. Of something too wide the left end does.</summary>
    public static float WayInside(this Rect around, float from, float to) =>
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
