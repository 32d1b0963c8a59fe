/*
 * Types into, clicks on and drags over input fields and checks their value, caret, scrolling and
 * hold on the keyboard. Make builds a field whose text lies on a sheet inside the paper, and binds
 * its Changed event to the shared Recorder. A test sets the text, gives the field the keyboard
 * with Write or a tap, and sends keys through Press, which ends with one frame. Expected positions
 * come from the text's own CaretAt, so they do not depend on the widths of the font.
 */
using Vessel.Drawing;
using Vessel.Input;
using Vessel.Tests.Drawing;
using Vessel.UI;

namespace Vessel.Tests.UI;

public class InputFieldTests : ControlTest
{
    /// <summary>
    /// The sheet between paper and text is what moves when a long text scrolls, while the paper
    /// keeps its place and takes the presses.
    /// </summary>
    InputField Make(float y = 0, float width = 600, bool severalLines = false)
    {
        var paper = Box(Sheet, 0, y, width, 300);
        var sheet = Box(paper, 0, 0, width, 300, isVisible: false);
        return paper.Add<InputField>(f =>
        {
            f.Text = Box(sheet, 0, 0, width, 300, isVisible: false).Add<Text>(t => t.Alignment = Alignment.TopLeft);
            f.HasSeveralLines = severalLines;
            f.Changed.Bind(Recorder, nameof(EventRecorder.Record));
        });
    }

    /// <summary>Presses the keys in a text like "Control+Left Delete". Words that name no key are typed.</summary>
    void Press(string keys)
    {
        foreach (var word in keys.Split(' ', StringSplitOptions.RemoveEmptyEntries))
        {
            // The part after the last plus sign is looked up as a key, with regard to case: "A"
            // presses a key, but "x" is typed. A word of digits would also parse as an enum value
            // and so press a key instead of being typed.
            if (Enum.TryParse<Key>(word.Split('+')[^1], out var key)) Scene.Input.PressKey(key, word.Contains("Control+"), word.Contains("Shift+"));
            else Scene.Input.EnterText(word);
        }
        Frames(1);
    }

    /// <summary>
    /// Write leaves the caret at the end of the text, where each row starts. Three times Shift+Left
    /// in "night" selects "ght", which x replaces to give "nix". An arrow without Shift only
    /// collapses the selection to its end on that side, so after Shift+Home, Right leads to
    /// "nightx" and Left to "xnight".
    /// </summary>
    [Theory]
    [InlineData("night", "End x", "nightx")]
    [InlineData("night", "Home x Delete", "xight")]
    [InlineData("night", "Left Left Backspace x", "nixht")]
    [InlineData("night", "Shift+Left Shift+Left Shift+Left x", "nix")]
    [InlineData("night", "Shift+Home Right x", "nightx")]
    [InlineData("night", "Shift+Home Left x", "xnight")]
    [InlineData("night", "Control+A Control+X Control+V Control+V", "nightnight")]
    [InlineData("night", "Shift+Left Control+C Home Control+V", "tnight")]
    [InlineData("a dark night", "Control+Left Control+Backspace", "a night")]
    [InlineData("a dark night", "Home Control+Right Control+Delete", "a night")]
    [InlineData("e\u0301👩‍🚒", "Backspace x", "e\u0301x")]   // code points that form one character are deleted together
    [InlineData("e\u0301👩‍🚒", "Left Backspace", "👩‍🚒")]
    [InlineData("", "Backspace Delete Left Right Up Down x", "x")]
    public void Keys_edit_the_text(string text, string keys, string expected)
    {
        var field = Make();
        field.SetQuietly(text);
        field.Write();
        Press(keys);
        Assert.Equal(expected, field.Value);
        if (expected != text) Assert.Equal(expected, Recorder.Events[^1]);
    }

