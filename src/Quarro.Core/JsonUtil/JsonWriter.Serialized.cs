/*
 * Puts ready-made JSON into the writer's output, as a whole value or as a piece that opens or
 * closes groups. WriteSerialized deals with blank text, lets BeforeValue write a pending comma,
 * and has SerializedText walk the text once, token by token. Each token is judged by the last
 * character written and by the writer's own groups, so nesting carries over from earlier calls and
 * into later ones. Blanks between tokens are dropped, and line breaks follow PrettyPrint instead.
 */
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Text;

namespace Quarro.Core.JsonUtil;

// Writes text that is JSON already: checks and copies it in one pass, without parsing it into objects.
public partial class JsonWriter
{
    public virtual void WriteSerialized(string str)
    {
        Require(str);
        if (PassBlank(IsBlank(str))) return;

        BeforeSerialized();
        new SerializedText(this, str).Copy();
        AfterValue();
    }

    public virtual void WriteSerialized(StringBuilder sb, bool validate)
    {
        Require(sb);
        if (validate)
        {
            WriteSerialized(sb.ToString());
            return;
        }
        if (PassBlank(IsBlank(sb))) return;

        // Without validation the text goes out as it stands: its brackets are not entered in
        // groups and it gets no new indentation, so it has to be balanced in itself.
        BeforeSerialized();
        mWriter.Write(sb);
        AfterValue();
    }

    // Returns whether the text is blank and can be skipped. After a key, writes null in its place.
    bool PassBlank(bool isBlank)
    {
        if (isBlank && objectKeyWritten) WriteNull();
        return isBlank;
    }

    // Allows the text to follow without a key, because it may contain its own keys.
    void BeforeSerialized()
    {
        objectKeyWritten = true;
        BeforeValue();
    }

    static bool IsBlank(StringBuilder text)
    {
        foreach (var chunk in text.GetChunks())
            if (!IsBlank(chunk.Span)) return false;
        return true;
    }

    /// <summary>
    /// True for empty text too, so PutSerialized("a", "") writes "a":null.
    /// </summary>
    static bool IsBlank(ReadOnlySpan<char> text) => !text.ContainsAnyExcept(" \t\r\n");

    /// <summary>Checks and copies one text. Its brackets open and close groups of the writer.</summary>
    sealed class SerializedText(JsonWriter writer, string text)
    {
        /// <summary>
        /// The last character written. Blanks in the text do not change it, so "1 2" still fails at
        /// the 2. The initial space means that nothing has been written yet.
        /// </summary>
        char previous = ' ';
        /// <summary>
        /// Each token method must leave this on the last character of its token, because the loop
        /// in Copy steps past it.
        /// </summary>
        int index;

        /// <summary>
        /// True when a value has just ended, so that Open, CopyNumber and CopyString refuse to
        /// start another one without a comma. The e is the end of true and false, the l that of
        /// null.
        /// </summary>
        bool EndsValue => previous is '"' or ']' or '}' or 'e' or 'l' || char.IsAsciiDigit(previous);

        public void Copy()
        {
            for (; index < text.Length; index++)
                switch (text[index])
                {
                    case ' ' or '\t' or '\n' or '\r': break;
                    case '[': Open(GroupType.Array, "array"); break;
                    case '{': Open(GroupType.Object, "object"); break;
                    case ']': Close(GroupType.Array, "array"); break;
                    case '}': Close(GroupType.Object, "object"); break;
                    case '"': CopyString(); break;
                    case ',': CopyComma(); break;
                    case ':': CopyColon(); break;
                    case '-' or (>= '0' and <= '9'): CopyNumber(); break;
                    case 't': CopyWord("true"); break;
                    case 'f': CopyWord("false"); break;
                    case 'n': CopyWord("null"); break;
                    default: Fail($"Unexpected character '{text[index]}' in serialized JSON string at index {index}."); break;
                }
            // The writer itself puts a comma before the next item, so one at the end would be
            // doubled.
            if (previous == ',') Fail($"Ending comma in serialized JSON string.");
        }

        void Open(GroupType group, string name)
        {
            if (EndsValue) Fail($"Unexpected {name} start in serialized JSON string at index {index}.");
            Take();
            writer.groups.Push(group);
            writer.EmitNewline(writer.groups.Count);
        }

