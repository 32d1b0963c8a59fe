using Quarro.Core.JsonUtil;

namespace Quarro.Core.Tests.JsonUtil;

public class JsonReaderTests
{
    static JsonReader Over(string json) => new(json, 0);

    [Fact]
    public void A_record_is_read_member_by_member()
    {
        var reader = Over("""{,"id":9007199254740993,"skip":[{"x":null},-1.5e+3] "name":"A\u0041\\","on":true,"none":null}""");
        var seen = new Dictionary<string, object?>();
        Assert.True(reader.ReadObjectStart());
        while (reader.ReadKey() is { } key)
            if (key == "id") seen["id"] = reader.ReadLong();
            else if (key == "name") seen["name"] = reader.ReadString()?.ToString();
            else if (key == "on") seen["on"] = reader.ReadBool();
            else if (key == "none") seen["none"] = reader.ReadInt();
            else reader.IgnoreObject();
        Assert.Equal(new() { ["id"] = 9007199254740992, ["name"] = "AA\\", ["on"] = true, ["none"] = null }, seen);
    }

    [Fact]
    public void Null_stands_for_every_kind()
    {
        var reader = Over("null null null null null null ");
        Assert.False(reader.ReadObjectStart());
        Assert.False(reader.ReadArrayStart());
        Assert.Null(reader.ReadDictionary());
        Assert.Null(reader.ReadString());
        Assert.Null(reader.ReadFloat());
        reader.ReadNull();
    }

    [Theory]
    [InlineData("3.99", 3), InlineData("-3.99", -3), InlineData("1e10", int.MaxValue), InlineData("2147483648", int.MaxValue), InlineData("1e+5", 100000)]
    [InlineData("007", 7), InlineData("-", 0), InlineData("0e999", 0)]
    public void Integers_are_cut_to_fit(string json, int value) => Assert.Equal(value, Over(json + " ").ReadInt());

    [Theory]
    [InlineData("2147483648", 2147483648.0), InlineData("1e127", 1e127), InlineData("1E400", double.PositiveInfinity), InlineData("-.5", -0.5), InlineData("0.25", 0.25)]
    public void Doubles_keep_their_size(string json, double value) => Assert.Equal(value, Over(json + " ").ReadDouble());

    [Theory]
    [InlineData("{\"a\":1,}", "Unexpected token 'ObjectEnd' expected 'String'")]
    [InlineData("{\"a\" 1}", "Unexpected token 'Number' expected 'Colon'")]
    [InlineData("[1,]", "Unexpected token: ArrayEnd")]
    [InlineData("[1 2]", "Unexpected token 'Number' expected 'Comma'")]
    [InlineData("nul!", "Unexpected string when null expected at '0'")]
    [InlineData("12x ", "Unexpected character after number")]
    public void Malformed_text_is_refused(string json, string message) =>
        Assert.Equal(message, Assert.Throws<ParseException>(() => Over(json).ReadObject()).Message);

    [Fact]
    public void An_unexpected_kind_names_all_that_were_expected() =>
        Assert.Equal("Unexpected token 'String' expected 'Null, ObjectBegin'", Assert.Throws<ParseException>(() => Over("\"x\"").ReadObjectStart()).Message);

    [Theory]
    [InlineData("123"), InlineData("\"open"), InlineData("[1"), InlineData("tru"), InlineData("\u20ac")]
    public void Text_that_ends_too_early_is_out_of_range(string json) => Assert.Throws<IndexOutOfRangeException>(() => Over(json).ReadObject());

    [Fact]
    public void A_copy_looks_ahead()
    {
        var reader = Over("[1,2]");
        reader.ReadArrayStart();
        Assert.Equal([1.0, 2.0], new JsonReader(Over("[1,2]")).ReadList()!);
        var ahead = new JsonReader(reader);
        ahead.IgnoreObject();
        Assert.Equal(1, reader.ReadInt());
    }

    [Fact]
    public void Strings_compare_by_what_they_mean_with_texts_and_as_written_with_each_other()
    {
        var escaped = new JsonString("\\u0041");
        Assert.True(escaped == "A" && "A" == escaped && escaped != "AB" && escaped != "");
        Assert.False(escaped == new JsonString("A"));
        Assert.Equal(new JsonString("A").GetHashCode(), escaped.GetHashCode());
        Assert.Equal(new JsonString("xAy", 1, 1), new JsonString("A"));
        Assert.Equal((1, 6), (escaped.Length, escaped.EscapedLength));
    }

    [Fact]
    public void Errors_show_the_place_but_not_the_secret_around_it()
    {
        var location = TextLocation.Create("ab\ncd", 0, 4, 32);
        Assert.Equal((1, 1, "(1,1) ab c^d"), (location.Column, location.Line, location.ToString()));

        var error = Assert.Throws<ParseException>(() => Over("[\"my long password\" 1]").ReadList());
        Assert.DoesNotContain("password", error.ToString());
        Assert.Equal(("1", "[\"my long password\" 1^]"), (error.LastToken, error.Location.Context));

        var escape = Assert.Throws<ArgumentException>(() => new JsonString("my long password \\q").ToString());
        Assert.StartsWith("Invalid escape sequence 'q' at pos 18.  String: ", escape.Message);
        Assert.DoesNotContain("password", escape.Message);
    }
}