    [Fact]
    public void The_caret_moves_when_a_font_for_a_new_character_is_found()
    {
        using var fonts = new NunitoAsSystemFont();
        var field = Make();
        field.Caret = Box(field.Text!.Transform.Parent!.Object, 0, 0, 4, 50).Get<Picture>();
        field.Write();
        Press("ЖЖЖ");
        // The search for a font runs in the background. The test waits for its end, and the frame
        // after it lets the field place its caret by the new glyphs.
        SpinWait.SpinUntil(static () => SystemFonts.Search('Ж').IsCompleted);
        Frames(1);
        // Caret and text are both children of the sheet, so the difference of their local
        // positions gives the caret in the coordinates of CaretAt.
        Assert.Equal(field.Text.CaretAt(3).Center.X, field.Caret!.Transform.LocalPosition.X - field.Text.Transform.LocalPosition.X, .01f);
    }

    [Fact]
    public void An_overlay_ends_the_input_only_in_fields_behind_it()
    {
        // Both fields lie at the same place. The cover of the front one ranks above that of the
        // ad, so the ad's appearance leaves its input alone.
        var (behind, front) = (Make(), Make());
        front.Object.Add<InputCover>(static cover => cover.Order = InputCover.OverEverything);
        front.Write();
        var ad = Box(Sheet, 0, 0, 100, 100);
        ad.Add<InputCover>(static cover => cover.Order = InputCover.OverMenus);
        Press("x");
        Assert.Equal("x", front.Value);

        front.Object.DestroyNow();
        behind.Write();
        // Switching the ad off and on makes its cover appear anew while the field behind it is
        // writing, which ends that input. The x then reaches no field.
        ad.SetActive(false);
        ad.SetActive(true);
        Press("x");
        Assert.Equal("", behind.Value);
    }

    /// <summary>
    /// A limit of 0 means no limit. A line break or tab becomes one space, and the bell character
    /// vanishes. In the last row the emoji consists of several code points and does not fit after
    /// "ab" within 3, so it is left out whole rather than cut.
    /// </summary>
    [Theory]
    [InlineData(0, "two\r\nlines\tand\u0007 a bell", "two lines and a bell")]
    [InlineData(5, "seven letters", "seven")]
    [InlineData(3, "ab👩‍🚒", "ab")]
    public void Pasted_text_is_shortened_and_loses_its_control_characters(int most, string pasted, string expected)
    {
        var field = Make();
        field.MostCharacters = most;
        field.Write();
        Scene.Input.Clipboard.Text = pasted;
        Press("Control+V");
        Assert.Equal(expected, field.Value);
    }

    [Fact]
    public void A_press_on_a_field_gives_it_the_keyboard_and_a_press_elsewhere_takes_it_away()
    {
        var (first, second) = (Make(400), Make(-400));
        first.Submitted.Bind(Recorder, nameof(EventRecorder.Record), "done");
        Tap(0, 400);
        Press("one");
        Tap(0, -400);
        Press("two");
        // The fields are 300 units high around 400 and -400, so the middle of the screen belongs
        // to neither and "three" is lost.
        Tap(0, 0);
        Press("three");
        Assert.Equal(("one", "two", null), (first.Value, second.Value, Scene.Input.Keyboard));

        Tap(0, 400);
        // Enter submits and ends the input, so the x after it causes no further Changed event.
        Press("Enter x");
        Assert.Equal(["one", "two", "done"], Recorder.Events);

        first.Interactable = false;
        Tap(0, 400);
        Assert.False(first.IsWriting);

        second.Write();
        second.Object.DestroyNow();
        Press("four");
        Assert.Null(Scene.Input.Keyboard);
    }

    [Fact]
    public void The_press_and_release_of_a_key_that_a_field_has_used_are_hidden_from_the_game()
    {
        var field = Make();
        field.Write();
        // The field has no use for F5 and lets the game see it. It uses A and the first Escape,
        // which ends the input. The repeated Escape stays hidden although the field is no longer
        // writing.
        Press("F5 A Escape Escape");   // the second Escape is a repetition of the held key
        Assert.Equal((true, false, false), (Scene.Input.WasPressed(Key.F5), Scene.Input.WasPressed(Key.A), Scene.Input.WasPressed(Key.Escape)));
        Assert.False(field.IsWriting);
        Scene.Input.ReleaseKey(Key.Escape);
        // F5 was not released since the first Press, so this counts as a repetition and not as a
        // new press.
        Press("F5");   // repeated
        Assert.Equal((false, false), (Scene.Input.WasReleased(Key.Escape), Scene.Input.WasPressed(Key.F5)));

        // Once the hidden Escape has been released, a new press and release belong to the game
        // again.
        Scene.Input.PressKey(Key.Escape);
        Scene.Input.ReleaseKey(Key.Escape);
        Frames(1);
        Assert.True(Scene.Input.WasReleased(Key.Escape));
    }

