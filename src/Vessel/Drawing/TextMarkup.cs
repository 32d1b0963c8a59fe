using System.Globalization;

namespace Vessel.Drawing;

/// <summary>The looks of a part of a text, and the id of its link. Without a colour, it has that of the whole text.</summary>
/// <param name="Slant">How far letters lean to the right, as a share of their height. It replaces italics, which our fonts lack.</param>
readonly record struct TextStyle(float Size, int Weight, Color? Color = null, float Alpha = 1, string? Link = null, float Slant = 0, bool IsUnderlined = false);

/// <summary>A part of a text that has one style.</summary>
readonly record struct TextSpan(string Text, TextStyle Style);

/// <summary>
/// Reads the tags of a text: color=#ffbd00 or a name, alpha=#80, size=40 or size=150%, weight=700, b, u and link=id, each in angle brackets and
/// closed like in HTML. Everything else between angle brackets remains in the text.
/// </summary>
static class TextMarkup
{
    public static List<TextSpan> Read(string text, TextStyle style)
    {
        var spans = new List<TextSpan>();
        var open = new Stack<(string Tag, TextStyle Before)>();
        int from = 0, at = 0;
        while ((at = text.IndexOf('<', at)) >= 0)
        {
            var end = text.IndexOf('>', at);
            if (end < 0) break;
            var before = style;
            if (!Apply(text[(at + 1)..end], open, ref style)) { at++; continue; }
            Add(text[from..at], before);
            from = at = end + 1;
        }
        Add(text[from..], style);
        return spans;

        void Add(string part, TextStyle its)
        {
            if (part.Length > 0) spans.Add(new(part, its));
        }
    }

    static bool Apply(string tag, Stack<(string Tag, TextStyle Before)> open, ref TextStyle style)
    {
        if (tag.StartsWith('/'))
        {
            var closed = tag[1..].ToLowerInvariant();
            if (closed is not ("color" or "alpha" or "size" or "weight" or "b" or "u" or "link")) return false;
            if (!open.Any(o => o.Tag == closed)) return true;
            while (open.TryPop(out var last))
            {
                style = last.Before;
                if (last.Tag == closed) break;
            }
            return true;
        }

        var parts = tag.Split('=', 2);
        var (name, value) = (parts[0].Trim().ToLowerInvariant(), parts.Length > 1 ? parts[1].Trim().Trim('"', '\'') : "");
        if (With(name, value, style) is not { } changed) return false;
        open.Push((name, style));
        style = changed;
        return true;
    }

    static TextStyle? With(string name, string value, TextStyle style) => name switch
    {
        "b" when value == "" => style with { Weight = Math.Max(800, style.Weight) },
        "u" when value == "" => style with { IsUnderlined = true },
        "color" when Color.TryParse(value, out var color) => style with { Color = color.WithAlpha(1), Alpha = color.A },
        "alpha" when value.Length == 3 && byte.TryParse(value.AsSpan(1), NumberStyles.HexNumber, CultureInfo.InvariantCulture, out var alpha) => style with { Alpha = alpha / 255f },
        "size" when value.EndsWith('%') && Number(value[..^1]) is { } share => style with { Size = style.Size * share / 100 },
        "size" when Number(value) is { } size => style with { Size = size },
        "weight" when Number(value) is { } weight => style with { Weight = (int)weight },
        "link" when value != "" => style with { Link = value },
        _ => null,
    };

    static float? Number(string text) =>
        float.TryParse(text, NumberStyles.Float, CultureInfo.InvariantCulture, out var number) && number is > 0 and < 2000 ? number : null;
}
