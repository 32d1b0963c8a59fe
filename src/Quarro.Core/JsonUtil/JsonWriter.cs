/*
 * Writes JSON token by token straight to the text writer, keeping only the open groups and two
 * flags in memory. A value passes through BeforeValue, which rejects it where a key is due and
 * writes a pending comma, and ends with AfterValue, which makes the next item ask for a comma.
 * Begin and End do the same around a group, whose contents are written by the calls between them.
 * With PrettyPrint, line breaks follow opening brackets and commas and precede closing brackets.
 */
using System.Buffers;
using System.Diagnostics.CodeAnalysis;
using System.Globalization;
using System.Runtime.CompilerServices;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Core.JsonUtil;

/// <summary>
/// Writes JSON to a text writer, which it does not dispose. Adds the commas, and throws when a call is not allowed at its place, such as a
/// value without a key inside an object, or an end without a start.
/// </summary>
public partial class JsonWriter : IJsonWriter
{
    enum GroupType { Array, Object }

    /// <summary>
    /// The quote, the backslash and the control characters, which are 0 to 1F and 7F to 9F in
    /// hexadecimal. Other characters, é among them, are written unchanged.
    /// </summary>
    static readonly SearchValues<char> escaped = SearchValues.Create(
        ['"', '\\', .. Enumerable.Range(0, 0xA0).Select(code => (char)code).Where(char.IsControl)]);

    readonly TextWriter mWriter;
    /// <summary>
    /// The open groups, innermost on top. The count sets the indentation, and serialized text
    /// pushes and pops here too.
    /// </summary>
    readonly Stack<GroupType> groups = new(10);
    bool comma;              // the next item needs a comma before it
    bool objectKeyWritten;   // inside an object, the next item may be a value

    public JsonWriter(TextWriter writer, bool prettyPrint)
    {
        Preconditions.NotNull(writer);
        mWriter = writer;
        PrettyPrint = prettyPrint;
    }

    public bool PrettyPrint { get; set; }

    /// <summary>One level of indentation.</summary>
    public string TabString { get; set; } = "\t";

    public virtual void WriteNull() => WriteWord("null");

    public virtual void Write(bool b) => WriteWord(b ? "true" : "false");

    /// <summary>
    /// Goes through the virtual long overload, so an override of that one sees ints as well.
    /// </summary>
    public virtual void Write(int i) => Write((long)i);

    public virtual void Write(long l)
    {
        Span<char> digits = stackalloc char[NumberText.MaxLength];
        l.TryFormat(digits, out var length, provider: CultureInfo.InvariantCulture);
        WriteWord(digits[..length]);
    }

    /// <summary>
    /// JSON has no NaN or infinity, so null is written for them, whatever was formatted. The double
    /// overload does the same.
    /// </summary>
    public virtual void Write(float f)
    {
        Span<char> digits = stackalloc char[NumberText.MaxLength];
        NumberText.TryFormat(f, digits, out var length);
        WriteWord(float.IsFinite(f) ? digits[..length] : "null");
    }

    public virtual void Write(double d)
    {
        Span<char> digits = stackalloc char[NumberText.MaxLength];
        NumberText.TryFormat(d, digits, out var length);
        WriteWord(double.IsFinite(d) ? digits[..length] : "null");
    }

    public virtual void Write(string? str)
    {
        if (str is null)
        {
            WriteNull();
            return;
        }

        BeforeValue();
        WriteStringEscaped(str);
        AfterValue();
    }

    /// <summary>
    /// The Put methods write the key and then call the matching virtual writer, so a null string or
    /// a number that is not finite gives null after the key.
    /// </summary>
    public virtual void PutNull(string key) { ObjectKey(key); WriteNull(); }
    public virtual void Put(string key, bool b) { ObjectKey(key); Write(b); }
    public virtual void Put(string key, int i) { ObjectKey(key); Write(i); }
    public virtual void Put(string key, long l) { ObjectKey(key); Write(l); }
    public virtual void Put(string key, float f) { ObjectKey(key); Write(f); }
    public virtual void Put(string key, double d) { ObjectKey(key); Write(d); }
    public virtual void Put(string key, string? str) { ObjectKey(key); Write(str); }
    public virtual void PutSerialized(string key, string str) { ObjectKey(key); WriteSerialized(str); }

