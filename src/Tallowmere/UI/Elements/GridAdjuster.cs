using System.Collections;
using Vessel;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>Makes the cells of a grid narrower until its columns fit into its width, and wider again when there is room.</summary>
public sealed class GridAdjuster : Component
{
    public GridLayout? Grid;

    /// <summary>The number of columns to make room for, if the grid itself does not define one.</summary>
    public int PreferredColumns = 1;

    /// <summary>Whether <see cref="PreferredCellWidth"/> replaces the initial width of the grid's cells.</summary>
    public bool UsePreferredCellWidth;

    /// <summary>Whether <see cref="PreferredCellSpacingWidth"/> replaces the initial space between the grid's columns.</summary>
    public bool UsePreferredCellSpacingWidth;

    public float PreferredCellWidth;
    public float PreferredCellSpacingWidth;

    float startingCellWidth, startingCellSpacingWidth;
    int screenW, screenH;

    public void Adjust()
    {
        if (!Grid.Exists() || PreferredColumns <= 0 || Grid.Transform.Size.X <= 0) return;
        var column = Grid.Transform.Size.X / (Grid.Columns > 0 ? Grid.Columns : PreferredColumns);
        var cell = UsePreferredCellWidth ? PreferredCellWidth : startingCellWidth;
        var spacing = UsePreferredCellSpacingWidth ? PreferredCellSpacingWidth : startingCellSpacingWidth;
        var total = cell + spacing;
        if (total <= column && Grid.CellSize.X >= startingCellWidth && Grid.Spacing.X >= startingCellSpacingWidth) return;

        (Grid.CellSize.X, Grid.Spacing.X) = total > 0 ? (MathF.Floor(column * cell / total), MathF.Floor(column * spacing / total)) : (MathF.Floor(column), 0);
    }

    protected override void OnStarted()
    {
        if (Grid.Exists()) (startingCellWidth, startingCellSpacingWidth) = (Grid.CellSize.X, Grid.Spacing.X);
        Adjust();
    }

    protected override void OnUpdate()
    {
        if (screenW == Device.ScreenWidth && screenH == Device.ScreenHeight) return;
        (screenW, screenH) = (Device.ScreenWidth, Device.ScreenHeight);
        StartRoutine(AdjustLater());
    }

    IEnumerator AdjustLater()
    {
        yield return Wait.EndOfFrame;   // the layout has resized the grid by then
        Adjust();
    }
}
