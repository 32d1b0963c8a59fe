using Tallowmere.Util;

namespace Tallowmere.Tests.Util;

public class WeightedRandomBagTests
{
    static WeightedRandomBag<string> Bag(params (string Item, double Weight)[] entries)
    {
        var bag = new WeightedRandomBag<string>();
        foreach (var (item, weight) in entries) bag.AddEntry(item, weight);
        return bag;
    }

    [Fact]
    public void Items_are_drawn_in_proportion_to_their_weight_and_never_with_weight_zero()
    {
        var bag = Bag(("nothing", 0), ("light", 1), ("heavy", 3), ("nothing", 0));
        var drawn = Enumerable.Range(0, 10_000).CountBy(_ => bag.GetRandom()!).ToDictionary();
        Assert.Equal(2, drawn.Count);
        Assert.InRange(drawn["light"], 2000, 3000);
        Assert.Null(Bag(("nothing", 0)).GetRandom());
    }

    [Fact]
    public void An_item_that_was_taken_is_not_drawn_again()
    {
        var bag = Bag(("a", .1), ("b", 100), ("c", 1), ("nothing", 0));
        Assert.Equal(["a", "b", "c"], Enumerable.Range(0, 3).Select(_ => bag.TakeRandom()).Order());
        Assert.Null(bag.TakeRandom());
    }
}
