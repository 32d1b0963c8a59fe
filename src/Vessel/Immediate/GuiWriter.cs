using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>Edits the text area that has the keyboard focus. The menu's code stores the text: if it changes the text, the editor shows the changed one.</summary>
sealed class GuiWriter
{
    public const int None = -1;

    string codeText = "";     // the text of the menu's code
    string editorText = "";   // what the editor has made of it, which may differ, for example in its line breaks

    public TextEditor Editor { get; } = new() { HasSeveralLines = true };

    /// <summary>The number of the text area among those of the menu, or <see cref="None"/>.</summary>
    public int Field { get; private set; } = None;

    /// <summary>Whether the input has ended, and the menu's code only has to receive the last text.</summary>
    public bool IsDone { get; private set; }

    /// <summary>The layout of the text; null before it was drawn.</summary>
    public TextLayout? Lines;

    public void Begin(int field, string text)
    {
        (Field, IsDone) = (field, false);
        Load(text);
    }

    /// <summary>Ends the input. The text area loses the focus after the menu's code has run once more.</summary>
    public void Finish() => IsDone = true;

    public void Leave() => (Field, IsDone, Lines) = (None, false, null);

    public void Insert(string text)
    {
        if (!IsDone) Editor.Insert(text);
    }

    /// <summary>Returns the text to be shown: that of the editor, or the one that the menu's code passes if the code has changed it.</summary>
    public string GetVisibleText(string text)
    {
        if (text != codeText) Load(text);
        return Editor.Text;
    }

    /// <summary>Returns the text for the menu's code. As long as the user has not edited it, that is exactly the code's own text.</summary>
    public string GetText()
    {
        if (Editor.Text != editorText) codeText = editorText = Editor.Text;
        return codeText;
    }

    /// <summary>Handles a key. Returns whether it was used.</summary>
    public bool OnKey(Key key, bool withControl, bool withShift, IClipboard clipboard)
    {
        if (IsDone) return false;
        if (key == Key.Enter && withShift) Editor.Insert("\n");
        else if (key is Key.Enter or Key.Escape) Finish();
        else return Editor.Use(key, withControl, withShift, clipboard, Lines is { } lines ? lines.IndexAbove : static (caret, _, _) => caret);
        return true;
    }

    void Load(string text)
    {
        var caret = Editor.Caret;
        codeText = text;
        Editor.Reset(text);
        Editor.MoveTo(caret);
        editorText = Editor.Text;
    }
}
