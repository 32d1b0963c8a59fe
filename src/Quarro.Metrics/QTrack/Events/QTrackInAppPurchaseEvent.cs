/*
 * Describes a purchase for real money, with the store given as a PaymentProvider object instead of
 * a bare string. The game sets the properties and passes the event to
 * QTrackInAppPurchase.LogEvent; AddData then unwraps the store to its text and maps the rest to
 * the event's field names.
 */
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>A purchase for real money.</summary>
public class QTrackInAppPurchaseEvent() : CatalogEvent("payment.payment_iap")
{
    /// <summary>The store. Required: without it, the event cannot be sent.</summary>
    public PaymentProvider? PaymentProvider { get; set; }

    public string? CurrencyPurchased { get; set; }
    public long AmountPurchased { get; set; }
    public string? IAPName { get; set; }
    public double PackagePrice { get; set; }
    public string? ProviderTransactionId { get; set; }
    public long PaymentsReceiptId { get; set; }
    public string? LocalCurrencyCode { get; set; }
    public double LocalAmount { get; set; }
    public double EstimatedUSDAmount { get; set; }
    public string? Status { get; set; }

    /// <summary>
    /// The "!" only silences the compiler: a null PaymentProvider throws here. QTrackBase.Send
    /// catches exceptions raised while the event is built, logs them and returns false, so the game
    /// sees a rejected event and no crash.
    /// </summary>
    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data
        .Datum("provider", PaymentProvider!.Provider).Datum("currency1", CurrencyPurchased).Datum("amount1", AmountPurchased)
        .Datum("kingdom", IAPName).Datum("phylum", PackagePrice).Datum("transId", ProviderTransactionId).Datum("receiptId", PaymentsReceiptId)
        .Datum("local_currency_code", LocalCurrencyCode).Datum("local_amount", LocalAmount).Datum("amount2", EstimatedUSDAmount).Datum("status", Status);
}

/// <summary>The store in which something was bought.</summary>
public sealed class PaymentProvider(string provider)
{
    /// <summary>
    /// The text sent is the identifier itself, through nameof, so renaming one of these fields
    /// changes what is reported.
    /// </summary>
    public static readonly PaymentProvider AMAZON = new(nameof(AMAZON));
    public static readonly PaymentProvider APPLE = new(nameof(APPLE));
    public static readonly PaymentProvider APPLE_ITUNES = new(nameof(APPLE_ITUNES));
    public static readonly PaymentProvider FACEBOOK = new(nameof(FACEBOOK));
    public static readonly PaymentProvider FB_CREDITS = new(nameof(FB_CREDITS));
    public static readonly PaymentProvider GAME_CARD = new(nameof(GAME_CARD));
    public static readonly PaymentProvider GOOGLE_IAB = new(nameof(GOOGLE_IAB));
    public static readonly PaymentProvider GOOGLE_PLAY = new(nameof(GOOGLE_PLAY));
    public static readonly PaymentProvider ITUNES = new(nameof(ITUNES));
    public static readonly PaymentProvider KINDLE = new(nameof(KINDLE));
    public static readonly PaymentProvider MICROSOFT = new(nameof(MICROSOFT));
    public static readonly PaymentProvider PAYMENTECH = new(nameof(PAYMENTECH));
    public static readonly PaymentProvider PAYMENTECH_INTL = new(nameof(PAYMENTECH_INTL));
    public static readonly PaymentProvider PAYPAL_EXO = new(nameof(PAYPAL_EXO));
    public static readonly PaymentProvider STRIPE = new(nameof(STRIPE));

    /// <summary>
    /// Upper-cased without regard to the device's culture: "stripe" gives "STRIPE" even under
    /// Turkish rules, which would put a dotted capital in place of the "I". Instances are still
    /// compared by reference, so a new PaymentProvider("stripe") is not equal to STRIPE although
    /// their texts match.
    /// </summary>
    public string Provider { get; } = provider.ToUpperInvariant();

    public override string ToString() => Provider;
}
