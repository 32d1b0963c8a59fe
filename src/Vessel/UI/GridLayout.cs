using System.Numerics;

namespace Vessel.UI;

/// <summary>Places children in cells of equal size, starting at the top left: row after row, or column after column.</summary>
public sealed class GridLayout : LayoutGroup
{
    public Vector2 CellSize = new(100, 100);

    /// <summary>The number of cells in a row; 0 for as many as fit.</summary>
    public int Columns;

    /// <summary>
    /// The number of cells in a column; 0 to fill row after row. If set, column after column is filled, and <see cref="Columns"/> has no effect.
    /// </summary>
    public int Rows;

    public override Vector2 PreferredSize
    {
        get
        {
            var count = Shown.Count;
            var columns = Rows > 0 ? (count + Rows - 1) / Rows : Math.Max(1, Math.Min(count, ColumnCount()));
            var rows = Rows > 0 ? Math.Min(count, Rows) : (count + columns - 1) / columns;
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
            var (column, row) = Rows > 0 ? (i / Rows, i % Rows) : (i % columns, i / columns);
            var cell = new Vector2(column, -row) * (CellSize + Spacing) - new Vector2(0, CellSize.Y);
            Place(children[i], topLeft + cell, CellSize);
        }
    }

    int ColumnCount() => Columns > 0 ? Columns
        : Math.Max(1, (int)((Transform.Size.X - Padding.Total.X + Spacing.X + .01f) / (CellSize.X + Spacing.X)));
}
