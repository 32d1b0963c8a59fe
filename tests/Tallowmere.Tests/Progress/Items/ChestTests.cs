/*
 * Checks what chests yield when they are rolled or opened, including chests inside chests.
 * RollChestRewards is static and only computes the items, while RecursivelyOpenChest also takes
 * the chests out of the player's inventory and puts the items in. Both find the content by id, so
 * the coin and each chest are registered in the model database first.
 */
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress.Items;

public class ChestTests : GameTest
{
    readonly Item coin = new() { ModelId = "e_coin" };

    public ChestTests() => ModelDatabase.AddModel(coin);

    /// <summary>
    /// Each dictionary becomes one possible drop. All have weight 1, so they are equally likely;
    /// without any dictionary the chest is empty.
    /// </summary>
    static ChestItem Chest(string id, params Dictionary<string, int>[] drops)
    {
        var chest = new ChestItem { ModelId = id, Drops = [.. drops.Select(static items => new DropData { Weight = 1, Items = items })] };
        ModelDatabase.AddModel(chest);
        return chest;
    }

    [Fact]
    public void Opening_a_chest_replaces_it_with_its_items_and_those_of_nested_chests()
    {
        Chest("e_inner", new Dictionary<string, int> { ["e_coin"] = 5, ["e_gone"] = 1 });
        // Two outer chests hold two inner ones each, with five coins in each: 2 * 2 * 5 = 20. The
        // unknown e_gone, the zero coins and the outer chest within itself add nothing.
        var chest = Chest("e_outer", new Dictionary<string, int> { ["e_inner"] = 2, ["e_outer"] = 3, ["e_coin"] = 0 });
        Player.Inventory.AddItem(chest, 3);
        Assert.Equal([new(coin, 20)], Player.Inventory.RecursivelyOpenChest(new(chest, 2)));
        Assert.Equal((1, 20), (Player.Inventory.GetAmount(chest), Player.Inventory.GetAmount(coin)));
        Assert.Equal("Invalid inventory amount to open e_outer chests: 2", Assert.Throws<ArgumentException>(() => Player.Inventory.RecursivelyOpenChest(new(chest, 2))).Message);
    }

    [Fact]
    public void A_nested_chest_of_the_same_kind_is_opened_only_once()
    {
        Chest("e_c", new Dictionary<string, int> { ["e_coin"] = 1 });
        Chest("e_b", new Dictionary<string, int> { ["e_c"] = 1 });
        // Opened in full, two e_b would lead to two e_c and two coins. Only one coin comes out,
        // because a repeated kind is not opened again.
        Assert.Equal([new(coin, 1)], PlayerInventorySystem.RollChestRewards(new(Chest("e_a", new Dictionary<string, int> { ["e_b"] = 2 }), 1)));
    }

    [Fact]
    public void Opening_an_empty_chest_uses_it_up()
    {
        var chest = Chest("e_empty");
        Player.Inventory.AddItem(chest, 1);
        Assert.Empty(Player.Inventory.RecursivelyOpenChest(new(chest, 1)));
        Assert.Empty(Player.Inventory);
    }

    [Fact]
    public void The_content_of_a_chest_is_random_but_the_same_within_a_second()
    {
        var clock = new WallClock();
        TimeStamp.Clock = clock;
        // Fifty drops with different amounts, so the amount shows which drop was chosen.
        var chest = Chest("e_chest", [.. Enumerable.Range(1, 50).Select(static amount => new Dictionary<string, int> { ["e_coin"] = amount })]);
        var amounts = new List<int>();
        for (var i = 0; i < 20; i++)
        {
            amounts.Add(PlayerInventorySystem.RollChestRewards(new(chest, 1)).GetAmount(coin));
            // Two rolls fall within each second, so the entries 0 and 1, 2 and 3, up to 18 and 19
            // must be equal.
            clock.Time += TimeSpan.FromSeconds(.5);
        }
        Assert.All(Enumerable.Range(0, 10), second => Assert.Equal(amounts[2 * second], amounts[2 * second + 1]));
        // Ten seconds give ten different amounts at most; the lower bound leaves room for chance
        // repetitions.
        Assert.InRange(amounts.Distinct().Count(), 5, 10);
    }
}
