/*
 * Tests the player's shop with a few small models and a clock that moves only when a test moves
 * it. Enter writes the shelves into the shop's configuration, then saves and reloads the player,
 * so each call shows how an existing player meets a changed shop. Pass advances the clock and
 * updates the player, which is when timed offers change. The tests then compare the offers, count
 * the shop's events and check purchases against inventory and day counters.
 */
using Tallowmere.App.Events;
using Tallowmere.Progress;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Shop;
using Tallowmere.Util;

namespace Tallowmere.Tests.Progress.Shop;

public class PlayerShopTests : GameTest
{
    const string Daily = """
        "id": "daily", "random": { "categories": "Powerup, Chest", "amountPerItemMin": 1, "amountPerItemMax": 3, "minEntries": 4, "maxEntries": 4, "duplicatesMax": 2,
          "costCurrency": "e_coin", "refreshIntervalSeconds": 3600, "refreshCostCurrency": "e_coin", "refreshCostAmount": 10 }
        """;

    /// <summary>
    /// A fixed start makes intervals exact and random offers repeatable.
    /// </summary>
    readonly WallClock clock = new() { Time = TimeSpan.FromDays(20_000) };
    readonly Item coin = new CurrencyItem { ModelId = "e_coin", BaseValue = 2, ItemCategory = ItemCategory.Currency };
    readonly Item wand = new PowerupItem { ModelId = "e_wand", BaseValue = 25, ItemCategory = ItemCategory.Powerup };
    readonly Item bag = new PowerupItem { ModelId = "e_bag", BaseValue = 1, ItemCategory = ItemCategory.Powerup };
    /// <summary>
    /// Opening it must give two wands, as it has only one drop to choose.
    /// </summary>
    readonly ChestItem chest = new() { ModelId = "e_chest", ItemCategory = ItemCategory.Chest, Drops = [new() { Weight = 1, Items = { ["e_wand"] = 2 } }] };

    public PlayerShopTests()
    {
        TimeStamp.Clock = clock;
        foreach (IModel model in new IModel[] { coin, wand, bag, chest }) ModelDatabase.AddModel(model);
        // The chest stays locked, so the daily shelf can draw only wands and bags although its
        // categories include chests.
        Unlock(wand, bag);
    }

    PlayerShopSystem Shop => Player.Shop;

    /// <summary>Saves the player and loads them with these shelves in the shop.</summary>
    void Enter(params string[] shelves)
    {
        // In the interpolated string the doubled braces become the outer braces of the JSON
        // object, which is why the shelf texts are written without them.
        ModelDatabase.GetModel<ShopData>("e_shop")!.Shelves = [.. shelves.Select(static shelf => JsonUtils.DeserializeFromString<ShopShelfData>($"{{{shelf}}}")!)];
        // The configuration is changed before the reload, because loading is what matches the
        // player's shelves to it. Coins and buy counts travel in the blob and survive.
        var blob = App.Context.SerializePlayer(compress: false).Blob!;
        App.Context.LoadPlayer(blob).AssertSuccess();
    }

    void Unlock(params Item[] items)
    {
        foreach (var item in items) Player.SetCounter($"unlock_{item.ModelId}", 1);
    }

    /// <summary>
    /// The clock moves first, so that the update already sees the new time. A span of zero just
    /// runs an update.
    /// </summary>
    void Pass(TimeSpan time)
    {
        clock.Time += time;
        Player.UpdateState();
    }

    /// <summary>
    /// The text holds names, amounts and prices, so comparing two texts compares whole sets of
    /// offers.
    /// </summary>
    static string Offers(PlayerShopSystem.PlayerShelfData shelf) => shelf.GetReadableItemList();

