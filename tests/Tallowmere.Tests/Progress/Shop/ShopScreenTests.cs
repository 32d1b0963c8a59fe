/*
 * Checks the shop popup by opening it for a prepared player and reading which containers, texts
 * and cards it shows. The constructor registers a coin and two powerups and unlocks the wand;
 * Enter then swaps the shelves in the shop's model, reloads the player and opens the popup, so the
 * items must exist first. From there the tests set up cards or shelves again with chosen data, or
 * press buttons by name and compare the inventory, the flyouts and the messages in counts. The
 * model database, the player and AppManager.data are reached statically, so what one step changes
 * there is seen by the next.
 */
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Tutorial;
using Tallowmere.HUD;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Shop;
using Tallowmere.Tests.UI;
using Tallowmere.UI.Elements;

namespace Tallowmere.Tests.Progress.Shop;

/// <summary>Tests what the screen of the shop shows, and its buttons.</summary>
public sealed class ShopScreenTests : ScreenTest
{
    /// <summary>
    /// Counter has one fixed offer and nothing to refresh, Bare has no offers, and Daily has
    /// exactly two random ones, since its minimum and maximum are both 2. While only the wand is
    /// unlocked, duplicatesMax 2 lets it fill both places.
    /// </summary>
    const string Counter = """{ "id": "counter", "friendlyName": "Counter", "fixed": [{ "item": "e_wand", "costAmount": 1, "costCurrency": "e_coin" }] }""",
        Bare = """{ "id": "bare", "friendlyName": "Bare", "fixed": [] }""",
        Daily = """
        { "id": "daily", "friendlyName": "Daily", "random": { "categories": "Powerup", "amountPerItemMin": 2, "amountPerItemMax": 2, "minEntries": 2, "maxEntries": 2, "duplicatesMax": 2,
          "costCurrency": "e_coin", "refreshIntervalSeconds": 3600, "refreshCostCurrency": "e_coin", "refreshCostAmount": 10 } }
        """;

    readonly SentCounts counts = new();

    public ShopScreenTests()
    {
        AppManager.data = counts.Data;
        ModelDatabase.AddModel(new CurrencyItem { ModelId = "e_coin", BaseValue = 1, Icon = "Things/Coin" });
        // With a base value of 5 against 1 for the coin, two wands cost 5 * 2 / 1 = 10 coins, the
        // price on the Daily shelf. The bag has the same value, so an offer costs 10 whichever
        // item is drawn.
        ModelDatabase.AddModel(new PowerupItem { ModelId = "e_wand", BaseValue = 5, ItemCategory = ItemCategory.Powerup, Icon = "Things/Wand" });
        ModelDatabase.AddModel(new PowerupItem { ModelId = "e_bag", BaseValue = 5, ItemCategory = ItemCategory.Powerup, Icon = "Things/Bag" });
        Player.SetCounter("unlock_e_wand", 1);
    }

    /// <summary>Loads the player with these shelves in the shop, adds the coins, and opens the shop.</summary>
    ShopController Enter(int coins, params string[] shelves)
    {
        // The shelves must be in the model before the player is loaded on the next line, because
        // loading builds the player's shop from it. The bag is still locked then, so the first
        // random offers are wands.
        ModelDatabase.GetModel<ShopData>("e_shop")!.Shelves = [.. shelves.Select(static shelf => JsonUtils.DeserializeFromString<ShopShelfData>(shelf)!)];
        App.Context.LoadPlayer(App.Context.SerializePlayer(compress: false).Blob!).AssertSuccess();
        Player.SetCounter("unlock_e_bag", 1);   // not offered yet, but the next offers may contain it
        if (coins > 0) Player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_coin"), coins);
        // Drops what loading and adding coins have reported, so that Sent begins with the opening
        // of the popup.
        counts.Sent.Clear();
        return UI.OpenPopupPrefab<ShopController>(HudIconTemplates.Shop)!;
    }

    string Flyouts()
    {
        // A frame has to pass before the flyouts of the last press can be read. Older ones are
        // still listed, so expected texts grow from "-10" to "-10|You can't afford that."
        Frames(1);
        return string.Join("|", UI.OverlayViewport!.Object.GetAllBelow<BasicFlyoutTextController>().Select(static flyout => flyout._text!.Content));
    }

