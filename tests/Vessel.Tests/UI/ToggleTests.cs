/*
 * Taps toggles, alone and in a group, and checks their values, events and the sliding knob. Make
 * names each toggle after its horizontal position and records that name on a click, so the shared
 * Recorder shows which one was pressed and in what order the events came.
 */
using System.Globalization;
using Vessel.Drawing;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class ToggleTests : ControlTest
{
    Toggle Make(SceneObject parent, float x)
    {
        var toggle = Box(parent, x, 0, 80, 80).Add<Toggle>();
        // The invariant culture keeps the minus sign of "-100" the same on each machine.
        var name = toggle.Object.Name = x.ToString("0", CultureInfo.InvariantCulture);
        toggle.Clicked.Bind(Recorder, nameof(EventRecorder.Record), name);
        return toggle;
    }

    [Fact]
    public void In_a_group_only_one_toggle_is_on()
    {
        var row = Box(Sheet, 0, 0, 0, 0, isVisible: false);
        var group = row.Add<ToggleGroup>();
        var (left, right) = (Make(row, -100), Make(row, 100));
        right.Changed.Bind(Recorder, nameof(EventRecorder.Record));
        Tap(-100, 0);
        Assert.Same(left, group.Selected);
        Tap(100, 0);
        Assert.Same(right, group.Selected);
        Assert.False(left.Value);
        Tap(100, 0);
        Assert.True(right.Value);   // one stays on
        // Changed comes before Clicked. The third tap adds nothing, as the group refuses to switch
        // off its only selected toggle.
        Assert.Equal(["-100", "True", "100"], Recorder.Events);

        group.MayBeEmpty = true;
        Tap(100, 0);
        Assert.Null(group.Selected);
        left.SetQuietly(true);
        right.SetQuietly(true);
        Assert.False(left.Value);
        // Only the tap that emptied the group was recorded. SetQuietly switches the other toggle
        // off without an event.
        Assert.Equal(["False", "100"], Recorder.Events[3..]);
    }

    [Fact]
    public void The_knob_slides_when_the_toggle_is_pressed_and_is_already_in_place_in_a_clone()
    {
        var toggle = Make(Sheet, 0);
        var (light, knob) = (Box(toggle.Object, 0, 0, 80, 80).Add<CanvasGroup>(), Box(toggle.Object, -20, 0, 30, 30));
        (toggle.WhileOn, toggle.Knob, toggle.Travel) = (light, knob.Transform, new(40, 0));
        toggle.Interactable = false;
        Tap(0, 0);
        Assert.False(toggle.Value);

        toggle.Interactable = true;
        Tap(0, 0);
        // The knob starts at -20 and travels 40. One frame after the tap it must not have reached
        // 20 yet.
        Assert.InRange(knob.Transform.AnchoredPosition.X, -20, 19);
        Frames(20);
        Assert.Equal((20, 1), (knob.Transform.AnchoredPosition.X, light.Alpha));

        var twin = toggle.Object.Clone(Sheet).Get<Toggle>()!;
        Assert.True(twin.Value);
        Assert.Equal(20, twin.Knob!.AnchoredPosition.X);
        Assert.NotSame(knob.Transform, twin.Knob);
        twin.Value = false;
        Frames(20);
        // Had the clone kept a reference to the first knob, switching it off would have moved that
        // one too.
        Assert.Equal((-20, 20), (twin.Knob.AnchoredPosition.X, knob.Transform.AnchoredPosition.X));
    }
}
