/*
 * Turns objects into JSON text inside one growing array rented from the shared pool.
 * SerializeValue chooses the form by runtime type, and the object and array methods call it again
 * for what they contain. Output is added by asking Room for free space, writing into it and then
 * raising length, so Text covers just what has been written. With makeHumanReadable, object
 * members get a line each, indented by depth, while arrays add no line breaks of their own.
 */
using System.Buffers;
using System.Collections;
using System.Globalization;
using Quarro.Core.Util;

namespace Quarro.Core.JsonUtil;

public static partial class Json
{
    /// <summary>
    /// Printable ASCII, from space to tilde, without the quote and the backslash. SerializeString
    /// escapes the rest, so its output is pure ASCII.
    /// </summary>
    static readonly SearchValues<char> unescaped = SearchValues.Create(
        [.. Enumerable.Range(' ', '~' - ' ' + 1).Select(unit => (char)unit).Where(unit => unit is not ('"' or '\\'))]);

    /// <summary>Writes JSON into a pooled buffer. Dispose it after reading the text.</summary>
    internal sealed class Serializer(bool makeHumanReadable = false) : IDisposable
    {
        char[] builder = ArrayPool<char>.Shared.Rent(1024);
        int length;
        /// <summary>
        /// Counts the open objects only, so arrays do not add to the indentation.
        /// </summary>
        int depth;

        public ReadOnlySpan<char> Text => builder.AsSpan(0, length);

        public override string ToString() => Text.ToString();

        public void Dispose()
        {
            ArrayPool<char>.Shared.Return(builder);
            // With the rented array forgotten, a second Dispose cannot return it twice.
            builder = [];
        }

        public void SerializeValue(object? value)
        {
            // The order of the cases matters: a dictionary and a string are also IEnumerable, and
            // would come out as arrays if that case stood before theirs.
            switch (value)
            {
                case null: Append("null"); break;
                case Dictionary<string, object?> members: SerializeObject(members); break;   // the most common types, without boxing
                case List<object?> elements: SerializeArray(elements); break;
                case IDictionary map: SerializeObject(map); break;
                case string text: SerializeString(text); break;
                case IEnumerable sequence: SerializeArray(sequence); break;
                case char character: SerializeString([character]); break;
                case bool truth: Append(truth ? "true" : "false"); break;
                default: SerializeOther(value); break;
            }
        }

        public void SerializeString(ReadOnlySpan<char> text)
        {
            Append('"');
            while (text.IndexOfAnyExcept(unescaped) is >= 0 and var plain)
            {
                Append(text[..plain]);
                text = text[plain..];
                // Both halves of a valid pair are consumed together; otherwise the second would be
                // seen alone and replaced.
                var count = text.Length > 1 && char.IsSurrogatePair(text[0], text[1]) ? 2 : 1;
                Escape(count == 1 && char.IsSurrogate(text[0]) ? '\uFFFD' : text[0]);   // readers reject half of a surrogate pair
                if (count == 2) Escape(text[1]);
                text = text[count..];
            }
            Append(text);
            Append('"');
        }

        void Escape(char character)
        {
            switch (character)
            {
                case '"': Append("\\\""); break;
                case '\\': Append("\\\\"); break;
                case '\b': Append("\\b"); break;
                case '\f': Append("\\f"); break;
                case '\n': Append("\\n"); break;
                case '\r': Append("\\r"); break;
                case '\t': Append("\\t"); break;
                default:
                    Append("\\u");
                    // The cast is needed because a char ignores the format and would be written as
                    // itself; as an int, é gives 00e9.
                    Write((int)character, "x4");
                    break;
            }
        }

