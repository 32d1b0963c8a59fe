/*
 * Scrolls views by drag, wheel, scroll bar and code, and compares the place of the content with
 * the reported position. Make builds a view with a column of button rows, and Above measures how
 * many units of the content lie beyond the upper edge of the view. Position runs the other way: it
 * is 1 at the top, where Above is 0, and falls to 0 at the bottom. Most movements go on over
 * several frames, so the tests check ranges on the way and exact values at rest.
 */
using System.Numerics;
using Vessel.Motion;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class ScrollViewTests : ControlTest
{
    /// <summary>Creates a view of 400 × 400 units in the middle of the screen, which shows a column of rows that are 100 units high.</summary>
    ScrollView Make(int rows, SceneObject? parent = null)
    {
        var window = Box(parent ?? Sheet, 0, 0, 400, 400);
        var column = Box(window, 0, 0, 400, 0, isVisible: false);
        column.Add<VerticalLayout>().FitsHeight = true;
        for (var i = 0; i < rows; i++) Row(column);
        return window.Add<ScrollView>(v => v.Content = column.Transform);
    }

    /// <summary>
    /// Each row is a button that records "click", which shows whether a touch was taken as a press
    /// or as a scroll.
    /// </summary>
    SceneObject Row(SceneObject column)
    {
        var row = Box(column, 0, 0, 400, 100);
        row.Add<Button>().Clicked.Bind(Recorder, nameof(EventRecorder.Record), "click");
        return row;
    }

    /// <summary>The distance from the top of the view up to the top of the content, in units.</summary>
    static float Above(ScrollView view) => view.Content!.LocalPosition.Y + view.Content.Rect.MaxY - 200;

    [Fact]
    public void The_position_is_0_at_the_bottom_and_1_at_the_top_and_is_kept_when_the_content_grows()
    {
        var view = Make(10);
        Frames(1);
        Assert.Equal((1, 0), (view.Position, Above(view)));

        view.Position = 0;
        // Ten rows are 1000 units high and the view shows 400, which leaves 600 to scroll. The
        // eleventh row makes it 700, and the view stays at the bottom.
        Assert.Equal(600, Above(view));
        Row(view.Content!.Object);
        view.Rebuild();
        Assert.Equal(700, Above(view));
        view.Position = .5f;
        Assert.Equal(350, Above(view));

        // Two rows remain. Their 200 units fit into the view, so the content goes back to the top
        // and the visible share is 1.
        foreach (var row in view.Object.GetAllBelow<Button>().Skip(2)) row.Object.Destroy();
        Frames(2);
        Assert.Equal(0, Above(view));
        Assert.Equal(1, view.VisibleShare.Y);
    }

    [Fact]
    public void A_drag_on_a_button_scrolls_then_glides_and_comes_to_rest()
    {
        var view = Make(30);
        view.Changed.Bind(Recorder, nameof(EventRecorder.Record));
        Drag(new(0, -150), new(0, 300));
        var released = Above(view);
        // At release the content has followed the finger for roughly the 300 units of the drag.
        // Ten frames later it must have glided at least 50 further.
        Assert.InRange(released, 250, 330);
        Frames(10);
        Assert.InRange(Above(view), released + 50, 1000);
        Frames(300);
        var rest = Above(view);
        Frames(10);
        Assert.Equal(rest, Above(view));
        Assert.DoesNotContain("click", Recorder.Events);
        // Thirty rows are 3000 units high, so 3000 - 400 = 2600 can be scrolled.
        Assert.Equal(1 - rest / 2600, view.Position, .0001f);

        // A tap stops the movement without pressing the button below it. The next tap presses it.
        Drag(new(0, -150), new(0, 300));
        Tap(0, 0);
        var stopped = Above(view);
        Frames(10);
        Assert.Equal(stopped, Above(view));
        Assert.DoesNotContain("click", Recorder.Events);
        Tap(0, 0);
        Assert.Contains("click", Recorder.Events);
    }

    /// <summary>
    /// The limit between click and scroll does not follow the scale of the window: at a quarter of
    /// the size, 9 pixels are 36 units and still a click, while 20 units at full size already
    /// scroll.
    /// </summary>
    [Theory]
    [InlineData(10, 1, 12, 12, true)]
    [InlineData(10, 1, 0, 20, false)]
    [InlineData(10, 1, 60, 0, true)]   // the view does not scroll sideways
    [InlineData(10, .25f, 0, 9, true)]   // in a small window, a unit is a fraction of a pixel
    [InlineData(10, .25f, 0, 11, false)]
    [InlineData(3, 1, 0, 40, true)]   // nothing to scroll
    public void A_press_that_moves_without_scrolling_is_a_click(int rows, float windowScale, float x, float y, bool clicks)
    {
        Make(rows);
        Scene.ScreenSize *= windowScale;
        Frames(1);
        // The middle of the view is a border between two rows. Starting 5 pixels above it keeps
        // press and release on the same button in each case, so only scrolling can prevent the
        // click.
        var start = Scene.ScreenSize / 2 + new Vector2(0, 5);
        Scene.Input.PressPointer(start);
        Scene.Input.MovePointer(start + new Vector2(x, y));
        Scene.Input.ReleasePointer(start + new Vector2(x, y));
        Frames(1);
        Assert.Equal(clicks, Recorder.Events.Count > 0);
    }

    [Fact]
    public void Content_that_is_dragged_beyond_its_end_springs_back()
    {
        var view = Make(10);
        Frames(1);
        Drag(new(0, 150), new(0, -300), lifts: false);
        // Beyond its end the content follows the finger by only a part of the 300 units, and
        // Position stays at its limit of 1.
        Assert.InRange(Above(view), -160, -60);
        Assert.Equal(1, view.Position);
        Scene.Input.ReleasePointer(OnScreen(0, -150));
        Frames(90);
        Assert.Equal(0, Above(view));
    }

    [Fact]
    public void Moving_the_content_scrolls_the_view()
    {
        var view = Make(10);
        Frames(1);
        view.Changed.Bind(Recorder, nameof(EventRecorder.Record));
        view.Content!.MoveLocalTo(view.Content!.LocalPosition + new Vector3(0, 300, 0), 1);
        Frames(30);
        // The animation is still on its way after 30 frames. At its end 300 of 600 units are
        // scrolled, a position of .5.
        Assert.InRange(Above(view), 100, 290);
        Frames(60);
        Assert.Equal(300, Above(view), .01f);
        Assert.Equal(.5f, view.Position, .001f);
        Assert.NotEmpty(Recorder.Events);

        // Resizing the view does not scroll it, and a position that is set replaces a movement of the content.
        view.Viewport.Size = new(400, 500);
        Frames(1);
        // Above assumes a view 400 units high. At 500 the upper edge is 50 higher, which is
        // subtracted here.
        Assert.Equal(300, Above(view) - 50, .01f);
        view.Content.LocalPosition += new Vector3(0, 100, 0);
        view.Position = 1;
        Frames(1);
        Assert.Equal(0, Above(view) - 50, .01f);
    }

    [Fact]
    public void The_wheel_and_the_scroll_bar_scroll_the_view()
    {
        var view = Make(10);
        var groove = Box(Sheet, 300, 0, 20, 400);
        var handle = Box(groove, 0, 0, 20, 0);
        groove.Add<ScrollBar>(b => (b.View, b.Handle) = (view, handle.Transform));
        Frames(1);
        // The view shows 400 of 1000 units, so the handle takes the same share of the groove: 160
        // of 400. At the top its middle is at 200 - 80 = 120.
        Assert.Equal(new Vector2(20, 160), handle.Transform.Size);
        Assert.Equal(120, handle.Transform.LocalPosition.Y);

        // The wheel acts on the view under the pointer, so the pointer has to be moved there
        // first.
        Scene.Input.MovePointer(OnScreen(0, 0));
        Scene.Input.Scroll(new(0, -1));
        Frames(60);
        Assert.InRange(Above(view), 100, 250);
        Scene.Input.Scroll(new(0, 9));
        Frames(60);
        Assert.Equal(0, Above(view));

        // The middle of the handle can travel from 120 to -120, so a drag by 120 is half the way.
        Drag(new(300, 120), new(0, -120));
        Assert.Equal(.5f, view.Position, .001f);
        Tap(300, -199);
        Assert.Equal(0, view.Position);
    }

    [Fact]
    public void Of_nested_views_a_drag_scrolls_the_one_that_scrolls_in_its_direction()
    {
        var outer = Make(10);
        // The inner view lies in the outer's second row, around a height of 50, and covers the
        // point where both drags begin.
        var inner = Make(0, outer.Content!.Child(1).Object);
        (inner.Horizontal, inner.Vertical, inner.Content!.Size) = (true, false, new(1000, 100));
        // The layout of the column would fit its height to its missing rows and undo the size that
        // was just set.
        inner.Content.Object.Get<VerticalLayout>()!.Destroy();
        Frames(1);
        Drag(new(0, 0), new(5, 200), lifts: false);
        Assert.InRange(Above(outer), 150, 200);
        Assert.Equal(0, inner.HorizontalPosition);
        Scene.Input.ReleasePointer(OnScreen(5, 200));
        outer.Position = 1;

        Drag(new(0, 0), new(-200, 5), lifts: false);
        Assert.Equal(1, outer.Position);
        // 1000 - 400 = 600 units can be scrolled sideways, so 200 give at most a third. The lower
        // bound allows for the distance that passes before the drag takes hold.
        Assert.InRange(inner.HorizontalPosition, .25f, .34f);
    }
}
