/*
 * Checks how the grid turns touches into calls to its listeners, and how it scrolls, draws lines
 * and shows tiles. The test class is itself a listener and writes each call as a short text into
 * one list, so a whole gesture is compared at once, order included. Pointer events take effect
 * when frames run; several events before one call of Frames fall into a single frame, which the
 * drag tests rely on. LayRows starts a level and registers the listener.
 */
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.Board;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.Tests.Board;

public class GridTests : BoardTest, IGridControlListener
{
    /// <summary>
    /// Filled in the order of the calls. Tests with several gestures clear it in between, so that
    /// the next comparison starts from nothing.
    /// </summary>
    readonly List<string> calls = [];

    void IGridControlListener.OnGridDown(int x, int y, float ix, float iy) => calls.Add($"down {x},{y}");
    void IGridControlListener.OnGridDragOver(int x, int y, float ix, float iy) => calls.Add($"over {x},{y}");
    void IGridControlListener.OnGridDragEnd(int x, int y) => calls.Add($"end {x},{y}");

    void LayRows(int count)
    {
        Lay([.. Enumerable.Repeat("SEATIN", count)]);
        Grid.AddGridControlListener(this);
        Grid.AddGridControlListener(this);   // counts once
    }

    /// <summary>
    /// Cells are 100 units wide from x = -300, and the window shows seven rows. So x = 299 falls
    /// into column 5 and y = -314 into row 6, the last one shown; y = -350 lies in row 7, which
    /// exists among the nine rows but is below the window.
    /// </summary>
    [Theory]
    [InlineData(-299, 384, "down 0,0")]
    [InlineData(299, -314, "down 5,6")]
    [InlineData(-250, 390, null)]    // in the frame, above the first row
    [InlineData(-250, -350, null)]   // in the frame, on a row that is not shown yet
    [InlineData(-310, 335, null)]    // beside the frame
    [InlineData(-50, 235, null)]     // where a tile was removed
    public void Only_shown_tiles_can_be_touched(float x, float y, string? answer)
    {
        LayRows(9);
        State.removeTile(2, 1);
        // Lets the removal finish, so that the touch meets an empty cell and not a tile that is
        // still disappearing.
        Seconds(.5);
        Scene.Input.PressPointer(OnScreen(x, y));
        Frames(1);
        Assert.Equal(answer is null ? [] : [answer], calls);
    }

    [Fact]
    public void The_tap_that_opens_a_level_selects_no_letter()
    {
        Lay(["SEATIN", "SEATIN"]);
        Scene.Input.PressPointer(MiddleOf(1, 1));
        Scene.Input.ReleasePointer(MiddleOf(1, 1));
        // The tap is issued before the posted setup, so it is already pending when the grid is set
        // up and gets its listener. It belongs to whatever opened the level and must not arrive as
        // a touch of cell 1,1.
        Scene.Post(() =>
        {
            Grid.Setup(State, Tileset, Pitch, 0, 6, 2);
            Grid.AddGridControlListener(this);
        });
        Frames(2);
        Assert.Empty(calls);
    }

    [Fact]
    public void A_drag_reaches_the_cells_whose_middle_it_comes_close_to_and_ends_once()
    {
        LayRows(7);
        Scene.Input.PressPointer(MiddleOf(1, 1));
        Frames(1);
        Scene.Input.MovePointer(OnScreen(-300 + 203, GameGridController.yMax - 150));   // just across the border of the next cell, far from its middle
        Frames(1);
        Assert.Equal(["down 1,1"], calls);
        // Returning to the cell that the drag is already in adds no call.
        Scene.Input.MovePointer(MiddleOf(1, 1));
        Frames(1);
        // The straight way from 1,1 to 4,4 leads through the middles of 2,2 and 3,3, which are
        // reported in order although no pointer event lies there. Cells such as 2,1 are met only
        // at a corner and must not appear, or a diagonal word would pick up stray letters.
        Scene.Input.MovePointer(MiddleOf(4, 4));   // in one frame, past the corners of others
        Frames(1);
        Scene.Input.MovePointer(MiddleOf(3, 3));
        Frames(1);
        Assert.Equal(["down 1,1", "over 2,2", "over 3,3", "over 4,4", "over 3,3"], calls);
        calls.Clear();

        // A popup over the board ends the drag, and as long as it is open, the finger that is still down starts no other.
        App.UIManager.PushToStack(UIStack.Popup, Grid);
        // Several frames pass under the popup, yet the end may come only once.
        Frames(3);
        Assert.Equal(["end 3,3"], calls);
        App.UIManager.PopFromStack(UIStack.Popup, Grid);
        Frames(1);
        // With the popup gone, the finger still held has started a new drag at 3,3. It is lifted
        // elsewhere on the screen, and the end names the last cell reached.
        Scene.Input.ReleasePointer(new(5, 5));
        Frames(2);
        Assert.Equal(["end 3,3", "down 3,3", "end 3,3"], calls);

        App.UIManager.ToggleLoadingOverlay(true);
        // Under the loading overlay a press is not reported, so the count stays at 3.
        Scene.Input.PressPointer(MiddleOf(1, 1));
        Frames(1);
        Assert.Equal(3, calls.Count);
    }

