using System.Collections.ObjectModel;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>The result of a card payment.</summary>
public class MakeWebPurchaseResult(int statusCode, IDictionary<string, object?> response)
{
    /// <summary>The <see cref="StatusCode"/> of a payment that is reviewed before it is accepted.</summary>
    public const int ReviewState = 201;

    /// <summary>The <see cref="StatusCode"/> of a payment that the card's owner has to authenticate.</summary>
    public const int RequiresAuthAction = 202;

    public int StatusCode { get; set; } = statusCode;
    public IDictionary<string, object?> Response { get; set; } = response;
}

/// <summary>The configuration for a page that accepts cards.</summary>
public class WebConfigResult(Option<WebConfigResult.StripeData> stripe)
{
    public Option<StripeData> Stripe { get; set; } = stripe;

    public static WebConfigResult FromDictionary(Dictionary<string, object?> map) => new(StripeData.FromDictionary(CollectionsUtil.GetDictionaryOrDefault(map, "stripe")));

    /// <param name="publishableKey">The maker's public key for the payment provider.</param>
    public class StripeData(string publishableKey)
    {
        public string PublishableKey { get; set; } = publishableKey;

        public static Option<StripeData> FromDictionary(Dictionary<string, object?> map) =>
            CollectionsUtil.GetString(map, "pub_key", null) is { Length: > 0 } key ? Option<StripeData>.Some(new(key)) : Option<StripeData>.None();
    }
}

/// <summary>A saved card of the player.</summary>
/// <param name="cardNumber">The visible part of the card number.</param>
public class WebStoreCardInfo(string id, string brand, string cardNumber)
{
    public static readonly WebStoreCardInfoKeySchema ServerKeySchema = new("id", "brand", "card_number");
    public static readonly WebStoreCardInfoKeySchema JsKeySchema = new("id", "brand", "cardNumber");

    public string Id { get; set; } = id;
    public string Brand { get; set; } = brand;
    public string CardNumber { get; set; } = cardNumber;

    public static WebStoreCardInfo FromDictionary(Dictionary<string, object?> map, WebStoreCardInfoKeySchema schema) => new(
        CollectionsUtil.GetString(map, schema.IdKey, ""), CollectionsUtil.GetString(map, schema.BrandKey, ""), CollectionsUtil.GetString(map, schema.CardNumber, ""));

    /// <summary>Reads the cards in a response of the payments service. Entries that are no JSON objects are skipped.</summary>
    internal static ReadOnlyCollection<WebStoreCardInfo> ReadAll(Dictionary<string, object?> map, string key) =>
        CollectionsUtil.GetListOrDefault<Dictionary<string, object?>>(map, key).ConvertAll(static card => FromDictionary(card, ServerKeySchema)).AsReadOnly();

    public Dictionary<string, object?> ToDictionary(WebStoreCardInfoKeySchema schema) =>
        new() { [schema.IdKey] = Id, [schema.BrandKey] = Brand, [schema.CardNumber] = CardNumber };

    /// <summary>The keys of a card in JSON.</summary>
    public class WebStoreCardInfoKeySchema(string idKey, string brandKey, string cardNumber)
    {
        public string IdKey { get; } = idKey;
        public string BrandKey { get; } = brandKey;
        public string CardNumber { get; } = cardNumber;
    }
}

/// <summary>The data that a page for card payments displays.</summary>
public class StripeDisplayParameters
{
    public StripeDisplayParameters(
        ReadOnlyCollection<WebStoreCardInfo> savedCards, bool isZipRequired, string displayPrice, string taxDescription, bool isEmailRequired, string email)
    {
        Preconditions.NotNull(savedCards, "StripeDisplayParameters: input saved cards cannot be null");
        SavedCards = savedCards;
        IsZipRequired = isZipRequired;
        DisplayPrice = displayPrice;
        TaxDescription = taxDescription;
        IsEmailRequired = isEmailRequired;
        Email = email;
    }

    public ReadOnlyCollection<WebStoreCardInfo> SavedCards { get; }
    public string Email { get; }
    public bool IsZipRequired { get; }
    public bool IsEmailRequired { get; }
    public string IconUrl { get; set; } = "";
    public string DisplayPrice { get; }
    public string TaxDescription { get; }

    public static Option<StripeDisplayParameters> FromDictionary(Dictionary<string, object?>? map)
    {
        if (!Preconditions.NotNull(map, "StripeDisplayParameters.FromDictionary: Input dictionary cannot be null")) return Option<StripeDisplayParameters>.None();

        var auth = CollectionsUtil.GetDictionaryOrDefault(map, "auth_result");
        var pricing = CollectionsUtil.GetDictionaryOrDefault(map, "product_pricing");
        var player = CollectionsUtil.GetDictionaryOrDefault(map, "player_data");
        return Option<StripeDisplayParameters>.Some(new(
            WebStoreCardInfo.ReadAll(player, "saved_cards"),
            CollectionsUtil.GetBool(auth, "zip_required", false),
            CollectionsUtil.GetString(pricing, "total", ""),
            CollectionsUtil.GetString(pricing, "description", ""),
            CollectionsUtil.GetBool(auth, "email_required", false),
            CollectionsUtil.GetString(player, "receipt_email", "")));
    }
}