    [Fact]
    public void Offers_change_after_their_interval_and_contain_only_unlocked_items()
    {
        Enter(Daily);
        var shelf = Assert.Single(Shop.Shelves);
        var first = Offers(shelf);
        // Two unlocked items, each allowed twice, are just enough for the four entries, so only
        // amounts and order are left to chance.
        Assert.Equal(["e_bag", "e_bag", "e_wand", "e_wand"], shelf.Items.Select(static offer => offer.ItemName).Order());
        // Prices are item value divided by coin value: two wands are worth 50 and cost 25 coins
        // worth 2 each. One to three bags would come to 0.5 to 1.5 coins and cost 1.
        Assert.All(shelf.Items, offer => Assert.Equal(offer.ItemName == "e_bag" ? 1 : offer.Amount * 25 / 2, offer.CostAmount));

        var refreshed = 0;
        Shop.PlayerShelfRefreshed += _ => refreshed++;
        Pass(TimeSpan.FromHours(1));
        // Exactly 3600 seconds is not yet past the interval, so nothing may change.
        Assert.Equal((first, 0), (Offers(shelf), refreshed));
        Assert.Equal(0, Garbage.Of(Player.UpdateState));
        var seen = new HashSet<string>();
        for (var i = 1; i < 10; i++)
        {
            // Each step is longer than one interval but shorter than two, and must bring exactly
            // one refresh. The first ends 2.1 hours after loading and still counts once.
            Pass(TimeSpan.FromHours(1.1));
            seen.Add(Offers(shelf));
            Assert.Equal(i, refreshed);
        }
        // Nine draws can give at most nine different lists. Chance may repeat some, so five are
        // enough.
        Assert.InRange(seen.Count, 5, 9);
    }

    [Fact]
    public void An_item_is_offered_until_it_is_sold_out()
    {
        Enter("""
            "id": "counter", "fixed": [{ "item": "e_wand", "costAmount": 1, "costCurrency": "e_coin" }]
            """);
        Player.Inventory.AddItem(coin, 1);
        Assert.Equal((true, false), (Shop.Offers(wand), Shop.Offers(bag)));
        // The only coin pays for the wand, and one purchase exhausts a fixed offer.
        Shop.Purchase(Shop.Shelves[0], Shop.Shelves[0].Items[0]).AssertSuccess();
        Assert.False(Shop.Offers(wand));
    }

    [Theory]
    [InlineData(1, 2)]
    [InlineData(2, 4)]
    public void An_item_is_offered_only_as_often_as_the_shelf_allows(int most, int offers)
    {
        // The limit on duplicates outweighs minEntries: with two unlocked items, a limit of 1
        // leaves 2 offers although 4 are asked for.
        Enter(Daily.Replace("\"duplicatesMax\": 2", $"\"duplicatesMax\": {most}"));
        Assert.Equal(offers, Shop.Shelves[0].Items.Count);
    }

    [Fact]
    public void Offers_are_the_same_within_their_interval()
    {
        Enter(Daily);
        var first = Offers(Shop.Shelves[0]);
        // Loading without shelves removes the daily one, so the next call has to draw its offers
        // afresh. They match because the clock has not moved.
        Enter();
        Enter(Daily);
        Assert.Equal(first, Offers(Shop.Shelves[0]));
    }

    [Fact]
    public void After_a_clock_that_was_ahead_is_corrected_the_next_offers_come_in_time()
    {
        Enter(Daily);
        // Loading while the clock is ten years ahead refreshes the shelf at that future time. Once
        // the clock is back, an update must bring the wait down to one interval instead of ten
        // years.
        clock.Time += TimeSpan.FromDays(3650);
        Enter(Daily);
        clock.Time -= TimeSpan.FromDays(3650);
        Pass(TimeSpan.Zero);
        Assert.Equal(3600, Shop.Shelves[0].GetTimeUntilRefreshInSeconds(), .001);

        // Now the other way round: the shelf refreshes during play while the clock is ahead, and
        // loading has to put the wait right.
        clock.Time += TimeSpan.FromDays(3650);
        Pass(TimeSpan.Zero);
        clock.Time -= TimeSpan.FromDays(3650);
        Enter(Daily);
        Assert.Equal(3600, Shop.Shelves[0].GetTimeUntilRefreshInSeconds(), .001);
    }

    /// <summary>
    /// The cases are a maximum below the minimum of 4 entries, a maximum amount below the minimum
    /// of 1, and a currency that has no model.
    /// </summary>
    [Theory]
    [InlineData("\"maxEntries\": 4", "\"maxEntries\": 1")]
    [InlineData("\"amountPerItemMax\": 3", "\"amountPerItemMax\": -3")]
    [InlineData("\"costCurrency\": \"e_coin\"", "\"costCurrency\": \"e_gone\"")]
    public void A_shelf_with_invalid_settings_is_empty_and_the_player_can_still_be_loaded(string right, string wrong)
    {
        // Enter also asserts that loading succeeds, which covers the second half of the test's
        // name.
        Enter(Daily.Replace(right, wrong));
        Assert.Empty(Shop.Shelves[0].Items);
    }

