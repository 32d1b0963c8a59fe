using System.Globalization;
using System.Text;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>A text that is being written: where its caret stands, what is selected, and what typing does to both.</summary>
public sealed class TextEditor
{
    public string Text { get; private set; } = "";

    /// <summary>The index of the character before which the caret stands.</summary>
    public int Caret { get; private set; }

    /// <summary>The other end of what is selected; where the caret is if nothing is.</summary>
    public int Anchor { get; private set; }

    public int Start => Math.Min(Caret, Anchor);

    public int End => Math.Max(Caret, Anchor);

    public bool HasSelection => Caret != Anchor;

    public string Selected => Text[Start..End];

    /// <summary>Whether lines can be broken.</summary>
    public bool HasSeveralLines { get; set; }

    /// <summary>The most characters it takes; 0 for any number.</summary>
    public int MostCharacters { get; set; }

    /// <summary>How clearly the caret is seen so many seconds after something was typed: it breathes.</summary>
    internal static float CaretLight(double seconds) => Math.Clamp(1.5f + 2.2f * MathF.Cos((float)(seconds % 1.1 / 1.1) * MathF.Tau), .05f, 1);

    /// <summary>Replaces everything; the caret stands at the end.</summary>
    public void Reset(string text)
    {
        (Text, Caret, Anchor) = ("", 0, 0);
        Insert(text);
    }

    /// <summary>Puts the caret before a character; never between the halves of an emoji, or a letter and its accent.</summary>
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

    /// <summary>Writes a text in place of what is selected, as much of it as there is room for.</summary>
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

    /// <summary>Removes what is selected, or else what stands between the caret and another index.</summary>
    public void DeleteTo(int index)
    {
        if (HasSelection) Replace(Start, End, "");
        else Replace(Math.Min(Caret, index), Math.Max(Caret, index), "");
    }

    /// <summary>The index behind the next sign: a letter with its accents, or an emoji, is one.</summary>
    public int Next => Caret == Text.Length ? Caret : Caret + StringInfo.GetNextTextElementLength(Text, Caret);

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

    /// <summary>Does what a key does wherever one writes. Says whether it means anything there.</summary>
    /// <param name="key">Letters count also by themselves: they arrive as text as well.</param>
    /// <param name="withControl">Goes by words, or is a command.</param>
    /// <param name="withShift">Selects on the way.</param>
    /// <param name="clipboard">What is copied goes there.</param>
    /// <param name="indexAbove">The index in the line that lies some lines above that of a caret: at an x, or straight above the caret for NaN.</param>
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

    /// <summary>The last place up to an index that lies between two signs.</summary>
    static int LastBreak(string text, int index)
    {
        var at = 0;
        while (at < index && at + StringInfo.GetNextTextElementLength(text, at) is var next && next <= index) at = next;
        return at;
    }

    string Clean(string typed)
    {
        var clean = new StringBuilder(typed.Length);
        foreach (var rune in typed.ReplaceLineEndings("\n").EnumerateRunes())   // half signs become marks
        {
            if (rune.Value == '\n' && HasSeveralLines) clean.Append('\n');
            else if (rune.Value is '\n' or '\t') clean.Append(' ');
            else if (!Rune.IsControl(rune)) clean.Append(rune.ToString());
        }
        return clean.ToString();
    }
}