    /// <summary>
    /// A bought offer keeps its price only if it can be bought again. Both .255 and .24999999 must
    /// show as 25%: the first is not raised to 26, and the second is not cut to 24.
    /// </summary>
    [Theory]
    [InlineData(0, false, 0, "price")]
    [InlineData(1, false, 0, "seal")]
    [InlineData(1, true, 0, "price")]
    [InlineData(0, false, .255f, "price -25%")]
    [InlineData(1, false, .24999999f, "seal -25%")]
    public void An_offer_shows_its_price_until_it_is_bought(int bought, bool canRebuy, float discount, string look)
    {
        var shop = Enter(0, Counter);
        var card = shop.Object.GetBelow<ShopItemCardController>()!;
        // Replaces the wand offer that the shop gave this card. The price stays 7 in the
        // discounted row too, so the card shows CostAmount as it is and does not take the discount
        // off it.
        card.Setup(new() { ItemName = "e_wand", Amount = 3, CostAmount = 7, CostCurrency = "e_coin", BuyCount = bought, CanRebuy = canRebuy, DiscountRate = discount }, static () => { });
        // Joins the visible parts into one text: a bought offer with a discount reads "seal -25%",
        // and a price and a seal shown together would read "priceseal" and fail.
        var seen = (card._buyButtonContainer.IsActive ? "price" : "") + (card._checkmarkContainer.IsActive ? "seal" : "") + (card._discountContainer.IsActive ? " " + card._discountText.Content : "");
        Assert.Equal((look, "x3"), (seen, card._itemIconLabel._amount!.Content));
        if (card._buyButtonContainer.IsActive) Assert.Equal("7", card._costIconLabel._amount!.Content);
    }

    /// <summary>
    /// When both ways are allowed, the ad wins and the coin button stays hidden; with neither, no
    /// button is shown.
    /// </summary>
    [Theory]
    [InlineData(false, true, "coins")]
    [InlineData(true, true, "ad")]
    [InlineData(true, false, "ad")]
    [InlineData(false, false, "")]
    public void A_shelf_with_random_offers_can_be_refreshed_for_an_ad_or_else_for_coins(bool forAds, bool forCoins, string way)
    {
        var shop = Enter(0, Daily, Counter, Bare);
        var shelves = shop.Object.GetAllBelow<ShopShelfController>();
        // Sets the shelves up again to pass the two flags directly; the callbacks do nothing, as
        // no button is pressed here.
        for (var i = 0; i < 3; i++) shelves[i].Setup(Player.Shop.Shelves[i], forAds, forCoins, static (_, _) => { }, static (_, _) => { });
        Assert.Equal([way, "", ""], shelves.Select(static shelf => (shelf._refreshButtonAdsContainer.IsActive ? "ad" : "") + (shelf._refreshButtonCoinsContainer.IsActive ? "coins" : "")));
        // The shelf without offers also hides its title, although its data has a name, and reads
        // "- 0". Inactive cards are left out of the count.
        Assert.Equal(["Daily 2", "Counter 1", "- 0"], shelves.Select(static shelf =>
            $"{(shelf._titleText.Object.IsActive ? shelf._titleText.Content : "-")} {shelf.Object.GetAllBelow<ShopItemCardController>().Count(static card => card.Object.IsActive)}"));
        Assert.Equal([false, false, true], shelves.Select(static shelf => shelf._noItemsText.Object.IsActive));
    }

    [Fact]
    public void New_offers_can_only_be_bought_if_they_can_contain_another_item()
    {
        var shop = Enter(10, Daily);
        var shelf = shop.Object.GetBelow<ShopShelfController>()!;
        Assert.True(shelf._refreshButton.IsActive);
        // Enter unlocked the bag after the offers were made, so a refresh could bring something
        // new. Locking it again leaves only the wand, which is already on offer; Setup then hides
        // the button but keeps its container.
        Player.SetCounter("unlock_e_bag", 0);
        shop.Setup();
        Assert.Equal((true, false), (shelf._refreshContainer.IsActive, shelf._refreshButton.IsActive));
    }