    [Fact]
    public void A_drag_within_one_frame_reaches_every_cell_on_its_way()
    {
        LayRows(7);
        Scene.Input.PressPointer(MiddleOf(0, 0));
        Scene.Input.MovePointer(MiddleOf(1, 0));
        Frames(1);
        // This frame holds the end of one gesture and the start of the next. If the release were
        // lost, 3,3 would continue the first drag.
        Scene.Input.ReleasePointer(MiddleOf(1, 0));
        Scene.Input.PressPointer(MiddleOf(3, 3));
        Frames(1);
        Assert.Equal(["down 0,0", "over 1,0", "end 1,0", "down 3,3"], calls);
        calls.Clear();

        Scene.Input.MovePointer(MiddleOf(3, 5));   // round a corner
        Scene.Input.MovePointer(MiddleOf(4, 5));
        Scene.Input.ReleasePointer(MiddleOf(4, 5));
        // A move after the release no longer belongs to the drag. A grid that looked only at the
        // last position of the frame would miss the corner at 3,5 and head for 4,3.
        Scene.Input.MovePointer(MiddleOf(4, 3));
        Frames(1);
        Assert.Equal(["over 3,4", "over 3,5", "over 4,5", "end 4,5"], calls);
    }

    [Fact]
    public void While_a_script_runs_touches_need_its_permission_and_reach_only_highlighted_cells()
    {
        LayRows(7);
        var focus = App.FocusElementManager = FocusLayer.Make(Grid.Object.Parent!.Parent!);
        focus.Initialize(App);
        var word = Vessel.Content.Template("Prefabs/Tutorial/FocusCells")!.CloneDetached();
        // The copy gets its ElementId and its cells before it joins the grid. It covers columns 1
        // to 3 of row 2.
        word.Broadcast("SetupFromJSON", """{"ElementId": "word", "column": 1, "row": 2, "columns": 3}""");
        word.Transform.SetParent(Grid.Transform, keepPlace: false);
        var scripts = App.ScriptableActionManager;
        Frames(1);

        // The same stroke over columns 0 to 4 is repeated in each case. Without a script,
        // GridEnabled does not matter; with one, it decides. Under a highlight, the press at 0,2
        // is ignored, the drag starts when the pointer enters 1,2, and its end names 3,2, the last
        // lit cell. The order of the cases matters, as the script and the highlight are not taken
        // back.
        foreach (var (isRunning, takesTouches, isLit, answer) in new[]
        {
            (false, false, false, "down 0,2 over 1,2 over 2,2 over 3,2 over 4,2 end 4,2"),
            (true, false, false, ""),
            (true, true, false, "down 0,2 over 1,2 over 2,2 over 3,2 over 4,2 end 4,2"),
            (true, true, true, "down 1,2 over 2,2 over 3,2 end 3,2"),
        })
        {
            calls.Clear();
            if (isRunning && !scripts.IsScriptActive()) scripts.TryStartScriptableAction(new() { ModelId = "script", Actions = [new()] });
            scripts.GridEnabled = takesTouches;
            if (isLit) focus.FocusOnElement("word", null, allowTapAnywhere: false);
            Scene.Input.PressPointer(MiddleOf(0, 2));
            for (var x = 0; x < 5; x++)
            {
                Scene.Input.MovePointer(MiddleOf(x, 2));
                Frames(1);
            }
            Scene.Input.ReleasePointer(MiddleOf(4, 2));
            Frames(1);
            Assert.Equal(answer, string.Join(' ', calls));
        }
    }

    /// <summary>
    /// The requested row is put in the middle of seven, so windowMin is the row minus 3: 4 gives 1.
    /// It is kept between 0 and the number of rows minus 6: 11 would give 8 but is cut to 12 - 6 =
    /// 6. The first row shown is the lower of the window's starts before and after the last scroll,
    /// hence 0 for the jump from 0 to 6.
    /// </summary>
    [Theory]
    [InlineData(12, new[] { 4 }, 1, "0-7")]
    [InlineData(12, new[] { 4, 5 }, 2, "1-8")]           // one row above the window stays
    [InlineData(12, new[] { 4, 8, 4 }, 1, "1-11")]       // back up: what was hidden is shown again
    [InlineData(12, new[] { 11 }, 6, "0-11")]            // no further than there are rows
    [InlineData(12, new[] { 2 }, 0, "0-6")]
    [InlineData(6, new[] { 5 }, 0, "0-5")]
    [InlineData(4, new[] { 3, 4 }, 0, "0-3")]            // fewer rows than the window has
    public void Scrolling_shows_the_rows_around_the_requested_one(int rows, int[] wanted, int windowMin, string shown)
    {
        var scrolls = 0;
        LayRows(rows);
        App.SystemEventManager.Subscribe(SystemEventType.OnGridScrolled, _ => scrolls++);
        foreach (var row in wanted)
        {
            Grid.ScrollToRow(row);
            Seconds(1);
        }
        Assert.Equal((windowMin, windowMin + 6), (Grid.winMin, Grid.winMax));
        Assert.Equal(windowMin, State.getCounter("level.windowMin"));
        Assert.Equal(windowMin * Pitch, Grid.Transform.LocalPosition.Y, .01);
        // A request that leaves the window in place raises no event. In the cases that end at 0
        // the window has not moved at all; in the others each request moves it.
        Assert.Equal(windowMin > 0 ? wanted.Length : 0, scrolls);

        var visible = Enumerable.Range(0, rows).Where(y => ViewOf(0, y).Object.IsActive).ToList();
        Assert.Equal(shown, $"{visible[0]}-{visible[^1]}");
        // A letter has an object of its own, so its visibility has to be checked along with that
        // of its tile.
        Assert.All(Enumerable.Range(0, rows), y => Assert.Equal(ViewOf(5, y).Object.IsActive, ViewOf(5, y).TextLabel!.Object.IsActive));
    }

