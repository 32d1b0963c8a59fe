using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>
/// A text field. It gets the keyboard focus when it is pressed, and loses it when the player presses elsewhere. A text that is too long scrolls, so
/// that the caret is always visible.
/// </summary>
public sealed class InputField : Control, IKeyboardTarget, IPointerDown, IDragMove
{
    /// <summary>The greatest time in seconds between the presses of a double click, which selects a word.</summary>
    const double DoubleClick = .35;

    /// <summary>Shows the text. Its parent, which also contains the caret and the selection, is what scrolls.</summary>
    public Text? Text;

    /// <summary>
    /// Shown while the field is empty. In a centred field, it is hidden as soon as the field has the keyboard focus, since the caret would be in the
    /// middle of the hint.
    /// </summary>
    public Visual? Hint;

    public Visual? Caret;

    /// <summary>Highlights the selected text.</summary>
    public TextMark? Mark;

    /// <summary>Visible only while the field has the keyboard focus.</summary>
    public CanvasGroup? WhileWriting;

    /// <summary>Whether Enter inserts a line break. Then the text is submitted with Control and Enter.</summary>
    public bool HasSeveralLines;

    /// <summary>Whether the game also receives Escape, which removes the keyboard focus from the field.</summary>
    public bool PassesEscape;

    /// <summary>The maximum number of characters; 0 for no limit.</summary>
    public int MostCharacters;

    /// <summary>Raised with the text whenever it has changed.</summary>
    public ChangeEvent<string> Changed = new();

    /// <summary>Raised with the text when the player submits it with Enter.</summary>
    public ChangeEvent<string> Submitted = new();

    [Cloned] string value = "";
    readonly TextEditor editor = new();
    double pressedAt = double.NegativeInfinity;   // the real time of the last press, in seconds
    double caretSince;   // the real time at which the caret began to blink, in seconds
    int signsFound;   // SystemFonts.Found when the text was shown last
    int pressedIndex;   // the index in the text of the last press

    public string Value
    {
        get => value;
        set
        {
            var before = this.value;
            SetQuietly(value);
            if (this.value != before) Changed.Raise(this.value);
        }
    }

    /// <summary>Sets the text without raising <see cref="Changed"/>, to show an earlier input for example.</summary>
    public void SetQuietly(string text)
    {
        Prepare();
        editor.Reset(text);
        value = editor.Text;
        ShowText();
    }

    public bool IsWriting => Object.Scene?.Input.Keyboard == this;

    /// <summary>Gives the field the keyboard focus, and moves the caret to the end of the text.</summary>
    public void Write()
    {
        if (!IsUsable || IsWriting) return;
        Prepare();
        editor.Reset(value);
        Scene.Input.Keyboard = this;
        ShowText();
    }

    /// <summary>Removes the keyboard focus from the field.</summary>
    public void Leave()
    {
        if (IsWriting) Scene.Input.Keyboard = null;
    }

    // ---- Input ----

    public void OnPointerDown(PointerEvent e)
    {
        if (!IsUsable || Text is null) return;
        Write();
        var index = Text.IndexAt(e.PlaceIn(Text.Transform));
        var now = Scene.Clock.RealTime;
        if (now - pressedAt < DoubleClick && index == pressedIndex) editor.SelectWord(index);
        else editor.MoveTo(index);
        (pressedAt, pressedIndex) = (now, index);
        ShowText();
    }

    public void OnDragMove(PointerEvent e)
    {
        if (!IsWriting || Text is null) return;
        editor.MoveTo(Text.IndexAt(e.PlaceIn(Text.Transform)), selects: true);
        ShowText();
    }

    public void OnText(string text)
    {
        editor.Insert(text);
        ReportEdit();
    }

    public bool OnKey(Key key, bool withControl, bool withShift)
    {
        switch (key)
        {
            case Key.Enter when HasSeveralLines && !withControl: editor.Insert("\n"); break;
            case Key.Enter:
                Leave();
                Submitted.Raise(value);
                return true;
            case Key.Escape: Leave(); return !PassesEscape;
            default:
                if (!editor.Use(key, withControl, withShift, Scene.Input.Clipboard, Text is null ? static (caret, _, _) => caret : Text.IndexAbove)) return false;
                break;
        }
        ReportEdit();
        return true;
    }

    // ---- Looks ----

    protected override void OnEnabled()
    {
        base.OnEnabled();
        SetQuietly(value);
        ShowFocus();
    }

    protected override void OnDisabled()
    {
        base.OnDisabled();
        Leave();
    }

    protected override void OnUpdate()
    {
        base.OnUpdate();
        if (IsWriting && !IsUsable) Leave();
        if (IsWriting && signsFound != SystemFonts.Found) ShowText();   // a font for a missing character was found, which has changed the layout of the text
        ShowFocus();
    }

    void Prepare() => (editor.HasSeveralLines, editor.MostCharacters) = (HasSeveralLines, MostCharacters);

    /// <summary>Shows the edited text, and raises <see cref="Changed"/> if it differs from the value.</summary>
    void ReportEdit()
    {
        ShowText();
        if (value == editor.Text) return;
        value = editor.Text;
        Changed.Raise(value);
    }

    void ShowText()
    {
        if (Text is null) return;
        (Text.ReadsTags, Text.Wraps, Text.Content) = (false, HasSeveralLines, editor.Text);
        ShowHint();
        if (Mark is not null) (Mark.From, Mark.To) = (editor.Start, editor.End);
        if (Object.Scene is null) return;
        (caretSince, signsFound) = (Scene.Clock.RealTime, SystemFonts.Found);
        var caret = Text.CaretAt(editor.Caret);
        if (Caret is not null) Caret.Transform.LocalPosition = Text.Transform.LocalPosition + new Vector3(caret.Center, 0);
        Slide(caret);
    }

    void ShowHint()
    {
        if (Hint is not null) Hint.Enabled = editor.Text == "" && !(IsWriting && Text is { Alignment.X: > 0 });
    }

    /// <summary>Scrolls the text so that the caret is within the field, but not beyond the ends of the text.</summary>
    void Slide(Rect caret)
    {
        if (Text!.Transform.Parent is not { } scrolled) return;
        var (room, place) = (Text.Transform.Rect, scrolled.AnchoredPosition);
        var least = caret.Min + place;
        var most = least + caret.Size;
        place += Vector2.Max(room.Min - least, Vector2.Zero) - Vector2.Max(most - room.Min - room.Size, Vector2.Zero);
        var over = Vector2.Max(Text.DrawnSize - room.Size, Vector2.Zero);
        var align = new Vector2(Text.Alignment.X, Text.Alignment.Y);
        scrolled.AnchoredPosition = Vector2.Clamp(place, over * (align - Vector2.One), over * align);
    }

    /// <summary>Shows or hides the caret and everything else that depends on the keyboard focus.</summary>
    void ShowFocus()
    {
        var writes = IsWriting;
        if (WhileWriting is not null) WhileWriting.Alpha = writes ? 1 : 0;
        if (Mark is not null) Mark.Enabled = writes;
        ShowHint();
        if (Caret is null) return;
        Caret.Enabled = writes && !editor.HasSelection;
        Caret.Tint = Caret.Tint.WithAlpha(TextEditor.CaretLight(Scene.Clock.RealTime - caretSince));
    }
}
