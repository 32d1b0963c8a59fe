/*
 * Checks the helpers for lists and dictionaries and the SortedLazySet, with an eye to the edges:
 * empty lists, missing items, indices out of range and duplicates. The tests don't depend on each
 * other and share only two small lists and a helper that reads the message of an expected
 * exception.
 */
using Tallowmere.Util;

namespace Tallowmere.Tests.Util;

public class CollectionTests
{
    /// <summary>
    /// Shared by the tests, so they must stay unchanged. A test that alters a list makes its own or
    /// copies one with ToList.
    /// </summary>
    static readonly List<string> abc = ["a", "b", "c"], none = [];

    /// <summary>
    /// Assert.Throws accepts exactly ArgumentException, so a derived type such as
    /// ArgumentOutOfRangeException would fail the test.
    /// </summary>
    static string MessageOf(Action action) => Assert.Throws<ArgumentException>(action).Message;

    [Fact]
    public void After_the_last_element_comes_the_first_and_before_the_first_the_last()
    {
        Assert.Equal(("a", 0), (abc.NextElementAfter("c"), abc.NextIndexAfter("c")));
        Assert.Equal([1, 0, 0], new[] { 0, 2, 5 }.Select(i => abc.NextIndex(i)));
        // Indices past the end wrap around as well: 5 - 1 = 4, and 4 modulo 3 is 1. A negative
        // index is rejected instead.
        Assert.Equal([2, 0, 1], new[] { 0, 1, 5 }.Select(i => abc.PreviousIndex(i)));
        Assert.Equal("Item not found.", MessageOf(() => abc.NextElementAfter("x")));
        Assert.Equal("List is empty.", MessageOf(() => none.NextIndex(0)));
        Assert.Equal("Index not found.", MessageOf(() => abc.PreviousIndex(-1)));
    }

    [Fact]
    public void Elements_are_taken_from_the_ends_or_at_random_and_an_empty_list_gives_none()
    {
        var list = abc.ToList();
        Assert.True(list.TryPop(out var first));
        Assert.True(list.TryPopLast(out var last));
        Assert.Equal(("a", "c", "b"), (first, last, list.Single()));
        Assert.False(none.TryPop(out _) || none.TryGetLast(out _));
        // Indices outside the list, here -1 and 3, give the first element rather than an
        // exception.
        Assert.Equal(["a", "b", "a"], new[] { -1, 1, 3 }.Select(i => abc.ElementAtOrFirst(i)));

        var random = new QRandom(1);
        var state = random.State;
        Assert.Null(none.Random(random));
        // An empty list draws no number, so the sequence of random values that follows is not
        // shifted.
        Assert.Equal(state, random.State);
        Assert.Contains(abc.Random(random), abc);
    }

    [Fact]
    public void Lists_are_changed_in_place()
    {
        var list = new List<string> { "a", "b", "c", "d" };
        // The last element moves into the gap, which avoids shifting the others but changes the
        // order: a, b, c, d becomes a, d, c.
        Assert.True(list.RemoveBySwap("b"));
        Assert.Equal(["a", "d", "c"], list);
        Assert.True(list.RemoveBySwap("c"));
        Assert.False(list.RemoveBySwap("x") || list.AddUnique("a"));
        list.AddCount("e", 3);
        // Cuts from the end: a, d, e, e, e keeps its first three elements.
        list.Shrink(3);
        Assert.Equal(["a", "d", "e"], list);
        Assert.Equal("Count must be positive.", MessageOf(() => list.AddCount("e", -1)));
        list.RemoveRange(["e", "x"]);
        Assert.Equal(["a", "d"], list);
    }

    [Fact]
    public void A_stable_sort_keeps_the_order_of_equals()
    {
        // The letters record the original order of entries with equal numbers; the comparison
        // looks at the numbers only.
        var list = new List<(int, char)> { (2, 'a'), (1, 'b'), (2, 'c'), (1, 'd') };
        list.StableSort((a, b) => a.Item1.CompareTo(b.Item1));
        Assert.Equal([(1, 'b'), (1, 'd'), (2, 'a'), (2, 'c')], list);
    }

    [Fact]
    public void ForEach_ends_when_its_callback_returns_false()
    {
        var seen = new List<string>();
        abc.ForEach((index, item) =>
        {
            seen.Add($"{index}{item}");
            // True for index 0 and false for index 1, so "b" is still visited but "c" is not.
            return index < 1;
        });
        Assert.Equal(["0a", "1b"], seen);
    }

    [Fact]
    public void Dictionaries_add_to_counts_and_to_lists()
    {
        var counts = new Dictionary<string, int>();
        // Evaluated from left to right: the missing key starts at -5, and adding 7 gives 2.
        Assert.Equal((-5, 2), (counts.DecrementOrAdd("k", 5), counts.IncrementOrAdd("k", 7)));
        Assert.Equal("k:2", counts.ToPrettyString(", "));
        Assert.True(counts.ContainsKeys(["k"]) && counts.ContainsKeys([]));
        Assert.False(counts.ContainsKeys(["k", "l"]));

        var lists = new Dictionary<string, List<int>>();
        lists.Add("a", 1);
        // Removing the last value leaves an empty list under its key, and removing from a missing
        // key does nothing.
        lists.Remove("a", 1);
        lists.Remove("b", 1);
        Assert.Empty(lists["a"]);
    }

    [Fact]
    public void A_lazy_set_is_sorted_when_it_is_read()
    {
        var set = new SortedLazySet<int> { 3, 1, 2 };
        var copy = new int[3];
        set.CopyTo(copy, 0);
        // Copying doesn't sort, so the order of insertion still shows. Reading by index does, and
        // the next copy is in order.
        Assert.Equal([3, 1, 2], copy);
        Assert.Equal(1, set[0]);
        set.CopyTo(copy, 0);
        Assert.Equal([1, 2, 3], copy);

        set.Add(2);
        // Duplicates are kept: with two entries of 2, Remove takes away one and the other is still
        // found.
        Assert.True(set.Remove(2) && set.Contains(2));
        Assert.Equal(3, set.Count);
    }

    [Fact]
    public void A_lazy_set_can_be_changed_while_it_is_enumerated()
    {
        var set = new SortedLazySet<int> { 3, 1, 2 };
        var seen = new List<int>();
        foreach (var item in set)
        {
            seen.Add(item);
            if (item != 1) continue;
            // The removal counts at once, so 2 is not visited any more. The added 0 stays out of
            // the running loop and appears in its sorted place afterwards.
            set.Remove(2);
            set.Add(0);
            Assert.Equal("Nested enumerating is not allowed.", Assert.Throws<InvalidOperationException>(() => set.GetEnumerator()).Message);
            Assert.Equal("Can't access items while enumerating.", Assert.Throws<InvalidOperationException>(() => set[0]).Message);
        }
        Assert.Equal([1, 3], seen);
        Assert.Equal([0, 1, 3], set);
    }
}
