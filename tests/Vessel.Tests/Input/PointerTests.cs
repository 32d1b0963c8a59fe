/*
 * Moves a simulated pointer over boxes on a canvas and checks which handlers run, and in what
 * order. The constructor makes a camera and a canvas for each test, Box and AddButton fill it, and
 * Click or direct calls to Scene.Input feed the pointer. The components write to one log, which a
 * test reads after it has let at least one frame run on the input.
 */
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Vessel.Tests.Input;

public class PointerTests : SceneTest
{
    /// <summary>
    /// Static, so that the nested components can write to it without a reference to the test. xUnit
    /// makes a new instance of the class for each test but keeps static fields, so the constructor
    /// has to clear it.
    /// </summary>
    static readonly List<string> log = [];
    readonly SceneObject screen;

    public PointerTests()
    {
        log.Clear();
        Scene.Create("Camera").Add<Camera>();
        screen = Canvas.Make("Canvas").Object;
        Scene.Add(screen);
    }

    class Controller : Component
    {
        public string Name = "";
        /// <summary>
        /// Buttons find this method by the text "Log", so a new name must be given to Bind too.
        /// Name is read at the time of the call, which lets a test change it after binding.
        /// </summary>
        public void Log(string what) => log.Add($"{Name} {what}");
    }

    class Draggable : Component, IDragBegin, IDragMove, IDragEnd
    {
        public void OnDragBegin(PointerEvent e) => log.Add("begin");
        public void OnDragMove(PointerEvent e) => log.Add("move");
        public void OnDragEnd(PointerEvent e) => log.Add("end");
    }

    /// <summary>
    /// Places a square by its centre, measured from the middle of its parent or, without one, of
    /// the canvas. Of siblings that overlap, the later one lies on top, unless they are sorted by
    /// depth.
    /// </summary>
    SceneObject Box(string name, float x, float y, float size, SceneObject? parent = null)
    {
        var box = new SceneObject(name, parent ?? screen);
        box.Transform.Size = new(size);
        box.Transform.AnchoredPosition = new(x, y);
        box.Add<Picture>();
        return box;
    }

    Button AddButton(SceneObject on)
    {
        var controller = on.Add<Controller>();
        controller.Name = on.Name;
        return on.Add<Button>(b => b.Clicked.Bind(controller, "Log", "clicked"));
    }

    void Click(float x, float y)
    {
        Scene.Input.Tap(new(540 + x, 960 + y));
        Frames(1);
    }

    [Fact]
    public void A_click_goes_to_the_topmost_object_or_to_its_next_parent_that_handles_clicks()
    {
        AddButton(Box("below", 0, 0, 300));
        var above = AddButton(Box("above", 100, 0, 200));
        // The label has a picture but no button, so a click at (100, 0) hits it and climbs to its
        // parent. "below" reaches from -150 to 150 and "above" from 0 to 200, so only "below" lies
        // at -100.
        Box("label", 0, 0, 100, above.Object);
        Click(100, 0);
        Assert.True(Scene.Input.IsPointerHeld);   // true for one frame, although press and release came within it
        Click(-100, 0);
        Assert.Equal(["above clicked", "below clicked"], log);

        above.Object.Add<CanvasGroup>().CatchesPointer = false;
        Click(100, 0);
        Assert.Equal("below clicked", log[^1]);
    }

    [Fact]
    public void The_second_click_of_a_double_click_does_not_reach_an_object_that_the_first_one_opened()
    {
        AddButton(Box("first", 0, 0, 300)).Clicked.Raised += () => AddButton(Box("opened", 0, 0, 400));
        Click(0, 0);
        Click(5, 0);
        Click(180, 0);   // at another place, it is a separate click
        Frames(30);
        Click(5, 0);
        // Five clicks give four entries: the second is dropped, as "opened" was not there at the
        // first. Both clicks of this last pair count, because "opened" was there for both.
        Click(5, 0);
        Assert.Equal(["first clicked", "opened clicked", "opened clicked", "opened clicked"], log);
    }

    [Fact]
    public void An_object_that_is_destroyed_by_a_click_gets_no_second_click_in_the_same_frame()
    {
        var row = AddButton(Box("row", 0, 0, 300));
        row.Clicked.Raised += () => row.Object.Destroy();
        for (var i = 0; i < 2; i++)
        {
            Scene.Input.PressPointer(new(540, 960));
            Scene.Input.ReleasePointer(new(540, 960));
        }
        Frames(1);
        Assert.Equal(["row clicked"], log);
    }

