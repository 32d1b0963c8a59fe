/*
 * Checks the lists of item amounts, their read-only variant, the single amount with its text form
 * and conversions, and the search for items by category. Most tests work on one small list that
 * holds the coin in two separate entries, to tell operations on a single entry from those on an
 * item's total. Tests that look items up by id register them in the model database first.
 */
using System.Collections;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;

namespace Tallowmere.Tests.Progress.Items;

public class ItemArrayTests : GameTest
{
    static readonly CurrencyItem coin = new() { ModelId = "e_item_coin" }, gem = new() { ModelId = "e_item_gem" };

    /// <summary>
    /// Created anew for each test case, so tests may change it freely. The coin's total is 5 + 3 =
    /// 8.
    /// </summary>
    readonly ItemArray items = [new(coin, 5), new(gem, 1), new(coin, 3)];

    [Fact]
    public void The_amount_of_an_item_is_the_sum_of_its_entries()
    {
        Assert.Equal((8, 0), (items.GetAmount(coin), items.GetAmount(new Item())));
        // IndexOf with an item finds its first entry, but with an amount it needs an equal entry:
        // 3 is at index 2, and 8 exists only as a total.
        Assert.Equal((0, 2, -1), (items.IndexOf(coin), items.IndexOf(new ItemAmount(coin, 3)), items.IndexOf(new ItemAmount(coin, 8))));
        // Contains, unlike IndexOf, asks whether the total is large enough, so 8, 7 and 6 are all
        // contained.
        Assert.True(items.Contains(new ItemAmount(coin, 8)) && ((IList)items).Contains(new ItemAmount(coin, 7)) && ((ICollection<ItemAmount>)items).Contains(new(coin, 6)));
        Assert.False(items.ContainsAmount(new ItemAmount(coin, 9)));
        // Entries of the same item in the argument are added up before the comparison: 4 + 4 fits
        // into 8, while 4 + 5 below does not.
        Assert.True(items.ContainsAmount(new ItemArray([new(coin, 4), new(coin, 4)])) && items.ContainsAmount(ItemArray.Empty));
        Assert.False(items.ContainsAmount(new ReadOnlyItemArray([new(coin, 4), new(coin, 5)])));
    }

    [Fact]
    public void Merging_adds_to_an_existing_entry_and_adding_creates_a_new_one()
    {
        // The first coin entry grows from 5 to 7, and Add then appends a separate entry of 2.
        items.Merge(coin, 2);
        items.Add(coin, 2);
        // The coins total 12 here, but Remove needs an entry of exactly this amount, and the
        // entries are 7, 3 and 2.
        Assert.False(items.Remove(coin, 4));
        Assert.True(items.Remove(gem, 1));
        items.Insert(0, gem, 2);
        Assert.Equal("e_item_gem:2,e_item_coin:7,e_item_coin:3,e_item_coin:2", items.ToString());
        // Sorts by id first and by amount within the same id.
        items.Sort();
        Assert.Equal("e_item_coin:2,e_item_coin:3,e_item_coin:7,e_item_gem:2", items.ToString());
        // A null is stored as an empty amount instead of being refused; the result is its index.
        Assert.Equal(4, ((IList)items).Add(null));
        Assert.True(items[4].IsEmpty);
    }

    [Fact]
    public void A_read_only_array_copies_its_list_or_shares_it_as_requested()
    {
        var list = items.ToList();
        ReadOnlyItemArray copy = new(list, copy: true), view = new(list, copy: false);
        list.Clear();
        Assert.Equal((3, 0, 3), (copy.Count, view.Count, items.Count));
        // Empty is one shared instance, so adding to it must have no effect.
        ItemArray.Empty.Add(coin, 1);
        Assert.Empty(ItemArray.Empty);
        // Three entries from index 2 on need five places, and the array has four.
        Assert.Equal("Not enough space!", Assert.Throws<ArgumentException>(() => items.CopyTo(new ItemAmount[4], 2)).Message);
    }

    [Fact]
    public void Unknown_items_in_a_record_are_left_out()
    {
        ModelDatabase.AddModel(coin);
        Assert.Equal([new(coin, 5)], ItemArray.FromDictionarySafe(new Dictionary<string, int> { ["e_item_gone"] = 1, ["e_item_coin"] = 5 }));
        Assert.Empty(ItemArray.FromDictionarySafe(null));
    }

    /// <summary>
    /// The text is an id, a colon and an amount; further parts are ignored. An unreadable amount
    /// becomes 0, and an unknown id gives no item but keeps its amount. Without a colon even the
    /// registered coin is not found.
    /// </summary>
    [Theory]
    [InlineData("e_item_coin:5", "e_item_coin:5")]
    [InlineData("e_item_coin:5:7", "e_item_coin:5")]
    [InlineData("e_item_coin:x", "e_item_coin:0")]
    [InlineData("e_item_gone:-3", "null:-3")]
    [InlineData("e_item_coin", "null:0")]
    public void An_amount_is_read_from_its_text(string text, string read)
    {
        ModelDatabase.AddModel(coin);
        Assert.Equal(read, ItemAmount.FromToString(text).ToString());
    }

    [Fact]
    public void An_amount_of_a_certain_class_can_be_converted_to_a_plain_one_and_back()
    {
        ItemAmount plain = new ItemAmount<CurrencyItem>(coin, 5);
        Assert.Equal((new ItemAmount(coin, 5), new ItemAmount<CurrencyItem>(coin, 5)), (plain, (ItemAmount<CurrencyItem>)plain));
        // The conversion checks the class of the item, and a coin is not a chest. An empty amount
        // has no item to check and converts without an exception.
        Assert.Throws<InvalidCastException>(() => (ItemAmount<ChestItem>)plain);
        Assert.Equal(default, (ItemAmount<ChestItem>)ItemAmount.Empty);
    }

    [Fact]
    public void Items_are_found_by_any_of_their_categories()
    {
        var chest = JsonUtils.DeserializeFromString<ChestItem>("""{ "eTID": "e_chest", "itemCategory": "Chest, Hidden", "itemInventory": 3 }""")!;
        ModelDatabase.AddModel(chest);
        ModelDatabase.AddModel(coin);
        Assert.Equal((ItemInventoryType.Chests, 0), (chest.ItemInventoryType, chest.Drops.Count));
        // One shared category is enough here. The coin is missing from the result because its
        // category was never set; its class alone does not count.
        Assert.Equal([chest], ItemExtensions.GetAllItemsOfCategory(ItemCategory.Chest | ItemCategory.Currency));
        Assert.Empty(ItemExtensions.GetAllItemsOfCategory(ItemCategory.None));
        // MatchesTo needs all the given categories, so Hidden together with Currency fails.
        Assert.True(chest.ItemCategory.MatchesTo(ItemCategory.Hidden) && !chest.ItemCategory.MatchesTo(ItemCategory.Hidden | ItemCategory.Currency));
    }
}
