/*
 * Pins down the small value types: options, eithers, units and references that know whether they
 * were set. The main subtlety is that an option set to null and an unset one differ in IsSet but
 * are equal, because equality compares values. The three static options stand for unset, set to
 * null and set to a value, and most option checks contrast them.
 */
using Quarro.Core.Util;

namespace Quarro.Core.Tests.Util;

public class ValueTests
{
    static readonly Option<string> none = Option<string>.None(), empty = Option<string>.Some(null), a = Option<string>.Some("a");

    [Fact]
    public void An_option_can_be_set_to_null()
    {
        Assert.Equal((true, "Some()"), (empty.IsSet, empty.ToString()));
        // Create treats null as unset, whereas Some keeps it as a value.
        Assert.Equal((false, "None"), (Option<string>.Create(null).IsSet, none.ToString()));
        // An option can be enumerated and yields its value once, or nothing if it is unset.
        Assert.Equal(["a"], a);
        Assert.Empty(none);
        // Mapping to null keeps the option set, as Some(null) would.
        Assert.True(a.Map(_ => (string?)null).IsSet);
        Assert.Equal("b", none.ValueOrElse("b"));
    }

    [Fact]
    public void Options_are_equal_when_their_values_are()
    {
        Assert.True(none == empty && none.GetHashCode() == 0);
        Assert.True(a == Option<string>.Create("a") && a != none);
        // A bare value does not equal the option that holds it, and a null reference does not
        // equal an unset option.
        Assert.False((object)"a" == a || null == none);
        Assert.Single(new HashSet<Option<string>>([none, empty], Option<string>.ValueComparer));
    }

    [Fact]
    public void An_unset_option_calls_no_functions()
    {
        // Throws when called, so a function that is run on an unset option fails the test.
        static T Never<T>(string text) => throw new InvalidOperationException(text);
        Assert.True(none.Map(Never<string>).IsEmpty && none.FlatMap(Never<Option<string>>).IsEmpty && none.Filter(Never<bool>).IsEmpty);
        // Although none equals empty, it contains nothing, not even null; empty does contain null.
        Assert.False(none.Exists(Never<bool>) || none.Contains(Never<bool>) || none.Contains((string?)null));
        Assert.True(a.Filter(text => text == "b").IsEmpty);
        Assert.True(a.Contains("a") && empty.Contains((string?)null));
    }

    [Fact]
    public void Options_are_looked_up_and_flattened()
    {
        var numbers = new Dictionary<string, string> { ["a"] = "1" };
        Assert.Equal("1", a.FlatLookup(numbers).Value);
        Assert.True(a.FlatLookup<string>(null).IsEmpty || Option<string>.Some("b").FlatLookup(numbers).IsEmpty);
        // Unset options are dropped, while order and duplicates are kept.
        Assert.Equal(["a", "a"], new[] { none, a, none, a }.Flatten());
        Assert.Equal([new(2, "a")], new Dictionary<int, Option<string>> { [1] = none, [2] = a }.FlattenValues());
        // Only the first element is looked at: a leading null gives an unset option even though
        // "b" follows. A null array does so too.
        Assert.True(new[] { null, "b" }.FirstOption().IsEmpty && ((string[]?)null).FirstOption().IsEmpty);
        Assert.Equal("b", new[] { "b", null }.FirstOption().Value);
    }

    [Fact]
    public void An_either_has_exactly_one_side()
    {
        Either<int, string> left = 1, right = "1";
        Assert.Equal(("Either(Left(1))", "Either(Right(1))"), (left.ToString(), right.ToString()));
        Assert.Equal(left, Either<int, string>.Left(1));
        // With the same type on both sides the implicit conversion cannot tell them apart, so Left
        // and Right are named. The side is part of equality, not just the value.
        Assert.NotEqual(Either<int, int>.Left(1), Either<int, int>.Right(1));
        Assert.Equal(-1, left.Match(number => -number, text => text.Length));
    }

    [Fact]
    public void All_units_are_equal()
    {
        Assert.True(default(Unit).Equals((object)new Unit()) && default(Unit) == new Unit() && default(Unit) <= new Unit());
        // A unit sorts after null, as is usual for CompareTo, and any other type is refused with
        // an exception.
        Assert.Equal((0, 1, "()"), (default(Unit).CompareTo(default), default(Unit).CompareTo(null), $"{default(Unit)}"));
        Assert.Equal("other", Assert.Throws<ArgumentException>(() => default(Unit).CompareTo("text")).ParamName);
    }

    [Fact]
    public void A_reference_remembers_that_it_was_set()
    {
        var reference = new Ref<int>();
        Assert.Equal((false, 0), (reference.IsSet, reference.Value));
        // Assigning counts even when the new value equals the default 0.
        reference.Value = 0;
        Assert.True(reference.IsSet);
    }
}
