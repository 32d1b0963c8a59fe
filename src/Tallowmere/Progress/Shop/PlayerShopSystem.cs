/*
 * Keeps the shelves of a player's shop and carries out purchases from them. Initialization matches
 * the saved shelves to the shop data and attaches the event handlers; Update then restocks shelves
 * when their time runs out. A paid request, a watched ad or an unlocked item can restock a shelf
 * sooner, and these routes all go through Refresh, which draws the offers and raises
 * PlayerShelfRefreshed. Purchases make their checks first, then change the inventory, and return a
 * PurchaseResult.
 */
using System.Globalization;
using System.Numerics;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Tallowmere.Ads;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;

namespace Tallowmere.Progress.Shop;

/// <summary>The player's shop: its offers and purchases. The computer's clock determines when random offers are replaced, not the game's clock.</summary>
[JsonObject(MemberSerialization.OptIn)]
public partial class PlayerShopSystem : PlayerSystem
{
    const string noShop = "No shop data";

    [JsonProperty("shelves", DefaultValueHandling = DefaultValueHandling.Include)]
    public List<PlayerShelfData> Shelves { get; private set; } = [];

    /// <summary>Raised after the random offers of a shelf were replaced during play.</summary>
    public event Action<PlayerShelfData>? PlayerShelfRefreshed;

    /// <summary>
    /// Raised once payment, delivery, BuyCount and any chest opening are done, but before the daily
    /// counters change.
    /// </summary>
    public event Action<PlayerShelfData, PlayerShelfItemData>? PlayerShelfItemPurchased;

    ShopData? Shop => ModelDatabase.TryGetModel<ShopData>(Player.Config?.ShopDataId?.eTID, out var shop) ? shop : null;

    // ---- Lifecycle ----

    protected override void OnPostInitialize(bool firstTime)
    {
        if (Shop is null) Log<PlayerShopSystem>.Error(noShop);
        // Config is not saved with a shelf, so Arrange has to attach it before Update and the
        // event handlers can restock the shelf. Without shop data the list becomes empty.
        Shelves = Shop is { } shop ? Arrange(shop) : [];
        // A second initialization would otherwise attach the handlers twice, and one ad would
        // replace the offers twice.
        StopListening();
        AppManager.singleton.SystemEventManager.Subscribe(SystemEventType.OnItemUnlocked, OnItemUnlocked);
        AppManager.singleton.AdManager.RewardedAdComplete += OnRewardedAdWatched;
    }

    protected override void OnDispose() => StopListening();

    void StopListening()
    {
        AppManager.singleton.SystemEventManager.Unsubscribe(SystemEventType.OnItemUnlocked, OnItemUnlocked);
        AppManager.singleton.AdManager.RewardedAdComplete -= OnRewardedAdWatched;
    }

    public override void Update()
    {
        var now = TimeStamp.Now;
        for (var i = 0; i < Shelves.Count; i++)
        {
            // With an interval of 0 a shelf would be due again right after each restock, so time
            // does not restock such shelves.
            if (Shelves[i] is not { Config.Random: { RefreshIntervalSeconds: > 0 } random } shelf) continue;
            // Covers a clock that is set back during play: with an interval of 3600 seconds, a
            // refresh due in 5000 seconds moves to 3600 seconds from now.
            LimitRefreshTime(shelf, random, now);
            if (shelf.RefreshAt < now) Refresh(shelf, random);
        }
    }

    /// <summary>Whether an item can be bought from one of the shelves now.</summary>
    public bool Offers(Item item) => Shelves.Exists(shelf => shelf.Items.Any(offer => offer.ItemName == item.ModelId && offer.IsAvailable));

    // ---- Buying ----

    /// <summary>Buys an offer. It stays on its shelf, and the shop's screen decides how to show it.</summary>
    public PurchaseResult Purchase(PlayerShelfData playerShelfData, PlayerShelfItemData itemData)
    {
        if (Shop is null) return new(noShop);
        // Offers are compared by reference, so one that a restock has replaced in the meantime is
        // refused.
        if (!playerShelfData.Items.Contains(itemData)) return new("item data to purchase doesn't exist in shelf");

        var bought = itemData.ItemAmount;
        if (bought is not { Item: { } item, Amount: > 0 }) return new($"No item to purchase: {itemData.ItemName}");

        // CostItemAmount cuts the price to a whole number, so 2.9 costs 2 and anything below 1 is
        // free. Premium offers skip the currency lookup, as their currency is only a marker.
        var cost = itemData.IsPremium ? ItemAmount.Empty : itemData.CostItemAmount;
        var isFree = cost.Amount < 1;
        if (!itemData.IsPremium && cost.Item is null) return new($"No item for currency {itemData.CostCurrency}");
        if (!isFree && !Player.Inventory.CanRemoveItem(cost)) return Refuse(PurchaseError.NotEnoughCurrency, $"Not enough currency {cost}");
        // Both inventory checks come before the first change, so a refusal leaves the inventory
        // and the offer as they were. Space is checked while the payment is still in the
        // inventory.
        if (!Player.Inventory.CanAddItem(bought)) return Refuse(PurchaseError.InventoryFull, $"Cannot add {bought} to inventory");

        const string kingdom = "shop", phylum = "purchase";
        if (!isFree) Player.Inventory.RemoveItem(cost, kingdom, phylum, playerShelfData.ShelfId, itemData.ItemName, itemData.DiscountRate > 0 ? "True" : "False");
        Player.Inventory.AddItem(bought, kingdom, phylum, playerShelfData.ShelfId, itemData.ItemName);
        // Must precede the event, because the shop's screen rebuilds its shelves in its handler.
        itemData.BuyCount++;
        if (item is ChestItem chest) Open(new(chest, bought.Amount));
        PlayerShelfItemPurchased?.Invoke(playerShelfData, itemData);

        var counters = GameState.GetGameState();
        if (!isFree) counters.incrementCounter($"day.{cost.Item!.ModelId}_spent_in_shop", cost.Amount);
        // Counts pieces, not purchases: an offer of 3 adds 3.
        counters.incrementCounter($"day.{item.ModelId}_purchased_in_shop", bought.Amount);
        return new(bought, isFree ? null : cost);
    }

