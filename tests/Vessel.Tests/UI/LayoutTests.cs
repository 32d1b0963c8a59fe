/*
 * Checks the sizes and positions that rows, columns and grids give to their children. Each test
 * builds a small tree from plain boxes, then either lets frames pass, so that the layouts update
 * themselves, or calls Rebuild to get the result at once. Local positions are measured from the
 * pivot of the parent to the middle of a child, which is why many expected values contain half a
 * size.
 */
using System.Numerics;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class LayoutTests : SceneTest
{
    static SceneObject Box(SceneObject parent, float width, float height)
    {
        var box = new SceneObject("box", parent);
        box.Transform.Size = new(width, height);
        return box;
    }

    [Fact]
    public void A_column_that_fits_its_rows_closes_the_gap_of_a_hidden_child()
    {
        var column = Scene.Create("column");
        column.Transform.Pivot = new(.5f, 1);
        // With the pivot at the top, the column grows downwards and the children have negative
        // heights measured from its upper edge.
        column.Add<VerticalLayout>(l => (l.Spacing, l.Padding, l.FitsHeight) = (new(0, 10), new(5), true));
        var row = new SceneObject("row", column);
        row.Add<HorizontalLayout>(l => (l.FitsWidth, l.FitsHeight) = (true, true));
        Box(row, 30, 40);
        Box(row, 50, 20);
        var hidden = Box(column, 10, 100);
        var last = Box(column, 10, 60);
        Frames(1);
        Assert.Equal(5 + 40 + 10 + 100 + 10 + 60 + 5, column.Transform.Size.Y);

        hidden.SetActive(false);
        Frames(1);
        Assert.Equal(5 + 40 + 10 + 60 + 5, column.Transform.Size.Y);
        // The row is as wide as both boxes together, 30 + 50, and as high as the higher one.
        Assert.Equal(new Vector2(80, 40), row.Transform.Size);
        Assert.Equal(-(5 + 40 + 10 + 30), last.Transform.LocalPosition.Y);
    }

    [Fact]
    public void The_remaining_width_goes_to_children_that_stretch()
    {
        var row = Scene.Create("row");
        row.Transform.Size = new(300, 50);
        row.Add<HorizontalLayout>(l => l.FillsAcross = true);
        Box(row, 100, 10);
        var wide = Box(row, 20, 10);
        wide.Add<LayoutElement>().Stretch = 1;
        row.Get<HorizontalLayout>()!.Rebuild();
        // 300 - 100 leaves 200 for the box that stretches. FillsAcross gives it the full height of
        // 50 instead of its own 10.
        Assert.Equal(new Vector2(200, 50), wide.Transform.Size);
        // The row reaches from -150 to 150 and the first box ends at -50, so the middle of the
        // second is at 50.
        Assert.Equal(50, wide.Transform.LocalPosition.X);
    }

    /// <summary>
    /// Aligned to the right, a box of 200 in a row of 300 has its middle at 150 - 100 = 50. It
    /// stays at 0 if the layout is disabled.
    /// </summary>
    [Theory]
    [InlineData(true, false, 50)]
    [InlineData(false, true, 0)]
    public void Rebuild_skips_a_disabled_layout_but_not_one_on_an_inactive_object(bool layoutOn, bool objectOn, float expected)
    {
        var row = Scene.Create("row");
        row.Transform.Size = new(300, 50);
        row.Add<HorizontalLayout>(l => l.Alignment = Alignment.Right).Enabled = layoutOn;
        row.SetActive(objectOn);
        var box = Box(row, 200, 10);
        LayoutPart.Rebuild(row);
        Assert.Equal(expected, box.Transform.LocalPosition.X);
    }

    [Theory]
    [InlineData(330, 0, 3)]   // as many columns as fit
    [InlineData(330, 2, 2)]
    public void A_grid_begins_a_new_row_after_its_number_of_columns_or_when_a_row_is_full(float width, int columns, int perRow)
    {
        var grid = Scene.Create("grid");
        (grid.Transform.Pivot, grid.Transform.Size) = (new(0, 1), new(width, 400));
        grid.Add<GridLayout>(g => (g.Spacing, g.Columns, g.Alignment) = (new(10, 10), columns, Alignment.TopLeft));
        for (var i = 0; i < 6; i++) Box(grid, 1, 1);
        Frames(1);
        var fifth = grid.Transform.Child(4);
        // Cells measure 100 units plus a gap of 10, whatever the size of the boxes. With three in
        // a row, index 4 is in column 1 of row 1, at (160, -160); with two it is in column 0 of
        // row 2, at (50, -270).
        Assert.Equal(new Vector3(4 % perRow * 110 + 50, -(4 / perRow * 110 + 50), 0), fifth.LocalPosition);
    }

    [Fact]
    public void A_grid_can_fill_one_column_after_the_other()
    {
        var grid = Scene.Create("grid");
        grid.Transform.Pivot = new(0, 1);
        grid.Add<GridLayout>(g => (g.Rows, g.FitsWidth, g.FitsHeight) = (3, true, true));
        for (var i = 0; i < 4; i++) Box(grid, 1, 1);
        Frames(2);
        Assert.Equal(new Vector2(200, 300), grid.Transform.Size);
        // Three rows are filled first: the third child ends the first column and the fourth begins
        // the second.
        Assert.Equal([new(50, -250, 0), new Vector3(150, -50, 0)], [grid.Transform.Child(2).LocalPosition, grid.Transform.Child(3).LocalPosition]);
    }

    [Fact]
    public void A_preferred_size_that_throws_an_exception_is_requested_only_once()
    {
        var column = Scene.Create("column");
        column.Add<VerticalLayout>(static l => (l.FitsHeight, l.SizesChildren) = (true, true));
        var unsure = Box(column, 10, 10).Add<BrokenSize>();
        Frames(5);
        Assert.Equal(1, unsure.Requests);
    }

    sealed class BrokenSize : Component, IPreferredSize
    {
        public int Requests;

        /// <summary>
        /// Counts the request before it throws, so that repeated requests in later frames would
        /// show in the number.
        /// </summary>
        public Vector2 PreferredSize => Requests++ >= 0 ? throw new InvalidOperationException("nobody knows") : default;
    }
}
