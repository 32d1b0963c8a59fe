namespace Tallowmere.Rules.Runtime;

/// <summary>Told of touches on the letter grid. A cell can lie outside the level's tiles.</summary>
public interface IGridControlListener
{
    void OnGridDown(int x, int y, float ix, float iy);
    void OnGridDragOver(int x, int y, float ix, float iy);
    void OnGridDragEnd(int x, int y);
}
