using System.Diagnostics.CodeAnalysis;

namespace Quarro.Core.JsonUtil;

/// <summary>
/// Reads JSON step by step: the caller asks for what it expects next, such as the start of an object, a key or a number. Methods that read
/// a value return null for a JSON null. Throws an out-of-range exception when the text ends too early or has a character beyond Latin-1
/// outside a string, and a <see cref="ParseException"/> for all other errors.
/// </summary>
/// <example><code>
/// if (reader.ReadObjectStart())
///     while (reader.ReadKey() is { } key)
///         if (key == "id") id = reader.ReadLong();
///         else reader.IgnoreObject();
/// </code></example>
public class JsonReader
{
    const int MinExponent = -128;
    const int MaxExponent = 127;

    static readonly JsonToken[] sTokenLookup = CreateLookupTable(CharToToken, 256);
    static readonly bool[] sWordBreakLookup = CreateLookupTable(c => char.IsWhiteSpace(c) || "{}[],:\"".Contains(c), 256);
    static readonly double[] sExpLookup = CreateLookupTable(exponent => Math.Pow(10, exponent), MinExponent, MaxExponent);

    readonly string mString;
    int mPosition;
    int mTokenPosition;
    int depth;

    public JsonReader(string jsonString, int offset)
    {
        mString = jsonString;
        mPosition = mTokenPosition = offset;
    }

    /// <summary>Starts at the current position of another reader, to look ahead without moving that one.</summary>
    public JsonReader(JsonReader reader) =>
        (mString, mPosition, mTokenPosition, depth) = (reader.mString, reader.mPosition, reader.mTokenPosition, reader.depth);

    /// <summary>Consumes the start of an object and returns true, or consumes a JSON null and returns false.</summary>
    public bool ReadObjectStart() => ReadStart(JsonToken.ObjectBegin);

    /// <summary>Returns the key of the next member, whose value must be read next, or null at the end of the object.</summary>
    public JsonString? ReadKey()
    {
        var token = Next();
        if (token == JsonToken.ObjectEnd) return null;

        if (token == JsonToken.Comma) token = Next();
        Expect(token, JsonToken.String);
        var key = ParseJsonString();
        Expect(Next(), JsonToken.Colon);
        return key;
    }

    /// <summary>Consumes the start of an array and returns true, or consumes a JSON null and returns false.</summary>
    public bool ReadArrayStart() => ReadStart(JsonToken.ArrayBegin);

    /// <summary>Returns whether the array that has just started has an element; consumes the end of an empty one.</summary>
    public bool ReadArrayInitial()
    {
        if (Peek() != JsonToken.ArrayEnd) return true;

        Next();
        return false;
    }

    /// <summary>Returns whether another element follows the one just read; consumes the comma or the end of the array.</summary>
    public bool ReadArrayNext()
    {
        var token = Next();
        if (token == JsonToken.ArrayEnd) return false;

        Expect(token, JsonToken.Comma);
        return true;
    }

    public void ReadNull()
    {
        Expect(Next(), JsonToken.Null);
        ParseNull();
    }

    /// <summary>Truncates a fraction, and limits the number to the range of the type.</summary>
    public int? ReadInt() => ReadNumber() is { } number ? (int)number : null;

    /// <summary>Exact only up to 2^53, because numbers are parsed as doubles.</summary>
    public long? ReadLong() => ReadNumber() is { } number ? (long)number : null;

    public float? ReadFloat() => (float?)ReadNumber();

    public double? ReadDouble() => ReadNumber();

    public bool? ReadBool()
    {
        var token = Next();
        Expect(token, JsonToken.Null | JsonToken.True | JsonToken.False);
        return ReadNullAs(token) ? null : ParseBool();
    }

    public JsonString? ReadString()
    {
        var token = Next();
        Expect(token, JsonToken.Null | JsonToken.String);
        return ReadNullAs(token) ? null : ParseJsonString();
    }

    /// <summary>Reads any value as a dictionary, a list, a string, a double, a boolean or null.</summary>
    public object? ReadObject()
    {
        var (position, tokenPosition) = (mPosition, mTokenPosition);
        var token = Next();
        switch (token)
        {
            case JsonToken.Null: ParseNull(); return null;
            case JsonToken.True or JsonToken.False: return ParseBool();
            case JsonToken.String: return ParseJsonString().ToString();
            case JsonToken.Number: return ParseNumber();
            case JsonToken.ObjectBegin or JsonToken.ArrayBegin:
                (mPosition, mTokenPosition) = (position, tokenPosition);
                Descend();
                object? value = token == JsonToken.ObjectBegin ? ReadDictionary() : ReadList();
                depth--;
                return value;
            default:
                ThrowError("Unexpected token: " + token);
                return null;
        }
    }

    public Dictionary<string, object?>? ReadDictionary() => JsonReaderUtils.ParseDictionary(this, reader => reader.ReadObject());

    public List<object?>? ReadList() => JsonReaderUtils.ParseList(this, reader => reader.ReadObject());

    /// <summary>Skips the next value.</summary>
    public void IgnoreObject()
    {
        var token = Next();
        switch (token)
        {
            case JsonToken.Null: ParseNull(); break;
            case JsonToken.True or JsonToken.False: ParseBool(); break;
            case JsonToken.String: ParseJsonString(); break;
            case JsonToken.Number: ParseNumber(); break;
            case JsonToken.ObjectBegin:
                Descend();
                while (ReadKey() is not null) IgnoreObject();
                depth--;
                break;
            case JsonToken.ArrayBegin:
                Descend();
                for (var more = ReadArrayInitial(); more; more = ReadArrayNext()) IgnoreObject();
                depth--;
                break;
            default: ThrowError("Unexpected token: " + token); break;
        }
    }

