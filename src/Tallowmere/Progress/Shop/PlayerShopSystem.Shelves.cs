using System.Globalization;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;

namespace Tallowmere.Progress.Shop;

/// <summary>Fills the shelves with offers.</summary>
public partial class PlayerShopSystem
{
    /// <summary>Returns the player's shelves, adjusted to the current shop data. Fixed offers are created once, together with their shelf.</summary>
    List<PlayerShelfData> Arrange(ShopData shop)
    {
        var now = TimeStamp.Now;
        var shelves = Shelves.FindAll(shelf => shop.GetShelfById(shelf.ShelfId) is not null);
        foreach (var shelf in shelves)
        {
            shelf.Config = shop.GetShelfById(shelf.ShelfId);
            if (shelf.Config!.Random is not { } random) continue;
            if (shelf.RefreshAt <= now) Restock(shelf, random, now);
            else LimitRefreshTime(shelf, random, now);
        }
        foreach (var config in shop.Shelves)
        {
            if (shelves.Exists(shelf => shelf.ShelfId == config.Id)) continue;

            var shelf = new PlayerShelfData { ShelfId = config.Id, Config = config };
            if (config.Random is { } random) Restock(shelf, random, now);
            shelf.FixedItems = [.. from offer in config.Fixed ?? [] where offer.Premium || !string.IsNullOrEmpty(offer.CostCurrency) select FixedOffer(offer)];
            shelves.Add(shelf);
        }
        return shelves;
    }

    /// <summary>Limits the time until new offers to one interval. It can be longer if the clock was ahead when the offers were drawn.</summary>
    static void LimitRefreshTime(PlayerShelfData shelf, RandomShopData random, TimeStamp now)
    {
        var next = now + TimeSpan.FromSeconds(random.RefreshIntervalSeconds);
        if (shelf.RefreshAt > next) shelf.RefreshAt = next;
    }

    void Refresh(PlayerShelfData shelf, RandomShopData random)
    {
        AppManager.data.countCall(StatsCommon.Shop, "pre_shelf_refresh", "", shelf.GetTimeUntilRefreshInSeconds().ToString(CultureInfo.InvariantCulture), shelf.ShelfId, shelf.GetReadableItemList());
        Restock(shelf, random, TimeStamp.Now);
        Player.MarkRenewed();
        PlayerShelfRefreshed?.Invoke(shelf);
    }

    /// <summary>
    /// Replaces the random offers of a shelf. If its configuration is invalid, logs an error and leaves it without random
    /// offers, so that the game starts.
    /// </summary>
    static void Restock(PlayerShelfData shelf, RandomShopData random, TimeStamp now)
    {
        shelf.RefreshAt = now + TimeSpan.FromSeconds(random.RefreshIntervalSeconds);
        shelf.GeneratedItems = [];
        try { Draw(shelf, random); }
        catch (ArgumentException failure)
        {
            Log<PlayerShopSystem>.Error("No offers could be drawn for the shop shelf {0}: {1}", shelf.ShelfId, failure.Message);
            shelf.GeneratedItems = [];
        }
    }

    /// <summary>Draws the random offers of a shelf. The same refresh time and the same unlocked items give the same offers.</summary>
    static void Draw(PlayerShelfData shelf, RandomShopData config)
    {
        var currency = ModelDatabase.GetModel<Item>(config.CostCurrency) ?? throw new ArgumentException($"There is no currency {config.CostCurrency}.");
        var random = new QRandom((long)shelf.RefreshAt.TotalMilliseconds);
        var candidates = Candidates(config);
        var target = random.Next(config.MinEntries, config.MaxEntries + 1);
        while (candidates.Count > 0 && shelf.Items.Count < target)
        {
            var item = candidates.Random(random)!;
            var offered = shelf.Items.Count(offer => offer.ItemName == item.ModelId);
            if (offered > 0 && offered >= config.DuplicatesMax)
            {
                candidates.Remove(item);
                continue;
            }
            var amount = random.Next(Math.Max(1, config.AmountPerItemMin), config.AmountPerItemMax + 1);
            var discount = random.NextFloat() <= config.DiscountChance ? random.NextFloatByInterval(config.DiscountMin, config.DiscountMax, config.DiscountInterval) : 0;
            var value = MathF.Round(Math.Max(0, 1 - discount) * ((float)amount * item.BaseValue));
            shelf.GeneratedItems.Add(new()
            {
                ItemName = item.ModelId,
                Amount = amount,
                CostAmount = Math.Max(1, (int)(value / Math.Max(1, currency.BaseValue))),
                CostCurrency = currency.ModelId,
                DiscountRate = discount,
            });
        }
    }