    [Fact]
    public void A_cloned_button_calls_its_own_controller()
    {
        var first = AddButton(Box("first", 0, 300, 100));
        var second = first.Object.Clone(screen);
        second.Get<Controller>()!.Name = "second";
        second.Transform.AnchoredPosition = new(0, -300);
        Click(0, -300);
        Assert.Equal(["second clicked"], log);
    }

    [Fact]
    public void An_event_reaches_all_enabled_handlers_of_an_object()
    {
        var outer = AddButton(Box("outer", 0, 0, 300));
        var inner = AddButton(Box("inner", 0, 0, 200, outer.Object));
        var second = inner.Object.Add<Button>(b => b.Clicked.Bind(inner.Object.Get<Controller>()!, "Log", "heard"));
        Click(0, 0);
        Assert.Equal(["inner clicked", "inner heard"], log);

        // One enabled button is enough to keep the click from the parent. It climbs to "outer"
        // only when both are disabled.
        inner.Enabled = false;
        Click(0, 0);
        second.Enabled = false;
        Frames(30);
        Click(0, 0);
        Assert.Equal(["inner heard", "outer clicked"], log[2..]);
    }

    [Fact]
    public void PassTo_calls_the_handlers_of_the_given_object_and_not_those_of_its_parents()
    {
        var inner = Box("inner", 0, 0, 200, AddButton(Box("outer", 0, 0, 300)).Object);
        var e = new PointerEvent();
        e.PassTo<IPointerClick>(inner, static (target, e) => target.OnPointerClick(e));
        Assert.Empty(log);
        e.PassTo<IPointerClick>(inner.Parent, static (target, e) => target.OnPointerClick(e));
        Assert.Equal(["outer clicked"], log);
    }

    [Fact]
    public void A_press_goes_to_the_object_that_is_drawn_on_top_also_if_sorted_by_depth()
    {
        var ground = AddButton(Box("ground", 0, 0, 600));
        ground.Transform.LocalPosition = new(0, 0, -9);
        var board = new SceneObject("board", screen);
        board.Add<DepthSorted>();
        // "near" is added before "far", so without the sorting "far" would cover it. It ends at
        // 100 and "far" at 150, so 120 hits "far" and -250 only the ground.
        AddButton(Box("near", 0, 0, 200, board)).Transform.LocalPosition = new(0, 0, -5);
        AddButton(Box("far", 0, 0, 300, board));
        Click(0, 0);      // the ground is nearer, but depth counts only within the board
        Click(120, 0);
        Click(-250, 0);
        Assert.Equal(["near clicked", "far clicked", "ground clicked"], log);
    }

    [Fact]
    public void A_press_ends_without_a_click_when_the_program_is_paused()
    {
        var list = Box("list", 0, 0, 800);
        list.Add<Draggable>();
        var button = AddButton(Box("button", 0, 0, 300, list));
        Scene.Input.PressPointer(new(540, 960));
        Frames(20);
        // Pausing drops the press, so the later move and release have nothing to continue and
        // cause neither a drag nor a click.
        Scene.Pause(true);
        Frames(1);
        Assert.False(Scene.Input.IsPointerHeld);

        Scene.Pause(false);
        Scene.Input.MovePointer(new(600, 960));
        Scene.Input.ReleasePointer(new(600, 960));   // the system may report the release only now
        Frames(30);
        Assert.Empty(log);
        Assert.Equal(1, button.Transform.LocalScale.X);
    }

    [Fact]
    public void A_drag_on_a_button_does_not_click_it()
    {
        var list = Box("list", 0, 0, 800);
        list.Add<Draggable>();
        var button = AddButton(Box("button", 0, 0, 100, list));
        Scene.Input.PressPointer(new(540, 960));
        Scene.Input.MovePointer(new(545, 960));
        Frames(1);
        Assert.Empty(log);
        Scene.Input.MovePointer(new(540, 1000));
        // A move of 5 does not begin a drag, one of 40 does. The release is back over the button,
        // so only the drag keeps it from being a click.
        Scene.Input.ReleasePointer(new(540, 960));
        Frames(1);
        Assert.Equal(["begin", "move", "move", "end"], log);

        button.Interactable = false;
        Click(0, 0);
        Assert.Equal(4, log.Count);
        Frames(30);
        Assert.Equal(Looks.Standard.Disabled, button.Face!.Shade);
    }
}
