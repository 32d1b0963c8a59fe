using Tallowmere.App;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>
/// What players expect of a drag: tapped letters gather from the whole board, but whoever drags begins a new word. Only beside the last
/// letter, or after letters that are no word yet, a drag may be meant to go on: that is decided when the finger lifts. A drag that ends
/// on no word lets go of it; if it has left the board, it keeps the last word that it has drawn.
/// </summary>
public sealed class DragHabits : Component, IGridControlListener
{
    /// <summary>The user action that lets go of the word.</summary>
    public const string Drop = "dropWord";

    [Cloned] internal LevelMoments _moments = null!;

    /// <summary>The cells that the finger has touched since it came down.</summary>
    readonly List<(int X, int Y)> way = [];

    /// <summary>The last word that counts on this way. A finger may leave the board over other letters.</summary>
    readonly List<TileObject> word = [];

    IngameManager engine = null!;

    /// <summary>The letters that were chosen before, while the drag may still go on with them.</summary>
    TileObject[] earlier = [];
    bool wasWord;

    static GameState State => GameState.GetGameState();

    public void Setup(IngameManager engine)
    {
        (this.engine, earlier) = (engine, []);
        way.Clear();
    }

    // The rules have heard of each touch before.
    public void OnGridDown(int x, int y, float ix, float iy)
    {
        word.Clear();
        way.Clear();
        way.Add((x, y));
        (earlier, wasWord) = State.DragState is { } drag ? (drag.SelectedBefore, drag.WasValid) : ([], false);
    }

    public void OnGridDragOver(int x, int y, float ix, float iy)
    {
        way.Add((x, y));
        if (earlier.Length > 0 && (way.Count == 2 && !GoesOn() || !IsChosen(way[0]) || !IsChosen((x, y)) || earlier.Contains(State.GetTile(x, y)))) BeginAnew();
        NoteWord();
    }

    void NoteWord()
    {
        if (!State.getValid()) return;
        word.Clear();
        word.AddRange(State.selected);
    }

    /// <summary>Whether a drag that has reached its second letter may be meant to go on with the earlier ones.</summary>
    bool GoesOn()
    {
        var ((x, y), second, last) = (way[0], way[1], earlier[^1]);
        if (!earlier.Contains(State.GetTile(x, y))) return !wasWord || Math.Max(Math.Abs(last.X - x), Math.Abs(last.Y - y)) == 1;
        if ((last.X, last.Y) != (x, y)) return false;

        // The press has taken the last letter back.
        earlier = earlier[..^1];
        engine.OnGridDragEnd(x, y);
        engine.OnGridDown(x, y, 0, 0);
        engine.OnGridDragOver(second.X, second.Y, 0, 0);
        return true;
    }

    static bool IsChosen((int X, int Y) cell) => State.isSelected(cell.X, cell.Y);

    /// <summary>Lets go of the earlier letters. The rules hear of this drag again, as if there had been none.</summary>
    void BeginAnew()
    {
        earlier = [];
        word.Clear();
        LetGo();
        engine.OnGridDragEnd(way[0].X, way[0].Y);
        engine.OnGridDown(way[0].X, way[0].Y, 0, 0);
        for (var i = 1; i < way.Count; i++)
        {
            engine.OnGridDragOver(way[i].X, way[i].Y, 0, 0);
            NoteWord();
        }
    }

    public void OnGridDragEnd(int x, int y)
    {
        var state = State;
        if (way.Count < 2 || state.getValid() || state.selected.Count == 0) return;
        var hasLeft = !_moments.Board.Grid.IsTouchInside;
        var hasCounted = HasCounted(state);
        _moments.Take(state.selected);
        if (earlier.Length > 0 && !(hasLeft && word.Count > 0))
        {
            BeginAnew();
            engine.OnGridDragEnd(x, y);
            if (state.getValid()) return;
            hasCounted |= HasCounted(state);
        }
        if (hasLeft && word.Count > 0)
        {
            LetGo();
            foreach (var tile in word) engine.submitAction("tapLetter", tile.GetSceneObject()!);
            return;
        }
        if (hasCounted && state.selected is [.., var last]) AppManager.singleton.UIManager.ShowFlyoutTextKey("word_again", last.GetSceneObject()!.Transform.Position, group: FlyoutGroup.Unique)?.About("flame");
        LetGo();
        _moments.Refuse(hasCounted);
    }

    static bool HasCounted(GameState state) => state.wasPreviouslySpelled(Selection.Word(state.selected, stackalloc char[Selection.LongestWord]));

    /// <summary>Lets go of the word. Only its last letter answers: whoever submits an action hears how it went, with all that is below.</summary>
    public void LetGo()
    {
        if (State.selected is [.., var last]) engine.submitAction(Drop, last.GetSceneObject()!);
    }
}
