using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Cells of the board that a tutorial can highlight, such as a word. The entity of the level defines them.</summary>
public sealed class FocusCells : FocusElement
{
    public int column, row;
    public int columns = 1, rows = 1;

    /// <summary>Whether the focus ends when the first of the cells is selected.</summary>
    public bool endsWhenChosen;

    /// <summary>Whether a word begins here, so that letters which are already selected are deselected first.</summary>
    public bool beginsWord;

    public override bool EndsByTouch => endsWhenChosen || base.EndsByTouch;

    [Template("Prefabs/Tutorial/FocusCells")]
    static SceneObject Cells()
    {
        var cells = new SceneObject("FocusCells");
        cells.Add<FocusCells>(c => c.OverrideSpotlightPadding = new(4));   // with the usual padding, the neighbours would be lit, too
        return cells;
    }

    public void SetupFromJSON(string json) => FieldJson.Overwrite(this, json);

    public override void OnFocusStart(FocusProxy proxy)
    {
        base.OnFocusStart(proxy);
        if (beginsWord) UI.GameScreenController.OrNull()?.DropWord();
    }

    protected override void OnShown()
    {
        base.OnShown();
        if (endsWhenChosen && IsInFocus && GameState.GetGameState().isSelected(column, row)) EndFocus();
    }

    protected override void OnStarted()
    {
        if (Object.GetAbove<GameGridController>() is not { } grid) return;
        var area = grid.GetArea(column, row, columns, rows);
        Transform.LocalPosition = new(area.Center, 0);
        Transform.Size = area.Size;
        if (Init(AppManager.singleton, grid)) Open();
    }
}
