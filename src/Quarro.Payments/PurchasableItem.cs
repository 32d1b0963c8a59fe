using System.Collections.ObjectModel;
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>
/// A product that the game can sell: the catalogue's data with the store's texts and price. If the store has not responded, the catalogue's name
/// and price in US dollars are used.
/// </summary>
public sealed class PurchasableItem
{
    static readonly CultureInfo dollars = CultureUtil.GetCultureInfo("en-US");

    public PurchasableItem() { }

    public PurchasableItem(string? productId) => ProductId = productId;

    public PurchasableItem(CatalogProduct cp, StoreProduct? sp)
    {
        CatalogInfo = cp;
        StoreInfo = sp;
        ProductCode = cp.ProductCode;
        GameSkuId = cp.GameSkuId;
        Name = cp.Name;
        ProductId = cp.ProductId;
        Category = cp.Category;
        Priority = cp.Priority;
        Tags = cp.Tags;
        Subscription = cp.Subscription;
        BillingPeriod = cp.BillingPeriod;
        Metadata = cp.Metadata ?? [];
        Adjustments = cp.Adjustments ?? [];
        Currency = "USD";
        PriceAmount = cp.UsdAmount;
        DisplayPrice = string.Format(dollars, "{0:C}", cp.UsdAmount);
        if (sp is null) return;

        Name = sp.Name;
        Description = sp.Description;
        DisplayPrice = sp.DisplayPrice;
        PriceAmount = sp.PriceAmount;
        Currency = sp.Currency;
        ProductId = sp.ProductId;
    }

    /// <summary>The product's id in the game, which is the same in all stores.</summary>
    public string? ProductCode { get; private init; }

    public string? Id => ProductCode;
    public int GameSkuId { get; private init; }
    public string? Name { get; private init; }
    public string? Description { get; private init; }

    /// <summary>The price as formatted text for players.</summary>
    public string? DisplayPrice { get; private init; }

    public decimal PriceAmount { get; private init; }
    public string? Currency { get; private init; }

    /// <summary>The product's id in the store.</summary>
    public string? ProductId { get; private init; }

    public string? Category { get; private init; }
    public int Priority { get; private init; }
    public List<string>? Tags { get; private init; }
    public Dictionary<string, object?>? Metadata { get; private init; }
    public Dictionary<string, long>? Adjustments { get; private init; }
    public bool Subscription { get; private init; }
    public BillingPeriod? BillingPeriod { get; private init; }
    public StoreProduct? StoreInfo { get; private init; }
    public CatalogProduct? CatalogInfo { get; private init; }

    public Dictionary<string, object?> ToDictionary()
    {
        var item = new Dictionary<string, object?>
        {
            ["product_code"] = ProductCode,
            ["product_id"] = ProductId,
            ["game_sku_id"] = GameSkuId,
            ["name"] = Name,
            ["description"] = Description,
            ["display_price"] = DisplayPrice,
            ["price_amount"] = PriceAmount,
            ["currency"] = Currency,
            ["category"] = Category,
            ["priority"] = Priority,
            ["subscription"] = Subscription,
            ["adjustments"] = new Dictionary<string, long>(Adjustments ?? []),
            ["metadata"] = Metadata,
            ["tags"] = Tags,
        };
        if (BillingPeriod is not null) item["billing_period"] = BillingPeriod.AsDictionary();
        if (CatalogInfo is not null) item["catalog_info"] = CatalogInfo.AsDictionary();
        if (StoreInfo is not null) item["store_info"] = StoreInfo.ToDictionary();
        return item;
    }

    /// <summary>Reads an item. Returns null when its product code or its store id is missing, because it could not be sold.</summary>
    public static PurchasableItem? FromDictionary(Dictionary<string, object?>? itemMap)
    {
        Log<PurchasableItem>.Trace("Entered PurchasableItem.FromDictionary() itemMap = {0}", itemMap);
        if (!Preconditions.NotNull(itemMap, "itemMap")) return null;

        var item = new PurchasableItem
        {
            ProductCode = CatalogProduct.ReadCode(itemMap),
            ProductId = CollectionsUtil.GetString(itemMap, "product_id", null),
            GameSkuId = CollectionsUtil.GetInt(itemMap, "game_sku_id", 0),
            Name = CollectionsUtil.GetString(itemMap, "name", null),
            Description = CollectionsUtil.GetString(itemMap, "description", null),
            DisplayPrice = CollectionsUtil.GetString(itemMap, "display_price", null),
            PriceAmount = StoreProduct.ReadAmount(itemMap, "price_amount", Log<PurchasableItem>.Instance),
            Currency = CollectionsUtil.GetString(itemMap, "currency", null),
            Category = CollectionsUtil.GetString(itemMap, "category", null),
            Priority = CollectionsUtil.GetInt(itemMap, "priority", 0),
            Subscription = CollectionsUtil.GetBool(itemMap, "subscription", false),
            Adjustments = CatalogProduct.ReadAdjustments(itemMap),
            Metadata = CollectionsUtil.GetDictionary(itemMap, "metadata", null) is { } metadata ? new(metadata) : null,
            Tags = CollectionsUtil.GetList<string>(itemMap, "tags", null),
            BillingPeriod = BillingPeriod.FromDictionary(CollectionsUtil.GetDictionary(itemMap, "billing_period", null)),
            CatalogInfo = CollectionsUtil.GetDictionary(itemMap, "catalog_info", null) is { } catalog ? CatalogProduct.FromDictionary(catalog) : null,
            StoreInfo = CollectionsUtil.GetDictionary(itemMap, "store_info", null) is { } store ? StoreProduct.FromDictionary(store) : null,
        };
        if (item.Validate()) return item;

        Log<PurchasableItem>.Warn("PurchasableItem is not valid. PurchasableItem={0}", item);
        return null;
    }

    bool Validate() => ProductCode is not null && ProductId is not null;

    public override bool Equals(object? obj) => obj is PurchasableItem other
        && (ProductCode, GameSkuId, Name, DisplayPrice, PriceAmount) == (other.ProductCode, other.GameSkuId, other.Name, other.DisplayPrice, other.PriceAmount)
        && (Currency, ProductId, Priority, Subscription) == (other.Currency, other.ProductId, other.Priority, other.Subscription)
        && SameInOrder(Tags, other.Tags) && SameInOrder(Metadata, other.Metadata) && SameInOrder(Adjustments, other.Adjustments)
        && BillingPeriod == other.BillingPeriod;

    public override int GetHashCode() => ProductId?.GetHashCode() ?? 0;

    public override string ToString() => $"[ProductCode={ProductCode}, ProductId={ProductId}]";

    static bool SameInOrder<T>(IEnumerable<T>? a, IEnumerable<T>? b) => a is null || b is null ? ReferenceEquals(a, b) : a.SequenceEqual(b);
}

/// <summary>The lists of products before and after a change.</summary>
/// <param name="oldPurchasableItems">Null for the first list.</param>
public class CatalogEventArgs(ReadOnlyCollection<PurchasableItem>? oldPurchasableItems, ReadOnlyCollection<PurchasableItem> newPurchasableItems) : EventArgs
{
    public ReadOnlyCollection<PurchasableItem>? OldPurchasableItems { get; } = oldPurchasableItems;
    public ReadOnlyCollection<PurchasableItem> NewPurchasableItems { get; } = newPurchasableItems;
}
