/*
 * Drives immediate-mode controls through simulated input. Show installs code that the view runs
 * again in its frames, so whatever must outlast a run lives in fields or captured variables. Press
 * finds a control by its text, and sends pointer input with frames in between, because the code
 * learns of input only when it runs. Tests that care about timing send input themselves and count
 * the frames.
 */
using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;
using Vessel.Immediate;
using Vessel.Input;

namespace Vessel.Tests.Immediate;

public class GuiTests : SceneTest
{
    readonly GuiView view;
    /// <summary>
    /// Gets an entry for every run in which a button returned true, so a press reported twice shows
    /// up as a duplicate.
    /// </summary>
    readonly List<string> pressed = [];
    /// <summary>
    /// Tests find the text area by this content, as in Press("owl").
    /// </summary>
    string text = "owl";
    Vector2 scrolled;

    public GuiTests()
    {
        Scene.Create("Camera").Add<Camera>();
        var sheet = Canvas.Make("Menu").Object;
        view = sheet.Add<GuiView>();
        Scene.Add(sheet);
    }

    /// <summary>
    /// Wraps the code in a window that fills the screen and runs it, so that Find has controls to
    /// look for.
    /// </summary>
    void Show(Action code)
    {
        view.Code = () =>
        {
            using (Gui.Window("Menu", new(0, 0, 1080, 1920))) code();
        };
        Frames(2);
    }

    /// <summary>
    /// Press, move and release fall into separate frames. With lifts set to false the pointer stays
    /// down and the caller has to release it.
    /// </summary>
    void Press(string label, bool lifts = true, Vector2 moveBy = default)
    {
        var place = view.Find(label) ?? throw new InvalidOperationException($"'{label}' is not seen.");
        Scene.Input.PressPointer(place);
        Frames(1);
        if (moveBy != default) Scene.Input.MovePointer(place + moveBy);
        Frames(1);
        if (!lifts) return;
        Scene.Input.ReleasePointer(place + moveBy);
        Frames(1);
    }

    void Button(string label)
    {
        if (Gui.Button(label)) pressed.Add(label);
    }

    [Fact]
    public void A_button_returns_true_once_when_it_is_released()
    {
        Show(() => { Button("one"); Button("two"); });
        Press("two", lifts: false);
        Assert.Empty(pressed);
        Scene.Input.ReleasePointer(Scene.Input.PointerPosition);
        Frames(3);
        Assert.Equal(["two"], pressed);

        // Releasing far away from the button cancels the press.
        Press("one", moveBy: new(0, -1000));
        Assert.Equal(["two"], pressed);

        Scene.Input.Tap(view.Find("one")!.Value);   // quicker than a frame
        Frames(2);
        Assert.Equal(["two", "one"], pressed);
    }

    [Fact]
    public void A_repeat_button_returns_true_in_each_frame_until_it_is_released_and_a_toggle_changes_its_value()
    {
        var (held, value) = (0, false);
        Show(() =>
        {
            if (Gui.RepeatButton("more")) held++;
            value = Gui.Toggle(value, "lit");
        });
        Press("more", lifts: false);
        Frames(10);
        // Two frames inside Press and the ten here.
        Assert.Equal(12, held);
        Scene.Input.ReleasePointer(Scene.Input.PointerPosition);
        Frames(5);
        Assert.Equal(13, held);   // also in the frame in which it is released

        Press("lit");
        Assert.True(value);
        Press("lit");
        Assert.False(value);
    }

    [Fact]
    public void A_text_area_has_the_keyboard_until_something_else_is_pressed()
    {
        // Remove consumes the press, so the text is emptied once and not again in later runs.
        Show(() => { text = Gui.TextArea(text); Button("empty"); if (pressed.Remove("empty")) text = ""; });
        Press("owl");
        Scene.Input.PressKey(Key.End);
        Scene.Input.EnterText("s");
        Frames(1);
        Assert.Equal("owls", text);

        text = "cat";   // the code can change the text meanwhile
        Frames(2);
        Scene.Input.EnterText("s");
        Frames(1);
        // The caret stood at 4, behind "owls". The new text has only three characters, and typing
        // continues at its end.
        Assert.Equal("cats", text);

        Press("empty");
        Assert.Equal("", text);
        Scene.Input.EnterText("lost");
        Frames(1);
        Assert.Equal("", text);
        Assert.Null(Scene.Input.Keyboard);
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("Escape")]
    [InlineData("an earlier field")]
    [InlineData("a button")]
    public void Typed_text_is_returned_before_the_press_or_key_that_ends_the_input(string end)
    {
        var (earlier, textAtPress) = ("an earlier field", "");
        Show(() =>
        {
            earlier = Gui.TextArea(earlier);
            // The button comes before the text area in the code, yet must already see the typed
            // text when it returns true.
            if (Gui.Button("a button")) textAtPress = text;
            text = Gui.TextArea(text);
        });
        Press("owl");
        Assert.Same(view, Scene.Input.Keyboard);
        Scene.Input.PressKey(Key.End);
        Scene.Input.EnterText("s");
        // "Enter" and "Escape" parse as keys, the other two cases are labels to tap. No frame runs
        // between the typing and this, so the order of the input alone decides.
        if (Enum.TryParse<Key>(end, out var key)) Scene.Input.PressKey(key);
        else Scene.Input.Tap(view.Find(end)!.Value);
        Scene.Input.EnterText("!");
        Frames(2);
        // The "!" comes after the end of the input and must reach neither field, even when the
        // earlier one has just been tapped.
        Assert.Equal(("owls", "an earlier field"), (text, earlier));
        Assert.Equal(end == "a button" ? "owls" : "", textAtPress);
        Assert.Equal(end == "an earlier field", Scene.Input.Keyboard == view);
    }

