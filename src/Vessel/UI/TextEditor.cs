using System.Globalization;
using System.Text;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>A text that is being edited, with its caret and selection, and the effects of keys on them.</summary>
public sealed class TextEditor
{
    public string Text { get; private set; } = "";

    /// <summary>The position of the caret, as the index of the character after it.</summary>
    public int Caret { get; private set; }

    /// <summary>The end of the selection that is not at the caret. Equal to the caret if nothing is selected.</summary>
    public int Anchor { get; private set; }

    public int Start => Math.Min(Caret, Anchor);

    public int End => Math.Max(Caret, Anchor);

    public bool HasSelection => Caret != Anchor;

    public string Selected => Text[Start..End];

    /// <summary>Whether the text can contain line breaks.</summary>
    public bool HasSeveralLines { get; set; }

    /// <summary>The maximum number of characters; 0 for no limit.</summary>
    public int MostCharacters { get; set; }

    /// <summary>Returns the opacity of the caret, which pulses, by the seconds since the last input.</summary>
    internal static float CaretLight(double seconds) => Math.Clamp(1.5f + 2.2f * MathF.Cos((float)(seconds % 1.1 / 1.1) * MathF.Tau), .05f, 1);

    /// <summary>Replaces the whole text, and moves the caret to its end.</summary>
    public void Reset(string text)
    {
        (Text, Caret, Anchor) = ("", 0, 0);
        Insert(text);
    }

    /// <summary>
    /// Moves the caret to an index, but never between the halves of an emoji, or a letter and its accent. If <paramref name="selects"/> is true,
    /// selects the text on the way.
    /// </summary>
    public void MoveTo(int index, bool selects = false)
    {
        Caret = LastBreak(Text, Math.Clamp(index, 0, Text.Length));
        if (!selects) Anchor = Caret;
    }

    public void Select(int from, int to)
    {
        MoveTo(from);
        MoveTo(to, selects: true);
    }

    /// <summary>Selects the word, or the gap between words, at an index.</summary>
    public void SelectWord(int index)
    {
        if (Text == "") return;
        index = Math.Clamp(index, 0, Text.Length - 1);
        var (from, to, isWord) = (index, index, char.IsLetterOrDigit(Text[index]));
        while (from > 0 && char.IsLetterOrDigit(Text[from - 1]) == isWord) from--;
        while (to < Text.Length && char.IsLetterOrDigit(Text[to]) == isWord) to++;
        Select(from, to);
    }

    /// <summary>Replaces the selection by a text, which is cut off if it is too long.</summary>
    public void Insert(string typed)
    {
        typed = Clean(typed);
        if (MostCharacters > 0)
        {
            var room = Math.Max(0, MostCharacters - (Text.Length - (End - Start)));
            if (typed.Length > room) typed = typed[..LastBreak(typed, room)];
        }
        Replace(Start, End, typed);
    }

    /// <summary>Deletes the selection or, without one, the text between the caret and an index.</summary>
    public void DeleteTo(int index)
    {
        if (HasSelection) Replace(Start, End, "");
        else Replace(Math.Min(Caret, index), Math.Max(Caret, index), "");
    }

    /// <summary>The index after the next character. A letter with its accents counts as one, and so does an emoji.</summary>
    public int Next => Caret == Text.Length ? Caret : Caret + StringInfo.GetNextTextElementLength(Text, Caret);

    /// <summary>The index of the previous character.</summary>
    public int Previous => LastBreak(Text, Caret - 1);

    public int NextWord
    {
        get
        {
            var at = Caret;
            while (at < Text.Length && char.IsLetterOrDigit(Text[at])) at++;
            while (at < Text.Length && !char.IsLetterOrDigit(Text[at])) at++;
            return at;
        }
    }

    public int PreviousWord
    {
        get
        {
            var at = Caret;
            while (at > 0 && !char.IsLetterOrDigit(Text[at - 1])) at--;
            while (at > 0 && char.IsLetterOrDigit(Text[at - 1])) at--;
            return at;
        }
    }

    /// <summary>Handles a key that moves the caret, selects, deletes, copies or pastes. Returns whether the key was used.</summary>
    /// <param name="key">The key. Letters without Control have no effect here, since they also arrive as text, but are reported as used.</param>
    /// <param name="withControl">Whether Control is held: then the caret moves by words, and letters are commands.</param>
    /// <param name="withShift">Whether Shift is held: then moving the caret selects text.</param>
    /// <param name="clipboard">The clipboard to copy to and to paste from.</param>
    /// <param name="indexAbove">Takes a caret's index, a number of lines and an x, and returns the index at x that many lines above; at the caret's own x for NaN.</param>
    public bool Use(Key key, bool withControl, bool withShift, IClipboard clipboard, Func<int, int, float, int> indexAbove)
    {
        switch (key)
        {
            case Key.Left when HasSelection && !withShift: MoveTo(Start); break;
            case Key.Right when HasSelection && !withShift: MoveTo(End); break;
            case Key.Left: MoveTo(withControl ? PreviousWord : Previous, withShift); break;
            case Key.Right: MoveTo(withControl ? NextWord : Next, withShift); break;
            case Key.Up: MoveTo(indexAbove(Caret, 1, float.NaN), withShift); break;
            case Key.Down: MoveTo(indexAbove(Caret, -1, float.NaN), withShift); break;
            case Key.Home: MoveTo(withControl ? 0 : indexAbove(Caret, 0, -1e5f), withShift); break;
            case Key.End: MoveTo(withControl ? int.MaxValue : indexAbove(Caret, 0, 1e5f), withShift); break;
            case Key.Backspace: DeleteTo(withControl ? PreviousWord : Previous); break;
            case Key.Delete: DeleteTo(withControl ? NextWord : Next); break;
            case Key.A when withControl: Select(0, Text.Length); break;
            case Key.C when withControl && HasSelection: clipboard.Text = Selected; break;
            case Key.X when withControl && HasSelection:
                clipboard.Text = Selected;
                DeleteTo(Caret);
                break;
            case Key.V when withControl: Insert(clipboard.Text); break;
            default: return key is >= Key.A and <= Key.Z && !withControl;
        }
        return true;
    }

    void Replace(int from, int to, string by)
    {
        Text = string.Concat(Text.AsSpan(0, from), by, Text.AsSpan(to));
        Caret = Anchor = from + by.Length;
    }

    /// <summary>Returns the last index, up to a given one, that does not split a character.</summary>
    static int LastBreak(string text, int index)
    {
        var at = 0;
        while (at < index && at + StringInfo.GetNextTextElementLength(text, at) is var next && next <= index) at = next;
        return at;
    }

    /// <summary>Removes control characters, and replaces line breaks by spaces where they are not allowed.</summary>
    string Clean(string typed)
    {
        var clean = new StringBuilder(typed.Length);
        foreach (var rune in typed.ReplaceLineEndings("\n").EnumerateRunes())   // halves of an emoji become replacement characters
        {
            if (rune.Value == '\n' && HasSeveralLines) clean.Append('\n');
            else if (rune.Value is '\n' or '\t') clean.Append(' ');
            else if (!Rune.IsControl(rune)) clean.Append(rune.ToString());
        }
        return clean.ToString();
    }
}
