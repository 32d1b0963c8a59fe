/*
 * Checks JsonFragment, which builds JSON text from a sequence of calls and adds commas, colons and
 * indentation itself. It keeps track of the open objects and arrays, so a call that does not fit
 * the current place throws InvalidOperationException. Text that is already serialized can be put
 * in as well; it is checked first and a fault raises ArgumentException with the index. The last
 * test uses the patch operations, which are parsed from text and written back through ToJson.
 */
using System.Text;
using Quarro.Core.JsonUtil;

namespace Quarro.Core.Tests.JsonUtil;

public class JsonWriterTests
{
    /// <summary>
    /// Hands a new fragment to the given calls and returns its text, so a test has only to list the
    /// calls.
    /// </summary>
    static string JsonWrittenBy(Action<JsonFragment> write, bool pretty = false)
    {
        var json = new JsonFragment(pretty);
        write(json);
        return json.ToString();
    }

    /// <summary>
    /// Writes an object with a plain member and an array. Put writes key and value in one call,
    /// while ObjectKey leaves the value to the next call, here ArrayBegin.
    /// </summary>
    static void Sample(JsonFragment json)
    {
        json.ObjectBegin();
        json.Put("a", 1);
        json.ObjectKey("b");
        json.ArrayBegin();
        json.Write(true);
        json.WriteNull();
        json.ArrayEnd();
        json.ObjectEnd();
    }

    [Fact]
    public void Objects_and_arrays_get_their_separators_and_indentation()
    {
        Assert.Equal("{\"a\":1,\"b\":[true,null]}", JsonWrittenBy(Sample));
        Assert.Equal("{\n\t\"a\":1,\n\t\"b\":[\n\t\ttrue,\n\t\tnull\n\t]\n}", JsonWrittenBy(Sample, pretty: true));
        // Serialized text takes on the layout of the fragment that receives it, so compact and
        // indented text can be converted into each other in both directions.
        Assert.Equal(JsonWrittenBy(Sample), new JsonFragment(JsonWrittenBy(Sample, pretty: true), false).ToString());
        Assert.Equal(JsonWrittenBy(Sample, pretty: true), new JsonFragment(JsonWrittenBy(Sample), true).ToString());
    }

    /// <summary>
    /// Values written without an open array are still separated by commas. Doubles get 15
    /// significant digits and floats 7, as with Json.Serialize, but é stays as it is here instead
    /// of being escaped.
    /// </summary>
    [Fact]
    public void Numbers_and_strings_are_written_independently_of_the_culture() => Assert.Equal(
        "-5,1E+15,0.3,1E-05,1.677722E+07,null,null,\"a\\\"\\\\\\n\\u0001\\u007F/é\",null",
        JsonWrittenBy(json =>
        {
            json.Write(-5);
            json.Write(1e15);
            json.Write(0.1 + 0.2);
            json.Write(0.00001);
            json.Write(16777216f);
            json.Write(double.NaN);
            json.Write(float.PositiveInfinity);
            json.Write("a\"\\\n\u0001\u007F/é");
            json.Write((string?)null);
        }));

    /// <summary>
    /// Each entry pairs the expected message with the calls that cause it. In the second one the
    /// key "a" is used up by the inner object, which then needs a key of its own before a value.
    /// </summary>
    public static TheoryData<string, Action<JsonFragment>> Misplaced => new()
    {
        { "Attempted to write a value when an object key was expected.", json => { json.ObjectBegin(); json.Write(1); } },
        { "Attempted to write a value when an object key was expected.", json => { json.ObjectBegin(); json.ObjectKey("a"); json.ObjectBegin(); json.Write(1); } },
        { "Attempted to end an array while not in an array.", json => json.ArrayEnd() },
        { "Attempted to end an array while inside an object.", json => { json.ObjectBegin(); json.ArrayEnd(); } },
        { "Attempted to end an object while not in an object.", json => json.ObjectEnd() },
        { "Attempted to end an object while inside an array.", json => { json.ArrayBegin(); json.ObjectEnd(); } },
    };

    /// <summary>
    /// Delegates cannot be serialized for test discovery, so the cases are enumerated only when the
    /// test runs.
    /// </summary>
    [Theory, MemberData(nameof(Misplaced), DisableDiscoveryEnumeration = true)]
    public void Calls_in_the_wrong_order_are_refused(string message, Action<JsonFragment> write) =>
        Assert.Equal(message, Assert.Throws<InvalidOperationException>(() => JsonWrittenBy(write)).Message);