    [Fact]
    public void A_shelf_without_an_interval_changes_only_on_request()
    {
        Enter(Daily.Replace("3600", "0"));
        // Subscribed after Enter, so the first filling of the shelf does not count.
        Shop.PlayerShelfRefreshed += static _ => Assert.Fail("No new offers were requested.");
        Pass(TimeSpan.FromDays(1));
    }

    [Fact]
    public void Shelves_follow_the_configuration_and_existing_ones_keep_their_fixed_offers()
    {
        const string gifts = """
            "id": "gifts", "fixed": [{ "item": "e_wand", "costAmount": 5, "costCurrency": "e_coin" }, { "item": "e_bag", "costAmount": 0.5, "costCurrency": "e_coin" },
              { "item": "e_bag" }, { "item": "e_chest", "premium": true }]
            """;
        Enter(Daily, gifts);
        // The bag with neither price nor premium flag is left out, and the premium chest is priced
        // in $.
        Assert.Equal("gifts: { e_wand: {amount: 1, cost (e_coin): 1 } e_bag: {amount: 1, cost (e_coin): 0.5 } e_chest: {amount: 1, cost ($): 1.99 } }", Offers(Shop.Shelves[1]));
        Player.Inventory.AddItem(coin, 1);
        Shop.Purchase(Shop.Shelves[1], Shop.Shelves[1].Items[0]).AssertSuccess();

        Enter("""
            "id": "new", "fixed": []
            """, gifts.Replace("e_wand", "e_bag"));
        // The shelf already known comes first although the configuration now names it second;
        // "daily" is gone, and "new" is added at the end.
        Assert.Equal(["gifts", "new"], Shop.Shelves.Select(static shelf => shelf.ShelfId));
        // The configuration now has a bag in this place, but the player keeps the wand along with
        // its record of one purchase.
        Assert.Equal(("e_wand", 1), (Shop.Shelves[0].Items[0].ItemName, Shop.Shelves[0].Items[0].BuyCount));

        // Without a shop the player must still load, just with no shelves.
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.ShopDataId = null;
        Enter();
        Assert.Empty(Shop.Shelves);
    }

    // ---- Buying ----

    const string Counter = """
        "id": "counter", "fixed": [{ "item": "e_wand", "costAmount": 1, "costCurrency": "e_coin" }, { "item": "e_chest", "costAmount": 0.5, "costCurrency": "e_coin" },
          { "item": "e_gone", "costAmount": 1, "costCurrency": "e_coin" }, { "item": "e_wand", "costAmount": 1, "costCurrency": "e_gone" }, { "item": "e_bag", "premium": true }]
        """;

    /// <summary>
    /// The columns are the index of the offer in Counter, coins owned, error, price paid, coins
    /// left and wands owned. In the first case 3 coins less the price of 1 leave 2 and bring one
    /// wand; the chest in the third costs nothing and yields its two wands. The last is a premium
    /// offer, which succeeds without taking coins.
    /// </summary>
    [Theory]
    [InlineData(0, 3, "", "e_coin:1", 2, 1)]
    [InlineData(0, 0, "Not enough currency e_coin:1", null, 0, 0)]
    [InlineData(1, 0, "", null, 0, 2)]          // a price below 1 means free, and a chest is opened at once
    [InlineData(2, 3, "No item to purchase: e_gone", null, 3, 0)]
    [InlineData(3, 3, "No item for currency e_gone", null, 3, 0)]
    [InlineData(4, 0, "", null, 0, 0)]
    public void An_offer_is_bought_for_its_price_or_not_at_all(int offer, int coins, string message, string? cost, int coinsLeft, int wands)
    {
        Enter(Counter);
        if (coins > 0) Player.Inventory.AddItem(coin, coins);
        var shelf = Shop.Shelves[0];
        var purchased = 0;
        Shop.PlayerShelfItemPurchased += (_, _) => purchased++;
        var result = Shop.Purchase(shelf, shelf.Items[offer]);
        Assert.Equal((message, cost), (result.ErrorInfo?.Message ?? "", result.Cost?.ToString()));
        Assert.Equal((coinsLeft, wands), (Player.Inventory.GetAmount(coin), Player.Inventory.GetAmount(wand)));
        // An empty message means success, which must raise the event once and count one purchase;
        // a failure must leave both at 0.
        var bought = message == "" ? 1 : 0;
        Assert.Equal((bought, bought), (purchased, shelf.Items[offer].BuyCount));
        // A counter that was never written reads as 0. Spending is counted only if coins were
        // paid, the purchase also when it was free.
        Assert.Equal((cost is null ? 0 : 1, bought), (Player.DayCounters.GetValueOrDefault("e_coin_spent_in_shop"), Player.DayCounters.GetValueOrDefault($"{shelf.Items[offer].ItemName}_purchased_in_shop")));
    }

