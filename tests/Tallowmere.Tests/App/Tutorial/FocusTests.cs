using System.Numerics;
using SkiaSharp;
using Tallowmere.App.Tutorial;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Tests.App.Tutorial;

public class FocusTests : TutorialTest
{
    int completed;

    void FocusOn(string? id, bool anywhere = false, bool onDown = false, Color dark = default, FocusStyle style = FocusStyle.Spotlight,
        FocusOrientation orientation = FocusOrientation.Up, bool ignoresTouches = false) =>
        Focus.FocusOnElement(id, () => completed++, style, orientation, Vector2.Zero, anywhere, dragTime: 2, dragDistance: 300, ignoresTouches, dark, onDown);

    /// <summary>The centre and the size of the highlighted area, in canvas units.</summary>
    (float X, float Y, float Width, float Height) Highlight
    {
        get
        {
            var (place, size) = (Focus.FocusProxyElement!.Spotlight!.LocalPosition, Focus.FocusProxyElement.Spotlight.Size);
            return (MathF.Round(place.X), MathF.Round(place.Y), MathF.Round(size.X), MathF.Round(size.Y));
        }
    }

    public static TheoryData<bool, bool, bool, int, int> Touches => new()
    {
        // forwards touches, can be tapped anywhere, completes on touch-down; completions after a tap on the element, and after one beside it
        { true, false, false, 0, 0 },
        { true, true, false, 0, 1 },
        { false, false, false, 1, 0 },
        { false, true, false, 1, 1 },
        { false, false, true, 1, 0 },
    };

    [Theory, MemberData(nameof(Touches))]
    public void Touches_reach_only_the_element_in_focus(bool forwards, bool anywhere, bool onDown, int afterThing, int afterDark)
    {
        int clicks = 0, others = 0;
        var thing = AddElement("thing", 0, 300, () => clicks++);
        AddElement("other", 0, -300, () => others++);
        thing.ForwardTouchEvents = forwards;
        foreach (var (y, expected) in new[] { (300, afterThing), (-300, afterDark) })
        {
            completed = 0;
            FocusOn("thing", anywhere, onDown);
            Tap(0, y);
            Tap(0, y);   // counts once
            Assert.Equal(expected, completed);
            Focus.CleanUpFocus();
        }
        Assert.True(clicks > 0);
        Assert.Equal(anywhere ? 1 : 0, others);   // the second tap, after the first one has ended the focus
        Frames(30);
        Assert.Equal(Vector3.One, thing.Transform.LocalScale);   // the element has received the release, too
    }

    [Fact]
    public void Without_an_element_a_tap_anywhere_completes_the_focus()
    {
        var clicks = 0;
        AddElement("thing", 0, 300, () => clicks++);
        Focus.FocusOnElement("", () => completed++, allowTapAnywhere: true);
        Assert.True(Focus.CanBeCompleted);
        Tap(0, 300);
        Assert.Equal((1, 0, false), (completed, clicks, Focus.FocusContainer!.IsActive));
    }

    [Fact]
    public void Of_several_elements_with_one_id_the_visible_one_is_highlighted_even_if_it_moves()
    {
        var hidden = AddElement("thing", 400, 0);
        var seen = AddElement("thing", -100, 50);
        hidden.Object.SetActive(false);
        FocusOn("thing", style: FocusStyle.FingerTap);
        Assert.Equal((-100, 50, 244, 144), Highlight);
        Assert.Equal(144, Focus.FocusProxyElement!.Exteriors[0].RectTransform!.Size.Y, .01);

        seen.OverrideSpotlightPadding = new(0, 10);
        seen.Transform.AnchoredPosition = new(30, -70);
        Frames(1);
        Assert.Equal((30, -70, 200, 110), Highlight);
        Assert.Equal(seen.Transform.Position, Focus.FocusPointer!.Transform.Position);
    }

    [Fact]
    public void A_focus_on_a_missing_element_shows_no_overlay_and_logs_an_error()
    {
        var thing = AddElement("thing", 0, 0);
        FocusOn("thing");
        thing.CloseImmediate();
        Assert.False(Focus.GetIsRegistered("thing", thing) || Focus.CanBeCompleted);
        Focus.CleanUpFocus();
        foreach (var id in new[] { "thing", "nothing" }) FocusOn(id);
        Assert.False(Focus.FocusContainer!.IsActive || Focus.CanBeCompleted);
        Assert.Equal(["no focus element of id thing", "no focus element of id nothing"], Errors);
    }

