namespace Quarro.Core.JsonUtil;

/// <summary>
/// A string within JSON text, unescaped only when needed, so that comparing a key with a name allocates nothing. Two of them are equal when
/// their escaped texts are: A and \u0041 differ, though both equal the string "A".
/// </summary>
public struct JsonString : IEquatable<string>, IEquatable<JsonString>
{
    int length = -1;
    int hash;

    public JsonString(string s) : this(s, 0, s.Length) { }

    public JsonString(string s, int offset, int length) => (BaseString, Offset, EscapedLength) = (s, offset, length);

    /// <summary>The text that contains the string.</summary>
    public string BaseString { get; }

    public int Offset { get; }

    /// <summary>The number of characters before unescaping.</summary>
    public int EscapedLength { get; }

    /// <summary>The number of characters after unescaping.</summary>
    public int Length => length >= 0 ? length : length = CountCharacters();

    public readonly bool IsEmpty => EscapedLength == 0;

    readonly int End => Offset + EscapedLength;

    readonly ReadOnlySpan<char> Raw => BaseString.AsSpan(Offset, EscapedLength);

    public override string ToString()
    {
        if (Length == 0) return "";
        if (Length == EscapedLength) return BaseString.Substring(Offset, EscapedLength);   // returns BaseString itself when the string is all of it

        return string.Create(Length, this, static (text, source) =>
        {
            var position = source.Offset;
            for (var i = 0; i < text.Length; i++) text[i] = source.ReadCharAt(ref position);
        });
    }

    public readonly bool Equals(string? other)
    {
        if (other is null) return false;
        if (!Raw.Contains('\\')) return Raw.SequenceEqual(other);

        var position = Offset;
        foreach (var character in other)
            if (position >= End || ReadCharAt(ref position) != character) return false;
        return position >= End;
    }

    public readonly bool Equals(JsonString other) => Raw.SequenceEqual(other.Raw);

    public override readonly bool Equals(object? obj) => obj switch
    {
        string text => Equals(text),
        JsonString other => Equals(other),
        _ => false,
    };

    public override int GetHashCode() => hash != 0 ? hash : hash = ComputeHash();

    public static bool operator ==(JsonString left, string? right) => left.Equals(right);
    public static bool operator !=(JsonString left, string? right) => !left.Equals(right);
    public static bool operator ==(string? left, JsonString right) => right.Equals(left);
    public static bool operator !=(string? left, JsonString right) => !right.Equals(left);
    public static bool operator ==(JsonString left, JsonString right) => left.Equals(right);
    public static bool operator !=(JsonString left, JsonString right) => !left.Equals(right);

    /// <summary>Returns the unescaped character at a position of <see cref="BaseString"/>, and moves the position behind it.</summary>
    public readonly char ReadCharAt(ref int pos)
    {
        var character = BaseString[pos++];
        if (character != '\\') return character;

        var escaped = BaseString[pos++];
        return escaped == 'u'
            ? ReadUnit(ref pos)
            : Json.Unescape(escaped) ?? throw new ArgumentException(FormattableString.Invariant(
                $"Invalid escape sequence '{escaped}' at pos {pos - 1}.  String: {TextLocation.Around(BaseString, pos - 1)}"));
    }

    readonly char ReadUnit(ref int pos)
    {
        var unit = 0;
        for (var end = pos + 4; pos < end; pos++)
        {
            var digit = ParseHexDigit(BaseString[pos]);
            if (digit < 0)
                throw new ArgumentException(FormattableString.Invariant(
                    $"Invalid hex character at position {pos}.  String: {TextLocation.Around(BaseString, pos)}"));
            unit = unit * 16 + digit;
        }
        return (char)unit;
    }

    /// <summary>Returns the value of a hexadecimal digit, or -1 for any other character.</summary>
    public static int ParseHexDigit(char c) => c switch
    {
        >= '0' and <= '9' => c - '0',
        >= 'a' and <= 'f' => c - 'a' + 10,
        >= 'A' and <= 'F' => c - 'A' + 10,
        _ => -1,
    };

    readonly int CountCharacters()
    {
        if (!Raw.Contains('\\')) return EscapedLength;

        var count = 0;
        for (var position = Offset; position < End; count++) ReadCharAt(ref position);
        return count;
    }

    readonly int ComputeHash()
    {
        var result = 1;
        for (var position = Offset; position < End;) result = unchecked(result * 33 + ReadCharAt(ref position));
        return result == 0 ? 1 : result;
    }
}
