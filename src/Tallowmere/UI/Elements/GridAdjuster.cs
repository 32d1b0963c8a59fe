using System.Collections;
using Vessel;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>Makes the cells of a grid narrower, so that a number of columns fits into its width, and wider when there is room again.</summary>
public sealed class GridAdjuster : Component
{
    public GridLayout? Grid;

    /// <summary>How many columns there are to be in a grid that has no number of its own.</summary>
    public int PreferredColumns = 1;

    // What is used instead of the widths that the grid had at first.
    public bool UsePreferredCellWidth, UsePreferredCellSpacingWidth;
    public float PreferredCellWidth, PreferredCellSpacingWidth;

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
        yield return Wait.EndOfFrame;   // when the grid itself has its new width
        Adjust();
    }
}
