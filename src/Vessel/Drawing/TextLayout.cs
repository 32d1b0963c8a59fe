using System.Numerics;
using SkiaSharp;
using Vessel.UI;

namespace Vessel.Drawing;

/// <summary>A text that is broken into lines, with the positions of all glyphs. It is created once, and drawn until something about the text changes.</summary>
sealed class TextLayout : IDisposable
{
    readonly record struct Placed(TextPiece Piece, float X, int Line);

    readonly record struct Row(float X, float Top, float Bottom);

    readonly record struct Run(SKTextBlob Glyphs, int Line, Color? Color, float Alpha);

    readonly record struct Underline(SKRect Area, int Line, Color? Color, float Alpha);

    readonly record struct LinkArea(SKRect Area, string Id);

    readonly List<Run> runs = [];
    readonly List<Underline> underlines = [];
    readonly List<LinkArea> links = [];
    readonly List<Placed> placed = [];
    readonly List<Row> rows = [];

    /// <param name="spans">The parts of the text, with their styles.</param>
    /// <param name="font">The font of the whole text.</param>
    /// <param name="room">The size of the rectangle in which the text is aligned.</param>
    /// <param name="wrapAt">The maximum width of a line.</param>
    /// <param name="alignment">The position of the lines in the rectangle.</param>
    /// <param name="lineSpacing">The distance between lines, relative to the usual one.</param>
    /// <param name="scale">A factor for all font sizes.</param>
    public TextLayout(List<TextSpan> spans, Font font, Vector2 room, float wrapAt, Alignment alignment, float lineSpacing, float scale)
    {
        var lines = Break(TextPiece.Shape(spans, font, scale), wrapAt);
        var heights = lines.ConvertAll(line => Measure(line, font, spans, scale));
        var width = 0f;
        var height = 0f;
        for (var i = 0; i < lines.Count; i++)
        {
            width = Math.Max(width, WidthOf(lines[i]));
            height += (heights[i].Ascent + heights[i].Descent) * (i == 0 ? 1 : lineSpacing);
        }
        Size = new(width, height);
        Corner = new((room.X - width) * alignment.X, (room.Y - height) * (1 - alignment.Y));

        var y = Corner.Y;
        for (var i = 0; i < lines.Count; i++)
        {
            var (ascent, descent) = heights[i];
            if (i > 0) y += (ascent + descent) * (lineSpacing - 1);
            var x = (room.X - WidthOf(lines[i])) * alignment.X;
            rows.Add(new(x, y, y + ascent + descent));
            Place(lines[i], x, y, ascent);
            y += ascent + descent;
        }
    }

    /// <summary>The width and height of all lines together.</summary>
    public Vector2 Size { get; }

    /// <summary>The upper left corner of the lines, relative to that of the rectangle.</summary>
    public Vector2 Corner { get; }

    /// <summary>Whether a word was broken because it is wider than a line may be.</summary>
    public bool TearsWords { get; private set; }

    public void Draw(Painter painter)
    {
        foreach (var run in runs) painter.Canvas.DrawText(run.Glyphs, 0, 0, painter.Ink(run.Color, run.Alpha));
        foreach (var line in underlines) painter.Canvas.DrawRect(line.Area, painter.Ink(line.Color, line.Alpha));
    }

    /// <summary>Draws everything in one colour.</summary>
    public void Draw(Painter painter, Color color) => Draw(painter, color, float.NegativeInfinity, float.PositiveInfinity);

    /// <summary>Draws only the lines between two y coordinates, in one colour. Y points downwards.</summary>
    public void Draw(Painter painter, Color color, float from, float to)
    {
        foreach (var run in runs)
            if (IsBetween(run.Line)) painter.Canvas.DrawText(run.Glyphs, 0, 0, painter.Ink(color, run.Alpha * color.A));
        foreach (var line in underlines)
            if (IsBetween(line.Line)) painter.Canvas.DrawRect(line.Area, painter.Ink(color, line.Alpha * color.A));

        bool IsBetween(int line) => rows[line].Bottom >= from && rows[line].Top <= to;
    }

    /// <summary>Draws an outline around all glyphs.</summary>
    public void DrawEdge(Painter painter, Color color, float width)
    {
        foreach (var run in runs) painter.Canvas.DrawText(run.Glyphs, 0, 0, painter.Edge(color.WithAlpha(run.Alpha * color.A), width));
    }

    public string? LinkAt(float x, float y)
    {
        foreach (var link in links)
            if (link.Area.Contains(x, y)) return link.Id;
        return null;
    }

    /// <summary>Returns the position of a caret before the character at an index: its x, and its upper and lower end.</summary>
    public (float X, float Top, float Bottom) CaretAt(int index)
    {
        var (x, line) = (rows[0].X, 0);
        foreach (var item in placed)
        {
            if (item.Piece.Start > index) break;
            (x, line) = (item.X + item.Piece.OffsetOf(index - item.Piece.Start), item.Line);
            // The index after a line break belongs to the next line.
            if (item.Piece.EndsLine && index > item.Piece.Start + item.Piece.Length + item.Piece.Spaces) (x, line) = (rows[line + 1].X, line + 1);
        }
        return (x, rows[line].Top, rows[line].Bottom);
    }

