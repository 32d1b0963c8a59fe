using System.Numerics;

namespace Tallowmere.Util;

public static class Vector2Extensions
{
    /// <summary>Returns the vector, rotated anticlockwise.</summary>
    public static Vector2 Rotate(this Vector2 v, float degrees)
    {
        var (sin, cos) = MathF.SinCos(degrees * 0.017453292f);
        return new(cos * v.X - sin * v.Y, sin * v.X + cos * v.Y);
    }

    /// <summary>Returns the index of a cell in an array that stores a grid of this width row by row.</summary>
    public static int Index(this (int X, int Y) v, int width) => v.X + width * v.Y;
}
