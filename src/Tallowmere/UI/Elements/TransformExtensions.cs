using System.Numerics;
using System.Text;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Helpers that visit and change the children of an object, and convert positions between the world, the screen and rectangles.</summary>
public static class TransformExtensions
{
    // ---- Children ----

    /// <summary>Destroys the children for which the filter returns true, the last one first; immediately, or at the end of the frame.</summary>
    public static void DestroyAllChildren(this Transform transform, Func<Transform, bool> filter, bool immediate = false) =>
        transform.ForEachChildReverse((_, child) =>
        {
            if (!filter(child)) return;
            if (immediate) child.Object.DestroyNow();
            else child.Object.Destroy();
        });

    public static void DestroyAllChildren(this Transform transform, bool immediate = false) => transform.DestroyAllChildren(static _ => true, immediate);

    public static void DisableChildren(this Transform transform, int startIndex = 0)
    {
        for (var i = startIndex; i < transform.ChildCount; i++) transform.Child(i).Object.SetActive(false);
    }

    public static void SetLayerRecursively(this Transform transform, int layer)
    {
        transform.Object.Layer = layer;
        foreach (var child in transform) child.SetLayerRecursively(layer);
    }

    /// <summary>Returns the first descendant with this name, or null. Searches the children first, then the tree of each child in turn.</summary>
    public static Transform? FindChildRecursively(this Transform transform, string name)
    {
        foreach (var child in transform)
            if (child.Object.Name == name) return child;
        foreach (var child in transform)
            if (child.FindChildRecursively(name) is { } found) return found;
        return null;
    }

    /// <summary>Returns the nearest component of a type on the object or its ancestors, or null.</summary>
    public static T? FindParent<T>(this Transform transform) where T : class => transform.Object.GetAbove<T>();

    /// <summary>Calls an action with the component of a type of each child that has one.</summary>
    public static void ForEachChildComponent<T>(this Transform transform, Action<T> action, bool onlyActive = false) where T : class =>
        transform.ForEachChildComponent<T>((component, _) =>
        {
            action(component);
            return true;
        }, onlyActive);

    /// <summary>Calls a function with the component of a type and the index of each child that has one, until the function returns false.</summary>
    public static void ForEachChildComponent<T>(this Transform transform, Func<T, int, bool> action, bool onlyActive = false) where T : class
    {
        var count = transform.ChildCount;
        for (var i = 0; i < count; i++)
        {
            var child = transform.Child(i).Object;
            if (onlyActive && !child.IsActiveSelf) continue;
            if (child.Get<T>() is { } component && !action(component, i)) return;
        }
    }

    public static void ForEachChild(this Transform transform, Action<int, Transform>? action)
    {
        for (var i = 0; action is not null && i < transform.ChildCount; i++) action(i, transform.Child(i));
    }

    public static void ForEachChildReverse(this Transform transform, Action<int, Transform>? action)
    {
        for (var i = transform.ChildCount - 1; action is not null && i >= 0; i--) action(i, transform.Child(i));
    }

    /// <summary>Adds clones of a template until the object has at least this many children.</summary>
    public static void EnsureChildrenCount(this Transform transform, int count, SceneObject template, Action<SceneObject>? onInstantiate = null)
    {
        for (var missing = count - transform.ChildCount; missing > 0; missing--)
        {
            var copy = template.Clone(transform.Object);
            onInstantiate?.Invoke(copy);
        }
    }

    /// <summary>Returns the names from the object up to its root, for the log, as in "leaf/parent/root/".</summary>
    public static string GetDebugPath(this Transform? transform)
    {
        var path = new StringBuilder(64);
        for (var at = transform; at is not null; at = at.Parent) path.Append(at.Object.Name).Append('/');
        return path.ToString();
    }

    // ---- Positions ----

    public static void SetLocalPositionAndRotation(this Transform transform, Vector3 position, Quaternion rotation) =>
        (transform.LocalPosition, transform.LocalRotation) = (position, rotation);

    public static void ResetLocalPositionAndRotation(this Transform transform) => transform.SetLocalPositionAndRotation(Vector3.Zero, Quaternion.Identity);

    public static void ResetLocalAll(this Transform transform)
    {
        transform.ResetLocalPositionAndRotation();
        transform.LocalScale = Vector3.One;
    }

    /// <summary>Moves an element of the interface to where a point of the world appears on the screen.</summary>
    /// <param name="transform">The element. One without a parent is not moved.</param>
    /// <param name="worldPosition">The point.</param>
    /// <param name="camera">The camera that shows the element; null for the main camera.</param>
    /// <param name="limitToFrustum">Whether to leave the element in place while the point is outside the camera's view.</param>
    public static void SetPositionFromWorldPosition(this Transform transform, Vector3 worldPosition, Camera? camera = null, bool limitToFrustum = false)
    {
        if (transform.Parent is not { } parent || CameraManager.MainCamera.OrNull() is not { } main) return;
        if (limitToFrustum && !Geometry.TouchBox(CameraManager.FrustumTestPlanes, worldPosition, Vector3.One)) return;

        var screen = main.WorldToScreen(worldPosition);
        (camera ?? main).TryScreenToLocal(new(screen.X, screen.Y), parent, out var local);
        transform.LocalPosition = new(local, 0);
    }

    /// <summary>Returns whether a ray meets any of the planes, and the distance along the ray to the nearest one.</summary>
    public static bool GetFrustumLineIntersection(ReadOnlySpan<Plane> frustum, Ray ray, out float distance)
    {
        distance = float.MaxValue;
        var isHit = false;
        foreach (var plane in frustum)
            if (plane.Meets(ray, out var along)) (isHit, distance) = (true, Math.Min(distance, along));
        return isHit;
    }

    /// <summary>Returns the part of the screen that an object's rectangle covers.</summary>
    public static void GetScreenRect(this Transform rt, Camera camera, out Rect rect)
    {
        var (low, high) = (ToScreen(rt.Rect.X, rt.Rect.Y), ToScreen(rt.Rect.MaxX, rt.Rect.MaxY));
        rect = new(low.X, low.Y, high.X - low.X, high.Y - low.Y);

        Vector3 ToScreen(float x, float y) => camera.WorldToScreen(rt.ToWorldPoint(new(x, y, 0)));
    }
}
