/*
 * Defines anchor pairs and a table of ready-made ones, which QRectTransformExtensions reads from
 * and applies to a Transform. In the table, x runs from left to right and y from bottom to top, so
 * y = 1 is the upper edge. Where min equals max on an axis, the anchors meet at one point; 0 to 1
 * spans the parent.
 */
using System.Numerics;

namespace Tallowmere.Util.Scenes;

/// <summary>The anchors of a rectangle: two opposite corners of an area of its parent, as shares of the parent's size from 0 to 1.</summary>
public readonly record struct MinMax
{
    /// <summary>
    /// Clamps each component separately, so (-0.2, 1.5) becomes (0, 1). Nothing orders the corners:
    /// min may exceed max.
    /// </summary>
    public MinMax(Vector2 min, Vector2 max) => (this.min, this.max) = (Vector2.Clamp(min, Vector2.Zero, Vector2.One), Vector2.Clamp(max, Vector2.Zero, Vector2.One));

    public MinMax(float minx, float miny, float maxx, float maxy) : this(new(minx, miny), new(maxx, maxy)) { }

    public Vector2 min { get; }

    public Vector2 max { get; }
}

/// <summary>The common anchors.</summary>
public static class Anchors
{
    public static readonly MinMax TopLeft = new(0, 1, 0, 1);
    public static readonly MinMax TopCenter = new(.5f, 1, .5f, 1);
    public static readonly MinMax TopRight = new(1, 1, 1, 1);
    /// <summary>
    /// Spans the full width at the upper edge: x runs from 0 to 1 while y stays at 1.
    /// </summary>
    public static readonly MinMax TopStretch = new(0, 1, 1, 1);

    public static readonly MinMax MiddleLeft = new(0, .5f, 0, .5f);
    public static readonly MinMax MiddleCenter = new(.5f, .5f, .5f, .5f);
    public static readonly MinMax MiddleRight = new(1, .5f, 1, .5f);
    public static readonly MinMax MiddleStretch = new(0, .5f, 1, .5f);

    public static readonly MinMax BottomLeft = new(0, 0, 0, 0);
    public static readonly MinMax BottomCenter = new(.5f, 0, .5f, 0);
    public static readonly MinMax BottomRight = new(1, 0, 1, 0);
    public static readonly MinMax BottomStretch = new(0, 0, 1, 0);

    /// <summary>
    /// The name order flips for vertical spans: here y runs from 0 to 1 while x stays at 0.
    /// </summary>
    public static readonly MinMax StretchLeft = new(0, 0, 0, 1);
    public static readonly MinMax StretchCenter = new(.5f, 0, .5f, 1);
    public static readonly MinMax StretchRight = new(1, 0, 1, 1);
    public static readonly MinMax StretchStretch = new(0, 0, 1, 1);

    /// <summary>
    /// Static fields are initialized in textual order, so these aliases must stay below the fields
    /// they copy, or they would hold all zeros.
    /// </summary>
    public static readonly MinMax TrueCenter = MiddleCenter;
    public static readonly MinMax TrueStretch = StretchStretch;
}
