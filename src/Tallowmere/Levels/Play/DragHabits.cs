using Tallowmere.App;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>
/// What players expect of a drag: tapped letters gather from the whole board, but whoever drags begins a new word, unless the
/// finger goes on beside the last letter. A drag that ends on no word lets go of it.
/// </summary>
public sealed class DragHabits : Component, IGridControlListener
{
    /// <summary>The user action that lets go of the word.</summary>
    public const string Drop = "dropWord";

    [Cloned] internal LevelMoments _moments = null!;

    IngameManager engine = null!;
    int draggedOver;

    public void Setup(IngameManager engine) => (this.engine, draggedOver) = (engine, 0);

    // The rules have heard of each touch before.
    public void OnGridDown(int x, int y, float ix, float iy)
    {
        var selected = GameState.GetGameState().selected;
        if (draggedOver > 0 && selected is [.., var last, var touched] && (touched.X, touched.Y) == (x, y) && Math.Max(Math.Abs(last.X - touched.X), Math.Abs(last.Y - touched.Y)) > 1)
        {
            LetGo();
            engine.submitAction("tapLetter", touched.GetSceneObject()!);
        }
        draggedOver = 0;
    }

    public void OnGridDragOver(int x, int y, float ix, float iy) => draggedOver++;

    public void OnGridDragEnd(int x, int y)
    {
        var state = GameState.GetGameState();
        if (draggedOver == 0 || state.getValid() || state.selected is not [.., var last]) return;
        var hasCounted = state.wasPreviouslySpelled(Selection.Word(state.selected, stackalloc char[Selection.LongestWord]));
        if (hasCounted) AppManager.singleton.UIManager.ShowFlyoutTextKey("word_again", last.GetSceneObject()!.Transform.Position, group: FlyoutGroup.Unique)?.About("flame");
        _moments.Take(state.selected);
        LetGo();
        _moments.Refuse(hasCounted);
    }

    /// <summary>Lets go of the word. Only its last letter answers: whoever submits an action hears how it went, with all that is below.</summary>
    public void LetGo()
    {
        if (GameState.GetGameState().selected is [.., var last]) engine.submitAction(Drop, last.GetSceneObject()!);
    }
}
