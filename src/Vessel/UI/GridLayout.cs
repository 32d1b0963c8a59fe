using System.Numerics;

namespace Vessel.UI;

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