    [Theory]
    [InlineData("tab\there\r\nand half an emoji \ud83e")]
    [InlineData("")]
    [InlineData("\0 <b>no tag")]
    public void Any_text_can_be_shown_and_is_returned_unchanged_until_the_user_types(string odd)
    {
        text = odd;
        Show(() => { Gui.Label(odd); text = Gui.TextArea(text); Gui.Button(odd); });
        // Label, text area and button share one text here, so the tap goes to a fixed point 70
        // below the top edge.
        Scene.Input.Tap(new(540, 1920 - 70));
        Frames(2);
        Assert.Equal(odd, text);
        using var surface = SKSurface.Create(new SKImageInfo(1080, 1920));
        Scene.Draw(surface.Canvas, 1080, 1920);
        // A component that throws while it is drawn gets disabled, so this shows that the odd text
        // was drawn without an exception.
        Assert.True(view.Enabled);
    }

    [Fact]
    public void A_text_area_whose_result_is_not_used_cannot_be_changed()
    {
        // Each run passes the same constant again, so a typed character has nowhere to be kept.
        Show(() => Gui.TextArea("the log"));
        Press("the log");
        Scene.Input.EnterText("!");
        Frames(3);
        Assert.NotNull(view.Find("the log"));
    }

    [Fact]
    public void A_button_can_switch_to_another_page_and_exceptions_of_a_page_are_logged()
    {
        var page = "first";
        Show(() =>
        {
            using var group = Gui.Vertical();
            // In the run in which "turn" returns true, the code goes straight on to the second
            // page and makes other controls than the run before.
            if (page == "first" && Gui.Button("turn")) page = "second";
            if (page != "second") { Gui.Label("the first page"); return; }
            Gui.TextArea("the second page");
            // Leaves before the last label is made. The using statements still close the group and
            // the window.
            if (Gui.Button("tear")) throw new InvalidOperationException("torn");
            Gui.Label("its end");
        });
        Press("turn", lifts: false);
        Scene.Input.ReleasePointer(Scene.Input.PointerPosition);
        Frames(1);
        Assert.NotNull(view.Find("the first page"));   // still the old page in this frame
        Frames(1);
        Assert.Equal(["the second page", "tear", "its end"], view.Texts);

        using (var log = new CapturedEngineLog())
        {
            Press("tear");
            Assert.Single(log.Texts, static text => text.Contains("torn"));
        }
        Frames(1);
        Assert.Equal(["the second page", "tear", "its end"], view.Texts);
        // The release is 900 below the button, so it does not throw again.
        Press("tear", moveBy: new(0, -900));   // the button can be pressed again after the exception
    }

    [Fact]
    public void A_text_area_fills_the_width_that_its_neighbours_leave()
    {
        Show(() =>
        {
            using (Gui.Horizontal()) { Gui.Label("Filter:"); Gui.TextArea(text); Gui.Button("Clear"); }
            using (Gui.Horizontal()) { Gui.Button("left"); Gui.Button("right"); }
        });
        Assert.InRange(view.Find("Filter:")!.Value.X, 0, 60);
        Assert.InRange(view.Find("owl")!.Value.X, 500, 560);
        Assert.InRange(view.Find("Clear")!.Value.X, 1020, 1080);
        // Two buttons share the width of 1080 equally, which puts them about 540 apart.
        Assert.InRange(view.Find("right")!.Value.X - view.Find("left")!.Value.X, 500, 560);
    }

    [Fact]
    public void Scroll_views_share_the_height_and_a_drag_presses_no_button()
    {
        Vector2 other = default;
        Show(() =>
        {
            using (Gui.ScrollView(ref scrolled)) for (var i = 0; i < 200; i++) Button($"row {i}");
            using (Gui.ScrollView(ref other)) Gui.Label("short");
            Gui.Label("below");
        });
        // Y grows upwards, so the label sits at the bottom and the scroll views take the height
        // above it.
        Assert.InRange(view.Find("below")!.Value.Y, 0, 30);
        Assert.Null(view.Find("row 100"));

        // Dragging up by 300 scrolls by the same distance, and the row under the finger must not
        // count as pressed.
        Press("row 20", moveBy: new(0, 300));
        Assert.Empty(pressed);
        Assert.Equal(300, scrolled.Y, 1f);

        Scene.Input.MovePointer(new(300, 900));
        Scene.Input.Scroll(new(0, 2));
        Frames(1);
        // A positive wheel step leads back towards the first row, down from 300.
        Assert.InRange(scrolled.Y, 100, 290);

        Scene.Input.PressPointer(new(1070, 100));   // the lower end of the bar
        Frames(1);
        Scene.Input.ReleasePointer(new(1070, 40));
        Frames(2);
        Assert.NotNull(view.Find("row 199"));
        // The second view keeps its own position while the bar of the first is dragged.
        Assert.Equal(0, other.Y);
    }

    [Fact]
    public void The_code_of_a_disabled_view_does_not_run()
    {
        var runs = 0;
        Show(() => { runs++; Gui.Label("seen"); });
        view.Enabled = false;
        var before = runs;
        Frames(5);
        Assert.Equal(before, runs);
        Assert.Null(view.Find("seen"));
        // Controls can only be made while a view runs its code.
        Assert.Throws<InvalidOperationException>(() => Gui.Label("outside"));
    }
}