    [Fact]
    public void A_scroll_requested_during_another_one_completes_it_first()
    {
        LayRows(12);
        Grid.ScrollToRow(5);
        Frames(10);
        Grid.ScrollToRow(6);
        // Row 5 means windowMin 2. The second request has to bring the first to its end at once,
        // while its own result, 6 - 3 = 3, is there only after its scroll is over.
        Assert.Equal(2, Grid.winMin);
        Seconds(1);
        Assert.Equal((3, 3 * Pitch), (Grid.winMin, (int)MathF.Round(Grid.Transform.LocalPosition.Y)));
    }

    [Fact]
    public void The_line_connects_the_tiles_and_disappears_with_the_touch_unless_it_is_permanent()
    {
        LayRows(7);
        var tiles = new List<TileObject> { State.GetTile(0, 0), State.GetTile(1, 0), State.GetTile(1, 1) };
        var lines = Grid._lineContainer!.Transform;
        foreach (var (kind, stays) in new[] { ("ConnectLineTemp", 0), ("ConnectLinePerm", 2) })
        {
            VisualActions.Visualize([$"'{kind}'", tiles, Grid.Object]);
            Assert.Equal(2, lines.ChildCount);
            // Three tiles give two segments, in reverse order: child 0 is the one down from 1,0 to
            // 1,1 at -90 degrees, child 1 the one across from 0,0 to 1,0.
            Assert.Equal((0, -90), (lines.Child(1).LocalAngle, MathF.Round(lines.Child(0).LocalAngle)));
            Assert.Equal(Pitch, lines.Child(0).Size.X, .01);
            Scene.Input.PressPointer(MiddleOf(5, 6));
            Frames(1);
            VisualActions.Visualize([kind, tiles, Grid.Object]);   // again, since the touch has made the rules draw their own line
            Scene.Input.ReleasePointer(MiddleOf(5, 6));
            Frames(1);
            // The permanent line has been drawn twice by now, but 2 segments are expected and not
            // 4, so lines must not pile up.
            Assert.Equal(stays, lines.ChildCount);
        }
        VisualActions.Visualize(["ClearLine", Grid.Object]);
        Assert.Equal(0, lines.ChildCount);
    }

    [Fact]
    public void A_tile_that_moves_into_view_is_shown_and_can_be_touched()
    {
        LayRows(9);
        var hidden = ViewOf(2, 8);
        Assert.False(hidden.Object.IsActive);
        // The view stays with its tile: the one taken from row 8, below the window of rows 0 to 6,
        // is now in row 5 and has to become visible with its letter.
        State.SwapTiles(State.GetTile(2, 8), State.GetTile(2, 5));
        Frames(1);
        Assert.True(hidden.Object.IsActive && hidden.TextLabel!.Object.IsActive);
        Scene.Input.PressPointer(MiddleOf(2, 5));
        Frames(1);
        Assert.Equal(["down 2,5"], calls);
    }

    [Fact]
    public void Letters_move_and_disappear_with_their_tiles()
    {
        LayRows(7);
        var (one, other) = (State.GetTile(0, 0), State.GetTile(3, 2));
        var label = ViewOf(0, 0).TextLabel!.Transform;
        // The offset between letter and tile before the swap. The same offset is expected at the
        // new cell, which shows that the letter has followed its tile.
        var before = label.Position - ViewOf(0, 0).Transform.Position;
        State.SwapTiles(one, other);
        Frames(1);
        Assert.Equal(State.GetTile(3, 2), one);
        Assert.Equal(0, (label.Position - ViewOf(3, 2).Transform.Position - before).Length(), .001);
        // The middle of column 0 is at x = -250, so adding 250 gives the distance moved: column 3
        // is at 50, which makes 300. The tolerance of 3 leaves room for a letter that is not
        // exactly centred.
        Assert.Equal(3 * Pitch, Grid.Transform.ToLocal(label.Position).X + 250, 3.0);

        State.removeTile(3, 2);
        Seconds(.5);
        // Since the letter is an object of its own, it must be destroyed along with the tile, or
        // it would stay behind on the board.
        Assert.True(label.Object.IsDestroyed);
    }
}
