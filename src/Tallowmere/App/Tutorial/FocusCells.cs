using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Some cells of the board that the player can be pointed at, such as a word. A level's entity says which.</summary>
public sealed class FocusCells : FocusElement
{
    public int column, row;
    public int columns = 1, rows = 1;

    /// <summary>The focus ends when the first of the cells has been chosen for a word.</summary>
    public bool endsWhenChosen;

    /// <summary>The word begins here: letters that were chosen before are let go.</summary>
    public bool beginsWord;

    public override bool EndsByTouch => endsWhenChosen || base.EndsByTouch;

    [Template("Prefabs/Tutorial/FocusCells")]
    static SceneObject Cells()
    {
        var cells = new SceneObject("FocusCells");
        cells.Add<FocusCells>(c => c.OverrideSpotlightPadding = new(4));   // or the neighbours would be lit, too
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
