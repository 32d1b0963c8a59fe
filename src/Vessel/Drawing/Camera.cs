using System.Numerics;

namespace Vessel.Drawing;

/// <summary>
/// Shows the scene from its own position, in the direction of growing z. It always shows at least an area of <see cref="LeastSize"/>; a wider or
/// taller window shows more of the world.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>The number of canvas units in one unit of the world.</summary>
    public const float CanvasUnits = 100;

    /// <summary>The lowest visible z, relative to the camera. It is negative, since objects behind the camera's own plane are drawn as well.</summary>
    const float Near = -1000;

    /// <summary>The highest visible z, relative to the camera.</summary>
    const float Far = 1000;

    /// <summary>The width and height of the area of the world that every window shows.</summary>
    public Vector2 LeastSize = new(10.8f, 19.2f);

    /// <summary>The colour behind all objects.</summary>
    public Color Background = Color.Black;

    /// <summary>The main camera of the current scene, or null.</summary>
    public static Camera? Main => Scene.HasCurrent ? Scene.Current.MainCamera : null;

    /// <summary>Returns the camera that shows an object: that of its canvas, or the main one. Null if there is none.</summary>
    public static Camera? Showing(SceneObject item) => item.GetAbove<Canvas>() is { } canvas ? canvas.ViewedBy : item.Scene?.MainCamera;

    /// <summary>The number of screen pixels for one unit of the world.</summary>
    public float PixelsPerUnit => Math.Min(Screen.X / LeastSize.X, Screen.Y / LeastSize.Y);

    /// <summary>The width and height of the area of the world that is visible now.</summary>
    public Vector2 ViewSize => Screen / PixelsPerUnit;

    Vector2 Screen => Object.Scene?.ScreenSize ?? Scene.DefaultScreenSize;

    /// <summary>Rounds a distance in the world to whole pixels.</summary>
    public Vector2 InWholePixels(Vector2 distance) => new(MathF.Round(distance.X * PixelsPerUnit) / PixelsPerUnit, MathF.Round(distance.Y * PixelsPerUnit) / PixelsPerUnit);

    // ---- World and screen: (0, 0) is the lower left pixel, y grows upwards, z is the distance from the camera ----

    public Vector3 WorldToScreen(Vector3 world)
    {
        var seen = Vector3.Transform(world, FromWorld);
        var flat = new Vector2(seen.X, seen.Y) * PixelsPerUnit + Screen / 2;
        return new(flat, seen.Z);
    }

    public Vector3 ScreenToWorld(Vector3 screen)
    {
        var flat = (new Vector2(screen.X, screen.Y) - Screen / 2) / PixelsPerUnit;
        return Vector3.Transform(new Vector3(flat, screen.Z), Transform.ToWorld);
    }

    /// <summary>Returns the ray from a point of the screen into the scene.</summary>
    public Ray ScreenToRay(Vector2 screen) => new(ScreenToWorld(new(screen, 0)), Forward);

    /// <summary>Converts a point of the screen to an object's local coordinates, on the plane of its rectangle.</summary>
    /// <returns>False if the camera sees the object exactly from the side, or if it is scaled to nothing.</returns>
    public bool TryScreenToLocal(Vector2 screen, Transform within, out Vector2 local)
    {
        local = default;
        if (!Matrix4x4.Invert(within.ToWorld, out var toLocal)) return false;
        var ray = ScreenToRay(screen);
        var from = Vector3.Transform(ray.Origin, toLocal);
        var along = Vector3.TransformNormal(ray.Direction, toLocal);
        if (Math.Abs(along.Z) < 1e-6f) return false;
        var hit = from - along * (from.Z / along.Z);
        local = new(hit.X, hit.Y);
        return true;
    }

    /// <summary>Whether an object's rectangle is under a point of the screen.</summary>
    public bool IsOver(Vector2 screen, Transform item) =>
        TryScreenToLocal(screen, item, out var local) && item.Rect.Contains(local);

    // ---- The visible space ----

    /// <summary>Fills in the six planes around the visible space, with normals that point inwards: left, right, bottom, top, near, far.</summary>
    public void GetFrustum(Span<Plane> planes)
    {
        var half = ViewSize / 2;
        planes[0] = Facing(Vector3.UnitX, new(-half.X, 0, 0));
        planes[1] = Facing(-Vector3.UnitX, new(half.X, 0, 0));
        planes[2] = Facing(Vector3.UnitY, new(0, -half.Y, 0));
        planes[3] = Facing(-Vector3.UnitY, new(0, half.Y, 0));
        planes[4] = Facing(Vector3.UnitZ, new(0, 0, Near));
        planes[5] = Facing(-Vector3.UnitZ, new(0, 0, Far));
    }

    Plane Facing(Vector3 normal, Vector3 point)
    {
        var n = Vector3.Normalize(Vector3.TransformNormal(normal, Transform.ToWorld));
        return new(n, -Vector3.Dot(n, Vector3.Transform(point, Transform.ToWorld)));
    }

    internal Matrix4x4 FromWorld => Matrix4x4.Invert(Transform.ToWorld, out var inverse) ? inverse : Matrix4x4.Identity;

    Vector3 Forward => Vector3.Normalize(Vector3.TransformNormal(Vector3.UnitZ, Transform.ToWorld));

    protected override void OnEnabled() => Scene.Cameras.Add(this);

    protected override void OnDisabled() => Scene.Cameras.Remove(this);
}

/// <summary>A line that begins at a point and has no end.</summary>
public readonly record struct Ray(Vector3 Origin, Vector3 Direction);

/// <summary>Tests of planes against rays and boxes.</summary>
public static class Geometry
{
    /// <summary>
    /// Returns whether a ray hits the plane, and the distance along the ray. That is negative if the ray points away from the plane, and 0 if they
    /// are parallel.
    /// </summary>
    public static bool Meets(this Plane plane, Ray ray, out float distance)
    {
        var slope = Vector3.Dot(plane.Normal, ray.Direction);
        distance = Math.Abs(slope) < 1e-6f ? 0 : -(Vector3.Dot(plane.Normal, ray.Origin) + plane.D) / slope;
        return distance > 0;
    }

    /// <summary>Returns whether a part of a box, whose sides are parallel to the axes, can be on the inner side of all planes.</summary>
    public static bool TouchBox(this ReadOnlySpan<Plane> planes, Vector3 center, Vector3 size)
    {
        foreach (var plane in planes)
        {
            var reach = Vector3.Dot(Vector3.Abs(plane.Normal), size) / 2;
            if (Plane.DotCoordinate(plane, center) < -reach) return false;
        }
        return true;
    }
}
