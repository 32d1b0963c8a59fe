using System.Buffers;
using System.Globalization;
using System.Text;
using Quarro.Core.Util;

namespace Quarro.Core.JsonUtil;

public static partial class Json
{
    /// <summary>The deepest nesting that is parsed. Deeper values might overflow the stack.</summary>
    internal const int MaxDepth = 500;

    static readonly SearchValues<char> wordBreaks = SearchValues.Create(" \t\n\r{}[],:\"");
    static readonly SearchValues<char> stringBreaks = SearchValues.Create("\"\\");
    /// <summary>
    /// Boxed once, so that parsing a boolean allocates nothing.
    /// </summary>
    static readonly object boxedTrue = true;
    static readonly object boxedFalse = false;

    /// <param name="json">The text.</param>
    /// <param name="exponentsMakeDoubles">Whether a number with an exponent, such as "1e3", is a double; otherwise only a decimal point makes it one.</param>
    internal sealed class Parser<TSource>(TSource json, bool exponentsMakeDoubles = true) where TSource : struct, ICharSource
    {
        enum TOKEN { NONE, CURLY_OPEN, CURLY_CLOSE, SQUARED_OPEN, SQUARED_CLOSE, COLON, COMMA, STRING, NUMBER, TRUE, FALSE, NULL }

        /// <summary>
        /// Not readonly, because TSource is a struct: calls through a readonly field could advance
        /// a copy and leave the position unchanged.
        /// </summary>
        TSource json = json;
        readonly KeyCache keys = new();
        int depth;
        bool tooDeep;

        /// <summary>
        /// Reads a single value and ignores what follows, so "1 2" gives 1. Null can mean a JSON
        /// null, malformed text or excessive nesting.
        /// </summary>
        public object? Parse()
        {
            var value = ParseValue();
            return tooDeep ? null : value;
        }

        object? ParseValue() => ParseValue(NextToken());

        /// <summary>
        /// Expects the token that NextToken has just returned. Strings, numbers and opening
        /// brackets are still unread then, while the words are already consumed and need only their
        /// result.
        /// </summary>
        object? ParseValue(TOKEN token) => token switch
        {
            TOKEN.STRING => ParseString(),
            TOKEN.NUMBER => ParseNumber(),
            TOKEN.CURLY_OPEN => ParseNested(token),
            TOKEN.SQUARED_OPEN => ParseNested(token),
            TOKEN.TRUE => boxedTrue,
            TOKEN.FALSE => boxedFalse,
            _ => null,
        };

        object? ParseNested(TOKEN token)
        {
            // The depth counts open containers, so 500 levels are parsed and the 501st sets the
            // flag. It is not reset, which ends the loops of all enclosing containers and makes
            // the whole result null.
            if (depth == MaxDepth) tooDeep = true;
            if (tooDeep) return null;

            depth++;
            object? value = token == TOKEN.CURLY_OPEN ? ParseObject() : ParseArray();
            depth--;
            return value;
        }

        /// <summary>
        /// Starts at the unread opening brace. Commas are merely skipped, so missing or repeated
        /// ones are accepted. The last of several equal keys wins, and text that ends before the
        /// closing brace gives null.
        /// </summary>
        Dictionary<string, object?>? ParseObject()
        {
            var members = new Dictionary<string, object?>();
            json.Read();
            while (!tooDeep)
                switch (NextToken())
                {
                    case TOKEN.COMMA: continue;
                    case TOKEN.NONE: return null;
                    case TOKEN.CURLY_CLOSE: return members;
                    default:
                        if (ParseKey() is not { } key || NextToken() != TOKEN.COLON) return null;

                        json.Read();
                        members[key] = ParseValue();
                        break;
                }
            return null;
        }

        /// <summary>
        /// Skips commas like ParseObject, so "[1,,2]" has two elements. A colon, an unknown word or
        /// the end of the text discards the elements read so far.
        /// </summary>
        List<object?>? ParseArray()
        {
            var elements = new List<object?>();
            json.Read();
            while (!tooDeep)
                switch (NextToken())
                {
                    case TOKEN.COMMA: continue;
                    case TOKEN.NONE or TOKEN.COLON: return null;
                    case TOKEN.SQUARED_CLOSE: return elements;
                    case TOKEN.CURLY_CLOSE: elements.Add(ParseValue()); break;
                    case var token: elements.Add(ParseValue(token)); break;
                }
            return null;
        }

        // Cached, because every record of a reply repeats the same few keys.
        string? ParseKey()
        {
            json.Read();
            var plain = json.ReadTo(stringBreaks);
            // Without a closing quote here, the key has an escape or is unterminated; ParseEscaped
            // continues from this position and the cache is bypassed.
            if (json.Peek() != '"') return ParseEscaped(plain);

            var key = keys.Get(plain);
            json.Read();
            return key;
        }

