/*
 * Tests the immediate-mode helpers by drawing a small window in a real scene and holding the
 * pointer on its repeat button. The window's code runs as the scene steps and raises the shared
 * hit count, from which the toggle's label follows, so the tests step frames and then read both.
 */
using Tallowmere.DebugMenu;
using Vessel;
using Vessel.Drawing;
using Vessel.Immediate;

namespace Tallowmere.Tests.DebugMenu;

[Collection(nameof(GameCollection))]
public sealed class GUIUtilsTests : IDisposable
{
    readonly Scene scene = new();
    readonly GuiView view;
    readonly GUIUtils.GUIId id = GUIUtils.GetUniqueGUIId();
    int hits;

    public GUIUtilsTests()
    {
        scene.Create("Camera").Add<Camera>();
        view = scene.Add(Canvas.Make("Menu").Object).Add<GuiView>(v => v.Code = () =>
        {
            using var window = Gui.Window("", new(0, 0, 1080, 1920));
            if (GUIUtils.GUILayoutRepeatButton(id, "+1", .75f, .1f)) hits++;
            GUIUtils.GUILayoutToggleButton("Light", hits > 0);
        });
        Step(2);
    }

    void Step(int frames)
    {
        for (var i = 0; i < frames; i++) scene.Step(TimeSpan.FromSeconds(1 / 60d));
    }

    [Fact]
    public void A_held_button_repeats_after_a_delay_and_then_ever_faster()
    {
        Assert.NotNull(view.Find("Light (False)"));
        scene.Input.PressPointer(view.Find("+1")!.Value);
        Step(1);
        Assert.Equal(1, hits);
        Step(59);
        // One second at 60 frames gives four hits: one from the press and three repeats after the
        // delay.
        Assert.Equal(4, hits);
        Assert.NotNull(view.Find("Light (True)"));
        Step(120);
        Assert.InRange(hits, 23, 25);
        Step(300);
        Assert.True(hits > 100);

        scene.Input.ReleasePointer(scene.Input.PointerPosition);
        // These frames let the button see the release, so the next press counts as a new one and
        // adds a single hit.
        Step(2);
        var before = hits;
        scene.Input.PressPointer(view.Find("+1")!.Value);
        Step(2);
        Assert.Equal(before + 1, hits);
    }

    public void Dispose() => scene.Dispose();
}