    /// <summary>Replaces the random offers of a shelf before they are due, for a price.</summary>
    public PurchaseResult PurchaseRefresh(string shelfId)
    {
        if (Shop is not { } shop) return new(noShop);
        if (shop.GetShelfById(shelfId) is not { Random: { } random } config) return new($"Invalid shelf data for id: {shelfId}");
        if (Shelves.Find(shelf => shelf.ShelfId == shelfId) is not { } shelf) return new($"No player shelf data for id: {shelfId}");
        if (!config.TryGetRefreshCost(out var cost)) return new($"No item for refresh currency {random.RefreshCostCurrency} for id: {shelfId}");

        var isFree = cost.Amount < 1;
        if (!isFree && !Player.Inventory.CanRemoveItem(cost)) return Refuse(PurchaseError.NotEnoughCurrency, $"Not enough currency {cost} to buy refresh");

        if (!isFree) Player.Inventory.RemoveItem(cost, "shop", "refresh", shelfId);
        // Also restarts the shelf's timer at a full interval, so paying shortly before a free
        // restock postpones that one.
        Refresh(shelf, random);
        Player.MarkChanged();
        return new(null, isFree ? null : cost);
    }

    static PurchaseResult Refuse(PurchaseError error, string message) => new(new ErrorInfo<PurchaseError>(error, message));

    /// <summary>Opens bought chests at once, and shows their contents.</summary>
    void Open(ItemAmount<ChestItem> chests)
    {
        var content = Player.Inventory.RecursivelyOpenChest(chests, "purchase_chest", chests.Item!.ModelId, chests.Amount.ToString(CultureInfo.InvariantCulture));
        AppManager.singleton.CollectibleManager.PopItemsRandom(content, Vector3.Zero, 0);
    }

    // ---- Other events that replace offers ----

    void OnItemUnlocked(SystemEvent systemEvent)
    {
        if (systemEvent.Data is not Item item) return;
        // Restocks just the shelves that draw from the item's category, without waiting for their
        // timers, so that the new item can appear among their offers.
        foreach (var shelf in Shelves)
            if (shelf.Config?.Random is { } random && random.Categories.MatchesAnyOf(item.ItemCategory)) Refresh(shelf, random);
    }

    void OnRewardedAdWatched(AdManager.RewardedAdContext context)
    {
        // The shelf travels in the ad's context from the moment the ad was requested, so the
        // reward reaches the shelf whose button was pressed.
        if (context is not { Name: "shopRefresh", IsSuccessful: true, Data: PlayerShelfData { Config.Random: { } random } shelf }) return;
        Refresh(shelf, random);
        Player.MarkChanged();
        AppManager.singleton.UIManager.ShowFlyoutTextKey("shop_refreshed", new(0, .5f, 0));
    }

    public enum PurchaseError { None, InternalError, NotEnoughCurrency, InventoryFull }

    /// <summary>What was bought and what it cost, or the error.</summary>
    public sealed class PurchaseResult : Result<PurchaseError>
    {
        public PurchaseResult(string message) : this(new ErrorInfo<PurchaseError>(PurchaseError.InternalError, message)) { }

        /// <summary>
        /// Errors given as plain text pass through here too, so both kinds of failure are logged.
        /// </summary>
        public PurchaseResult(ErrorInfo<PurchaseError> error) : base(error) => Log<PlayerShopSystem>.Debug(error.Message ?? "");

        public PurchaseResult(ItemAmount? purchasedItem, ItemAmount? cost) => (PurchasedItem, Cost) = (purchasedItem, cost);

        /// <summary>The price that was paid; null if the purchase was free.</summary>
        public ItemAmount? Cost { get; }

        /// <summary>The bought item; null if the random offers of a shelf were replaced.</summary>
        public ItemAmount? PurchasedItem { get; }
    }
}
