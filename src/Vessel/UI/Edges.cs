using System.Numerics;

namespace Vessel.UI;

/// <summary>Widths of the four borders of a rectangle.</summary>
public readonly record struct Edges(float Left, float Right, float Top, float Bottom)
{
    public Edges(float all) : this(all, all, all, all) { }

    /// <summary>The widths of opposite borders, added up: left and right, top and bottom.</summary>
    public Vector2 Total => new(Left + Right, Top + Bottom);
}
