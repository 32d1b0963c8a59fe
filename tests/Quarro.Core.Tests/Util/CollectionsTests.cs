/*
 * Checks how CollectionsUtil reads loosely typed values, such as those of parsed JSON, out of
 * dictionaries and lists, and how it walks, compares and prints collections. Most tests wrap a
 * value with DictionaryWith under the name "key" and read it back through a getter. The plain
 * getters fall back to null or a given default, while those ending in OrThrow report what went
 * wrong.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public class CollectionsTests
{
    /// <summary>
    /// Serves both as a dictionary without the key and as a value of the wrong type. The tests
    /// share it, so none may add to it.
    /// </summary>
    static readonly Dictionary<string, object?> empty = [];

    static Dictionary<string, object?> DictionaryWith(object? value) => new() { ["key"] = value };

    /// <summary>
    /// Halves go to the even neighbour: 2.5 gives 2 and 3.5 gives 4. Text must be a whole number,
    /// so "4.0" fails although the number 4.0 would not. 2147483648 is one more than an int can
    /// hold.
    /// </summary>
    [Theory]
    [InlineData(2.5, 2), InlineData(3.5, 4), InlineData(-2.5, -2), InlineData("42", 42), InlineData(" -7 ", -7), InlineData(true, 1)]
    [InlineData("4.0", null), InlineData("1e3", null), InlineData("", null), InlineData(2147483648L, null), InlineData(double.NaN, null), InlineData(null, null)]
    public void Values_that_cannot_be_converted_to_integers_are_read_as_null_or_the_default(object? value, int? converted)
    {
        Assert.Equal(converted, CollectionsUtil.GetNullableInt(DictionaryWith(value), "key"));
        Assert.Equal(converted ?? -1, CollectionsUtil.GetInt(DictionaryWith(value), "key", -1));
    }

    /// <summary>
    /// The comma separates thousands and the point decimals, whatever the culture. "1e999" is too
    /// large for a double and gives the default instead of infinity, whereas "NaN" is read as a
    /// value.
    /// </summary>
    [Theory]
    [InlineData("1,000.5", 1000.5), InlineData("1e3", 1000.0), InlineData("NaN", double.NaN), InlineData("abc", -1.0), InlineData("1e999", -1.0), InlineData(5L, 5.0)]
    public void Doubles_are_read_independently_of_the_culture(object value, double converted) => Assert.Equal(converted, CollectionsUtil.GetDouble(DictionaryWith(value), "key", -1));

    /// <summary>
    /// Text counts only as a word, so "1" gives null, while a number is true when it is not zero.
    /// </summary>
    [Theory]
    [InlineData("TRUE", true), InlineData(" false ", false), InlineData("1", null), InlineData(2L, true), InlineData(0.0, false)]
    public void Booleans_are_read_from_words_and_numbers(object value, bool? truth) => Assert.Equal(truth, CollectionsUtil.GetNullableBool(DictionaryWith(value), "key"));

    [Theory]
    [InlineData(5L, "5"), InlineData(1.0, "1"), InlineData(true, "True"), InlineData(null, "?")]
    public void Values_of_every_type_can_be_read_as_strings(object? value, string text) => Assert.Equal(text, CollectionsUtil.GetString(DictionaryWith(value), "key", "?"));

    [Fact]
    public void A_decimal_keeps_its_digits()
    {
        // Both the comma and the minus sign at the end are understood: the text gives -1234.50,
        // and the factor -1 makes it positive.
        Assert.Equal(1234.50m, CollectionsUtil.GetDecimal(DictionaryWith("1,234.50-"), "key", 0) * -1);
        Assert.Equal(0.1m, CollectionsUtil.GetDecimal(DictionaryWith(0.1), "key", 0));
        Assert.Equal(7, CollectionsUtil.GetDecimal(DictionaryWith(double.PositiveInfinity), "key", 7));
    }

    [Fact]
    public void Exceptions_of_the_throwing_getters_name_the_mistake_but_not_the_value()
    {
        // The three checks are told apart by their messages: no entry, an entry that is null, and
        // an entry of another type.
        Assert.Equal("The given dictionary does not have an entry for key", Message(empty));
        Assert.Equal("The value for key in the dictionary was null.", Message(DictionaryWith(null)));
        Assert.StartsWith("The value for key is not of type ", Message(DictionaryWith(3L)));
        Assert.DoesNotContain("secret", Message(DictionaryWith("secret")));
        // The framework's own FormatException can quote the text it failed to parse, so the getter
        // must not pass that message on unchanged.
        Assert.DoesNotContain("secret", Assert.Throws<FormatException>(() => CollectionsUtil.GetLongOrThrow(DictionaryWith("secret"), "key")).Message);
        // 1e19 is above the largest long, about 9.2e18.
        Assert.Throws<OverflowException>(() => CollectionsUtil.GetLongOrThrow(DictionaryWith(1e19), "key"));
        Assert.Throws<InvalidCastException>(() => CollectionsUtil.GetIntOrThrow(DictionaryWith(empty), "key"));

        using var log = new CapturedLog();
        // A null key is a different mistake from a missing one: even this throwing getter returns
        // an empty string and logs one line.
        Assert.Equal("", CollectionsUtil.GetStringOrThrow(empty, null!));
        Assert.Single(log.Lines);

        // Assert.Throws accepts exactly the type Exception here, not a derived one, so callers
        // cannot tell these cases apart by type.
        static string Message(Dictionary<string, object?> dict) =>
            Assert.Throws<Exception>(() => CollectionsUtil.GetDictionaryOrThrow(dict, "key")).Message;
    }

    [Fact]
    public void Lists_skip_elements_that_cannot_be_converted()
    {
        var list = DictionaryWith(new List<object?> { 1L, "2", "x", null, 2.5 });
        // Five elements give four numbers. Of "x" and null, one is left out and the other becomes
        // 0, so positions in the result need not match those in the source.
        Assert.Equal([1, 2, 0, 2], CollectionsUtil.GetList<long>(list, "key", null)!);
        Assert.Throws<FormatException>(() => CollectionsUtil.GetListOrThrow<long>(list, "key"));

        var records = DictionaryWith(new List<object?> { empty, 3L });
        Assert.Equal([empty], CollectionsUtil.GetList<Dictionary<string, object?>>(records, "key", null)!);
        // With dictionaries as elements, even the throwing getter leaves out the 3 instead of
        // failing.
        Assert.Equal([empty], CollectionsUtil.GetListOrThrow<Dictionary<string, object?>>(records, "key")!);
        Assert.Null(CollectionsUtil.GetList<long>(DictionaryWith(empty), "key", null));
        // Each call returns a new list, so a caller can change its default without affecting the
        // next caller.
        Assert.NotSame(CollectionsUtil.GetListOrDefault<string>(empty, "key"), CollectionsUtil.GetListOrDefault<string>(empty, "key"));
    }

    [Fact]
    public void SafeForEach_skips_values_that_cannot_be_converted()
    {
        var seen = new List<(string, long)>();
        CollectionsUtil.SafeForEach<long>(new Dictionary<string, object?> { ["a"] = 1L, ["b"] = null, ["c"] = "x", ["d"] = "4" }, (key, value) => seen.Add((key, value)));
        Assert.Equal([("a", 1), ("d", 4)], seen);
        // Only failed conversions are skipped. An exception from the action itself gets through,
        // even of a type that a conversion could throw too.
        Assert.Throws<OverflowException>(() => CollectionsUtil.SafeForEach<long>([1L], _ => throw new OverflowException()));
    }

    [Fact]
    public void A_copied_dictionary_is_cast_value_by_value()
    {
        var nested = new Dictionary<string, object?> { ["a"] = "x", ["b"] = null };
        Assert.Equal(new() { ["a"] = "x", ["b"] = null }, CollectionsUtil.GetDictionaryOrDefault<string?>(DictionaryWith(nested), "key"));
        // The values are cast, not converted: the number 1 is no string and throws, although
        // GetString would return "1" for it.
        Assert.Throws<InvalidCastException>(() => CollectionsUtil.GetDictionaryOrDefault<string>(DictionaryWith(new Dictionary<string, object?> { ["a"] = 1L }), "key"));
    }

    [Fact]
    public void Sequences_are_enumerated_no_further_than_needed()
    {
        // Throws as soon as a second element is requested, so IsEmpty has to stop after the first.
        static IEnumerable<int> FailingSecond() { yield return 1; throw new InvalidOperationException(); }
        Assert.False(CollectionsUtil.IsEmpty(FailingSecond()));
        Assert.True(CollectionsUtil.IsEmpty<int>(null));
        // Where hides the size of the source, so the range is cut off at its end: five elements
        // from index 3 give just 3 and 4. A real list throws instead, as List.GetRange does.
        Assert.Equal([3, 4], CollectionsUtil.GetRange(Enumerable.Range(0, 5).Where(_ => true), 3, 5));
        Assert.Throws<ArgumentException>(() => CollectionsUtil.GetRange(new List<int> { 0, 1, 2, 3, 4 }, 3, 5));
        // Compares the digits only. "b1" and "a1" are equal by that measure, and the first of them
        // wins.
        Assert.Equal("b1", CollectionsUtil.MinNoLinq(["c2", "b1", "a1"], (one, other) => one[1] - other[1]).Value);
        Assert.True(CollectionsUtil.MinNoLinq(Array.Empty<string>(), string.CompareOrdinal).IsEmpty);
    }

    [Fact]
    public void Contents_are_compared_and_written_as_text()
    {
        var one = new Dictionary<string, object?> { ["a"] = 1, ["b"] = new List<object?> { true, null }, ["c"] = new Dictionary<string, object?>() };
        // Lists and dictionaries are written recursively. The empty one shows two spaces, because
        // both braces bring their own.
        Assert.Equal("{ a = 1, b = [ True, null ], c = {  } }", CollectionsUtil.GetContentsAsString(one));
        Assert.True(CollectionsUtil.SameContents(one, new Dictionary<string, object?>(one)));
        Assert.False(CollectionsUtil.SameContents(one, empty));
        // Two nulls count as equal. The type arguments are needed because null gives the compiler
        // nothing to infer them from.
        Assert.True(CollectionsUtil.SameContents<string, int>(null, null));
        Assert.False(CollectionsUtil.SequenceEqual([1, 2], [1]));
    }
}
