using System.Buffers;

namespace Quarro.Core.JsonUtil;

/// <summary>The characters that the parser reads, with a look-ahead of one.</summary>
interface ICharSource
{
    /// <summary>Returns the next character without consuming it, or -1 at the end.</summary>
    int Peek();

    int Read();

    /// <summary>Consumes and returns the characters before the next one of these. The span is valid until the next call.</summary>
    ReadOnlySpan<char> ReadTo(SearchValues<char> stops);
}

struct TextSource(string text) : ICharSource
{
    int position;

    public readonly int Peek() => position < text.Length ? text[position] : -1;

    public int Read() => position < text.Length ? text[position++] : -1;

    public ReadOnlySpan<char> ReadTo(SearchValues<char> stops)
    {
        var rest = text.AsSpan(position);
        var length = rest.IndexOfAny(stops);
        if (length < 0) length = rest.Length;
        position += length;
        return rest[..length];
    }
}

/// <summary>Consumes only characters that belong to the value, so that the caller can continue with the reader behind it.</summary>
struct ReaderSource(TextReader reader) : ICharSource
{
    char[]? taken;

    public readonly int Peek() => reader.Peek();

    public readonly int Read() => reader.Read();

    public ReadOnlySpan<char> ReadTo(SearchValues<char> stops)
    {
        taken ??= new char[64];
        var length = 0;
        while (reader.Peek() is >= 0 and var next && !stops.Contains((char)next))
        {
            if (length == taken.Length) Array.Resize(ref taken, length * 2);
            taken[length++] = (char)reader.Read();
        }
        return taken.AsSpan(0, length);
    }
}
