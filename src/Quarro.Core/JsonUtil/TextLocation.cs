namespace Quarro.Core.JsonUtil;

/// <summary>
/// A position in a text, for error messages. Column and line start at 0; the context is the text around the position, which is marked by a
/// caret.
/// </summary>
public class TextLocation(string str, int position, int column, int line, string context)
{
    public string Text { get; } = str;

    public string String => Text;

    public int Position { get; } = position;

    public int Column { get; } = column;

    public int Line { get; } = line;

    public string Context { get; } = context;

    public static TextLocation Create(string str, int offset, int position, int contextSize)
    {
        var before = str.AsSpan(offset, Math.Max(position - offset, 0));
        var column = before.Length - 1 - before.LastIndexOf('\n');
        return new TextLocation(str, position, column, before.Count('\n'), Excerpt(str, offset, position, contextSize));
    }

    public override string ToString() => FormattableString.Invariant($"({Column},{Line}) {Context}");

    /// <summary>
    /// Returns the two characters on either side of a position, for error messages. Not more, because they are logged and the text may
    /// contain passwords.
    /// </summary>
    internal static string Around(string text, int position) => Excerpt(text, 0, position, 2);

    static string Excerpt(string text, int offset, int position, int size)
    {
        var start = Math.Max(position - size, offset);
        var end = Math.Min(position + size, text.Length);
        var excerpt = text[start..end];
        if (position < end) excerpt = excerpt.Insert(position - start, "^");
        return excerpt.Replace('\n', ' ').Replace('\t', ' ');
    }
}
