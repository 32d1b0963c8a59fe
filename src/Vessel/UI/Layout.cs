using System.Numerics;

namespace Vessel.UI;

/// <summary>Something that knows how large it would like to be: a text, a row of buttons.</summary>
public interface IPreferredSize
{
    Vector2 PreferredSize { get; }
}

/// <summary>Where something stands in the room it has: 0 is left or bottom, 1 right or top.</summary>
public readonly record struct Alignment(float X, float Y)
{
    public static readonly Alignment Center = new(.5f, .5f);
    public static readonly Alignment Top = new(.5f, 1);
    public static readonly Alignment TopLeft = new(0, 1);
    public static readonly Alignment TopRight = new(1, 1);
    public static readonly Alignment Left = new(0, .5f);
    public static readonly Alignment Right = new(1, .5f);
    public static readonly Alignment Bottom = new(.5f, 0);
    public static readonly Alignment BottomLeft = new(0, 0);
    public static readonly Alignment BottomRight = new(1, 0);
}

/// <summary>Widths of the four borders of a rectangle.</summary>
public readonly record struct Edges(float Left, float Right, float Top, float Bottom)
{
    public Edges(float all) : this(all, all, all, all) { }
    public Vector2 Total => new(Left + Right, Top + Bottom);
}

/// <summary>What an object asks of the layout that it stands in.</summary>
public sealed class LayoutElement : Component, IPreferredSize
{
    /// <summary>The layout leaves the object where it is, and leaves no room for it.</summary>
    public bool IgnoresLayout;

    /// <summary>Wished size; NaN where the object's content decides.</summary>
    public float Width = float.NaN, Height = float.NaN;

    /// <summary>Its share of the room that is left over, next to its siblings' shares.</summary>
    public float Stretch;

    public Vector2 PreferredSize => new(Width, Height);
}

/// <summary>Keeps what is below its object in place: once in every frame, or at once by <see cref="Rebuild"/>.</summary>
public abstract class LayoutPart : Component
{
    /// <summary>Puts everything below its object into place now, inactive objects too.</summary>
    public void Rebuild() => Rebuild(Object);

    /// <summary>Puts everything below an object into place now, inactive objects too.</summary>
    public static void Rebuild(SceneObject item)
    {
        var parts = item.GetAllBelow<LayoutPart>();
        for (var pass = 0; pass < LayoutPass.MostPasses; pass++)
        {
            for (var i = parts.Count - 1; i >= 0; i--) parts[i].Fit();
            foreach (var part in parts) part.Arrange();
        }
    }

    protected override void OnEnabled() => Scene.Layout.Add(this);

    protected override void OnDisabled() => Scene.Layout.Remove(this);

    /// <summary>Takes the size that its content needs.</summary>
    internal virtual void Fit() { }

    /// <summary>Places the content in the size that it has.</summary>
    internal abstract void Arrange();
}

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
        var (now, wish) = (Transform.Size, PreferredSize);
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

/// <summary>Children in one line.</summary>
public abstract class LineLayout(bool vertical) : LayoutGroup
{
    /// <summary>Whether children are as wide (in a column) or high (in a row) as the line.</summary>
    public bool FillsAcross;

    public override Vector2 PreferredSize
    {
        get
        {
            float along = 0, across = 0;
            var children = Shown;
            foreach (var child in children)
            {
                var size = SizeOf(child);
                along += Along(size);
                across = Math.Max(across, Across(size));
            }
            along += Along(Spacing) * Math.Max(0, children.Count - 1);
            return Make(along, across) + Padding.Total;
        }
    }

    internal override void Arrange()
    {
        var children = Shown;
        if (children.Count == 0) return;
        var box = Transform.Rect;
        var inner = box.Size - Padding.Total;
        var corner = box.Min + new Vector2(Padding.Left, Padding.Bottom);

        float used = Along(Spacing) * (children.Count - 1), stretch = 0;
        foreach (var child in children) { used += Along(SizeOf(child)); stretch += StretchOf(child); }
        var left = Along(inner) - used;
        var at = stretch > 0 && left > 0 ? 0 : left * (vertical ? 1 - Alignment.Y : Alignment.X);
        foreach (var child in children)
        {
            var size = SizeOf(child);
            var along = Along(size) + (stretch > 0 && left > 0 ? left * StretchOf(child) / stretch : 0);
            var across = FillsAcross ? Across(inner) : Across(size);
            var aside = (Across(inner) - across) * (vertical ? Alignment.X : Alignment.Y);
            var place = vertical ? new Vector2(aside, inner.Y - at - along) : new(at, aside);
            Place(child, corner + place, Make(along, across));
            at += along + Along(Spacing);
        }
    }

    float Along(Vector2 v) => vertical ? v.Y : v.X;
    float Across(Vector2 v) => vertical ? v.X : v.Y;
    Vector2 Make(float along, float across) => vertical ? new(across, along) : new(along, across);
}

/// <summary>Children side by side, from the left.</summary>
public sealed class HorizontalLayout() : LineLayout(vertical: false);

/// <summary>Children one below the other, from the top.</summary>
public sealed class VerticalLayout() : LineLayout(vertical: true);

/// <summary>Children in rows of equal cells, from the top left.</summary>
public sealed class GridLayout : LayoutGroup
{
    public Vector2 CellSize = new(100, 100);

    /// <summary>Cells in a row; 0 for as many as there is room for.</summary>
    public int Columns;

    public override Vector2 PreferredSize
    {
        get
        {
            var count = Shown.Count;
            var columns = Math.Max(1, Math.Min(count, ColumnCount()));
            var rows = (count + columns - 1) / columns;
            return count == 0 ? Padding.Total : new Vector2(columns, rows) * (CellSize + Spacing) - Spacing + Padding.Total;
        }
    }

    internal override void Arrange()
    {
        var children = Shown;
        if (children.Count == 0) return;
        var box = Transform.Rect;
        var columns = ColumnCount();
        var free = box.Size - PreferredSize;
        var topLeft = new Vector2(box.X + Padding.Left + free.X * Alignment.X, box.MaxY - Padding.Top - free.Y * (1 - Alignment.Y));
        for (var i = 0; i < children.Count; i++)
        {
            var cell = new Vector2(i % columns, -(i / columns)) * (CellSize + Spacing) - new Vector2(0, CellSize.Y);
            Place(children[i], topLeft + cell, CellSize);
        }
    }

    int ColumnCount() => Columns > 0 ? Columns
        : Math.Max(1, (int)((Transform.Size.X - Padding.Total.X + Spacing.X + .01f) / (CellSize.X + Spacing.X)));
}

/// <summary>Keeps the layouts of a scene in order, once a frame and after whatever changed at its end.</summary>
public sealed class LayoutPass
{
    // A size decided at the bottom can move what is above it, and that again the sizes below.
    internal const int MostPasses = 3;

    readonly List<LayoutPart> parts = [];
    bool isSorted = true;

    internal void Add(LayoutPart part) { parts.Add(part); isSorted = false; }

    internal void Remove(LayoutPart part) => parts.Remove(part);

    internal void Settle()
    {
        if (!isSorted) parts.Sort(static (a, b) => Depth(a).CompareTo(Depth(b)));
        isSorted = true;
        for (var pass = 0; pass < MostPasses; pass++)
        {
            for (var i = parts.Count - 1; i >= 0; i--) parts[i].Fit();
            for (var i = 0; i < parts.Count; i++) parts[i].Arrange();
        }
    }

    static int Depth(LayoutPart part)
    {
        var depth = 0;
        for (var at = part.Transform.Parent; at is not null; at = at.Parent) depth++;
        return depth;
    }
}