    [Fact]
    public void The_dark_overlay_has_the_requested_colour()
    {
        AddElement("thing", 0, 0);
        foreach (var (wanted, panel) in new[] { (default, Focus.ExteriorColorSpotlight), (new Color(0, 0, 0, 128), new Color(0, 0, 0, 128 / 255f)) })
        {
            FocusOn("thing", dark: wanted);
            Assert.All(Focus.FocusProxyElement!.Exteriors, side => Assert.Equal(panel, side.Image!.Tint));
            Assert.Equal(panel.WithAlpha(1), Focus.FocusProxyElement.SpotlightImage!.Tint);
        }
    }

    [Theory]
    [InlineData(FocusStyle.FingerTap, FocusOrientation.Right, 0, 0)]
    [InlineData(FocusStyle.FingerDrag, FocusOrientation.Left, -300, 0)]
    [InlineData(FocusStyle.FingerDrag, FocusOrientation.UpAndToTheRight, 212.13, 212.13)]
    public void The_finger_repeats_its_movement(FocusStyle style, FocusOrientation orientation, float x, float y)
    {
        AddElement("thing", 100, 50);
        FocusOn("thing", style: style, orientation: orientation);
        var finger = Focus.FocusPointer!.FingerDrag!.Transform;
        for (var round = 0; round < 2; round++)
        {
            Frames(61);
            Assert.Equal(x / 2, finger.LocalPosition.X, 3f);
            Assert.Equal(y / 2, finger.LocalPosition.Y, 3f);
            Frames(60);
        }
        Assert.Equal(new Vector2(100, 50), Focus.FocusPointer.Transform.AnchoredPosition);
    }

    [Fact]
    public void The_finger_can_drag_around_a_corner()
    {
        AddElement("thing", 100, 50);
        Focus.FocusOnElement(new() { ElementId = "thing", Style = FocusStyle.FingerDrag, Orientation = FocusOrientation.Down, DragTime = 2, DragDistance = 300, DragBefore = new(100, 0) }, null);
        var finger = Focus.FocusPointer!.FingerDrag!;
        List<(double, double, bool)> places = [];
        foreach (var frames in new[] { 0, 1, 30, 30, 30 })   // the finger is drawn before its first update, too
        {
            Frames(frames);
            places.Add((Math.Round(finger.Transform.LocalPosition.X / 50) * 50, Math.Round(finger.Transform.LocalPosition.Y / 50) * 50, finger.HasTurned));
        }
        Assert.Equal([(-100, 0, false), (-100, 0, false), (0, 0, true), (0, -100, true), (0, -200, true)], places);
    }

    [Theory]
    [InlineData(FocusStyle.ArrowDown, FocusOrientation.Up, 0, 1)]
    [InlineData(FocusStyle.ArrowRight, FocusOrientation.Left, -1, 0)]
    [InlineData(FocusStyle.ArrowUp, FocusOrientation.DownAndToTheRight, 1, -1)]
    public void An_arrow_is_placed_beside_the_element(FocusStyle style, FocusOrientation side, int x, int y)
    {
        AddElement("thing", 100, 50);
        foreach (var size in new[] { Canvas.Size, Canvas.Size / 3 })   // in a window of any size
        {
            Scene.ScreenSize = size;
            FocusOn("thing", style: style, orientation: side);
            var pointer = Focus.FocusPointer!;
            SceneObject[] arrows = [pointer.ArrowUp!, pointer.ArrowDown!, pointer.ArrowLeft!, pointer.ArrowRight!];
            var arrow = Assert.Single(arrows, static arrow => arrow.IsActive);
            Assert.Equal(style.ToString(), "Arrow" + arrow.Name);
            Assert.Equal(100 + x * (200 + arrow.Transform.Size.X) / 2, pointer.Transform.AnchoredPosition.X, .01);
            Assert.Equal(50 + y * (100 + arrow.Transform.Size.Y) / 2, pointer.Transform.AnchoredPosition.Y, .01);
        }
    }

    [Theory]
    [InlineData(FocusStyle.FingerTap)]
    [InlineData(FocusStyle.FingerDrag)]
    public void An_open_focus_allocates_no_memory(FocusStyle style)
    {
        AddElement("thing", 0, 0);
        FocusOn("thing", style: style);
        using var picture = SKSurface.Create(new SKImageInfo(540, 960));
        Action frame = () =>
        {
            Frames(1);
            Scene.Draw(picture.Canvas, 540, 960);
        };
        for (var i = 0; i < 150; i++) frame();
        Assert.Equal(0, Garbage.Of(frame));
    }
}