    /// <summary>Returns the index of the caret position that is nearest to a point.</summary>
    public int IndexAt(float x, float y)
    {
        var line = 0;
        while (line + 1 < rows.Count && y >= rows[line].Bottom) line++;
        var (best, distance) = (-1, float.PositiveInfinity);
        foreach (var item in placed)
        {
            if (item.Line != line) continue;
            for (var i = 0; i <= item.Piece.Length + item.Piece.Spaces; i++)
                if (Math.Abs(item.X + item.Piece.OffsetOf(i) - x) is var away && away < distance) (best, distance) = (item.Piece.Start + i, away);
        }
        // The index at the end of a wrapped line is also that of the next line's beginning, where the caret would be drawn. So take the one before.
        if (best >= 0) return best > 0 && CaretAt(best).Top > rows[line].Top ? best - 1 : best;
        return placed.Count == 0 ? 0 : placed[^1].Piece is var last ? last.Start + last.Length + last.Spaces + (last.EndsLine ? 1 : 0) : 0;
    }

    /// <summary>Returns the index of the caret position that is a number of lines above a caret.</summary>
    /// <param name="caret">The index of the caret.</param>
    /// <param name="lines">The number of lines; 0 for the caret's own line, negative for lines below it.</param>
    /// <param name="x">The x coordinate of the returned position; NaN for that of the caret.</param>
    public int IndexAbove(int caret, int lines, float x)
    {
        var (own, top, _) = CaretAt(caret);
        var line = rows.FindIndex(row => row.Top >= top) - lines;
        if (line < 0) return 0;
        return line < rows.Count ? IndexAt(float.IsNaN(x) ? own : x, (rows[line].Top + rows[line].Bottom) / 2) : int.MaxValue;
    }

    /// <summary>Adds the areas of the characters from one index to before another.</summary>
    public void AddAreas(int from, int to, List<SKRect> areas)
    {
        foreach (var (piece, x, line) in placed)
        {
            var (first, last) = (Math.Max(from - piece.Start, 0), Math.Min(to - piece.Start, piece.Length + piece.Spaces));
            if (first < last) areas.Add(new(x + piece.OffsetOf(first), rows[line].Top, x + piece.OffsetOf(last), rows[line].Bottom));
        }
    }

    public void Dispose()
    {
        foreach (var run in runs) run.Glyphs.Dispose();
        runs.Clear();
    }

    // ---- Lines ----

    List<List<TextPiece>> Break(List<TextPiece> pieces, float widest)
    {
        var lines = new List<List<TextPiece>> { new() };
        var used = 0f;
        for (var i = 0; i < pieces.Count;)
        {
            // A word may consist of several pieces, which stay together.
            var (end, width) = (i, 0f);
            do width += pieces[end].Width + (end > i ? pieces[end - 1].SpaceBehind : 0);
            while (!pieces[end++].EndsWord && end < pieces.Count);

            if (used + width > widest && lines[^1].Count > 0) { lines.Add([]); used = 0; }
            for (; i < end; i++)
            {
                TearsWords |= !pieces[i].Fits(widest);
                foreach (var part in pieces[i].Tear(widest))
                {
                    if (used + part.Width > widest && lines[^1].Count > 0 && width > widest) { lines.Add([]); used = 0; }
                    lines[^1].Add(part);
                    used += part.Width + part.SpaceBehind;
                }
            }
            if (pieces[i - 1].EndsLine) { lines.Add([]); used = 0; }
        }
        return lines;
    }

    static float WidthOf(List<TextPiece> line)
    {
        var width = 0f;
        for (var i = 0; i < line.Count; i++) width += line[i].Width + (i + 1 < line.Count ? line[i].SpaceBehind : 0);
        return width;
    }

    static (float Ascent, float Descent) Measure(List<TextPiece> line, Font font, List<TextSpan> spans, float scale)
    {
        if (line.Count == 0) return MetricsOf(font.MainFace(400), (spans.Count > 0 ? spans[^1].Style.Size : 0) * scale);
        var (ascent, descent) = (0f, 0f);
        foreach (var piece in line)
        {
            // From the main typeface, so that a character from another font does not move the line.
            var (up, down) = MetricsOf(font.MainFace(piece.Style.Weight), piece.Style.Size);
            (ascent, descent) = (Math.Max(ascent, up), Math.Max(descent, down));
        }
        return (ascent, descent);
    }

    static (float, float) MetricsOf(Face face, float size)
    {
        using var sized = face.At(size);
        return (-sized.Metrics.Ascent, sized.Metrics.Descent);
    }

    // ---- Placing ----

    void Place(List<TextPiece> line, float x, float top, float ascent)
    {
        var bottom = rows[^1].Bottom;
        using var builder = new SKTextBlobBuilder();
        for (var i = 0; i < line.Count; i++)
        {
            var piece = line[i];
            placed.Add(new(piece, x, rows.Count - 1));
            if (piece.Glyphs.Length > 0)
            {
                using var sized = piece.Face.At(piece.Style.Size);
                sized.SkewX = -piece.Style.Slant;
                builder.AddPositionedRun(piece.Glyphs, sized, Array.ConvertAll(piece.Points, p => new SKPoint(p.X + x, p.Y + top + ascent)));
            }
            var next = x + piece.Width + (i + 1 < line.Count ? piece.SpaceBehind : 0);
            if (piece.Style.Link is { } id) links.Add(new(new(x, top, next, bottom), id));
            if (piece.Style.IsUnderlined)
            {
                var (low, thick) = (top + ascent + piece.Style.Size * .14f, piece.Style.Size * .06f);
                var end = i + 1 < line.Count && line[i + 1].Style.IsUnderlined ? next : x + piece.Width;
                underlines.Add(new(new(x, low, end, low + thick), rows.Count - 1, piece.Style.Color, piece.Style.Alpha));
            }
            x = next;
            if (i + 1 < line.Count && line[i + 1].Style is var following && following.Color == piece.Style.Color && following.Alpha == piece.Style.Alpha) continue;
            if (builder.Build() is { } glyphs) runs.Add(new(glyphs, rows.Count - 1, piece.Style.Color, piece.Style.Alpha));
        }
    }
}