    [Fact]
    public void A_clone_changes_only_its_own_text()
    {
        var first = Make(400);
        first.Value = "one";
        // The clone's Text refers to its own copy, but its Changed event still reaches the same
        // Recorder, which therefore receives "ones" too.
        var second = first.Object.Clone(Sheet).Get<InputField>()!;
        second.Write();
        Press("s");
        Assert.Equal(("one", "ones", "ones"), (first.Value, second.Value, second.Text!.Content));
        Assert.Equal(["one", "ones"], Recorder.Events);
    }

    /// <summary>
    /// Up and Down keep to the nearest horizontal position: from the end of "four" Up lands before
    /// "two". Up on the first line goes to the start of the text.
    /// </summary>
    [Theory]
    [InlineData("Up x", "one xtwo three four")]
    [InlineData("Up Home x", "xone two three four")]
    [InlineData("Home x", "one two three xfour")]
    [InlineData("Up End Down x", "one two three fourx")]
    [InlineData("Up Up x", "xone two three four")]
    public void Keys_follow_wrapped_lines(string keys, string expected)
    {
        var field = Make(severalLines: true);
        field.Text!.Size = 60;
        field.SetQuietly("one two three four");
        // Index 14 is the "f" of "four". The width is measured while the text still has its old
        // size, and the 20 extra units hold the first three words but not the fourth.
        field.Text.Transform.Size = new(field.Text.CaretAt(14).X - field.Text.CaretAt(0).X + 20, 300);   // "four" wraps to a second line
        field.Write();
        Press(keys);
        Assert.Equal(expected, field.Value);
    }

    [Fact]
    public void A_drag_selects_characters_and_a_double_click_a_word()
    {
        var field = Make();
        field.SetQuietly("some words");
        var rect = field.Text!.Transform.Rect;
        float At(int index) => field.Text.CaretAt(index).X;
        var y = rect.MaxY - 20;
        // The field is in the middle of the screen, so positions in the text can serve as
        // positions for the drag. From 2 to 7 the selection is "me wo", which leaves "so" and
        // "rds".
        Drag(new(At(2), y), new(At(7) - At(2), 0));
        Press("-");
        Assert.Equal("so-rds", field.Value);

        // The pause keeps the following taps apart from the drag. They then count as one double
        // click, which selects "rds", as the hyphen ends a word.
        Frames(60);
        Tap(At(4) + 3, y);
        Tap(At(4) + 3, y);
        Press("x");
        Assert.Equal("so-x", field.Value);
    }

    [Fact]
    public void A_press_in_the_middle_of_an_emoji_does_not_split_it()
    {
        var field = Make();
        field.SetQuietly("a😀");
        // The emoji takes two UTF-16 units, from index 1 to 3. Its middle would be index 2,
        // between the two, but the caret has to go to one of its edges.
        Tap((field.Text!.CaretAt(1).X + field.Text.CaretAt(3).X) / 2, field.Text.Transform.Rect.MaxY - 20);
        Press("x");
        Assert.Equal("ax😀", field.Value);
    }

    [Fact]
    public void A_long_text_scrolls_with_the_caret()
    {
        var field = Make(width: 200);
        field.Write();
        Press("Wundertütenverkäuferin");
        var sheet = field.Text!.Transform.Parent!;
        // The caret at the end of the text is kept in view, so the sheet moves left by what
        // exceeds the width of 200.
        Assert.Equal(200, field.Text.DrawnSize.X + sheet.AnchoredPosition.X, .5f);
        Press("Home");
        Assert.Equal(0, sheet.AnchoredPosition.X);
        // Control+Backspace deletes the only word. With nothing left to scroll, the sheet returns
        // to 0.
        Press("End Control+Backspace");
        Assert.Equal(0, sheet.AnchoredPosition.X);
    }
}
