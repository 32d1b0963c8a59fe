/*
 * Exercises the helpers that search, fill and measure trees of scene objects, write durations, and
 * run text tweens and hide timers. The constructor builds a tree in which A holds B and D, and B
 * holds C. xUnit makes a new instance of the class for each test, so a test may destroy or hide
 * parts of the tree without touching the next one. Tests that depend on time call Frames between a
 * change and its check.
 */
using System.Numerics;
using Tallowmere.UI.Elements;
using Tallowmere.Util;
using Tallowmere.Util.Effects;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.UI;

public class SceneHelperTests : GameTest
{
    readonly SceneObject root;

    public SceneHelperTests()
    {
        root = Scene.Create("A");
        var b = new SceneObject("B", root);
        _ = new SceneObject("C", b);
        _ = new SceneObject("D", root);
    }

    [Fact]
    public void Descendants_are_found_by_name_and_children_can_be_destroyed()
    {
        var c = root.Transform.FindChildRecursively("C")!;
        // The two helpers run in opposite directions: this one goes from the object up to the root
        // and ends with a slash, the next one goes from the root down.
        Assert.Equal("C/B/A/", c.GetDebugPath());
        Assert.Equal("A/B/C", UIUtils.GetHierarchyString(c));
        Assert.Null(root.Transform.FindChildRecursively("E"));

        root.Transform.SetLayerRecursively(5);
        Assert.Equal(5, c.Object.Layer);
        // The filter accepts B alone. C goes with its parent, D stays, and the immediate flag lets
        // the checks follow without a frame in between.
        root.Transform.DestroyAllChildren(child => child.Object.Name == "B", immediate: true);
        Assert.True(c.Object.IsDestroyed);
        Assert.Equal(1, root.Transform.ChildCount);
    }

    [Fact]
    public void Missing_children_are_copied_from_a_template()
    {
        var made = new List<SceneObject>();
        // B and D are already there, so a count of 4 makes two copies. The later request for 1
        // neither makes nor removes a child.
        root.Transform.EnsureChildrenCount(4, new SceneObject("Template"), made.Add);
        root.Transform.EnsureChildrenCount(1, new SceneObject("Template"), made.Add);
        Assert.Equal((4, 2), (root.Transform.ChildCount, made.Count));

        // The children are now B, D and the two copies at 0 to 3. B and D have no Text and the
        // copy at 2 is inactive, so only 3 is seen: the place among all children, not among the
        // matches.
        made[0].SetActive(false);
        foreach (var child in made) child.Add<Text>();
        var seen = new List<int>();
        root.Transform.ForEachChildComponent<Text>((_, place) => { seen.Add(place); return true; }, onlyActive: true);
        Assert.Equal([3], seen);
    }

    /// <summary>
    /// 90061 seconds are 86400 + 3600 + 60 + 1. A unit of zero is left out and uses up no part, so
    /// 90005 with three parts still reaches its 5 seconds. A limit of 0 gives one part.
    /// </summary>
    [Theory]
    [InlineData(90061, 2, "1d 1h"), InlineData(90061, 4, "1d 1h 1m 1s"), InlineData(3725, 2, "1h 2m"), InlineData(86405, 0, "1d")]
    [InlineData(45, 3, "45s"), InlineData(90005, 3, "1d 1h 5s"), InlineData(0, 3, ""), InlineData(-5, 3, "")]
    public void Durations_are_written_in_their_largest_units(long seconds, int parts, string text) =>
        Assert.Equal(text, UIUtils.SecondsAsFormattedString(seconds, parts));

    [Fact]
    public void The_offset_that_aligns_the_edges_of_two_rectangles_is_returned()
    {
        SceneObject Box(float left, float bottom, float width, float height)
        {
            var box = new SceneObject("Box", root);
            (box.Transform.Pivot, box.Transform.Size, box.Transform.Position) = (Vector2.Zero, new(width, height), new(left, bottom, 0));
            return box;
        }
        var (one, other) = (Box(10, 5, 20, 20).Transform, Box(0, 20, 20, 20).Transform);
        // The rectangle counts Y downwards from its top edge: the top lies at 5 + 20 = 25, hence
        // -25.
        Assert.Equal(new(10, -25, 20, 20), one.GetWorldRect());
        Assert.Equal(new(0, 15, 0), one.AlignEdges(other, Edge.Top));
        Assert.Equal(new(0, 15, 0), one.AlignEdges(other, Edge.Bottom));
        Assert.Equal(new(-10, 0, 0), one.AlignEdges(other, Edge.Left));
        // Moves the top of the first box, 25, to the bottom of the second, 20, hence -5.
        Assert.Equal(new(0, -5, 0), one.AlignEdges(other, Edge.Top, Edge.Bottom));
        Assert.Equal((new Vector2(0, .5f), Vector2.One), (new MinMax(-1, .5f, 2, 1).min, new MinMax(-1, .5f, 2, 1).max));
    }

    [Fact]
    public void An_element_is_placed_over_a_world_position_unless_that_is_out_of_view()
    {
        Scene.Create("Camera").Add<Camera>();
        App.CameraManager.Initialize(App);
        var canvas = Canvas.Make("Canvas");
        Scene.Add(canvas.Object);
        Frames(1);
        var marker = new SceneObject("Marker", canvas.Object);
        marker.Transform.SetPositionFromWorldPosition(new(1, 2, 3));
        Assert.Equal(1, marker.Transform.Position.X, .01);
        Assert.Equal(2, marker.Transform.Position.Y, .01);
        // X = 500 lies out of view, so the marker keeps the place it got from the call before.
        marker.Transform.SetPositionFromWorldPosition(new(500, 0, 3), limitToFrustum: true);
        Assert.Equal(1, marker.Transform.Position.X, .01);
    }

    [Fact]
    public void Labels_without_text_are_hidden_and_an_invalid_colour_becomes_white()
    {
        var label = root.Add<Text>();
        UIUtils.SafeSetText([label, null], "", visible: true);
        Assert.False(root.IsActiveSelf);
        UIUtils.SafeSetText([label, null], "Hello");
        Assert.True(root.IsActiveSelf && label.Content == "Hello");
        Assert.Equal(Color.White, UIUtils.ColorFromHex("no colour"));
    }

    [Fact]
    public void A_text_changes_its_colour_within_half_a_second()
    {
        var label = root.Add<Text>();
        GlideUtils.TweenTextColor(label, .75f, Color.White, Color.Black);
        Frames(15);
        Assert.InRange(label.Tint.R, .6f, .7f);
        Frames(20);
        Assert.Equal(Color.Black, label.Tint);
    }

    [Fact]
    public void An_object_is_hidden_after_its_delay_unless_the_delay_is_cleared()
    {
        var timer = root.Add<DisableAfterTime>();
        timer.SetDelay(1);
        // The counts fit frames of 1/60 second: 59 end just short of the delay. After Clear, ten
        // more pass the full second without hiding the object.
        Frames(59);
        Assert.True(root.IsActiveSelf);
        timer.Clear();
        Frames(10);
        Assert.True(root.IsActiveSelf);
        timer.SetDelay(.1f);
        Frames(10);
        Assert.False(root.IsActiveSelf);
    }
}
