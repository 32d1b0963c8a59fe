using System.Numerics;

namespace Vessel.Drawing;

/// <summary>
/// Looks at the scene from its own place, straight ahead, along growing z. It always shows a part of the world of at
/// least <see cref="LeastSize"/>; what a wider or higher window has room for is shown too.
/// </summary>
public sealed class Camera : Component
{
    /// <summary>How many units of a canvas make one unit of the world.</summary>
    public const float CanvasUnits = 100;

    // What stands before the camera's own plane is drawn as well.
    const float Near = -1000, Far = 1000;

    /// <summary>Width and height of the world that are seen in any window.</summary>
    public Vector2 LeastSize = new(10.8f, 19.2f);

    /// <summary>What stands behind everything.</summary>
    public Color Background = Color.Black;

    /// <summary>The main camera of the current scene, or null.</summary>
    public static Camera? Main => Scene.HasCurrent ? Scene.Current.MainCamera : null;

    /// <summary>The camera that shows an object: that of its canvas, or the main one.</summary>
    public static Camera? Showing(SceneObject item) => item.GetAbove<Canvas>() is { } canvas ? canvas.ViewedBy : item.Scene?.MainCamera;

    /// <summary>Pixels of the screen for one unit of the world.</summary>
    public float PixelsPerUnit => Math.Min(Screen.X / LeastSize.X, Screen.Y / LeastSize.Y);

    /// <summary>Width and height of the world that are seen now.</summary>
    public Vector2 ViewSize => Screen / PixelsPerUnit;

    Vector2 Screen => Object.Scene?.ScreenSize ?? Scene.DefaultScreenSize;

    /// <summary>The nearest distance that is a whole number of pixels, for what slides as slowly as less than a pixel a frame.</summary>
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

    /// <summary>The line of sight through a point of the screen.</summary>
    public Ray ScreenToRay(Vector2 screen) => new(ScreenToWorld(new(screen, 0)), Forward);

    /// <summary>Where a point of the screen lies in an object's own space, on the plane of its rectangle.</summary>
    /// <returns>False when the object is seen from its edge, or is scaled to nothing.</returns>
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

    // ---- What it sees ----

    /// <summary>Fills in the six planes around all that it sees, their normals pointing inwards: left, right, bottom, top, near, far.</summary>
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

/// <summary>A half line.</summary>
public readonly record struct Ray(Vector3 Origin, Vector3 Direction);

/// <summary>Tests of planes against rays and boxes.</summary>
public static class Geometry
{
    /// <summary>Whether a ray meets the plane, and how far along. Where it runs away from the plane the distance is negative; beside it, 0.</summary>
    public static bool Meets(this Plane plane, Ray ray, out float distance)
    {
        var slope = Vector3.Dot(plane.Normal, ray.Direction);
        distance = Math.Abs(slope) < 1e-6f ? 0 : -(Vector3.Dot(plane.Normal, ray.Origin) + plane.D) / slope;
        return distance > 0;
    }

    /// <summary>Whether any part of a box with sides along the axes can be on the inner side of all planes.</summary>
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