        void Close(GroupType group, string name)
        {
            // An opening bracket as the previous character is allowed, which lets empty groups
            // through. The popped group may have been opened by an earlier call on the writer.
            if (!writer.groups.TryPop(out var open) || open != group || previous is ':' or ',')
                Fail($"Serialized JSON string will unexpectedly terminate an {name} at index {index}.");
            writer.EmitNewline(writer.groups.Count);
            Take();
        }

        void CopyComma()
        {
            if (!EndsValue) Fail($"Unexpected comma in serialized JSON string at index {index}.");
            Take();
            writer.EmitNewline(writer.groups.Count);
        }

        void CopyColon()
        {
            // A key is a string before the colon, and the innermost group, if one is open, has to
            // be an object.
            if (previous != '"' || (writer.groups.TryPeek(out var open) && open != GroupType.Object))
                Fail($"Unexpected colon not after a string terminator for an object key at index {index}.");
            Take();
        }

        void CopyWord(string word)
        {
            if (!text.AsSpan(index).StartsWith(word)) Fail($"Unexpected token in serialized JSON string at index {index}.");
            writer.mWriter.Write(word);
            previous = word[^1];
            index += word.Length - 1;
        }

        void CopyNumber()
        {
            if (EndsValue) Fail($"Unexpected number start {text[index]} in serialized json string at index {index}.");
            bool hasPoint = false, hasExponent = false;
            // Take writes the first character, and then each later one once the switch has
            // accepted it, so previous is the character before next. In 1e-5 the minus passes
            // because previous is e.
            for (Take(); index + 1 < text.Length; Take())
            {
                var next = text[++index];
                switch (next)
                {
                    case >= '0' and <= '9': break;
                    case ' ' or '\t' or '\n' or '\r' or ',' or ']' or '}':
                        // Steps back so that Copy handles the character that ended the number: for
                        // "12," the index returns from the comma to the 2.
                        index--;
                        return;
                    case 'e' or 'E':
                        if (hasExponent) Fail($"Serialized JSON string has a number with multiple exponents at index {index}.");
                        hasExponent = true;
                        break;
                    case '+' or '-':
                        if (previous is not ('e' or 'E'))
                            Fail($"Serialized json string has {next} not at beginning or immediately after exponent at index {index}.");
                        break;
                    case '.':
                        if (hasPoint || hasExponent) Fail($"Serialized json string has an unexpected decimal at index {index}.");
                        hasPoint = true;
                        break;
                    default: Fail($"Unexpected character {next} in serialized JSON string at index {index}."); break;
                }
            }
        }

        void CopyString()
        {
            if (EndsValue) Fail($"Unexpected string start in serialized json string at index {index}.");
            // Nothing is written until the closing quote is found; then the string is copied in
            // one go, with its quotes and escapes unchanged.
            var start = index++;
            for (; index < text.Length && text[index] != '"'; index++)
                if (text[index] == '\\') PassEscape();
                else if (text[index] < ' ')
                    Fail($"Unescaped control character {(int)text[index]} found in JSON string at index {index}.");
            // A backslash at the very end of the text leaves index one above the length, hence >=
            // and not ==.
            if (index >= text.Length) Fail($"String unterminated in serialized JSON string.");

            writer.mWriter.Write(text.AsSpan(start, index + 1 - start));
            previous = '"';
        }

        void PassEscape()
        {
            if (++index == text.Length) return;
            if (!"\"\\/bfnrtu".Contains(text[index]))
                Fail($"Unexpected escape sequence \\{text[index]} in JSON string at index {index - 1}.");
            if (text[index] != 'u') return;

            if (index + 5 >= text.Length) Fail($"Unexpected end of string where hex digit is expected in serialized JSON string at index {index}.");
            for (var digit = index + 1; digit <= index + 4; digit++)
                if (!char.IsAsciiHexDigit(text[digit]))
                    Fail($"Unexpected character {text[digit]} where hex digit expected in serialized JSON string at index {digit}.");
            index += 4;
        }

        /// <summary>
        /// Writes the current character and remembers it; index stays where it is.
        /// </summary>
        void Take() => writer.mWriter.Write(previous = text[index]);

        // The message shows only the characters around the error, because the text may contain secrets.
        [DoesNotReturn]
        void Fail(FormattableString message) => throw new ArgumentException(
            message.ToString(CultureInfo.InvariantCulture) + "  String: " + TextLocation.Around(text, index));
    }
}
