using System.Numerics;

namespace Vessel.UI;

/// <summary>
/// Places its children in its own rectangle. It looks at them in every frame and moves only what is out of place, so
/// nobody has to tell it of a change.
/// </summary>
public abstract class LayoutGroup : LayoutPart, IPreferredSize
{
    public Edges Padding;
    public Vector2 Spacing;
    public Alignment Alignment = Alignment.Center;

    /// <summary>Whether children get the size that they prefer, instead of keeping their own.</summary>
    public bool SizesChildren;

    /// <summary>Whether the own rectangle takes the size of the content.</summary>
    public bool FitsWidth, FitsHeight;

    /// <summary>How large it stays where the content would make it smaller.</summary>
    public Vector2 LeastSize;

    readonly List<Transform> shown = [];

    /// <summary>The children that take part: active ones that don't ignore the layout.</summary>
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

    /// <summary>The size that a child is given: its wish, or the one it has.</summary>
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

    /// <summary>Puts a child's lower left corner at a place in this object's own space.</summary>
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
