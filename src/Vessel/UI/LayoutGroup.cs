using System.Numerics;

namespace Vessel.UI;

/// <summary>
/// Places its children in its own rectangle. It checks them in every frame, and moves only those at a wrong position, so changes need not be
/// reported.
/// </summary>
public abstract class LayoutGroup : LayoutPart, IPreferredSize
{
    public Edges Padding;
    public Vector2 Spacing;
    public Alignment Alignment = Alignment.Center;

    /// <summary>Whether children are resized to their preferred size, instead of keeping their own.</summary>
    public bool SizesChildren;

    /// <summary>Whether the group's own rectangle is made as wide as its content.</summary>
    public bool FitsWidth;

    /// <summary>Whether the group's own rectangle is made as high as its content.</summary>
    public bool FitsHeight;

    /// <summary>The minimum size of the rectangle when it is resized to fit its content.</summary>
    public Vector2 LeastSize;

    readonly List<Transform> shown = [];

    /// <summary>The children that are laid out: active ones that do not ignore the layout.</summary>
    protected List<Transform> Shown
    {
        get
        {
            shown.Clear();
            foreach (var child in Transform)
                if (child.Object.IsActiveSelf && child.Object.Get<LayoutElement>() is not { IgnoresLayout: true }) shown.Add(child);
            return shown;
        }
    }

    public abstract Vector2 PreferredSize { get; }

    internal override void Fit()
    {
        if (!FitsWidth && !FitsHeight) return;
        var (now, wish) = (Transform.Size, Vector2.Max(PreferredSize, LeastSize));
        Resize(Transform, new(FitsWidth ? wish.X : now.X, FitsHeight ? wish.Y : now.Y));
    }

    /// <summary>Returns the size that a child will have: the preferred one if <see cref="SizesChildren"/> is set, otherwise its own.</summary>
    protected Vector2 SizeOf(Transform child)
    {
        var size = child.Size;
        if (!SizesChildren) return size;
        var components = child.Object.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is IPreferredSize content and not LayoutElement) size = content.PreferredSize;
        if (child.Object.Get<LayoutElement>() is { } wish)
            size = new(float.IsNaN(wish.Width) ? size.X : wish.Width, float.IsNaN(wish.Height) ? size.Y : wish.Height);
        return size;
    }

    protected static float StretchOf(Transform child) => child.Object.Get<LayoutElement>()?.Stretch ?? 0;

    /// <summary>Resizes a child, and moves its lower left corner to a point in this object's coordinates.</summary>
    protected static void Place(Transform child, Vector2 corner, Vector2 size)
    {
        Resize(child, size);
        var at = corner + size * child.Pivot;
        child.LocalPosition = new(at, child.LocalPosition.Z);
    }

    static void Resize(Transform item, Vector2 size)
    {
        if (Vector2.DistanceSquared(item.Size, size) > .0001f) item.Size = size;
    }
}
