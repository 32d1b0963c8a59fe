/*
 * Holds one product and converts it from and to a dictionary with the catalogue's keys.
 * FromDictionary reads leniently, so callers should ask IsValid whether the two ids are there.
 * AsDictionary writes the same keys back, except that the product code goes under "product_code"
 * even if it was read from "id".
 */
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>A product in the maker's catalogue.</summary>
public class CatalogProduct
{
    /// <summary>The product's id in the game, which is the same in all stores.</summary>
    public string? ProductCode { get; set; }

    public string? Id => ProductCode;
    public string? Name { get; set; }
    public decimal UsdAmount { get; set; }
    public int GameSkuId { get; set; }

    /// <summary>The product's id in the store.</summary>
    public string? ProductId { get; set; }

    public string? Category { get; set; }
    public string? ImageUrl { get; set; }
    public int Priority { get; set; }
    public List<string>? Tags { get; set; }
    public Dictionary<string, object?>? Metadata { get; set; }
    public Dictionary<string, long>? Adjustments { get; set; }
    public bool Subscription { get; set; }
    /// <summary>
    /// Independent of Subscription: neither reading nor writing checks that the two agree, so a
    /// subscription can have no billing period.
    /// </summary>
    public BillingPeriod? BillingPeriod { get; set; }

    /// <summary>
    /// Tests only for null, so an empty id counts as valid; price, name and the other values play
    /// no part.
    /// </summary>
    public bool IsValid() => ProductCode is not null && ProductId is not null;

    /// <summary>Reads a product; missing values become defaults. Throws only when the billing period cannot be read.</summary>
    public static CatalogProduct FromDictionary(Dictionary<string, object?> dict) => new()
    {
        ProductCode = ReadCode(dict),
        Name = CollectionsUtil.GetString(dict, "name", null),
        UsdAmount = CollectionsUtil.GetDecimal(dict, "usd_amount", 0),
        GameSkuId = CollectionsUtil.GetInt(dict, "game_sku_id", 0),
        ProductId = CollectionsUtil.GetString(dict, "product_id", null),
        Category = CollectionsUtil.GetString(dict, "category", null),
        ImageUrl = CollectionsUtil.GetString(dict, "icon_url", null),
        Priority = CollectionsUtil.GetInt(dict, "priority", 0),
        Subscription = CollectionsUtil.GetBool(dict, "subscription", false),
        Tags = CollectionsUtil.GetList<string>(dict, "tags", null),
        Metadata = CollectionsUtil.GetDictionaryOrDefault(dict, "metadata"),
        Adjustments = ReadAdjustments(dict),
        BillingPeriod = BillingPeriod.FromDictionary(CollectionsUtil.GetDictionary(dict, "billing_period", null)),
    };

    public Dictionary<string, object?> AsDictionary()
    {
        // These entries are written even when their value is null. The price is converted from
        // decimal to double, so 4.99m is written as the double 4.99.
        var product = new Dictionary<string, object?>
        {
            ["name"] = Name,
            ["usd_amount"] = (double)UsdAmount,
            ["game_sku_id"] = GameSkuId,
            ["product_id"] = ProductId,
            ["category"] = Category,
            ["icon_url"] = ImageUrl,
            ["priority"] = Priority,
            ["product_code"] = ProductCode,
            ["subscription"] = Subscription,
        };
        // Optional parts are left out when null. The collections are copied, so adding or removing
        // entries in the result leaves the product unchanged, but the values inside the metadata
        // are shared.
        if (Tags is not null) product["tags"] = Tags.ToList();
        if (Metadata is not null) product["metadata"] = new Dictionary<string, object?>(Metadata);
        if (Adjustments is not null) product["adjustments"] = new Dictionary<string, long>(Adjustments);
        if (BillingPeriod is not null) product["billing_period"] = BillingPeriod.AsDictionary();
        return product;
    }

    /// <summary>Reads the product code, which is called "id" in older catalogues.</summary>
    internal static string? ReadCode(Dictionary<string, object?> dict) =>
        (CollectionsUtil.GetObject(dict, "product_code", null) ?? CollectionsUtil.GetObject(dict, "id", null)) as string;

    /// <summary>
    /// Collects the adjustments in a new dictionary that belongs to the caller. It is empty rather
    /// than null when there are none, so a product that was read writes an "adjustments" entry in
    /// any case, while one built by hand may leave it out.
    /// </summary>
    internal static Dictionary<string, long> ReadAdjustments(Dictionary<string, object?> dict)
    {
        var adjustments = new Dictionary<string, long>();
        CollectionsUtil.SafeForEach<long>(CollectionsUtil.GetDictionaryOrDefault(dict, "adjustments"), adjustments.Add);
        return adjustments;
    }
}
