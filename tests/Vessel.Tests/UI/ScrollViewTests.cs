using System.Numerics;
using Vessel.Motion;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class ScrollViewTests : ControlTest
{
    /// <summary>A window of 400 × 400 in the middle of the screen, on a column of rows that are 100 high.</summary>
    ScrollView Make(int rows, SceneObject? parent = null)
    {
        var window = Box(parent ?? Sheet, 0, 0, 400, 400);
        var column = Box(window, 0, 0, 400, 0, seen: false);
        column.Add<VerticalLayout>().FitsHeight = true;
        for (var i = 0; i < rows; i++) Row(column);
        return window.Add<ScrollView>(v => v.Content = column.Transform);
    }

    SceneObject Row(SceneObject column)
    {
        var row = Box(column, 0, 0, 400, 100);
        row.Add<Button>().Clicked.Bind(Ear, nameof(Listener.Hear), "click");
        return row;
    }

    /// <summary>How far the upper end of the content is above that of the window.</summary>
    static float Above(ScrollView view) => view.Content!.LocalPosition.Y + view.Content.Rect.MaxY - 200;

    [Fact]
    public void Positions_run_from_the_bottom_to_the_top_and_hold_while_the_content_grows()
    {
        var view = Make(10);
        Frames(1);
        Assert.Equal((1, 0), (view.Position, Above(view)));

        view.Position = 0;
        Assert.Equal(600, Above(view));
        Row(view.Content!.Object);
        view.Rebuild();
        Assert.Equal(700, Above(view));
        view.Position = .5f;
        Assert.Equal(350, Above(view));

        foreach (var row in view.Object.GetAllBelow<Button>().Skip(2)) row.Object.Destroy();
        Frames(2);
        Assert.Equal(0, Above(view));
        Assert.Equal(1, view.VisibleShare.Y);
    }

    [Fact]
    public void A_drag_on_a_button_scrolls_then_glides_and_comes_to_rest()
    {
        var view = Make(30);
        view.Changed.Bind(Ear, nameof(Listener.Hear));
        Drag(new(0, -150), new(0, 300));
        var released = Above(view);
        Assert.InRange(released, 250, 330);
        Frames(10);
        Assert.InRange(Above(view), released + 50, 1000);
        Frames(300);
        var rest = Above(view);
        Frames(10);
        Assert.Equal(rest, Above(view));
        Assert.DoesNotContain("click", Ear.Heard);
        Assert.Equal(1 - rest / 2600, view.Position, .0001f);

        // A finger stops it, and presses nothing before it rests.
        Drag(new(0, -150), new(0, 300));
        Tap(0, 0);
        var stopped = Above(view);
        Frames(10);
        Assert.Equal(stopped, Above(view));
        Assert.DoesNotContain("click", Ear.Heard);
        Tap(0, 0);
        Assert.Contains("click", Ear.Heard);
    }

    [Fact]
    public void Beyond_its_end_it_gives_way_and_springs_back()
    {
        var view = Make(10);
        Frames(1);
        Drag(new(0, 150), new(0, -300), lifts: false);
        Assert.InRange(Above(view), -160, -60);
        Assert.Equal(1, view.Position);
        Scene.Input.ReleasePointer(OnScreen(0, -150));
        Frames(90);
        Assert.Equal(0, Above(view));
    }

    [Fact]
    public void Whoever_moves_the_content_scrolls_the_view()
    {
        var view = Make(10);
        Frames(1);
        view.Changed.Bind(Ear, nameof(Listener.Hear));
        view.Content!.MoveLocalTo(view.Content!.LocalPosition + new Vector3(0, 300, 0), 1);
        Frames(30);
        Assert.InRange(Above(view), 100, 290);
        Frames(60);
        Assert.Equal(300, Above(view), .01f);
        Assert.Equal(.5f, view.Position, .001f);
        Assert.NotEmpty(Ear.Heard);

        // A larger window is no move, and what is said to the view counts more than one.
        view.Viewport.Size = new(400, 500);
        Frames(1);
        Assert.Equal(300, Above(view) - 50, .01f);
        view.Content.LocalPosition += new Vector3(0, 100, 0);
        view.Position = 1;
        Frames(1);
        Assert.Equal(0, Above(view) - 50, .01f);
    }

    [Fact]
    public void The_wheel_and_the_bar_move_it()
    {
        var view = Make(10);
        var groove = Box(Sheet, 300, 0, 20, 400);
        var handle = Box(groove, 0, 0, 20, 0);
        groove.Add<ScrollBar>(b => (b.View, b.Handle) = (view, handle.Transform));
        Frames(1);
        Assert.Equal(new Vector2(20, 160), handle.Transform.Size);
        Assert.Equal(120, handle.Transform.LocalPosition.Y);

        Scene.Input.MovePointer(OnScreen(0, 0));
        Scene.Input.Scroll(new(0, -1));
        Frames(60);
        Assert.InRange(Above(view), 100, 250);
        Scene.Input.Scroll(new(0, 9));
        Frames(60);
        Assert.Equal(0, Above(view));

        Drag(new(300, 120), new(0, -120));
        Assert.Equal(.5f, view.Position, .001f);
        Tap(300, -199);
        Assert.Equal(0, view.Position);
    }

    [Fact]
    public void A_drag_along_the_way_of_the_outer_view_moves_that_one()
    {
        var outer = Make(10);
        var inner = Make(0, outer.Content!.Child(1).Object);
        (inner.Horizontal, inner.Vertical, inner.Content!.Size) = (true, false, new(1000, 100));
        inner.Content.Object.Get<VerticalLayout>()!.Destroy();
        Frames(1);
        Drag(new(0, 0), new(5, 200), lifts: false);
        Assert.InRange(Above(outer), 150, 200);
        Assert.Equal(0, inner.HorizontalPosition);
        Scene.Input.ReleasePointer(OnScreen(5, 200));
        outer.Position = 1;

        Drag(new(0, 0), new(-200, 5), lifts: false);
        Assert.Equal(1, outer.Position);
        Assert.InRange(inner.HorizontalPosition, .25f, .34f);
    }
}
