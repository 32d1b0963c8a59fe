/*
 * Checks the JSON helpers: reading and writing with the shared settings, filling an existing
 * object, merging, conversion to plain collections, streams, and results that stand for success or
 * failure. Small private classes serve as samples, and their initial values show whether a member
 * was kept, reset or replaced. No game state is involved, so the class does without the base class
 * for game tests.
 */
using Newtonsoft.Json;
using Newtonsoft.Json.Linq;
using Quarro.Core.Util;
using Tallowmere.Progress;

namespace Tallowmere.Tests.Progress;

public class JsonUtilsTests
{
    /// <summary>
    /// Text, Number and List start with values other than their defaults, so that a reset by the
    /// serializer can be told from a member that was left alone.
    /// </summary>
    class Record
    {
        /// <summary>
        /// Private, yet the serializer has to be able to use it; the tests go through Make.
        /// </summary>
        Record() { }

        public string? Text = "made";
        public int Number = 7;
        public List<int> List = [1, 2];
        [JsonProperty("key")] public string? Keyed { get; set; }
        /// <summary>
        /// The attribute overrides the shared handling of default values: a missing key keeps the
        /// 9, and null is not written.
        /// </summary>
        [JsonProperty(DefaultValueHandling = DefaultValueHandling.Ignore)] public List<int>? Kept = [9];

        public static Record Make() => new();
    }

    /// <summary>
    /// An empty last argument stands for a list that was reset to null. In the fourth row two keys
    /// match the same member and the later one wins, while the text after the object is ignored.
    /// The last row makes sure that a text which looks like a date is not reformatted.
    /// </summary>
    [Theory]
    [InlineData("{}", null, 0, "")]                                  // missing members are reset
    [InlineData("""{"Text":null,"List":[3]}""", "made", 0, "3")]      // a null is skipped; a list is replaced
    [InlineData("""{"TEXT":"a","number":2,"what":1}""", "a", 2, "")]  // letter case does not matter, unknown keys neither
    [InlineData("""{"text":"b","Text":"a"} and more""", "a", 0, "")]
    [InlineData("""{"Text":"2020-05-17T08:30:00"}""", "2020-05-17T08:30:00", 0, "")]
    public void Members_are_read_with_the_shared_serializer_settings(string json, string? text, int number, string list)
    {
        var record = JsonUtils.DeserializeFromString<Record>(json)!;
        Assert.Equal((text, number, list), (record.Text, record.Number, string.Join(',', record.List ?? [])));
        // No row mentions Kept, so its initial value must remain, unlike those of the other
        // members.
        Assert.Equal([9], record.Kept);
    }

    [Fact]
    public void Null_is_not_written_and_default_values_are()
    {
        var record = Record.Make();
        (record.Text, record.Number, record.Kept) = (null, 0, null);
        // Text, Keyed and Kept are null and left out, but a Number of 0 is written.
        Assert.Equal("""{"Number":0,"List":[1,2]}""", JsonUtils.SerializeAsString(record));
    }

    [Fact]
    public void Reading_a_list_into_the_same_object_twice_does_not_double_it()
    {
        var record = Record.Make();
        // Lists are replaced, not extended. Appending would give 1, 2, 5, 5 after two rounds.
        for (var i = 0; i < 2; i++) JsonUtils.PopulateObject("""{"List":[5],"Kept":[6]}""", record);
        Assert.Equal([5], record.List);
        Assert.Equal([6], record.Kept);
    }

    /// <summary>
    /// Nested objects are merged key by key, while a list, or a value of another kind, is replaced
    /// as a whole. A null does not overwrite the existing 1, but is added for the new key z. Keys
    /// are case-sensitive here, so a and A stand side by side.
    /// </summary>
    [Theory]
    [InlineData("""{"a":[1,2,3],"b":1}""", """{"a":[4]}""", """{"a":[4],"b":1}""")]
    [InlineData("""{"a":{"x":1,"y":2}}""", """{"a":{"y":3,"z":null}}""", """{"a":{"x":1,"y":3,"z":null}}""")]
    [InlineData("""{"a":1}""", """{"a":null,"b":2,"A":5}""", """{"a":1,"b":2,"A":5}""")]
    [InlineData("""{"a":[1]}""", """{"a":{"x":1}}""", """{"a":{"x":1}}""")]
    public void Merging_overwrites_the_values_of_the_first_object_with_those_of_the_second(string value, string merge, string expected) =>
        Assert.Equal(expected, JsonUtils.MergeObject(JObject.Parse(value), JObject.Parse(merge))!.ToString(Formatting.None));

    [Fact]
    public void A_failed_merge_names_the_step_that_failed()
    {
        Assert.Equal("value", Assert.Throws<ArgumentNullException>(() => JsonUtils.MergeObject<Record>(null!, new())).ParamName);
        Assert.Equal("merge", Assert.Throws<ArgumentNullException>(() => JsonUtils.MergeObject(Record.Make(), null!)).ParamName);
        // A number does not become a JSON object, so as the first argument it fails in the first
        // step, and as the second argument, below, in the merging step.
        Assert.Equal("Failed to serialize object.", Assert.Throws<JsonException>(() => JsonUtils.MergeObject(5, new())).Message);
        Assert.Equal("Failed to merge object.", Assert.Throws<JsonException>(() => JsonUtils.MergeObject(Record.Make(), 5)).Message);
        // Merging itself succeeds and puts the text in place of the 7; only reading the result
        // back into an int fails. The cause is kept as the inner exception.
        var failure = Assert.Throws<JsonException>(() => JsonUtils.MergeObject(Record.Make(), new { Number = "many" }));
        Assert.Equal("Failed to deserialize object.", failure.Message);
        Assert.IsAssignableFrom<JsonException>(failure.InnerException);
    }

