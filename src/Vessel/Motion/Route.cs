using System.Numerics;

namespace Vessel.Motion;

/// <summary>A curve in world coordinates, in one or more segments. Its length is measured, so that an object can follow it at a constant speed.</summary>
sealed class Route
{
    const int Marks = 10;   // the number of measured points in each segment

    readonly Func<float, Vector3> curve;
    readonly float[] distances;

    /// <param name="segments">The number of segments.</param>
    /// <param name="curve">Returns the position for a value from 0 to the number of segments.</param>
    Route(int segments, Func<float, Vector3> curve)
    {
        this.curve = curve;
        distances = new float[segments * Marks + 1];
        var last = curve(0);
        for (var i = 1; i < distances.Length; i++)
        {
            var next = curve(i / (float)Marks);
            distances[i] = distances[i - 1] + Vector3.Distance(last, next);
            last = next;
        }
    }

    /// <summary>Returns a cubic Bézier curve.</summary>
    public static Route Bezier(Vector3 from, Vector3 controlA, Vector3 controlB, Vector3 to) => new(1, t =>
    {
        var rest = 1 - t;
        return rest * rest * rest * from + 3 * rest * rest * t * controlA + 3 * rest * t * t * controlB + t * t * t * to;
    });

    /// <summary>Returns a smooth curve through all points.</summary>
    public static Route Through(Vector3[] points) => new(points.Length - 1, t =>
    {
        var leg = Math.Min((int)t, points.Length - 2);
        Vector3 a = points[Math.Max(leg - 1, 0)], b = points[leg], c = points[leg + 1], d = points[Math.Min(leg + 2, points.Length - 1)];
        t -= leg;
        return .5f * (2 * b + (c - a) * t + (2 * a - 5 * b + 4 * c - d) * t * t + (3 * b - a - 3 * c + d) * t * t * t);
    });

    /// <summary>Returns the position after a share of the curve's length, from 0 to 1.</summary>
    public Vector3 At(float share)
    {
        var distance = Math.Clamp(share, 0, 1) * distances[^1];
        var mark = 1;
        while (mark < distances.Length - 1 && distances[mark] < distance) mark++;
        var (before, after) = (distances[mark - 1], distances[mark]);
        return curve((mark - 1 + (after > before ? Math.Min((distance - before) / (after - before), 1) : 1)) / Marks);
    }
}
