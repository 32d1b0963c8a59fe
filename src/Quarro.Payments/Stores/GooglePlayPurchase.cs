/*
 * Turns Google Play's purchase callback into a typed response and carries its details into a
 * transaction. Parse reads the outer values and then the signed JSON text nested in them.
 * SetPurchaseRequestData should follow, since it supplies the PurchasableItem that
 * IsPurchaseFailed examines, and the IsPurchase... methods then classify the outcome. For a
 * completed purchase, CreateGooglePlayComplete packs the signature, package name, time and token
 * into TransactionData, and Create unpacks them into a GooglePlayTransaction.
 */
using System.Text;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Google Play's response to a purchase. <see cref="ResultCode"/> comes from the purchase dialog, <see cref="ResponseCode"/> from the store.</summary>
public sealed class PurchaseGoogleCallbackResponse
{
    /// <summary>
    /// The two kinds of code reuse the same numbers with different meanings: -1 is OK as a
    /// ResultCode but unknown as a ResponseCode, while 0 is cancelled as a ResultCode but OK as a
    /// ResponseCode. Compare each property only with constants of its own kind.
    /// </summary>
    public const int ResultOk = -1;
    public const int ResultCancelled = 0;
    public const int BillingResponseResultFeatureNotSupported = -2;
    /// <summary>
    /// Also the default for a response without a code, because a default of 0 would read as OK.
    /// </summary>
    public const int BillingResponseResultUnknown = -1;
    public const int BillingResponseResultOk = 0;
    public const int BillingResponseResultUserCanceled = 1;
    public const int BillingResponseResultServiceUnavailable = 2;
    public const int BillingResponseResultBillingUnavailable = 3;
    public const int BillingResponseResultItemUnavailable = 4;
    public const int BillingResponseResultDeveloperError = 5;
    public const int BillingResponseResultError = 6;
    public const int BillingResponseResultItemAlreadyOwned = 7;
    public const int BillingResponseResultItemNotOwned = 8;

    /// <summary>
    /// False as well when the purchase data could not be read, whatever the store reported.
    /// </summary>
    public bool Status { get; set; }
    public int ResultCode { get; set; }
    public int ResponseCode { get; set; }

    /// <summary>The purchase that the store signed, as JSON text.</summary>
    public string? PurchaseData { get; set; }

    /// <summary>
    /// Covers the exact text of PurchaseData. Parsing and serializing that text again could change
    /// its bytes and make the signature invalid.
    /// </summary>
    public string? Signature { get; set; }
    public int ErrorCode { get; set; }
    public string? ErrorMessage { get; set; }

    /// <summary>Whether the response does not belong to a purchase, so that no transaction is created for it.</summary>
    public bool DoNotCreateTransaction { get; set; }

    /// <summary>
    /// The store's order id or, where that is empty, a hash of the purchase token.
    /// </summary>
    public string? OrderId { get; set; }
    public string? PackageName { get; set; }
    public string? ProductId { get; set; }

    /// <summary>In milliseconds since 1970.</summary>
    public long PurchaseTime { get; set; }

    /// <summary>
    /// Identifies the purchase when it is finished: the simulated store's consumeAsync looks it up
    /// by this token, not by the order id.
    /// </summary>
    public string? PurchaseToken { get; set; }
    public PurchaseRequest? PurchaseRequest { get; set; }
    /// <summary>
    /// Null after Parse, until SetPurchaseRequestData takes it from the request.
    /// </summary>
    public PurchasableItem? PurchasableItem { get; set; }

    /// <summary>
    /// Text that is not a JSON object gives the same result as a null dictionary.
    /// </summary>
    public static PurchaseGoogleCallbackResponse Parse(string? response, InAppPurchaserBase? inAppPurchaser) => Parse(Json.DeserializeObject(response, out _), inAppPurchaser);

    /// <summary>Reads a response. Throws when a purchase has neither an order id nor a token, because it could not be identified.</summary>
    /// <param name="inAppPurchaser">Unused; kept for existing callers.</param>
    public static PurchaseGoogleCallbackResponse Parse(Dictionary<string, object?>? responseDict, InAppPurchaserBase? inAppPurchaser)
    {
        // The empty response has Status false and both codes 0, so it counts as failed and not as
        // successful, cancelled or already owned.
        if (responseDict is null) return new();

        var response = new PurchaseGoogleCallbackResponse
        {
            Status = CollectionsUtil.GetBool(responseDict, "status", false),
            ResultCode = CollectionsUtil.GetInt(responseDict, "RESULT_CODE", 0),
            ResponseCode = CollectionsUtil.GetInt(responseDict, "RESPONSE_CODE", BillingResponseResultUnknown),
            PurchaseData = CollectionsUtil.GetString(responseDict, "INAPP_PURCHASE_DATA", null),
            Signature = CollectionsUtil.GetString(responseDict, "INAPP_DATA_SIGNATURE", null),
            ErrorCode = CollectionsUtil.GetInt(responseDict, "errorCode", 0),
            ErrorMessage = CollectionsUtil.GetString(responseDict, "errorMessage", null),
            DoNotCreateTransaction = CollectionsUtil.GetBool(responseDict, "no_transaction", false),
        };
        // Clearing Status means that IsPurchaseSuccess cannot be true without readable purchase
        // data, even if both codes say OK.
        if (Json.DeserializeObject(response.PurchaseData, out _) is { } purchase) response.ReadPurchase(purchase);
        else response.Status = false;
        return response;
    }

