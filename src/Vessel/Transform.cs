using System.Numerics;

namespace Vessel;

/// <summary>An axis-aligned rectangle; y grows upwards.</summary>
public readonly record struct Rect(float X, float Y, float Width, float Height)
{
    public float MaxX => X + Width;
    public float MaxY => Y + Height;
    public Vector2 Min => new(X, Y);
    public Vector2 Size => new(Width, Height);
    public Vector2 Center => new(X + Width / 2, Y + Height / 2);
    public bool Contains(Vector2 p) => p.X >= X && p.X < MaxX && p.Y >= Y && p.Y < MaxY;
}

/// <summary>
/// The position, rotation and scale of an object in its parent, and a rectangle that is anchored to the parent's. Every object has a rectangle; in a
/// parent whose rectangle has no size, the anchors have no effect.
/// </summary>
public sealed class Transform : IDestroyable
{
    readonly List<Transform> children = [];
    Vector2 anchorMin = new(.5f), anchorMax = new(.5f), pivot = new(.5f), anchoredPosition, sizeDelta;
    float z;
    Quaternion localRotation = Quaternion.Identity;
    Vector3 localScale = Vector3.One;

    // Whether the three values below must be calculated anew. All descendants of a stale transform are stale, too.
    bool stale = true;
    Matrix4x4 toWorld;
    Vector2 size;
    Vector3 localPosition;

    internal Transform(SceneObject owner) => Object = owner;

    public SceneObject Object { get; }

    /// <summary>Whether its object was destroyed.</summary>
    public bool IsDestroyed => Object.IsDestroyed;

    public Transform? Parent { get; private set; }
    public int ChildCount => children.Count;
    public Transform Child(int index) => children[index];
    public List<Transform>.Enumerator GetEnumerator() => children.GetEnumerator();

    // ---- In the parent ----

    /// <summary>The position of the pivot in the parent's coordinates.</summary>
    public Vector3 LocalPosition
    {
        get { Refresh(); return localPosition; }
        set
        {
            if (value == LocalPosition) return;
            anchoredPosition += new Vector2(value.X - localPosition.X, value.Y - localPosition.Y);
            z = value.Z;
            MarkStale();
        }
    }

    public Quaternion LocalRotation { get => localRotation; set { localRotation = value; MarkStale(); } }

