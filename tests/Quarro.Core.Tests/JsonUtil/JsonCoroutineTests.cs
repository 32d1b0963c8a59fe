/*
 * Exercises the JSON serializer that works in steps: Serialize() yields null at each pause, or the
 * exception that stopped it, and ToString() then gives the text, while the static methods do the
 * work in one call. Time comes from KitClock, which a test value moves forward as it is written,
 * so the pauses fall at known points without real waiting.
 */
using System.Text;
using Quarro.Core.JsonUtil;

namespace Quarro.Core.Tests.JsonUtil;

[Collection(nameof(KitClock))]
public sealed class JsonCoroutineTests : IDisposable
{
    readonly KitClock clock = new();

    public void Dispose() => clock.Dispose();

    [Theory, InlineData(false), InlineData(true)]
    public void Writing_pauses_every_five_milliseconds_and_produces_the_same_text_as_without_pauses(bool readable)
    {
        // Six values of 3 ms each pass the 5 ms limit after every second one, at 6 ms, which gives
        // the three nulls expected below.
        var slow = new Value(() => clock.Pass(0.003));
        object?[] records = [.. Enumerable.Range(0, 6).Select(i => new Dictionary<string, object?> { ["id"] = i, ["slow"] = slow })];
        var serializer = new JsonCoroutine.Serializer(records) { MakeHumanReadable = readable };
        Assert.Equal([null, null, null], serializer.Serialize());
        Assert.Equal(readable ? Json.SerializeHumanReadable(records) : Json.Serialize(records), serializer.ToString());

        var text = new StringBuilder();
        JsonCoroutine.Serialize(records, text);
        Assert.Equal(Json.Serialize(records), text.ToString());
    }

    [Fact]
    public void Changing_a_collection_while_it_is_written_yields_or_throws_an_exception()
    {
        var map = new Dictionary<string, object?>();
        map["a"] = new Value(() => map["b"] = 2);
        Assert.IsType<InvalidOperationException>(Assert.Single(new JsonCoroutine.Serializer(map).Serialize()));

        // Inserting a new key is what invalidates the running enumeration, so "b" must be gone
        // before the second attempt adds it again.
        map.Remove("b");
        Assert.Throws<InvalidOperationException>(() => JsonCoroutine.Serialize(map, new()));
    }

    [Fact]
    public void Numbers_with_an_exponent_are_read_only_if_they_have_a_decimal_point()
    {
        Assert.Throws<FormatException>(() => JsonCoroutine.Deserialize("1e5"));
        Assert.Equal(150000.0, JsonCoroutine.Deserialize("1.5e5"));
        Assert.Null(JsonCoroutine.Deserialize(""));
    }

    /// <summary>A value that runs an action when it is serialised.</summary>
    sealed class Value(Action written)
    {
        public override string ToString()
        {
            written();
            return "value";
        }
    }
}
