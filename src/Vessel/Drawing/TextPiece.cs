using System.Text;
using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>A word or a part of it, in one typeface and style: its glyphs, and the spaces after it.</summary>
/// <param name="Start">The index of its first character in the text without tags.</param>
/// <param name="Length">The number of its characters, without the spaces.</param>
/// <param name="Characters">For each glyph, the index of its first character, counted from the start of the piece.</param>
sealed record TextPiece(
    TextStyle Style, Face Face, int Start, int Length, ushort[] Glyphs, SKPoint[] Points, int[] Characters,
    float Width, int Spaces, float SpaceBehind, bool EndsWord, bool EndsLine)
{
    /// <summary>Returns the distance of a character from the left end of the piece. The index is counted from its start; spaces are included.</summary>
    public float OffsetOf(int character)
    {
        if (character >= Length) return Width + (Spaces == 0 ? 0 : SpaceBehind * Math.Min(character - Length, Spaces) / Spaces);
        var glyph = Characters.Length - 1;
        while (glyph > 0 && Characters[glyph] > character) glyph--;
        // Several characters can have one glyph, whose width is divided between them.
        var (first, x) = (Characters[glyph], Points[glyph].X);
        var (next, end) = glyph + 1 < Glyphs.Length ? (Characters[glyph + 1], Points[glyph + 1].X) : (Length, Width);
        return next <= first ? x : x + (end - x) * (character - first) / (next - first);
    }

    /// <summary>Whether the piece fits into a line. A single glyph always does, since it cannot be divided.</summary>
    public bool Fits(float widest) => Width <= widest || Glyphs.Length < 2;

    /// <summary>Returns the piece or, if it is too wide, parts of it that each fit into a line.</summary>
    public IEnumerable<TextPiece> Tear(float widest)
    {
        if (Fits(widest)) { yield return this; yield break; }
        for (var from = 0; from < Glyphs.Length;)
        {
            var start = Points[from].X;
            var to = from + 1;
            while (to < Glyphs.Length && EndOf(to) - start <= widest) to++;
            var last = to == Glyphs.Length;
            yield return this with
            {
                Start = Start + Characters[from],
                Length = (last ? Length : Characters[to]) - Characters[from],
                Glyphs = Glyphs[from..to],
                Characters = Array.ConvertAll(Characters[from..to], c => c - Characters[from]),
                Points = Array.ConvertAll(Points[from..to], p => new SKPoint(p.X - start, p.Y)),
                Width = EndOf(to - 1) - start,
                Spaces = last ? Spaces : 0,
                SpaceBehind = last ? SpaceBehind : 0,
                EndsLine = last && EndsLine,
            };
            from = to;
        }

        float EndOf(int glyph) => glyph + 1 < Points.Length ? Points[glyph + 1].X : Width;
    }

    // ---- Shaping ----

    /// <summary>Converts a text to pieces. All font sizes are multiplied by a factor.</summary>
    public static List<TextPiece> Shape(List<TextSpan> spans, Font font, float scale)
    {
        var pieces = new List<TextPiece>();
        var before = 0;
        foreach (var span in spans)
        {
            var style = span.Style with { Size = span.Style.Size * scale };
            var text = Whole(span.Text);
            for (var at = 0; at < text.Length;)
            {
                // A word, or as many of its characters as one typeface has, and then the spaces after it.
                var from = at;
                var face = font.FaceFor(CodepointAt(text, at), style.Weight);
                while (at < text.Length && !char.IsWhiteSpace(text[at]) && (at == from || Joins(text[at]) || font.FaceFor(CodepointAt(text, at), style.Weight) == face))
                {
                    at += char.IsSurrogatePair(text, at) ? 2 : 1;
                    if (text[at - 1] == '-') break;
                }
                var word = text[from..at];
                var spaces = 0;
                while (at < text.Length && char.IsWhiteSpace(text[at]) && text[at] != '\n') { spaces++; at++; }
                var endsLine = at < text.Length && text[at] == '\n';
                if (endsLine) at++;
                pieces.Add(Shape(word, before + from, face, font.MainFace(style.Weight), style, spaces, endsLine));
            }
            before += text.Length;
        }
        return pieces;
    }

    /// <summary>Replaces halves of surrogate pairs, for which there are no glyphs, by the replacement character.</summary>
    static string Whole(string text) =>
        text.AsSpan().ContainsAnyInRange('\uD800', '\uDFFF') ? Encoding.Unicode.GetString(Encoding.Unicode.GetBytes(text)) : text;

    /// <summary>Whether a character has no glyph of its own, but joins its neighbours to one or chooses a variant of the last one.</summary>
    static bool Joins(char character) => character is '\u200D' or (>= '\uFE00' and <= '\uFE0F');

    static int CodepointAt(string text, int at) => char.IsSurrogatePair(text, at) ? char.ConvertToUtf32(text, at) : text[at];

    static TextPiece Shape(string word, int start, Face face, Face main, TextStyle style, int spaces, bool endsLine)
    {
        using var sized = face.At(style.Size);
        using var usual = spaces > 0 && face != main ? main.At(style.Size) : null;
        var space = spaces == 0 ? 0 : spaces * (usual ?? sized).MeasureText(" ");
        var endsWord = spaces > 0 || endsLine || word.EndsWith('-');
        if (word == "") return new(style, face, start, 0, [], [], [], 0, spaces, space, endsWord, endsLine);
        var shaped = face.Shape(word, sized);
        var glyphs = Array.ConvertAll(shaped.Codepoints, c => (ushort)c);
        return new(style, face, start, word.Length, glyphs, shaped.Points, CharactersOf(word, shaped.Clusters), shaped.Width, spaces, space, endsWord, endsLine);
    }

    /// <summary>Converts the shaper's positions, which are counted in bytes of UTF-8, to indices of characters.</summary>
    static int[] CharactersOf(string word, uint[] bytes)
    {
        var characterAt = new int[Encoding.UTF8.GetByteCount(word)];
        for (int at = 0, passed = 0; at < word.Length;)
        {
            characterAt[passed] = at;
            var rune = Rune.GetRuneAt(word, at);
            (at, passed) = (at + rune.Utf16SequenceLength, passed + rune.Utf8SequenceLength);
        }
        return Array.ConvertAll(bytes, at => characterAt[at]);
    }
}