    /// <summary>Rotation about the z axis in degrees, anticlockwise.</summary>
    public float LocalAngle
    {
        get => 2 * MathF.Atan2(localRotation.Z, localRotation.W) * 180 / MathF.PI;
        set => LocalRotation = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, value * MathF.PI / 180);
    }

    public Vector3 LocalScale { get => localScale; set { localScale = value; MarkStale(); } }

    // ---- The rectangle ----

    /// <summary>Lower left anchor, as a share of the parent's rectangle.</summary>
    public Vector2 AnchorMin { get => anchorMin; set { anchorMin = value; MarkStale(); } }

    /// <summary>Upper right anchor, as a share of the parent's rectangle.</summary>
    public Vector2 AnchorMax { get => anchorMax; set { anchorMax = value; MarkStale(); } }

    /// <summary>
    /// The point around which the object is rotated and scaled, as a share of its rectangle. It is also the origin of the object's coordinates.
    /// </summary>
    public Vector2 Pivot { get => pivot; set { pivot = value; MarkStale(); } }

    /// <summary>The position of the pivot relative to the anchors.</summary>
    public Vector2 AnchoredPosition { get => anchoredPosition; set { anchoredPosition = value; MarkStale(); } }

    /// <summary>The size of the rectangle, minus that of the area between its anchors.</summary>
    public Vector2 SizeDelta { get => sizeDelta; set { if (sizeDelta != value) { sizeDelta = value; MarkStale(); } } }

    public Vector2 Size
    {
        get { Refresh(); return size; }
        set => SizeDelta = value - (Parent?.Size ?? default) * (anchorMax - anchorMin);
    }

    /// <summary>The rectangle in the object's own coordinates, where the pivot is (0, 0).</summary>
    public Rect Rect { get { var s = Size; return new(-s.X * pivot.X, -s.Y * pivot.Y, s.X, s.Y); } }

    /// <summary>Distance of the lower left corner from the lower left anchor.</summary>
    public Vector2 OffsetMin
    {
        get => anchoredPosition - sizeDelta * pivot;
        set { var delta = value - OffsetMin; sizeDelta -= delta; anchoredPosition += delta * (Vector2.One - pivot); MarkStale(); }
    }

    /// <summary>Distance of the upper right corner from the upper right anchor.</summary>
    public Vector2 OffsetMax
    {
        get => anchoredPosition + sizeDelta * (Vector2.One - pivot);
        set { var delta = value - OffsetMax; sizeDelta += delta; anchoredPosition += delta * pivot; MarkStale(); }
    }

    /// <summary>Anchors the rectangle to all sides of the parent's, with the same margin all around.</summary>
    public void Stretch(float margin = 0)
    {
        (anchorMin, anchorMax) = (Vector2.Zero, Vector2.One);
        (anchoredPosition, sizeDelta) = (Vector2.Zero, new(-2 * margin));
        MarkStale();
    }

    // ---- In the world ----

    public Matrix4x4 ToWorld { get { Refresh(); return toWorld; } }

    public Vector3 Position
    {
        get => ToWorld.Translation;
        set => LocalPosition = Parent is null ? value : Parent.ToLocal(value);
    }

    public Quaternion Rotation
    {
        get => Parent is null ? localRotation : Parent.Rotation * localRotation;
        set => LocalRotation = Parent is null ? value : Quaternion.Inverse(Parent.Rotation) * value;
    }

    /// <summary>The scale in the world: that of the object, multiplied by those of all ancestors. Inexact if one of them is skewed.</summary>
    public Vector3 Scale => Parent is null ? localScale : Parent.Scale * localScale;

    /// <summary>Converts a point from this object's coordinates to those of the world.</summary>
    public Vector3 ToWorldPoint(Vector3 local) => Vector3.Transform(local, ToWorld);

    /// <summary>Converts a point from the coordinates of the world to this object's. Returns (0, 0, 0) if the object is scaled to nothing.</summary>
    public Vector3 ToLocal(Vector3 world) =>
        Matrix4x4.Invert(ToWorld, out var inverse) ? Vector3.Transform(world, inverse) : Vector3.Zero;

    /// <summary>The rectangle's corners in the world: lower left, upper left, upper right, lower right.</summary>
    public void GetWorldCorners(Span<Vector3> corners)
    {
        var r = Rect;
        corners[0] = ToWorldPoint(new(r.X, r.Y, 0));
        corners[1] = ToWorldPoint(new(r.X, r.MaxY, 0));
        corners[2] = ToWorldPoint(new(r.MaxX, r.MaxY, 0));
        corners[3] = ToWorldPoint(new(r.MaxX, r.Y, 0));
    }

    // ---- The tree ----

    /// <summary>Makes the object the last child of another one or, for null, a root of its scene.</summary>
    /// <param name="keepPlace">True to keep the position, rotation and scale in the world; false to keep those relative to the parent.</param>
    public void SetParent(Transform? parent, bool keepPlace = true)
    {
        if (parent == Parent || Object.Ends) return;
        for (var above = parent; above is not null; above = above.Parent)
            if (above == this) throw new ArgumentException($"'{Object.Name}' cannot be below itself.", nameof(parent));

        var (position, rotation, scale) = (Position, Rotation, Scale);
        var scene = Object.Scene;
        Parent?.children.Remove(this);
        if (Parent is null) scene?.Roots.Remove(Object);
        Parent = parent;
        parent?.children.Add(this);
        if (parent is null) scene?.Roots.Add(Object);
        MarkStale(force: true);

        if (keepPlace)
        {
            Position = position;
            Rotation = rotation;
            var above = parent?.Scale ?? Vector3.One;
            LocalScale = new(Share(scale.X, above.X), Share(scale.Y, above.Y), Share(scale.Z, above.Z));
        }
        Object.FollowParent();

        static float Share(float whole, float part) => part == 0 ? whole : whole / part;
    }

    /// <summary>The index among the siblings. The last one is drawn on top.</summary>
    public int SiblingIndex
    {
        get => Parent is null ? Object.Scene?.Roots.IndexOf(Object) ?? 0 : Parent.children.IndexOf(this);
        set
        {
            if (Parent is null)
            {
                if (Object.Scene is { } scene && scene.Roots.Remove(Object)) scene.Roots.Insert(Math.Clamp(value, 0, scene.Roots.Count), Object);
                return;
            }
            Parent.children.Remove(this);
            Parent.children.Insert(Math.Clamp(value, 0, Parent.children.Count), this);
        }
    }

    public void MoveToFront() => SiblingIndex = int.MaxValue;

    public void MoveToBack() => SiblingIndex = 0;

    /// <summary>Copies the list of children, for loops in which children may be added, removed or moved.</summary>
    internal Transform[] CopyChildren() => [.. children];

    internal void RemoveFromParent() { Parent?.children.Remove(this); Parent = null; }

    internal void CopyPlaceFrom(Transform other)
    {
        (anchorMin, anchorMax, pivot) = (other.anchorMin, other.anchorMax, other.pivot);
        (anchoredPosition, sizeDelta, z) = (other.anchoredPosition, other.sizeDelta, other.z);
        (localRotation, localScale) = (other.localRotation, other.localScale);
        MarkStale(force: true);
    }

    void MarkStale(bool force = false)
    {
        if (stale && !force) return;
        stale = true;
        foreach (var child in children) child.MarkStale(force);
    }

    void Refresh()
    {
        if (!stale) return;
        Parent?.Refresh();
        var around = Parent?.Rect ?? default;
        size = around.Size * (anchorMax - anchorMin) + sizeDelta;
        var anchor = around.Min + around.Size * (anchorMin + (anchorMax - anchorMin) * pivot);
        localPosition = new(anchor + anchoredPosition, z);

        var local = Matrix4x4.CreateScale(localScale) * Matrix4x4.CreateFromQuaternion(localRotation);
        local.Translation = localPosition;
        toWorld = Parent is null ? local : local * Parent.toWorld;
        stale = false;
    }
}
