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

    protected override TrackEventBuilder AddData(TrackEventBuilder data) => data
        .Datum("provider", PaymentProvider!.Provider).Datum("currency1", CurrencyPurchased).Datum("amount1", AmountPurchased)
        .Datum("kingdom", IAPName).Datum("phylum", PackagePrice).Datum("transId", ProviderTransactionId).Datum("receiptId", PaymentsReceiptId)
        .Datum("local_currency_code", LocalCurrencyCode).Datum("local_amount", LocalAmount).Datum("amount2", EstimatedUSDAmount).Datum("status", Status);
}

/// <summary>The store in which something was bought.</summary>
public sealed class PaymentProvider(string provider)
{
    public static readonly PaymentProvider
        AMAZON = new(nameof(AMAZON)), APPLE = new(nameof(APPLE)), APPLE_ITUNES = new(nameof(APPLE_ITUNES)), FACEBOOK = new(nameof(FACEBOOK)),
        FB_CREDITS = new(nameof(FB_CREDITS)), GAME_CARD = new(nameof(GAME_CARD)), GOOGLE_IAB = new(nameof(GOOGLE_IAB)),
        GOOGLE_PLAY = new(nameof(GOOGLE_PLAY)), ITUNES = new(nameof(ITUNES)), KINDLE = new(nameof(KINDLE)), MICROSOFT = new(nameof(MICROSOFT)),
        PAYMENTECH = new(nameof(PAYMENTECH)), PAYMENTECH_INTL = new(nameof(PAYMENTECH_INTL)), PAYPAL_EXO = new(nameof(PAYPAL_EXO)),
        STRIPE = new(nameof(STRIPE));

    public string Provider { get; } = provider.ToUpperInvariant();

    public override string ToString() => Provider;
}