    [Fact]
    public void Only_offers_on_the_shelf_can_be_bought()
    {
        Enter(Counter);
        // A wand is on this shelf, but an offer put together by the caller is refused because it
        // is not among the shelf's own.
        Assert.Equal("item data to purchase doesn't exist in shelf", Shop.Purchase(Shop.Shelves[0], new() { ItemName = "e_wand", Amount = 99, CostCurrency = "$" }).ErrorInfo?.Message);
        // The loaded shelves stay with the player, so the refusal comes from the purchase itself,
        // which looks for the shop data again.
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.ShopDataId = null;
        Assert.Equal("No shop data", Shop.Purchase(Shop.Shelves[0], Shop.Shelves[0].Items[0]).ErrorInfo?.Message);
    }

    [Fact]
    public void A_shelf_can_be_refreshed_early_for_its_price()
    {
        // One shelf has a price for refreshing, one is free, and the last has no random part and
        // therefore nothing to refresh.
        Enter(Daily, Daily.Replace("daily", "free").Replace("\"refreshCostAmount\": 10", "\"refreshCostAmount\": 0"), Counter);
        var refreshed = new List<string?>();
        Shop.PlayerShelfRefreshed += shelf => refreshed.Add(shelf.ShelfId);
        Assert.Equal("Not enough currency e_coin:10 to buy refresh", Shop.PurchaseRefresh("daily").ErrorInfo?.Message);
        Assert.Equal("Invalid shelf data for id: counter", Shop.PurchaseRefresh("counter").ErrorInfo?.Message);
        // Enough for one refresh: 12 less 10 leaves the 2 checked below, which also shows that the
        // free shelf took nothing.
        Player.Inventory.AddItem(coin, 12);
        Assert.Equal("e_coin:10", Shop.PurchaseRefresh("daily").Cost.ToString());
        Assert.Null(Shop.PurchaseRefresh("free").Cost);
        Assert.Equal(2, Player.Inventory.GetAmount(coin));
        // The two refused requests have raised no event.
        Assert.Equal(["daily", "free"], refreshed);
    }

    // ---- Other reasons for new offers ----

    [Fact]
    public void An_unlocked_item_or_a_watched_ad_refreshes_the_shelf()
    {
        ModelDatabase.GetModel<PlayerData>(PlayerData.ModelKey)!.QadeAdsConfig = new() { Rewarded = { ["shopRefresh"] = [], ["other"] = [] } };
        var ads = App.AdManager;
        Enter(Daily, Counter);
        var refreshed = 0;
        Shop.PlayerShelfRefreshed += _ => refreshed++;
        Unlock(chest);
        // A coin belongs to none of the daily shelf's categories, so only the chest may cause a
        // refresh.
        App.SystemEventManager.RaiseEvent(SystemEventType.OnItemUnlocked, coin);
        App.SystemEventManager.RaiseEvent(SystemEventType.OnItemUnlocked, chest);
        App.SystemEventManager.ProcessSystemEvents();
        Assert.Equal(1, refreshed);

        // Only the first case refreshes, taking the count from 1 to 2. The others fail through an
        // unfinished ad, an ad for another purpose, and a shelf without random offers.
        foreach (var (name, isSuccessful, shelf) in new[] { ("shopRefresh", true, 0), ("shopRefresh", false, 0), ("other", true, 0), ("shopRefresh", true, 1) })
            Watch(name, isSuccessful, Shop.Shelves[shelf]);
        Assert.Equal(2, refreshed);

        var old = Shop;
        // Taken before the shutdown, so that an ad can still end for a shelf of the old shop. The
        // handler is still attached to that shop and would notice if it reacted.
        var shelves = old.Shelves;
        App.Context.Shutdown();
        Watch("shopRefresh", true, shelves[0]);
        Assert.Equal(2, refreshed);

        // Plays the part of an ad: creates its context for the shelf, sets the outcome, and only
        // then reports it to the manager.
        void Watch(string name, bool isSuccessful, PlayerShopSystem.PlayerShelfData shelf)
        {
            var context = ads.CreateNewRewardedAdContext(name, shelf)!;
            context.Complete(isSuccessful);
            ads.OnRewardedContextComplete(context);
        }
    }
}
