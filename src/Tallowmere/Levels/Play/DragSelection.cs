using Tallowmere.App;
using Tallowmere.Levels.Play.Moments;
using Tallowmere.Rules.Runtime;
using Tallowmere.Rules.Runtime.Statements;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Levels.Play;

/// <summary>
/// Makes drags behave as players expect. Tapped letters can be anywhere on the board, but a drag begins a new word. Only a drag that starts beside the
/// last selected letter, or after letters that are not a word yet, may be meant to continue them: that is decided when the finger lifts. A drag that does
/// not end on a word clears the selection; if it has left the board, it selects the last word on its way instead. If the finger has only slipped onto the
/// next letter, it has tapped the first one.
/// </summary>
public sealed class DragSelection : Component, IGridControlListener
{
    /// <summary>The user action that clears the selection.</summary>
    public const string Drop = "dropWord";

    /// <summary>A shorter drag, in widths of a tile, may be a tap with which the finger has slipped.</summary>
    const float LongestSlip = .5f;

    [Cloned] internal LevelMoments _moments = null!;

    /// <summary>The cells that the finger has touched since it came down.</summary>
    readonly List<(int X, int Y)> way = [];

    /// <summary>The last valid word on the finger's way. The finger may touch other letters before it leaves the board.</summary>
    readonly List<TileObject> word = [];

    /// <summary>The letters that were selected after the finger had come down, as by a tap.</summary>
    readonly List<TileObject> tapped = [];

    IngameManager engine = null!;

    /// <summary>The letters that were selected before the drag, while it may still continue them; else empty.</summary>
    TileObject[] earlier = [];
    /// <summary>Whether the letters that were selected before the drag were a valid word.</summary>
    bool wasWord;

    static GameState State => GameState.GetGameState();

    public void Setup(IngameManager engine)
    {
        (this.engine, earlier) = (engine, []);
        way.Clear();
    }

    // The rules engine receives each of these events before this listener does.
    public void OnGridDown(int x, int y, float ix, float iy)
    {
        word.Clear();
        way.Clear();
        way.Add((x, y));
        tapped.Clear();
        tapped.AddRange(State.selected);
        (earlier, wasWord) = State.DragState is { } drag ? (drag.SelectedBefore, drag.WasValid) : ([], false);
    }

    public void OnGridDragOver(int x, int y, float ix, float iy)
    {
        way.Add((x, y));
        if (earlier.Length > 0 && (way.Count == 2 && !MayContinue() || !IsChosen(way[0]) || !IsChosen((x, y)) || earlier.Contains(State.GetTile(x, y)))) RestartDrag();
        RememberWord();
    }

    void RememberWord()
    {
        if (!State.getValid()) return;
        word.Clear();
        word.AddRange(State.selected);
    }

    /// <summary>Whether a drag that has reached its second letter may be meant to continue the letters that were selected before.</summary>
    bool MayContinue()
    {
        var ((x, y), second, last) = (way[0], way[1], earlier[^1]);
        if (!earlier.Contains(State.GetTile(x, y))) return !wasWord || Math.Max(Math.Abs(last.X - x), Math.Abs(last.Y - y)) == 1;
        if ((last.X, last.Y) != (x, y)) return false;

        // The press has deselected the last letter. Repeating the drag selects it again.
        earlier = earlier[..^1];
        engine.OnGridDragEnd(x, y);
        engine.OnGridDown(x, y, 0, 0);
        engine.OnGridDragOver(second.X, second.Y, 0, 0);
        return true;
    }

    static bool IsChosen((int X, int Y) cell) => State.isSelected(cell.X, cell.Y);

    /// <summary>Clears the selection and repeats the drag for the rules engine, as if no letters had been selected before.</summary>
    void RestartDrag()
    {
        earlier = [];
        word.Clear();
        ClearSelection();
        engine.OnGridDragEnd(way[0].X, way[0].Y);
        engine.OnGridDown(way[0].X, way[0].Y, 0, 0);
        for (var i = 1; i < way.Count; i++)
        {
            engine.OnGridDragOver(way[i].X, way[i].Y, 0, 0);
            RememberWord();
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
            RestartDrag();
            engine.OnGridDragEnd(x, y);
            if (state.getValid()) return;
            hasCounted |= HasCounted(state);
        }
        if (hasLeft && word.Count > 0)
        {
            Select(word);
            return;
        }
        if (HasSlipped)
        {
            Select(tapped);
            return;
        }
        if (hasCounted) TellThatWordHasCounted(state);
        ClearSelection();
        _moments.Refuse(hasCounted);
    }

    /// <summary>Whether the finger has moved so little, and only onto one other letter, that it was meant to tap the first one.</summary>
    bool HasSlipped => _moments.Board.Grid.DragLength < LongestSlip && way[1] != way[0] && way.TrueForAll(cell => cell == way[0] || cell == way[1]);

    void Select(List<TileObject> tiles)
    {
        ClearSelection();
        foreach (var tile in tiles)
            if (tile.GetSceneObject().OrNull() is { } shown) engine.submitAction("tapLetter", shown);
    }

    static void TellThatWordHasCounted(GameState state)
    {
        if (state.selected is not [.., var last]) return;
        AppManager.singleton.UIManager.ShowFlyoutTextKey("word_again", last.GetSceneObject()!.Transform.Position, group: FlyoutGroup.Unique)?.SetIcon("flame");
    }

    /// <summary>Tells the player why the selected letters cannot be spelled, if they are a word that has counted already. The letters stay selected.</summary>
    public void ExplainRefusal()
    {
        if (State is { IsPlaying: true } state && HasCounted(state)) TellThatWordHasCounted(state);
    }

    static bool HasCounted(GameState state) => state.wasPreviouslySpelled(Selection.Word(state.selected, stackalloc char[Selection.LongestWord]));

    /// <summary>
    /// Clears the selection by a user action. Its caller is the last letter and not this object, because the caller and all objects below it are notified
    /// of the result.
    /// </summary>
    public void ClearSelection()
    {
        if (State.selected is [.., var last]) engine.submitAction(Drop, last.GetSceneObject()!);
    }
}