        string? ParseString()
        {
            json.Read();
            var plain = json.ReadTo(stringBreaks);
            if (json.Peek() != '"') return ParseEscaped(plain);

            var text = plain.ToString();
            json.Read();
            return text;
        }

        /// <summary>
        /// Continues after the plain start of a string. Each round reads a quote, which ends the
        /// string, or a backslash with its escape, and then copies text up to the next of either.
        /// An unknown escape such as \q adds nothing, and a missing closing quote gives null.
        /// </summary>
        string? ParseEscaped(ReadOnlySpan<char> start)
        {
            var text = new StringBuilder().Append(start);
            while (json.Read() is >= 0 and var next)
            {
                if (next == '"') return text.ToString();

                var escaped = json.Read();
                if (escaped < 0) return null;
                if (escaped == 'u') text.Append(ReadUnit());
                else if (Unescape((char)escaped) is { } character) text.Append(character);

                text.Append(json.ReadTo(stringBreaks));
            }
            return null;
        }

        char ReadUnit()
        {
            Span<char> digits = [ReadChar(), ReadChar(), ReadChar(), ReadChar()];
            return ushort.TryParse(digits, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out var unit)
                ? (char)unit
                : throw new FormatException("A \\u is not followed by four hexadecimal digits.");
        }

        char ReadChar() => json.Read() is >= 0 and var next ? (char)next : throw new OverflowException("The text ends inside a \\u.");

        object ParseNumber()
        {
            var word = json.ReadTo(wordBreaks);
            // "1.5e3" is a double in both modes, but "1e3" only if exponents count.
            var isDouble = exponentsMakeDoubles ? word.IndexOfAny('.', 'e', 'E') >= 0 : word.Contains('.');
            if (isDouble) return NumberText.Parse<double>(word, NumberStyles.Float);

            return NumberText.Parse<long>(word, NumberStyles.AllowLeadingSign);
        }

        /// <summary>
        /// Consumes commas, closing brackets and words, but leaves quotes, digits, colons and
        /// opening brackets for the caller to read. NONE means the end of the text or an unknown
        /// word; the comparison is case-sensitive, so "True" is unknown.
        /// </summary>
        TOKEN NextToken()
        {
            EatWhitespace();
            switch (json.Peek())
            {
                case -1: return TOKEN.NONE;
                case '"': return TOKEN.STRING;
                case ',': json.Read(); return TOKEN.COMMA;
                case '-' or (>= '0' and <= '9'): return TOKEN.NUMBER;
                case ':': return TOKEN.COLON;
                case '[': return TOKEN.SQUARED_OPEN;
                case ']': json.Read(); return TOKEN.SQUARED_CLOSE;
                case '{': return TOKEN.CURLY_OPEN;
                case '}': json.Read(); return TOKEN.CURLY_CLOSE;
                default:
                    return json.ReadTo(wordBreaks) switch
                    {
                        "true" => TOKEN.TRUE,
                        "false" => TOKEN.FALSE,
                        "null" => TOKEN.NULL,
                        _ => TOKEN.NONE,
                    };
            }
        }

        void EatWhitespace()
        {
            while (json.Peek() is ' ' or '\t' or '\n' or '\r') json.Read();
        }
    }

    /// <summary>
    /// Returns null for 'u' as well, since that needs four more characters; ParseEscaped handles it
    /// before calling this.
    /// </summary>
    internal static char? Unescape(char escaped) => escaped switch
    {
        '"' or '\\' or '/' => escaped,
        'b' => '\b',
        'f' => '\f',
        'n' => '\n',
        'r' => '\r',
        't' => '\t',
        _ => null,
    };

    /// <summary>Returns the same string for a key that was read before, so that the records of a list share their keys.</summary>
    sealed class KeyCache
    {
        const int Size = 64;
        const int LongestKey = 40;

        readonly string?[] keys = new string?[Size];

        public string Get(ReadOnlySpan<char> key)
        {
            if (key.IsEmpty || key.Length > LongestKey) return key.ToString();

            // Each key has one possible slot, and a different key with the same slot replaces it.
            // For "id" this is (2 * 31 + 105 * 7 + 100) % 64 = 1.
            ref var known = ref keys[(key.Length * 31 + key[0] * 7 + key[^1]) % Size];
            // An unused slot compares as an empty span, which cannot match because empty keys have
            // returned above.
            return key.SequenceEqual(known) ? known! : known = key.ToString();
        }
    }
}