    /// <summary>
    /// The index counts from zero and normally names the character that does not fit: in {"a":1,}
    /// the closing brace is at 7. For a broken word it is the start of the word, for an unknown
    /// escape the backslash, and for an escape cut off by the end of the text the u. StartsWith
    /// leaves open what follows "String: ".
    /// </summary>
    [Theory]
    [InlineData("{\"a\":1,}", "Serialized JSON string will unexpectedly terminate an object at index 7.")]
    [InlineData("[1 2]", "Unexpected number start 2 in serialized json string at index 3.")]
    [InlineData("[1}", "Serialized JSON string will unexpectedly terminate an object at index 2.")]
    [InlineData("1.5e3.2", "Serialized json string has an unexpected decimal at index 5.")]
    [InlineData("1+2", "Serialized json string has + not at beginning or immediately after exponent at index 1.")]
    [InlineData("1e2e3", "Serialized JSON string has a number with multiple exponents at index 3.")]
    [InlineData("[,1]", "Unexpected comma in serialized JSON string at index 1.")]
    [InlineData("[\"a\":1]", "Unexpected colon not after a string terminator for an object key at index 4.")]
    [InlineData("\"a\"\"b\"", "Unexpected string start in serialized json string at index 3.")]
    [InlineData("1[", "Unexpected character [ in serialized JSON string at index 1.")]
    [InlineData("{}[", "Unexpected array start in serialized JSON string at index 2.")]
    [InlineData("tru", "Unexpected token in serialized JSON string at index 0.")]
    [InlineData("what", "Unexpected character 'w' in serialized JSON string at index 0.")]
    [InlineData("\"\\q\"", "Unexpected escape sequence \\q in JSON string at index 1.")]
    [InlineData("\"\\u00x0\"", "Unexpected character x where hex digit expected in serialized JSON string at index 5.")]
    [InlineData("\"\\u00", "Unexpected end of string where hex digit is expected in serialized JSON string at index 2.")]
    [InlineData("\"a\tb\"", "Unescaped control character 9 found in JSON string at index 2.")]
    [InlineData("\"open", "String unterminated in serialized JSON string.")]
    [InlineData("1,", "Ending comma in serialized JSON string.")]
    public void Broken_serialized_text_is_refused(string json, string message) =>
        Assert.StartsWith(message + "  String: ", Assert.Throws<ArgumentException>(() => new JsonFragment(json, false)).Message);

    /// <summary>
    /// The last case is a list of members without braces. It counts as valid because it can be
    /// written into an open object.
    /// </summary>
    [Theory]
    [InlineData("1e+5"), InlineData("\"a\\\\d\\u00e9\""), InlineData("[{\"a\":[-1.5,null]},false]"), InlineData("\"a\":1,\"b\":2")]
    public void Valid_serialized_text_is_copied_unchanged(string json) => Assert.Equal(json, new JsonFragment(json, false).ToString());

    [Fact]
    public void Serialized_members_can_be_written_directly_into_an_object() => Assert.Equal(
        "{\"a\":1,\"b\":2,\"c\":[1,2]}",
        JsonWrittenBy(json =>
        {
            json.ObjectBegin();
            // The members join the open object as if written by Put: the spaces are dropped, and
            // the comma before "c" is added by the next call.
            json.WriteSerialized("\"a\": 1, \"b\": 2");
            json.PutSerialized("c", "[1, 2]");
            json.ObjectEnd();
        }));

    /// <summary>
    /// A key must be followed by a value, so empty content becomes null there. In all other places
    /// it leaves no trace, not even a comma, which is why the 1 follows the object directly.
    /// </summary>
    [Fact]
    public void Empty_text_and_empty_fragments_write_nothing_except_null_after_a_key() => Assert.Equal(
        "[{\"a\":null,\"b\":null},1]",
        JsonWrittenBy(json =>
        {
            json.ArrayBegin();
            json.WriteSerialized(" ");
            json.ObjectBegin();
            json.PutSerialized("a", "");
            json.Put("b", new JsonFragment());
            // Without validation the text is not checked, so the caller has to make sure that it
            // is correct JSON.
            json.WriteSerialized(new StringBuilder(), validate: false);
            json.ObjectEnd();
            json.Write(new JsonFragment());
            json.Write(1);
            json.WriteSerialized("");
            json.ArrayEnd();
        }));

    [Fact]
    public void Fragments_are_equal_when_their_texts_are()
    {
        var (one, other) = (new JsonFragment("[1]", false), new JsonFragment("[1]", false));
        Assert.True(one.Equals(other) && one.GetHashCode() == other.GetHashCode());
        // A string is never equal to a fragment, even if it holds the same text.
        Assert.False(one.Equals((object)"[1]"));
        Assert.False(one.Equals(new JsonFragment("[2]", false)));
    }

    [Fact]
    public void A_patch_document_is_unchanged_after_reading_and_writing_it()
    {
        // Contains each of the six operations once. The members are in the order in which ToJson
        // writes them, as otherwise the texts would differ after the round trip.
        const string patch = """[{"op":"add","path":"/a","value":{"b":[1,true,null]}},{"op":"remove","path":"/b"},{"op":"move","from":"/c","path":"/d"},{"op":"copy","from":"/c","path":"/e"},{"op":"replace","path":"/f","value":"x"},{"op":"test","path":"/g","value":0.5}]""";
        Assert.Equal(patch, JsonPatchOperationUtil.ToJson(JsonPatchOperationUtil.Parse(patch)!).ToString());

        // When reading, the order of the members does not matter and unknown ones are skipped with
        // their nested content.
        var loose = Assert.Single(JsonPatchOperationUtil.Parse("""[{"path":"/a","op":"remove","extra":[1,{"x":2}]}]""")!);
        Assert.Equal("/a", Assert.IsType<JsonPatchOperationRemove>(loose).Path);
        // Operation names are case-sensitive, so "Add" is not "add".
        Assert.Equal("Unexpected operation type: Add", Assert.Throws<Exception>(() => JsonPatchOperationUtil.Parse("""[{"path":"/a","op":"Add"}]""")).Message);
        Assert.Null(JsonPatchOperationUtil.Parse("null"));
        // A null in the list stays as a null element, so code that walks the operations has to
        // expect it.
        Assert.Equal([null], JsonPatchOperationUtil.Parse("[null]")!);
    }
}
