/*
 * Checks how player ids, errors, items and loosely typed data are turned into JSON and back. Most
 * tests go through JsonUtils and so cover its settings too, while a few hand a single converter to
 * JsonConvert directly. Items are written as ids only, so reading them relies on the
 * ModelDatabase, which Coin fills.
 */
using Newtonsoft.Json;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Util.Json;

namespace Tallowmere.Tests.Util.Json;

public class JsonConverterTests : GameTest
{
    /// <summary>
    /// None has the value 0 and is what an unknown name turns into, although Lost is declared
    /// before it.
    /// </summary>
    enum Fault { Lost = -1, None = 0, Late = 1 }

    static T? Read<T>(string json) => JsonUtils.DeserializeFromString<T>(json);

    static string Write(object? value) => JsonUtils.SerializeAsString(value);

    /// <summary>
    /// Registers the item, because reading finds it by its id; an id that isn't registered has no
    /// item to return.
    /// </summary>
    static Item Coin()
    {
        var coin = new Item { ModelId = "e_item_coin" };
        ModelDatabase.AddModel(coin);
        return coin;
    }

    [Theory]
    [InlineData("42", 42)]
    [InlineData("\"42\"", 42)]
    [InlineData("\"-5\"", 0)]
    [InlineData("0", 0)]
    [InlineData("\"abc\"", 0)]
    [InlineData("true", 0)]
    [InlineData("""{"a":[7]}""", 0)]
    public void Player_ids_are_read_from_digits_and_anything_else_becomes_the_empty_id(string json, long expected)
    {
        Assert.Equal(expected, Read<Pid>(json).Value);
        // The nullable form gives null where the plain form gives the empty id, so an expected 0
        // stands for null here.
        Assert.Equal(expected == 0 ? null : expected, Read<Pid?>(json)?.Value);
        Assert.Equal([expected, 8], Read<List<Pid>>($"[{json},8]")!.Select(static id => id.Value));   // the element after it is also read correctly
    }

    [Fact]
    public void Player_ids_are_written_as_texts()
    {
        Assert.Equal("\"123\"", Write(new Pid(123)));
        // A member without an id is left out entirely instead of being written as null.
        Assert.Equal("""{"A":"5"}""", Write(new { A = (Pid?)new Pid(5), B = (Pid?)null }));
        Assert.Equal("""{"7":"x"}""", Write(new Dictionary<Pid, string> { [new(7)] = "x" }));
    }

    [Fact]
    public void Dictionaries_by_player_id_are_read_with_their_values()
    {
        var read = Read<IDictionary<Pid, List<int>>>("""{"7":[1],"8":[2,3]}""")!;
        Assert.Equal([2, 3], read[new(8)]);
        Assert.Throws<ArgumentException>(() => Read<Dictionary<Pid, int>>("""{"x":1,"y":2}"""));   // both keys become the empty id
        // Only a JSON object can become a dictionary; an array is refused with a message of its
        // own.
        Assert.Equal("Unexpected token!", Assert.Throws<JsonSerializationException>(() => Read<Dictionary<Pid, int>>("[1]")).Message);
    }

    [Fact]
    public void Errors_keep_their_value_and_message()
    {
        // Unlike an empty player id, a missing error is written as null.
        Assert.Equal("""{"error":null,"message":"why"}""", Write(new ErrorInfo(null, "why")));
        var plain = Read<ErrorInfo>("""{"error":"Late","message":"why"}""")!;
        Assert.Equal(("Late", "why"), (plain.Error, plain.Message));

        Assert.Equal("""{"error":"Late","message":"why"}""", Write(new ErrorInfo<Fault>(Fault.Late, "why")));
        Assert.Equal(Fault.Late, Read<ErrorInfo<Fault>>("""{"error":"Late","message":"why"}""")!.Error);
        // Names must match in case: "late" is not recognized and becomes None. A missing error, on
        // the other hand, is an exception.
        Assert.Equal(Fault.None, Read<ErrorInfo<Fault>>("""{"error":"late","message":"why"}""")!.Error);
        Assert.Throws<JsonSerializationException>(() => Read<ErrorInfo<Fault>>("""{"message":"why"}"""));
        Assert.Equal("Non-enum error types (Int32) are not supported.", Assert.Throws<NotSupportedException>(() => Write(new ErrorInfo<int>(1))).Message);
    }

    [Fact]
    public void Items_are_written_as_their_ids_and_found_by_them()
    {
        var coin = Coin();
        Assert.Equal("\"e_item_coin:5\"", Write(new ItemAmount(coin, 5)));
        Assert.Equal(new ItemAmount(coin, 5), Read<ItemAmount>("\"e_item_coin:5\""));
        // An id without an amount gives the empty amount, while a token that isn't a text throws.
        Assert.Equal(ItemAmount.Empty, Read<ItemAmount>("\"e_item_coin\""));
        Assert.Equal("Unexpected token to parse ItemAmount from json!", Assert.Throws<JsonSerializationException>(() => Read<ItemAmount>("5")).Message);

        Assert.Equal("""{"e_item_coin":3}""", Write(new Dictionary<Item, int> { [coin] = 3 }));
        // Entries whose id is not in the database are skipped, so old data with removed items can
        // still be read.
        Assert.Equal([new(coin, 3)], Read<Dictionary<Item, int>>("""{"e_item_gone":9,"e_item_coin":3}"""));

        var one = new ItemJsonConverter();
        Assert.Equal("\"e_item_coin\"", JsonConvert.SerializeObject(coin, one));
        Assert.Same(coin, JsonConvert.DeserializeObject<Item>("\"e_item_coin\"", one));
        // An item may also come as an object. It is then built from its eTID, without being
        // registered first.
        Assert.Equal("e_item_new", JsonConvert.DeserializeObject<Item>("""{"eTID":"e_item_new"}""", one)!.Name);
    }

    [Fact]
    public void Untyped_values_become_plain_collections()
    {
        // Without the converter, Newtonsoft would leave the nested values as JObject and JArray,
        // and the type checks below would fail.
        var read = JsonConvert.DeserializeObject<Dictionary<string, object?>>("""{"a":{"b":[1,{"c":0.5}]},"d":null}""", new GenericCollectionConverter())!;
        var list = Assert.IsType<List<object?>>(Assert.IsType<Dictionary<string, object?>>(read["a"])["b"]);
        Assert.Equal(0.5, Assert.IsType<Dictionary<string, object?>>(list[1])["c"]);
        Assert.Null(read["d"]);
    }

    class Envelope
    {
        /// <summary>
        /// Holds the JSON of the member as unparsed text. When written, that text goes out as JSON
        /// again and not as a quoted string.
        /// </summary>
        [JsonConverter(typeof(RawJsonConverter))] public string? Data { get; set; }
    }

    [Fact]
    public void Raw_members_hold_json_as_text()
    {
        const string json = """{"Data":{"a":[1,"x"]}}""";
        var read = Read<Envelope>(json)!;
        Assert.Equal("""{"a":[1,"x"]}""", read.Data);
        // The texts match exactly because the input has no spaces, just like the output.
        Assert.Equal(json, Write(read));
    }
}
