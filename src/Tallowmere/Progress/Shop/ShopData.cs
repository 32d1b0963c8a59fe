using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress.Shop;

/// <summary>How the shop is laid out.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ShopData : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    [JsonProperty("shelves", DefaultValueHandling = DefaultValueHandling.Include)]
    public List<ShopShelfData> Shelves { get; set; } = [];

    public ShopShelfData? GetShelfById(string? id) => Shelves.Find(shelf => shelf.Id == id);
}

/// <summary>A shelf of the shop, with offers that change, offers that stay, or both.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class ShopShelfData
{
    [JsonProperty("id")] public string? Id { get; set; }

    [JsonProperty("friendlyName")] public string? FriendlyName { get; set; }

    [JsonProperty("random")] public RandomShopData? Random { get; set; }

    [JsonProperty("fixed")] public List<FixedShopData>? Fixed { get; set; }

    /// <summary>What new offers cost before their time.</summary>
    public bool TryGetRefreshCost(out ItemAmount cost)
    {
        cost = Random is not null && ItemExtensions.TryParse(Random.RefreshCostCurrency, out var currency)
            ? new(currency, Random.RefreshCostAmount) : ItemAmount.Empty;
        return cost.Item is not null;
    }
}

/// <summary>How the changing offers of a shelf are drawn.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class RandomShopData
{
    /// <summary>Items of any of these kinds are offered, once they are unlocked.</summary>
    [JsonProperty("categories")] public ItemCategory Categories { get; set; }

    [JsonProperty("amountPerItemMin")] public int AmountPerItemMin { get; set; }
    [JsonProperty("amountPerItemMax")] public int AmountPerItemMax { get; set; }

    /// <summary>From 0 to 1.</summary>
    [JsonProperty("discountChance")] public float DiscountChance { get; set; }

    [JsonProperty("discountMin")] public float DiscountMin { get; set; }
    [JsonProperty("discountMax")] public float DiscountMax { get; set; }

    /// <summary>The step between two discounts; 0 for any between the bounds.</summary>
    [JsonProperty("discountInterval")] public float DiscountInterval { get; set; }

    /// <summary>How many offers there are, with those that stay.</summary>
    [JsonProperty("minEntries")] public int MinEntries { get; set; }

    [JsonProperty("maxEntries")] public int MaxEntries { get; set; }

    /// <summary>How many of them may be of one item.</summary>
    [JsonProperty("duplicatesMax")] public int DuplicatesMax { get; set; }

    [JsonProperty("costCurrency")] public string? CostCurrency { get; set; }

    [JsonProperty("refreshIntervalSeconds")] public int RefreshIntervalSeconds { get; set; }

    [JsonProperty("refreshCostCurrency")] public string? RefreshCostCurrency { get; set; }
    [JsonProperty("refreshCostAmount")] public int RefreshCostAmount { get; set; }
}

/// <summary>An offer that stays.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class FixedShopData
{
    [JsonProperty("item")] public string? ItemId { get; set; }

    /// <summary>Whether it is given for nothing.</summary>
    [JsonProperty("premium")] public bool Premium { get; set; }

    /// <summary>At most 1 is asked.</summary>
    [JsonProperty("costAmount")] public float CostAmount { get; set; }

    [JsonProperty("costCurrency")] public string? CostCurrency { get; set; }
}