    public virtual void ArrayBegin(int length = 0) => Begin(GroupType.Array, '[');

    public virtual void ArrayEnd() => End(
        GroupType.Array, ']', "Attempted to end an array while not in an array.", "Attempted to end an array while inside an object.");

    public virtual void ObjectBegin(int length = 0) => Begin(GroupType.Object, '{');

    public virtual void ObjectEnd() => End(
        GroupType.Object, '}', "Attempted to end an object while not in an object.", "Attempted to end an object while inside an array.");

    public virtual void ObjectKey(string str)
    {
        Require(str);
        // Set before BeforeValue, which would otherwise reject the key itself inside an object. It
        // stays set until the value is written, and no comma comes between the two because
        // BeforeValue has just cleared that flag.
        objectKeyWritten = true;
        BeforeValue();
        WriteStringEscaped(str);
        mWriter.Write(':');
    }

    // Also logs the missing argument as a failed precondition.
    static void Require([NotNull] object? argument, [CallerArgumentExpression(nameof(argument))] string? name = null)
    {
        if (!Preconditions.NotNull(argument)) throw new ArgumentNullException(name);
    }

    /// <summary>
    /// Writes the word without quotes or escapes, so callers must pass a complete JSON literal.
    /// </summary>
    void WriteWord(ReadOnlySpan<char> word)
    {
        BeforeValue();
        mWriter.Write(word);
        AfterValue();
    }

    void Begin(GroupType group, char start)
    {
        BeforeValue();
        mWriter.Write(start);
        // A key written before the group belongs to the group itself; a value inside a new object
        // needs its own key.
        objectKeyWritten = false;
        groups.Push(group);
        EmitNewline(groups.Count);
    }

    void End(GroupType group, char end, string nothingOpen, string otherOpen)
    {
        if (!groups.TryPop(out var open)) throw new InvalidOperationException(nothingOpen);
        if (open != group) throw new InvalidOperationException(otherOpen);

        // The group is popped by now, so the closing bracket is indented one level less than the
        // contents.
        EmitNewline(groups.Count);
        mWriter.Write(end);
        AfterValue();
    }

    /// <summary>
    /// For 1 and 2 in an array, the first call finds comma unset and writes nothing, AfterValue
    /// sets it, and the second call writes the comma. With no group open, values are accepted
    /// without a key.
    /// </summary>
    void BeforeValue()
    {
        if (!objectKeyWritten && groups.TryPeek(out var open) && open == GroupType.Object)
            throw new InvalidOperationException("Attempted to write a value when an object key was expected.");

        if (comma)
        {
            mWriter.Write(',');
            EmitNewline(groups.Count);
        }
        comma = false;
    }

    void AfterValue() => (objectKeyWritten, comma) = (false, true);

    void EmitNewline(int indent)
    {
        if (!PrettyPrint) return;

        mWriter.Write('\n');
        for (var i = 0; i < indent; i++) mWriter.Write(TabString);
    }

    void WriteStringEscaped(string str)
    {
        mWriter.Write('"');
        var rest = str.AsSpan();
        // Copies runs without escapes whole: for a"b, plain is 1, so a is written, then \", and b
        // remains for the last run.
        while (rest.IndexOfAny(escaped) is >= 0 and var plain)
        {
            mWriter.Write(rest[..plain]);
            WriteEscaped(rest[plain]);
            rest = rest[(plain + 1)..];
        }
        mWriter.Write(rest);
        mWriter.Write('"');
    }

    void WriteEscaped(char character)
    {
        switch (character)
        {
            case '\b': mWriter.Write("\\b"); break;
            case '\t': mWriter.Write("\\t"); break;
            case '\n': mWriter.Write("\\n"); break;
            case '\f': mWriter.Write("\\f"); break;
            case '\r': mWriter.Write("\\r"); break;
            case '"': mWriter.Write("\\\""); break;
            case '\\': mWriter.Write("\\\\"); break;
            default: mWriter.Write(FormattableString.Invariant($"\\u{(int)character:X4}")); break;
        }
    }
}
