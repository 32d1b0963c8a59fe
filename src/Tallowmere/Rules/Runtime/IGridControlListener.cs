namespace Tallowmere.Rules.Runtime;

/// <summary>Receives touches on the letter grid: the column and row of the cell, and the point in the grid's local units.</summary>
public interface IGridControlListener
{
    void OnGridDown(int x, int y, float ix, float iy);
    void OnGridDragOver(int x, int y, float ix, float iy);
    void OnGridDragEnd(int x, int y);
}