        // Infinity and NaN do not exist in JSON, and are written as null.
        void SerializeOther(object value)
        {
            switch (value)
            {
                case double.NaN or double.PositiveInfinity or double.NegativeInfinity:
                case float.NaN or float.PositiveInfinity or float.NegativeInfinity:
                    Append("null");
                    break;
                case double number: NumberText.TryFormat(number, Room(NumberText.MaxLength), out var written); length += written; break;
                case float number: NumberText.TryFormat(number, Room(NumberText.MaxLength), out written); length += written; break;
                case long number: Write(number); break;
                case int number: Write(number); break;
                case uint or ulong or short or ushort or byte or sbyte or decimal: Write((ISpanFormattable)value); break;
                // Takes whatever has no case above, such as enums, which the int case does not
                // match, and writes it as a quoted string.
                default: SerializeString(StringUtil.ToStringInvariant(value)); break;
            }
        }

        void SerializeObject(Dictionary<string, object?> members)
        {
            OpenObject();
            var first = true;
            foreach (var (key, value) in members)
            {
                BeginMember(first, key);
                SerializeValue(value);
                first = false;
            }
            CloseObject();
        }

        void SerializeObject(IDictionary map)
        {
            OpenObject();
            var first = true;
            foreach (DictionaryEntry member in map)
            {
                BeginMember(first, StringUtil.ToStringInvariant(member.Key));
                SerializeValue(member.Value);
                first = false;
            }
            CloseObject();
        }

        void OpenObject()
        {
            Append('{');
            if (makeHumanReadable) Append('\n');
            // Raised after the brace, so that members are indented one level deeper than the line
            // the brace is on; CloseObject lowers it before indenting its own brace.
            depth++;
        }

        void BeginMember(bool first, string key)
        {
            if (!first) Append(makeHumanReadable ? ",\n" : ",");
            if (makeHumanReadable) Tabs();
            SerializeString(key);
            Append(makeHumanReadable ? " : " : ":");
        }

        void CloseObject()
        {
            depth--;
            if (makeHumanReadable)
            {
                Append('\n');
                Tabs();
            }
            Append('}');
        }

        void SerializeArray(List<object?> elements)
        {
            Append('[');
            var first = true;
            foreach (var element in elements)
            {
                if (!first) Append(',');
                SerializeValue(element);
                first = false;
            }
            Append(']');
        }

        void SerializeArray(IEnumerable sequence)
        {
            Append('[');
            var first = true;
            foreach (var element in sequence)
            {
                if (!first) Append(',');
                SerializeValue(element);
                first = false;
            }
            Append(']');
        }

        void Tabs()
        {
            Room(depth)[..depth].Fill('\t');
            length += depth;
        }

        /// <summary>
        /// Room is asked for NumberText.MaxLength because the real length is known only afterwards.
        /// A new caller must not need more characters than that.
        /// </summary>
        void Write<T>(T value, string? format = null) where T : ISpanFormattable
        {
            value.TryFormat(Room(NumberText.MaxLength), out var written, format, CultureInfo.InvariantCulture);
            length += written;
        }

        void Append(char character)
        {
            Room(1)[0] = character;
            length++;
        }

        void Append(ReadOnlySpan<char> text)
        {
            text.CopyTo(Room(text.Length));
            length += text.Length;
        }

        /// <summary>
        /// Returns all the free space, at least wanted characters. The caller must raise length by
        /// what it fills, and use the span before Room is called again, because Grow replaces the
        /// array.
        /// </summary>
        Span<char> Room(int wanted)
        {
            if (builder.Length - length < wanted) Grow(wanted);
            return builder.AsSpan(length);
        }

        /// <summary>
        /// Doubles the array where possible, so that many small appends cause few copies: with 1000
        /// of 1024 used and 100 wanted, it asks for 2048. 2L keeps the doubling from overflowing,
        /// and checked throws when the text would exceed the int range.
        /// </summary>
        void Grow(int wanted)
        {
            var larger = ArrayPool<char>.Shared.Rent(Math.Max(checked(length + wanted), (int)Math.Min(builder.Length * 2L, Array.MaxLength)));
            // The copy comes before the return, since another renter may overwrite a returned
            // array.
            Text.CopyTo(larger);
            ArrayPool<char>.Shared.Return(builder);
            builder = larger;
        }
    }
}