    [Fact]
    public void A_purchase_marks_its_offer_and_an_attempt_without_enough_coins_changes_nothing()
    {
        var shop = Enter(10, Daily, Counter);   // exactly the price of an offer on the first shelf
        shop.Press("Buy");
        Assert.Equal((2, 0, "-10"), (Player.Inventory.GetAmount("e_wand"), Player.Inventory.GetAmount("e_coin"), Flyouts()));
        Assert.Equal([true, false, false], shop.Object.GetAllBelow<ShopItemCardController>().Select(static card => card._checkmarkContainer.IsActive));

        // No coins are left, so both buying and refreshing are refused. The second refusal adds no
        // second flyout while the first is still shown, and the seal stays on the first offer.
        shop.Press("Buy");
        Assert.Equal("-10|You can't afford that.", Flyouts());
        shop.Press("Refresh");
        Assert.Equal("-10|You can't afford that.", Flyouts());
        Assert.Equal([true, false, false], shop.Object.GetAllBelow<ShopItemCardController>().Select(static card => card._checkmarkContainer.IsActive));

        // Ten coins are exactly the refreshCostAmount of the shelf. The refresh uses them up and
        // brings unbought offers, which clears the seal.
        Player.Inventory.AddItem(ModelDatabase.GetModel<Item>("e_coin"), 10);
        shop.Press("Refresh");
        Assert.Equal([false, false, false], shop.Object.GetAllBelow<ShopItemCardController>().Select(static card => card._checkmarkContainer.IsActive));
        Assert.Equal(0, Player.Inventory.GetAmount("e_coin"));
    }

    [Fact]
    public void A_closed_shop_has_no_listeners_and_no_registered_focus_element()
    {
        var opened = 0;
        App.SystemEventManager.Subscribe(SystemEventType.OnShopOpened, _ => opened++);
        // The second visit is what reveals a leftover: a listener kept from the first shop would
        // answer the refresh too, and Assert.Single would find two messages.
        for (var visit = 0; visit < 2; visit++)
        {
            var shop = Enter(10, Daily);
            App.SystemEventManager.ProcessSystemEvents();
            var offers = shop.Object.GetAllBelow<FocusElement>().Single(static element => element.ElementId == "shop_offers");
            Assert.True(App.FocusElementManager.GetIsRegistered("shop_offers", offers));
            // Goes to the player's shop directly instead of pressing the button, so the open popup
            // can learn of the refresh only by listening.
            Player.Shop.PurchaseRefresh("daily").AssertSuccess();
            Assert.Single(counts.Sent, static sent => sent.Contains("post_shelf_refresh", StringComparison.Ordinal));
            shop.Press("Back");
            Frames(60);
            Assert.True(shop.IsDestroyed);
            Assert.False(App.FocusElementManager.GetIsRegistered("shop_offers", offers));
            // The refresh took the ten coins, so this purchase must fail, and it does so with the
            // popup already destroyed.
            Assert.True(Player.Shop.Purchase(Player.Shop.Shelves[0], new()).IsSuccessful is false);
        }
        Assert.Equal(2, opened);
    }

    [Fact]
    public void Opening_buying_and_closing_are_reported_to_analytics()
    {
        var shop = Enter(20, Daily);
        var item = Player.Shop.Shelves[0].Items[0];
        (item.DiscountRate, item.Amount) = (.5f, 2);
        // Read before the purchase, yet expected again in the closing report: buying an offer does
        // not change this list.
        var goods = Player.Shop.Shelves[0].GetReadableItemList();
        shop.Press("Buy");
        shop.CloseImmediate();
        // The order counts as well as the texts. Opening and closing each send a plain count and
        // then the contents of the shelf, with the purchase in between; messages that do not start
        // with "shop " are ignored.
        Assert.Equal(
        [
            "shop 1 open,e_shop,,", $"shop 3599 shop_inventory_call,daily,shop_open,e_shop,{goods}",
            "shop 10 item_purchased,e_coin,e_wand,2,0.5", "shop 1 item_purchased_context,,,",
            "shop 1 close,e_shop,,", $"shop 3599 shop_inventory_call,daily,shop_close,e_shop,{goods}",
        ], counts.Sent.Where(static sent => sent.StartsWith("shop ", StringComparison.Ordinal)));
    }
}
