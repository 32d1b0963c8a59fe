using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.Shop;

/// <summary>The configuration of the shop.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ShopData : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    [JsonProperty("shelves", DefaultValueHandling = DefaultValueHandling.Include)]
    public List<ShopShelfData> Shelves { get; set; } = [];

    public ShopShelfData? GetShelfById(string? id) => Shelves.Find(shelf => shelf.Id == id);
}

/// <summary>The configuration of a shelf, with random offers, fixed offers, or both.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ShopShelfData
{
    [JsonProperty("id")] public string? Id { get; set; }

    [JsonProperty("friendlyName")] public string? FriendlyName { get; set; }

    [JsonProperty("random")] public RandomShopData? Random { get; set; }

    [JsonProperty("fixed")] public List<FixedShopData>? Fixed { get; set; }

    /// <summary>Gets the price for replacing the random offers before they are due. Returns false if there is none.</summary>
    public bool TryGetRefreshCost(out ItemAmount cost)
    {
        cost = Random is not null && ItemExtensions.TryParse(Random.RefreshCostCurrency, out var currency)
            ? new(currency, Random.RefreshCostAmount) : ItemAmount.Empty;
        return cost.Item is not null;
    }
}

/// <summary>How the random offers of a shelf are drawn.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class RandomShopData
{
    /// <summary>The categories of the offered items. One of them is enough, but the item must be unlocked.</summary>
    [JsonProperty("categories")] public ItemCategory Categories { get; set; }

    [JsonProperty("amountPerItemMin")] public int AmountPerItemMin { get; set; }
    [JsonProperty("amountPerItemMax")] public int AmountPerItemMax { get; set; }

    /// <summary>The probability of a discount, from 0 to 1.</summary>
    [JsonProperty("discountChance")] public float DiscountChance { get; set; }

    [JsonProperty("discountMin")] public float DiscountMin { get; set; }
    [JsonProperty("discountMax")] public float DiscountMax { get; set; }

    /// <summary>The step between possible discounts; 0 to allow any value from the minimum to the maximum.</summary>
    [JsonProperty("discountInterval")] public float DiscountInterval { get; set; }

    /// <summary>The minimum number of offers, including the fixed ones that are already on the shelf.</summary>
    [JsonProperty("minEntries")] public int MinEntries { get; set; }

    [JsonProperty("maxEntries")] public int MaxEntries { get; set; }

    /// <summary>The maximum number of offers with the same item.</summary>
    [JsonProperty("duplicatesMax")] public int DuplicatesMax { get; set; }

    [JsonProperty("costCurrency")] public string? CostCurrency { get; set; }

    [JsonProperty("refreshIntervalSeconds")] public int RefreshIntervalSeconds { get; set; }

    [JsonProperty("refreshCostCurrency")] public string? RefreshCostCurrency { get; set; }
    [JsonProperty("refreshCostAmount")] public int RefreshCostAmount { get; set; }
}

/// <summary>An offer that is never replaced.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class FixedShopData
{
    [JsonProperty("item")] public string? ItemId { get; set; }

    /// <summary>Whether the offer shows a price in real money, but is free.</summary>
    [JsonProperty("premium")] public bool Premium { get; set; }

    /// <summary>The price. Values above 1 count as 1.</summary>
    [JsonProperty("costAmount")] public float CostAmount { get; set; }

    [JsonProperty("costCurrency")] public string? CostCurrency { get; set; }
}
