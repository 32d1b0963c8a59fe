/*
 * Holds one store product as plain values and converts it to and from a dictionary whose keys come
 * from a key schema. FromDictionary builds the product without judging it, so a caller asks
 * IsValid afterwards and gets the reasons from ValidationErrorInfo or GetErrorReasonString.
 * Currency and price take no part in that check: the constructor replaces an absent currency, and
 * the amount cannot be null. Equality and the hash code are built on the same six values.
 */
using System.Globalization;
using System.Text;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>The keys of a store's product in JSON.</summary>
public readonly record struct StoreProductKeySchema(
    string ProductIdKey, string NameKey, string DescriptionKey, string DisplayPriceKey, string CurrencyKey, string PriceAmountKey);

/// <summary>A product as the store describes it, in the player's language and currency.</summary>
public class StoreProduct(string? productId, string? name, string? description, string? displayPrice, string? currency, decimal priceAmount)
{
    const string noCurrency = "XXX";

    public static readonly StoreProductKeySchema DefaultKeySchema = new("productId", "name", "description", "displayPrice", "currency", "priceAmount");

    public string? ProductId { get; protected set; } = productId;
    public string? Name { get; protected set; } = name;
    public string? Description { get; protected set; } = description;

    /// <summary>The price as the store shows it.</summary>
    public string? DisplayPrice { get; protected set; } = displayPrice;

    /// <summary>
    /// Null and empty text both become noCurrency, so a product read without a currency writes
    /// "XXX" when it is turned back into a dictionary.
    /// </summary>
    public string? Currency { get; protected set; } = string.IsNullOrEmpty(currency) ? noCurrency : currency;
    public decimal PriceAmount { get; protected set; } = priceAmount;

    (string Label, string? Value)[] Needed =>
        [("Product Id", ProductId), ("Name", Name), ("Description", Description), ("DisplayPrice", DisplayPrice)];

    /// <summary>Whether all values that a shop displays are present.</summary>
    public virtual bool IsValid() => Array.TrueForAll(Needed, static field => field.Value is not null);

    public virtual ErrorInfo ValidationErrorInfo()
    {
        // Walks the same list as IsValid, so the two agree unless a subclass overrides one of
        // them. With Name and DisplayPrice null the text is "Name was null.\nDisplayPrice was
        // null.\n". With nothing missing it is empty, yet an ErrorInfo is still returned.
        var missing = new StringBuilder();
        foreach (var (label, value) in Needed)
            if (value is null) missing.Append(label).Append(" was null.").Append('\n');
        return new(null, missing.ToString());
    }

    public string GetErrorReasonString() => string.Concat(
        ProductId is null ? "ProductId is invalid. " : "",
        Name is null ? "Name is invalid. " : "",
        Description is null ? "Description is invalid. " : "",
        DisplayPrice is null ? "DisplayPrice is invalid." : "");

    public Dictionary<string, object?> ToDictionary() => ToDictionary(DefaultKeySchema);

    /// <summary>
    /// The indexer form lets a later entry overwrite an earlier one when a schema uses the same key
    /// twice, where Add would throw. Null values keep their key. The amount leaves as a double,
    /// which holds only about 15 significant digits.
    /// </summary>
    public Dictionary<string, object?> ToDictionary(StoreProductKeySchema keySchema) => new()
    {
        [keySchema.ProductIdKey] = ProductId,
        [keySchema.NameKey] = Name,
        [keySchema.DescriptionKey] = Description,
        [keySchema.DisplayPriceKey] = DisplayPrice,
        [keySchema.CurrencyKey] = Currency,
        [keySchema.PriceAmountKey] = (double)PriceAmount,
    };

    public static StoreProduct FromDictionary(Dictionary<string, object?> dict) => FromDictionary(dict, DefaultKeySchema);

    /// <summary>Reads a product. Missing values do not throw: check <see cref="IsValid"/>.</summary>
    public static StoreProduct FromDictionary(Dictionary<string, object?> dict, StoreProductKeySchema keySchema) => new(
        CollectionsUtil.GetString(dict, keySchema.ProductIdKey, null),
        CollectionsUtil.GetString(dict, keySchema.NameKey, null),
        CollectionsUtil.GetString(dict, keySchema.DescriptionKey, null),
        CollectionsUtil.GetString(dict, keySchema.DisplayPriceKey, null),
        CollectionsUtil.GetString(dict, keySchema.CurrencyKey, null),
        CollectionsUtil.GetDecimal(dict, keySchema.PriceAmountKey, 0));

    /// <summary>Reads a price that is a number or a text. Returns 0 and logs an error when it cannot be parsed.</summary>
    internal static decimal ReadAmount(Dictionary<string, object?> dict, string key, Logger log)
    {
        // The fallback "0" parses, so using it gives 0 without an error in the log.
        var text = CollectionsUtil.GetString(dict, key, "0");
        // The invariant culture fixes the point as decimal sign and the comma as group sign on
        // every device: "1,234.50" gives 1234.50 and "1,99" gives 199. NumberStyles.Number allows
        // no exponent, so "1E3" ends in the error below.
        if (decimal.TryParse(text, NumberStyles.Number, CultureInfo.InvariantCulture, out var amount)) return amount;

        log.Error("Could not convert {0} to decimal", text);
        return 0;
    }

    public override bool Equals(object? obj) => obj is StoreProduct other
        && ProductId == other.ProductId && Name == other.Name && Description == other.Description
        && DisplayPrice == other.DisplayPrice && Currency == other.Currency && PriceAmount == other.PriceAmount;

    public override int GetHashCode()
    {
        unchecked
        {
            var hash = 84696351;
            // Multiplying after each text makes the order count, so the same text in Name or in
            // Description normally gives different codes. A null counts as 0 and overflow wraps.
            // Whatever is mixed in here must also be compared in Equals, or equal products could
            // get different codes.
            foreach (var text in new[] { ProductId, Name, Description, DisplayPrice, Currency }) hash = (hash ^ (text?.GetHashCode() ?? 0)) * 16777619;
            return hash ^ PriceAmount.GetHashCode();
        }
    }

    public override string ToString() => FormattableString.Invariant(
        $"[ ProductId={ProductId}, Name={Name}, Description={Description}, DisplayPrice={DisplayPrice}, Currency={Currency}, PriceAmount={PriceAmount}");
}