    /// <summary>
    /// Gets just the product id, without the exception that Parse throws for a purchase that cannot
    /// be identified. Returns null when the data or the id is missing.
    /// </summary>
    internal static string? ReadProductId(Dictionary<string, object?> responseDict) =>
        CollectionsUtil.GetString(Json.DeserializeObject(CollectionsUtil.GetString(responseDict, "INAPP_PURCHASE_DATA", null), out _) ?? [], "productId", null);

    void ReadPurchase(Dictionary<string, object?> purchase)
    {
        OrderId = CollectionsUtil.GetString(purchase, "orderId", null);
        PackageName = CollectionsUtil.GetString(purchase, "packageName", null);
        ProductId = CollectionsUtil.GetString(purchase, "productId", null);
        PurchaseTime = CollectionsUtil.GetLong(purchase, "purchaseTime", 0);
        PurchaseToken = CollectionsUtil.GetString(purchase, "purchaseToken", null);
        if (!string.IsNullOrEmpty(OrderId)) return;

        Log<PurchaseGoogleCallbackResponse>.Info("Order id is empty. Using a hash of the purchase token instead.");
        // The same token gives the same 40 hexadecimal digits each time, so a purchase that is
        // reported again keeps its id. A missing token throws here.
        OrderId = Convert.ToHexStringLower(CryptoUtil.ComputeSHA1Hash(Encoding.UTF8.GetBytes(PurchaseToken!)));
    }

    // These overlap, so call them in this order.

    public bool IsPurchaseSuccess() => Status && ResultCode == ResultOk && ResponseCode == BillingResponseResultOk;

    /// <summary>
    /// Accepts either result code, -1 or 0, together with response code 1. Status is not examined,
    /// since a cancelled purchase usually brings no purchase data and so has Status false.
    /// </summary>
    public bool IsPurchaseCancelled() => ResultCode is ResultOk or ResultCancelled && ResponseCode == BillingResponseResultUserCanceled;

    public bool IsPurchaseAlreadyOwned() => ResultCode == ResultCancelled && ResponseCode == BillingResponseResultItemAlreadyOwned;

    /// <summary>
    /// True for everything except response code 1 with Status true and a known PurchasableItem.
    /// Even a successful purchase, with response code 0, gives true, so ask this last.
    /// </summary>
    public bool IsPurchaseFailed() => !(Status && ResponseCode == BillingResponseResultUserCanceled && PurchasableItem is not null);

    /// <summary>Returns the time of the purchase in the format of the payments service; empty when it is out of range.</summary>
    public string ISO8601_PurchaseTime()
    {
        // The division drops the milliseconds, so 1999 becomes 1 second.
        try { return InAppPurchaseServiceBase.FormatDateTime(TimeUtil.TimestampToDateTime((double)(PurchaseTime / 1000))); }
        catch (Exception e)
        {
            Log<PurchaseGoogleCallbackResponse>.Error(e, "Could not convert {0} to ISO8601 format", PurchaseTime);
            return "";
        }
    }

    /// <summary>Fills in missing values from the purchase request.</summary>
    public void SetPurchaseRequestData(PurchaseRequest? request)
    {
        // The request is replaced even by null, whereas the product id and item are set only while
        // they are null, so the store's own product id wins.
        PurchaseRequest = request;
        ProductId ??= request?.ProductId;
        PurchasableItem ??= request?.PurchasableItem;
    }
}

public class GooglePlayTransaction : Transaction
{
    public GooglePlayTransaction(TransactionData data, Option<PassthroughData> passthroughData) : base(data, passthroughData)
    {
        // Data without a Google Play purchase, such as that of a cancelled one, leaves the texts
        // null and PurchaseTime 0.
        if (data.Purchase.Value?.GooglePlay.Value is { } google)
            (Signature, PackageName, PurchaseTime, PurchaseToken) = (google.Signature, google.PackageName, google.PurchaseTime, google.PurchaseToken);
    }

    public string? Signature { get; set; }
    public string? PackageName { get; set; }

    /// <summary>In milliseconds since 1970.</summary>
    public long PurchaseTime { get; set; }

    public string? PurchaseToken { get; set; }
}

public class GooglePlayTransactionFactory(
    InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase service, TrackServiceBase trackService, InAppPurchaseSettings inAppPurchaseSettings,
    TaskDelayer? taskDelayer)
    : TransactionFactoryBase(inAppPurchaser, service, trackService, inAppPurchaseSettings, taskDelayer)
{
    public override Transaction Create(TransactionData data, Option<PassthroughData> passthroughData)
    {
        Log<GooglePlayTransactionFactory>.Trace("Entered GooglePlayTransactionFactory.Create()");
        return new GooglePlayTransaction(data, passthroughData);
    }

    /// <summary>
    /// The date is the formatted text and purchaseTime the raw milliseconds of the same purchase.
    /// Nothing is checked here, so call it only for a successful response.
    /// </summary>
    public virtual TransactionData CreateGooglePlayComplete(
        string? productId, string? transactionId, string? receiptData, string? date, string? signature, string? packageName, long purchaseTime, string? purchaseToken) => Make(
            productId, Transaction.TransactionState.Completed,
            new(transactionId, receiptData, date, new TransactionData.PurchaseData.GooglePlayData(signature, packageName, purchaseTime, purchaseToken)));
}
