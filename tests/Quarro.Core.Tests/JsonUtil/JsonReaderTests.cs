/*
 * Checks JsonReader, which moves through a text while the caller asks for the type it expects
 * next, together with JsonString, the string type it returns, and the errors it raises. Most tests
 * build a reader at position 0 through ReaderOf and compare the values or the exception. Reading
 * member by member tolerates misplaced commas, whereas ReadObject, which takes a value of any
 * kind, refuses them.
 */
using Quarro.Core.JsonUtil;

namespace Quarro.Core.Tests.JsonUtil;

public class JsonReaderTests
{
    static JsonReader ReaderOf(string json) => new(json, 0);

    [Fact]
    public void A_record_is_read_member_by_member()
    {
        // The comma before the first member and the missing one before "name" are both tolerated
        // by ReadKey.
        var reader = ReaderOf("""{,"id":9007199254740993,"skip":[{"x":null},-1.5e+3] "name":"A\u0041\\","on":true,"none":null}""");
        var seen = new Dictionary<string, object?>();
        Assert.True(reader.ReadObjectStart());
        // ReadKey returns null at the end of the object, which ends the loop. Each branch has to
        // consume the value of its key, so unknown members go through IgnoreObject; otherwise the
        // next ReadKey would meet a value.
        while (reader.ReadKey() is { } key)
            if (key == "id") seen["id"] = reader.ReadLong();
            else if (key == "name") seen["name"] = reader.ReadString()?.ToString();
            else if (key == "on") seen["on"] = reader.ReadBool();
            else if (key == "none") seen["none"] = reader.ReadInt();
            else reader.IgnoreObject();
        // The id in the text is 2^53 + 1, which a double cannot hold, so ReadLong returns its
        // neighbour 2^53.
        Assert.Equal(new() { ["id"] = 9007199254740992, ["name"] = "AA\\", ["on"] = true, ["none"] = null }, seen);
    }

    [Fact]
    public void Null_is_accepted_in_place_of_every_type()
    {
        // Each of the six calls consumes one null. The two start methods report it as false, which
        // tells the caller that there is nothing to read or close.
        var reader = ReaderOf("null null null null null null ");
        Assert.False(reader.ReadObjectStart());
        Assert.False(reader.ReadArrayStart());
        Assert.Null(reader.ReadDictionary());
        Assert.Null(reader.ReadString());
        Assert.Null(reader.ReadFloat());
        reader.ReadNull();
    }

    /// <summary>
    /// Fractions are cut towards zero and values that are too large become int.MaxValue. The space
    /// added to the text ends the number, because a number that runs up to the end of the text
    /// throws.
    /// </summary>
    [Theory]
    [InlineData("3.99", 3), InlineData("-3.99", -3), InlineData("1e10", int.MaxValue), InlineData("2147483648", int.MaxValue), InlineData("1e+5", 100000)]
    [InlineData("007", 7), InlineData("-", 0), InlineData("0e999", 0)]
    public void Integers_are_truncated_and_limited_to_their_range(string json, int value) => Assert.Equal(value, ReaderOf(json + " ").ReadInt());

    /// <summary>
    /// 2147483648 is int.MaxValue + 1, and 1E400 lies beyond the largest double, so it becomes
    /// infinity instead of an error.
    /// </summary>
    [Theory]
    [InlineData("2147483648", 2147483648.0), InlineData("1e127", 1e127), InlineData("1E400", double.PositiveInfinity), InlineData("-.5", -0.5), InlineData("0.25", 0.25)]
    public void Doubles_beyond_the_range_of_integers_are_read(string json, double value) => Assert.Equal(value, ReaderOf(json + " ").ReadDouble());

    [Theory]
    [InlineData("{\"a\":1,}", "Unexpected token 'ObjectEnd' expected 'String'")]
    [InlineData("{\"a\" 1}", "Unexpected token 'Number' expected 'Colon'")]
    [InlineData("[1,]", "Unexpected token: ArrayEnd")]
    [InlineData("[1 2]", "Unexpected token 'Number' expected 'Comma'")]
    [InlineData("nul!", "Unexpected string when null expected at '0'")]
    [InlineData("12x ", "Unexpected character after number")]
    public void Malformed_text_is_refused(string json, string message) =>
        Assert.Equal(message, Assert.Throws<ParseException>(() => ReaderOf(json).ReadObject()).Message);

    [Fact]
    public void The_error_for_an_unexpected_token_lists_all_expected_ones() =>
        Assert.Equal("Unexpected token 'String' expected 'Null, ObjectBegin'", Assert.Throws<ParseException>(() => ReaderOf("\"x\"").ReadObjectStart()).Message);

    /// <summary>
    /// These errors are not ParseExceptions, so a caller that handles only that type does not catch
    /// them.
    /// </summary>
    [Theory]
    [InlineData("123"), InlineData("\"open"), InlineData("[1"), InlineData("tru"), InlineData("\u20ac")]
    public void Text_that_ends_too_early_throws_an_IndexOutOfRangeException(string json) => Assert.Throws<IndexOutOfRangeException>(() => ReaderOf(json).ReadObject());

    [Fact]
    public void A_copied_reader_reads_ahead_without_moving_the_original()
    {
        var reader = ReaderOf("[1,2]");
        reader.ReadArrayStart();
        Assert.Equal([1.0, 2.0], new JsonReader(ReaderOf("[1,2]")).ReadList()!);
        // The copy starts behind the opening bracket, where the original stands, and skips the 1
        // that the original still returns afterwards.
        var ahead = new JsonReader(reader);
        ahead.IgnoreObject();
        Assert.Equal(1, reader.ReadInt());
    }

    [Fact]
    public void A_JsonString_is_compared_unescaped_with_a_string_and_escaped_with_another_JsonString()
    {
        var escaped = new JsonString("\\u0041");
        Assert.True(escaped == "A" && "A" == escaped && escaped != "AB" && escaped != "");
        // Two JsonStrings are compared by their raw text, so the escaped and the plain A differ
        // although both equal the string "A". Their hash codes agree all the same.
        Assert.False(escaped == new JsonString("A"));
        Assert.Equal(new JsonString("A").GetHashCode(), escaped.GetHashCode());
        Assert.Equal(new JsonString("xAy", 1, 1), new JsonString("A"));
        Assert.Equal((1, 6), (escaped.Length, escaped.EscapedLength));
    }

    [Fact]
    public void Error_messages_contain_the_position_but_no_secrets_from_the_text()
    {
        // Index 4 is the d. Line and column count from zero, and the line break is shown as a
        // space in the context.
        var location = TextLocation.Create("ab\ncd", 0, 4, 32);
        Assert.Equal((1, 1, "(1,1) ab c^d"), (location.Column, location.Line, location.ToString()));

        var error = Assert.Throws<ParseException>(() => ReaderOf("[\"my long password\" 1]").ReadList());
        Assert.DoesNotContain("password", error.ToString());
        // Location.Context does hold the text around the error, so code that logs it writes out
        // what ToString leaves out.
        Assert.Equal(("1", "[\"my long password\" 1^]"), (error.LastToken, error.Location.Context));

        var escape = Assert.Throws<ArgumentException>(() => new JsonString("my long password \\q").ToString());
        Assert.StartsWith("Invalid escape sequence 'q' at pos 18.  String: ", escape.Message);
        Assert.DoesNotContain("password", escape.Message);
    }
}
