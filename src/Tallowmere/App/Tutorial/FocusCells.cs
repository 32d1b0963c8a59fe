using Tallowmere.Board;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Some cells of the board that the player can be pointed at, such as a word. A level's entity says which.</summary>
public sealed class FocusCells : FocusElement
{
    public int column, row;
    public int columns = 1, rows = 1;

    [Template("Prefabs/Tutorial/FocusCells")]
    static SceneObject Cells()
    {
        var cells = new SceneObject("FocusCells");
        cells.Add<FocusCells>(c => c.OverrideSpotlightPadding = new(4));   // or the neighbours would be lit, too
        return cells;
    }

    public void SetupFromJSON(string json) => FieldJson.Overwrite(this, json);

    protected override void OnStarted()
    {
        if (Object.GetAbove<GameGridController>() is not { } grid) return;
        var area = grid.GetArea(column, row, columns, rows);
        Transform.LocalPosition = new(area.Center, 0);
        Transform.Size = area.Size;
        if (Init(AppManager.singleton, grid)) Open();
    }
}
