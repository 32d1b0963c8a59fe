using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Vessel.Immediate;

/// <summary>The field that is being written in. Its text belongs to the menu's code: whatever the code makes of it counts.</summary>
sealed class GuiWriter
{
    public const int None = -1;

    string given = "", seen = "";

    public TextEditor Editor { get; } = new() { HasSeveralLines = true };

    /// <summary>The number of the field, or <see cref="None"/>.</summary>
    public int Field { get; private set; } = None;

    /// <summary>Whether the code only has to hear yet what was written last.</summary>
    public bool IsDone { get; private set; }

    /// <summary>The text as it stands in the field.</summary>
    public TextLayout? Lines;

    public void Begin(int field, string text)
    {
        (Field, IsDone) = (field, false);
        Load(text);
    }

    /// <summary>Takes no more, and leaves the field when the code has run.</summary>
    public void Finish() => IsDone = true;

    public void Leave() => (Field, IsDone, Lines) = (None, false, null);

    public void Insert(string text)
    {
        if (!IsDone) Editor.Insert(text);
    }

    /// <summary>Takes in what the code says, and gives what is to be seen.</summary>
    public string Show(string text)
    {
        if (text != given) Load(text);
        return Editor.Text;
    }

    /// <summary>Gives the code its own text back, until somebody writes.</summary>
    public string Tell()
    {
        if (Editor.Text != seen) given = seen = Editor.Text;
        return given;
    }

    /// <summary>Says whether it has used the key.</summary>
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
        given = text;
        Editor.Reset(text);
        Editor.MoveTo(caret);
        seen = Editor.Text;
    }
}