    /// <summary>Returns the next token without consuming it.</summary>
    public JsonToken Peek()
    {
        var (position, tokenPosition) = (mPosition, mTokenPosition);
        var token = Next();
        (mPosition, mTokenPosition) = (position, tokenPosition);
        return token;
    }

    [DoesNotReturn]
    public virtual void ThrowError(string message) =>
        throw new ParseException(message, TextLocation.Create(mString, 0, mPosition, 32), mString[mTokenPosition..mPosition]);

    bool ReadStart(JsonToken start)
    {
        var token = Next();
        Expect(token, JsonToken.Null | start);
        return !ReadNullAs(token);
    }

    bool ReadNullAs(JsonToken token)
    {
        if (token != JsonToken.Null) return false;

        ParseNull();
        return true;
    }

    double? ReadNumber()
    {
        var token = Next();
        Expect(token, JsonToken.Null | JsonToken.Number);
        return ReadNullAs(token) ? null : ParseNumber();
    }

    JsonToken Next()
    {
        JsonToken token;
        do token = sTokenLookup[ReadChar()];
        while (token == JsonToken.Whitespace);
        mTokenPosition = mPosition - 1;
        return token;
    }

    char ReadChar() => mString[mPosition++];

    void Expect(JsonToken actual, JsonToken expected)
    {
        if ((actual & expected) == 0)
            ThrowError(FormattableString.Invariant($"Unexpected token '{actual}' expected '{expected}'"));
    }

    JsonString ParseJsonString()
    {
        var start = mPosition;
        for (var character = ReadChar(); character != '"'; character = ReadChar())
            if (character == '\\') ReadChar();
        return new JsonString(mString, start, mPosition - 1 - start);
    }

    void ParseNull()
    {
        if (!TakeWord("null")) ThrowError(FormattableString.Invariant($"Unexpected string when null expected at '{mTokenPosition}'"));
    }

    bool ParseBool()
    {
        if (TakeWord("true")) return true;
        if (!TakeWord("false")) ThrowError(FormattableString.Invariant($"Unexpected string when bool expected at '{mTokenPosition}'"));
        return false;
    }

    bool TakeWord(string word)
    {
        for (var i = 0; i < word.Length; i++)
            if (mString[mTokenPosition + i] != word[i]) return false;
        mPosition = mTokenPosition + word.Length;
        return true;
    }

    double ParseNumber()
    {
        var position = mTokenPosition;
        var isNegative = mString[position] == '-';
        if (isNegative) position++;

        // Most numbers are small integers, which need no floating point.
        var integer = 0;
        while (char.IsAsciiDigit(mString[position]))
        {
            var larger = integer * 10L + (mString[position] - '0');
            if (larger > int.MaxValue) break;

            integer = (int)larger;
            position++;
        }
        if (sWordBreakLookup[mString[position]])
        {
            mPosition = position;
            return isNegative ? -integer : integer;
        }

        var number = ParseLargeOrBroken(ref position, integer);
        mPosition = position;
        return isNegative ? -number : number;
    }

    double ParseLargeOrBroken(ref int position, double number)
    {
        var exponent = 0;
        position = ParseDigits(position, ref number);
        if (mString[position] == '.')
        {
            var fraction = position + 1;
            position = ParseDigits(fraction, ref number);
            exponent = fraction - position;
        }
        if (mString[position] is 'e' or 'E') position = ParseExponent(position + 1, ref exponent);
        if (!sWordBreakLookup[mString[position]]) ThrowError("Unexpected character after number");
        return number == 0 ? 0 : number * Exp10(exponent);
    }

    int ParseDigits(int position, ref double number)
    {
        for (; char.IsAsciiDigit(mString[position]); position++) number = number * 10 + (mString[position] - '0');
        return position;
    }

    int ParseExponent(int position, ref int exponent)
    {
        var isNegative = mString[position] == '-';
        if (isNegative || mString[position] == '+') position++;

        var digits = 0d;
        position = ParseDigits(position, ref digits);
        exponent += (int)Math.Min(digits, 10_000) * (isNegative ? -1 : 1);   // larger exponents result in 0 or infinity, too
        return position;
    }

    static double Exp10(int e) => e switch
    {
        0 => 1,
        >= MinExponent and <= MaxExponent => sExpLookup[e - MinExponent],
        _ => Math.Pow(10, e),
    };

    void Descend()
    {
        if (depth++ == Json.MaxDepth) ThrowError("The values are nested too deeply");
    }

    static JsonToken CharToToken(char c) => c switch
    {
        'n' => JsonToken.Null,
        't' => JsonToken.True,
        'f' => JsonToken.False,
        '"' => JsonToken.String,
        '-' or (>= '0' and <= '9') => JsonToken.Number,
        '{' => JsonToken.ObjectBegin,
        '}' => JsonToken.ObjectEnd,
        '[' => JsonToken.ArrayBegin,
        ']' => JsonToken.ArrayEnd,
        ':' => JsonToken.Colon,
        ',' => JsonToken.Comma,
        _ => char.IsWhiteSpace(c) ? JsonToken.Whitespace : JsonToken.Undefined,
    };

    static T[] CreateLookupTable<T>(Func<char, T> test, int size) => CreateLookupTable(code => test((char)code), 0, size - 1);

    static T[] CreateLookupTable<T>(Func<int, T> test, int min, int max) => [.. Enumerable.Range(min, max - min + 1).Select(test)];
}