    /// <summary>Returns the unlocked items from which random offers are drawn.</summary>
    static List<Item> Candidates(RandomShopData config)
    {
        var candidates = ItemExtensions.GetAllItemsOfCategory(config.Categories);
        candidates.RemoveAll(static item => GameState.GetGameState().getCounter($"system.unlock_{item.ModelId}") < 1);
        return candidates;
    }

    static PlayerShelfItemData FixedOffer(FixedShopData offer) => new()
    {
        ItemName = offer.ItemId,
        Amount = 1,
        CostAmount = offer.Premium ? 1.99f : Math.Min(1, offer.CostAmount),
        CostCurrency = offer.Premium ? PlayerShelfItemData.Premium : offer.CostCurrency,
        CanRebuy = offer.Premium,
    };

    /// <summary>A shelf of the player's shop, with its current offers.</summary>
    [JsonObject(MemberSerialization.OptIn)]
    public class PlayerShelfData
    {
        /// <summary>When the random offers are replaced.</summary>
        [JsonProperty("refreshAt")] public TimeStamp RefreshAt { get; set; }

        [JsonProperty("shelfId")] public string? ShelfId { get; set; }

        [JsonProperty("generatedItems", DefaultValueHandling = DefaultValueHandling.Include)]
        public List<PlayerShelfItemData> GeneratedItems { get; set; } = [];

        [JsonProperty("fixedItems", DefaultValueHandling = DefaultValueHandling.Include)]
        public List<PlayerShelfItemData> FixedItems { get; set; } = [];

        public ShopShelfData? Config { get; set; }

        /// <summary>All offers, the random ones first.</summary>
        public IReadOnlyList<PlayerShelfItemData> Items => [.. GeneratedItems, .. FixedItems];

        /// <summary>Whether the random offers are drawn from more than one item. Players should not pay for new offers of a single item.</summary>
        public bool CanOfferOtherItems => Config?.Random is { } random && Candidates(random).Count > 1;

        /// <summary>Returns the seconds until the random offers are replaced; negative if that is overdue.</summary>
        public double GetTimeUntilRefreshInSeconds() => (RefreshAt - TimeStamp.Now).TotalSeconds;

        /// <summary>Returns the offers as one line of text for analytics.</summary>
        public string GetReadableItemList() => FormattableString.Invariant($"{ShelfId}: {{ {string.Concat(Items)}}}");
    }

    /// <summary>An offer of the shop.</summary>
    [JsonObject(MemberSerialization.OptIn)]
    public class PlayerShelfItemData
    {
        /// <summary>The <see cref="CostCurrency"/> of offers that show a price in real money, but are free.</summary>
        internal const string Premium = "$";

        [JsonProperty("itemName")] public string? ItemName { get; set; }

        [JsonProperty("amount")] public int Amount { get; set; }

        [JsonProperty("cost")] public float CostAmount { get; set; }

        [JsonProperty("currency")] public string? CostCurrency { get; set; }

        /// <summary>The discount as a share of the price, from 0 to 1.</summary>
        [JsonProperty("discount")] public float DiscountRate { get; set; }

        [JsonProperty("canRebuy")] public bool CanRebuy { get; set; }

        [JsonProperty("buyCount")] public int BuyCount { get; set; }

        public ItemAmount ItemAmount => new(ModelDatabase.GetModel<Item>(ItemName), Amount);

        public ItemAmount CostItemAmount => new(ModelDatabase.GetModel<Item>(CostCurrency), (int)CostAmount);

        public bool IsPremium => CostCurrency == Premium;

        /// <summary>Whether the player can buy the offer, now or again.</summary>
        public bool IsAvailable => CanRebuy || BuyCount == 0;

        public override string ToString() =>
            FormattableString.Invariant($"{ItemName}: {{amount: {Amount}, cost ({CostCurrency}): {CostAmount} }} ");
    }
}
