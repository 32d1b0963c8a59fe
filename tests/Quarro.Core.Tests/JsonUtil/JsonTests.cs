/*
 * Checks the static Json methods, which turn text into plain dictionaries, lists and values and
 * write such objects back as text. Most reading tests go through Deserialize alone or through a
 * round trip with Serialize, so the written form shows what was understood. Broken structure gives
 * null, while malformed numbers and escapes throw. The remaining tests fix the exact output for
 * numbers, characters and layout.
 */
using Quarro.Core.JsonUtil;

namespace Quarro.Core.Tests.JsonUtil;

public class JsonTests
{
    /// <summary>
    /// Stray and missing commas are ignored, and so is text after the value. A repeated key keeps
    /// its first place but takes the last value, an unknown escape such as \q is dropped, and an
    /// unknown word as a member's value becomes null.
    /// </summary>
    [Theory]
    [InlineData("{}", "{}")]
    [InlineData("[,,]", "[]")]
    [InlineData("[1 2]", "[1,2]")]
    [InlineData("{\"a\":1,}", "{\"a\":1}")]
    [InlineData("{\"a\":1,\"b\":0,\"a\":2}", "{\"a\":2,\"b\":0}")]
    [InlineData(" [1.0, 1e3, -0, 007, 0.1, 1.5E-05, 1e15] x", "[1,1000,0,7,0.1,1.5E-05,1E+15]")]
    [InlineData("[true,false,null,\"a\\\"\\\\\\/\\n\\u00e9\\qb\"]", "[true,false,null,\"a\\\"\\\\/\\n\\u00e9b\"]")]
    [InlineData("{\"a\":abc}", "{\"a\":null}")]
    public void Text_is_read_leniently_and_written_strictly(string json, string written) =>
        Assert.Equal(written, Json.Serialize(Json.Deserialize(json)));

    /// <summary>
    /// The result is the same as for the valid text null, so a caller cannot tell the two apart.
    /// Unlike in an object, an unknown word in an array spoils the whole text.
    /// </summary>
    [Theory]
    [InlineData(null), InlineData(""), InlineData("  "), InlineData("TRUE"), InlineData("NaN"), InlineData("\uFEFF{}")]
    [InlineData("{\"a\":1"), InlineData("[1"), InlineData("\"open"), InlineData("{\"a\" 1}"), InlineData("{a:1}"), InlineData("[:"), InlineData("[1:2]"), InlineData("[x]")]
    public void Broken_text_is_read_as_null(string? json) => Assert.Null(Json.Deserialize(json));

    /// <summary>
    /// 9223372036854775808 is long.MaxValue + 1, one more than a long can hold.
    /// </summary>
    [Theory]
    [InlineData("1.2.3", typeof(FormatException)), InlineData("12secret", typeof(FormatException)), InlineData("\"\\u00zz\"", typeof(FormatException))]
    [InlineData("9223372036854775808", typeof(OverflowException)), InlineData("1e999", typeof(OverflowException)), InlineData("\"\\u00", typeof(OverflowException))]
    public void Malformed_numbers_and_escapes_raise_an_error_that_does_not_quote_them(string json, Type kind)
    {
        var error = Assert.Throws(kind, () => Json.Deserialize(json));
        Assert.DoesNotContain("secret", error.Message);
    }

    [Theory]
    [InlineData("["), InlineData("{\"a\":")]
    public void Text_that_is_nested_too_deeply_is_refused(string start)
    {
        // 300,000 levels would exhaust the stack of a recursive parser, and .NET ends the process
        // then instead of raising an exception that can be caught. The depth limit has to hold in
        // IgnoreObject too, which builds no result.
        var endless = string.Concat(Enumerable.Repeat(start, 300_000));
        Assert.Null(Json.Deserialize(endless));
        Assert.Throws<ParseException>(() => new JsonReader(endless, 0).ReadObject());
        Assert.Throws<ParseException>(() => new JsonReader(endless, 0).IgnoreObject());
    }

    [Fact]
    public void Reading_from_a_reader_stops_directly_after_the_value()
    {
        // Reading even one character too many would take it from "rest", which the caller still
        // needs.
        var reader = new StringReader("{\"a\":[1,\"" + new string('x', 200) + "\"]}rest");
        Assert.IsType<Dictionary<string, object?>>(Json.Deserialize(reader));
        Assert.Equal("rest", reader.ReadToEnd());
    }

    [Fact]
    public void Every_kind_of_value_is_written()
    {
        // Doubles are written with 15 significant digits and floats with 7, so 0.1 + 0.2 becomes
        // 0.3 and 16777216f becomes 1.677722E+07. NaN and the infinities have no form in JSON and
        // become null. Characters outside printable ASCII are escaped, the emoji as its two
        // surrogates.
        var values = new object?[]
        {
            null, 'x', DayOfWeek.Friday, 1.0 / 3, 0.1 + 0.2, 3.0, 0.0001, 0.00001, 1e15, 16777216f, 1.50m, ulong.MaxValue, (sbyte)-1,
            double.NaN, float.NegativeInfinity, new HashSet<int> { 1, 2 }, new Dictionary<int, string> { [7] = "\t\"/é\u007f😀" },
        };
        Assert.Equal(
            """[null,"x","Friday",0.333333333333333,0.3,3,0.0001,1E-05,1E+15,1.677722E+07,1.50,18446744073709551615,-1,null,null,[1,2],{"7":"\t\"/\u00e9\u007f\ud83d\ude00"}]""",
            Json.Serialize(values));
    }

    /// <summary>
    /// Only the halves without a partner are replaced; the complete pair between them survives as
    /// two escapes.
    /// </summary>
    [Fact]
    public void Half_a_surrogate_pair_is_written_as_the_replacement_character() =>
        Assert.Equal("""["a\ufffd","\ufffd\ud83d\ude00\"\ufffd"]""", Json.Serialize(new[] { "a\ud83d", "\ude00😀\"\ud83d" }));

    [Fact]
    public void The_readable_layout_breaks_lines_in_objects_only()
    {
        var value = new Dictionary<string, object?> { ["a"] = 1, ["b"] = new object?[] { new Dictionary<string, object?> { ["c"] = true }, 2 } };
        // Only objects add to the indentation: "c" stands inside an object, an array and another
        // object but gets two tabs.
        Assert.Equal("{\n\t\"a\" : 1,\n\t\"b\" : [{\n\t\t\"c\" : true\n\t},2]\n}", Json.SerializeHumanReadable(value));
        Assert.Equal("{\n\n}", new JsonToStringWrapper(new Dictionary<string, object?>()).ToString());
    }

    [Fact]
    public void An_exception_from_a_sequence_that_is_being_written_reaches_the_caller()
    {
        // The exception comes after the first element, when part of the output has already been
        // produced.
        static IEnumerable<int> Failing() { yield return 1; throw new InvalidOperationException(); }
        Assert.Throws<InvalidOperationException>(() => Json.Serialize(new object[] { Failing() }));
    }
}
