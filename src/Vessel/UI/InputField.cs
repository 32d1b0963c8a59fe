using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>
/// Takes a text from the player. A press gives it the keyboard, and a press elsewhere takes it away. A text that is
/// too long slides, so that the caret is always seen.
/// </summary>
public sealed class InputField : Control, IKeyboardTarget, IPointerDown, IDragMove
{
    const double DoubleClick = .35;

    /// <summary>Shows what is written. Its parent holds the caret and the mark too, and is what slides.</summary>
    public Text? Text;

    /// <summary>Seen while nothing is written. A centred one goes as soon as the field has the keyboard, or the caret would stand in its middle.</summary>
    public Visual? Hint;

    public Visual? Caret;

    /// <summary>Lies on what is selected.</summary>
    public TextMark? Mark;

    /// <summary>Seen only while the field has the keyboard.</summary>
    public CanvasGroup? WhileWriting;

    /// <summary>Whether Enter breaks the line. It submits then only together with Control.</summary>
    public bool HasSeveralLines;

    /// <summary>Whether Escape, which takes the keyboard from the field, reaches the game, too.</summary>
    public bool PassesEscape;

    /// <summary>The most characters it takes; 0 for any number.</summary>
    public int MostCharacters;

    /// <summary>Tells the text whenever it has changed.</summary>
    public ChangeEvent<string> Changed = new();

    /// <summary>Tells the text when the player is done with it and presses Enter.</summary>
    public ChangeEvent<string> Submitted = new();

    [Cloned] string value = "";
    readonly TextEditor editor = new();
    double pressedAt = double.NegativeInfinity, caretSince;
    int signsFound;
    int pressedIndex;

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

    /// <summary>Sets the text without an event, as when a page shows what was written before.</summary>
    public void SetQuietly(string text)
    {
        Prepare();
        editor.Reset(text);
        value = editor.Text;
        ShowText();
    }

    public bool IsWriting => Object.Scene?.Input.Keyboard == this;

    /// <summary>Takes the keyboard, with the caret behind the text.</summary>
    public void Write()
    {
        if (!IsUsable || IsWriting) return;
        Prepare();
        editor.Reset(value);
        Scene.Input.Keyboard = this;
        ShowText();
    }

    /// <summary>Gives the keyboard back.</summary>
    public void Leave()
    {
        if (IsWriting) Scene.Input.Keyboard = null;
    }

    // ---- What the player does ----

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
        Tell();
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
        Tell();
        return true;
    }

    // ---- Looks ----

    protected override void OnEnabled()
    {
        base.OnEnabled();
        SetQuietly(value);
        Turn();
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
        if (IsWriting && signsFound != SystemFonts.Found) ShowText();   // the text is laid out anew, with a font that has a new sign
        Turn();
    }

    void Prepare() => (editor.HasSeveralLines, editor.MostCharacters) = (HasSeveralLines, MostCharacters);

    void Tell()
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

    /// <summary>Moves the sheet so that the caret stays where the text's rectangle is at rest, and no further than the text reaches.</summary>
    void Slide(Rect caret)
    {
        if (Text!.Transform.Parent is not { } sheet) return;
        var (room, place) = (Text.Transform.Rect, sheet.AnchoredPosition);
        var least = caret.Min + place;
        var most = least + caret.Size;
        place += Vector2.Max(room.Min - least, Vector2.Zero) - Vector2.Max(most - room.Min - room.Size, Vector2.Zero);
        var over = Vector2.Max(Text.DrawnSize - room.Size, Vector2.Zero);
        var align = new Vector2(Text.Alignment.X, Text.Alignment.Y);
        sheet.AnchoredPosition = Vector2.Clamp(place, over * (align - Vector2.One), over * align);
    }

    /// <summary>Shows whether it has the keyboard.</summary>
    void Turn()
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
