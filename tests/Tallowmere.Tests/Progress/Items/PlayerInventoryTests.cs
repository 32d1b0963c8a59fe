/*
 * Checks the player's inventory: adding, removing and buying, the events and daily counters that
 * go with it, and how it is saved and loaded. The coin and the gem are registered in the model
 * database for every test, and changes go through the inventory of the player that the base class
 * provides. The inventory keeps free and paid amounts of an item apart but reports their sum.
 */
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Tests.Progress.Items;

public class PlayerInventoryTests : GameTest
{
    readonly Item coin = new() { ModelId = "e_coin", ItemInventoryType = ItemInventoryType.Currencies };
    /// <summary>
    /// Belongs to the same inventory type as the coin but is left out of that type's total.
    /// </summary>
    readonly Item gem = new() { ModelId = "e_gem", ItemInventoryType = ItemInventoryType.Currencies, NoInventoryAmount = true };

    public PlayerInventoryTests()
    {
        ModelDatabase.AddModel(coin);
        ModelDatabase.AddModel(gem);
    }

    PlayerInventorySystem Inventory => Player.Inventory;

    static int Counter(string name) => GameState.GetGameState().getCounter(name);

    [Fact]
    public void Paid_items_are_spent_before_free_ones()
    {
        var events = new List<string>();
        Inventory.ItemAdded += item => events.Add($"+{item}");
        Inventory.ItemRemoved += item => events.Add($"-{item}");
        // Records the amount, the new total, whether it was paid, and the texts; a text that was
        // not given shows up as a gap in the expected strings.
        Inventory.ItemAddedDetailed += (_, amount, after, paid, kingdom, _, _, _, genus) => events.Add($"{amount} {after} {paid} {kingdom} {genus}");
        Inventory.ItemRemovedDetailed += (_, amount, after, free, paid, kingdom, _, _, _, genus) => events.Add($"{amount} {after} {free} {paid} {kingdom} {genus}");
        Inventory.AddItem(coin, 5, paid: true, "buy", genus: "x");
        Inventory.AddItem(coin, 3);
        // Of 5 paid and 3 free coins, all 5 paid ones and 1 free one are taken, which leaves 2
        // free.
        Inventory.RemoveItem(coin, 6, "spend");
        // The detailed event comes before the plain one for each change. In the removal, "6 2 1 5"
        // means 6 removed, 2 left, 1 free and 5 paid.
        Assert.Equal(["5 5 True buy x", "+e_coin:5", "3 8 False  ", "+e_coin:3", "6 2 1 5 spend ", "-e_coin:6"], events);
        // The additive counter sums up what was added, 5 + 3 = 8, and the removal does not lower
        // it.
        Assert.Equal((2, 8, 6), (Counter("day.e_coin_added"), Counter("day.e_coin_added_additive"), Counter("day.e_coin_removed")));
        Assert.Equal("[Count: 1, Items: \"e_coin:2\"]", Inventory.ToString());
        Inventory.RemoveItem(coin, 2);
        // An item whose amount reaches zero loses its entry.
        Assert.Empty(Inventory);
    }

    /// <summary>
    /// Pairs the start of the expected message with the change that causes it. The property is
    /// static, as MemberData requires, so each change receives the inventory and the coin as
    /// arguments. It runs on an inventory of four coins.
    /// </summary>
    public static TheoryData<string, Action<PlayerInventorySystem, Item>> Refused => new()
    {
        { "Item is null.", static (inventory, _) => inventory.AddItem(null, 1) },
        { "Item is null.", static (inventory, _) => inventory.CanAddItem(default) },
        { "Amount is invalid: e_coin:0", static (inventory, coin) => inventory.AddItem(coin, 0) },
        { "Amount is invalid: e_coin:-1", static (inventory, coin) => inventory.RemoveItem(coin, -1) },
        { "Inventory amount is too small: e_coin:9 (4 < 9)", static (inventory, coin) => inventory.RemoveItem(coin, 9) },
        { "Item not found in inventory: e_other:1", static (inventory, _) => inventory.RemoveItem(new Item { ModelId = "e_other" }, 1) },
        { "Both price and rewards can't be null.", static (inventory, _) => inventory.PurchaseItems(null, null) },
    };

    /// <summary>
    /// Delegates cannot be serialized to list the cases in advance, so the rows are only read when
    /// the test runs.
    /// </summary>
    [Theory, MemberData(nameof(Refused), DisableDiscoveryEnumeration = true)]
    public void An_invalid_change_is_refused_and_changes_nothing(string message, Action<PlayerInventorySystem, Item> change)
    {
        Inventory.AddItem(coin, 4);
        var sid = Player.Sid;
        // Only the start is compared, since .NET appends the parameter name to the message of an
        // argument exception.
        Assert.StartsWith(message, Assert.ThrowsAny<Exception>(() => change(Inventory, coin)).Message, StringComparison.Ordinal);
        // A refusal must leave Sid as it was too, so a change has to be checked before any state
        // is touched.
        Assert.Equal((4, sid), (Inventory.GetAmount(coin), Player.Sid));
    }

    [Fact]
    public void A_price_of_several_items_is_paid_completely_or_not_at_all()
    {
        Inventory.AddItems(new ItemArray([new(coin, 5), new(gem, 1)]));
        // The coin entries count together: 3 + 3 = 6 against the 5 in the inventory, so one coin
        // is missing although each entry alone could be paid.
        var price = new ItemArray([new(coin, 3), new(gem, 1), new(coin, 3)]);
        Assert.False(Inventory.ContainsAmount(price));
        Assert.Equal([new(coin, 1)], Inventory.GetMissingItems(price));
        Inventory.AddItem(coin, 1);
        Assert.True(Inventory.CanRemoveItems(price));
        Inventory.PurchaseItems(price, new ItemArray(gem, 7));
        // The price takes all six coins and the only gem before the seven new gems arrive.
        Assert.Equal([new(gem, 7)], Inventory);
    }

    [Fact]
    public void Items_without_an_inventory_amount_do_not_count_for_their_inventory()
    {
        Inventory.AddItems(new ItemArray([new(coin, 5), new(gem, 1)]));
        // The gem is not counted, or the first total would be 6.
        Assert.Equal((5, 0), (Inventory.GetAmount(ItemInventoryType.Currencies), Inventory.GetAmount(ItemInventoryType.Chests)));
    }

    [Fact]
    public void Unknown_items_stay_in_the_save_and_the_old_id_of_experience_is_replaced()
    {
        const string today = """{"items":{"e_coin":{"freeAmount":3,"paidAmount":0},"e_item_xp":{"freeAmount":40,"paidAmount":0},"e_lantern":{"freeAmount":1,"paidAmount":2}}}""";
        var inventory = JsonUtils.DeserializeFromString<PlayerInventorySystem>(today);
        // Neither e_item_xp nor e_lantern has a registered item yet, so both are hidden when the
        // inventory is listed.
        Assert.Equal([new(coin, 3)], inventory);

        var lantern = new Item { ModelId = "e_lantern" };
        var experience = new Item { ModelId = "e_item_experience" };
        ModelDatabase.AddModel(lantern);
        ModelDatabase.AddModel(experience);
        // The hidden entries must survive writing. Read again after their items are registered,
        // the lantern has 1 + 2 = 3, and the 40 of e_item_xp appear under e_item_experience.
        var tomorrow = JsonUtils.DeserializeFromString<PlayerInventorySystem>(JsonUtils.SerializeAsString(inventory))!;
        Assert.Equal((3, 3, 40), (tomorrow.GetAmount(coin), tomorrow.GetAmount(lantern), tomorrow.GetAmount(experience)));
    }
}