    [Fact]
    public void Tokens_become_plain_dictionaries_and_lists()
    {
        var plain = JsonUtils.ToDictionary((JObject)JsonUtils.DeserializeAsObject("""{"a":[1,{"b":true}],"c":null,"d":"2020-05-17T08:30:00"}"""));
        var list = Assert.IsType<List<object?>>(plain["a"]);
        // Whole numbers arrive as long, so comparing with an int 1 would fail.
        Assert.Equal(1L, list[0]);
        Assert.Equal(true, Assert.IsType<Dictionary<string, object?>>(list[1])["b"]);
        Assert.Null(plain["c"]);
        // The text looks like a date but must stay a string.
        Assert.IsType<string>(plain["d"]);

        // The opposite direction: a plain dictionary, even with an array in it, is turned into a
        // typed object.
        var record = JsonUtils.DeserializeFromObject<Record>(new Dictionary<string, object?> { ["Number"] = 3, ["List"] = new[] { 4 } })!;
        Assert.Equal((3, 4), (record.Number, record.List.Single()));
        Assert.Equal("made", JsonUtils.SerializeAsDictionary(Record.Make())["Text"]);
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void Streams_are_closed_after_writing_and_reading_unless_they_are_left_open(bool leaveOpen)
    {
        var stream = new MemoryStream();
        JsonUtils.SerializeToStream(new[] { "ä" }, stream, 16, leaveOpen);
        Assert.Equal(leaveOpen, stream.CanWrite);
        // ToArray also works on a closed MemoryStream, so the bytes can be checked in both cases.
        // They begin directly with the bracket, without a byte order mark.
        Assert.Equal("[\"ä\"]"u8.ToArray(), stream.ToArray());

        // A new stream is needed, because the first one may be closed by now.
        var copy = new MemoryStream(stream.ToArray());
        Assert.Equal(["ä"], JsonUtils.DeserializeFromStream<string[]>(copy, 16, leaveOpen)!);
        Assert.Equal(leaveOpen, copy.CanRead);
    }

    // ---- Results ----

    enum Fault { None, Late, Lost = -1 }

    /// <summary>
    /// A result with a value of its own and one constructor for each outcome. Both are private, so
    /// the tests create instances through Of and Failed.
    /// </summary>
    class Catch : Result<Fault>
    {
        Catch(int fish) => Fish = fish;
        Catch(ErrorInfo<Fault> error) : base(error) { }

        public int Fish { get; }

        public static Catch Of(int fish) => new(fish);
        public static Catch Failed(Fault fault, string why) => new(new ErrorInfo<Fault>(fault, why));
    }

    /// <summary>
    /// Can only be created as a failure; its counterpart below has just the implicit constructor
    /// without parameters and cannot take an error.
    /// </summary>
    class WithoutDefaultConstructor : Result
    {
        WithoutDefaultConstructor(ErrorInfo error) : base(error) { }
    }

    class WithoutErrorConstructor : Result;

    [Fact]
    public void Results_are_read_back_as_they_were()
    {
        var success = JsonUtils.SerializeAsString(Catch.Of(3));
        Assert.Equal("""{"success":true,"Fish":3}""", success);
        var read = JsonUtils.DeserializeFromString<Catch>(success)!;
        Assert.Equal((true, 3), (read.IsSuccessful, read.Fish));
        // The order of the keys must not matter, and an error of null counts as no error.
        Assert.True(JsonUtils.DeserializeFromString<Catch>("""{"error":null,"Fish":3,"success":true}""")!.IsSuccessful);

        var failure = JsonUtils.SerializeAsString(Catch.Failed(Fault.Late, "gone"));
        // The fault is written by its name, not its number. Fish was never set, but its 0 is
        // written like other default values.
        Assert.Equal("""{"success":false,"error":{"error":"Late","message":"gone"},"Fish":0}""", failure);
        read = JsonUtils.DeserializeFromString<Catch>(failure)!;
        Assert.Equal((false, Fault.Late, "gone"), (read.IsSuccessful, read.ErrorValue, read.ErrorInfo!.Message));

        // The variant without an enum carries its error code as a string, and both texts must
        // survive the copy.
        var plain = JsonUtils.DeepCopy(Result.Error("code", "why"))!;
        Assert.Equal(("code", "why"), (plain.ErrorValue, plain.ErrorInfo!.Message));
    }

    /// <summary>
    /// The empty object has no error, yet the class without a constructor for errors is refused as
    /// well: both constructors are required whatever the outcome.
    /// </summary>
    [Theory]
    [InlineData(typeof(WithoutDefaultConstructor), "Class WithoutDefaultConstructor must have a default constructor.")]
    [InlineData(typeof(WithoutErrorConstructor), "Class WithoutErrorConstructor must have a constructor for error.")]
    public void Results_without_a_constructor_for_each_outcome_are_refused(Type type, string message) =>
        Assert.Equal(message, Assert.Throws<InvalidOperationException>(() => JsonUtils.DeserializeFromString("{}", type)).Message);
}
