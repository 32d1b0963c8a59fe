using System.Collections.ObjectModel;
using System.Globalization;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>The maker's payments service: it screens purchases, validates what was paid, and remembers it.</summary>
public abstract class InAppPurchaseServiceBase
{
    public const string UTC_DATE_FORMAT = "yyyy-MM-dd'T'HH:mm:ss'Z'";

    /// <summary>Asks whether a purchase may begin.</summary>
    public abstract Task<InAppPurchaseServiceResult> InitializePurchase(PurchaseRequest? request, string? locale, string? currency);

    public abstract Task<InAppPurchaseServiceResult> FetchProducts(IEnumerable<string?> productIds, string? currency, string? locale);

    /// <summary>Has a paid transaction validated and recorded.</summary>
    public abstract Task<CreateTransactionResult> CreateTransaction(TransactionData? transactionData, Option<PassthroughData> passthroughData);

    /// <summary>Reports a purchase that failed.</summary>
    public abstract Task<InAppPurchaseServiceResult> FailedTransaction(TransactionData? transactionData, Option<PassthroughData> passthroughData);

    public abstract Task<InAppPurchaseServiceResult> FetchTransactionHistory(int page, int perPage);

    /// <summary>What was paid for and not granted yet.</summary>
    public abstract Task<Result<List<UnconsumedTransaction>, FetchUnconsumedError>> FetchUnconsumed();

    /// <summary>Notes that one of those was granted.</summary>
    public abstract Task<ConsumeResult> Consume(string transactionId);

    /// <summary>Hands over the receipt in which an iOS device lists the player's subscriptions.</summary>
    public abstract Task<Result> SubscriptionReclaim(string? appReceipt);

    /// <summary>Hands over the receipts of the player's subscriptions at Google Play.</summary>
    public abstract Task<Result> SubscriptionReclaim(List<Dictionary<string, object?>> receiptsData);

    public abstract Task<SubscriptionIntroductoryPricingEligibilityResult> GetSubscriptionIntroductoryPricingStatus();

    /// <returns>The subscriptions by the ids of their products.</returns>
    public abstract Task<Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>> GetUserSubscriptionsInformation(bool active);

    /// <summary>Pays by card.</summary>
    /// <param name="id">The saved card, or what stands for a new one.</param>
    public abstract Task<Result<MakeWebPurchaseResult, ErrorInfo>> MakeWebPurchase(
        string id, string? email, string requestId, string productId, bool isUsingSavedCard, bool shouldSaveCard, Option<ReadOnlyDictionary<string, object?>> metadata);

    public abstract Task<Result<WebConfigResult, ErrorInfo>> GetWebConfig();

    /// <returns>The cards that are left; none when it did not work.</returns>
    public abstract Task<Option<ReadOnlyCollection<WebStoreCardInfo>>> DeleteSavedCard(ReadOnlyCollection<string> cardsToDelete);

    /// <summary>What its addresses begin with.</summary>
    public abstract string ServiceName { get; }

    public static string FormatDateTime(DateTime dateTime) => dateTime.ToUniversalTime().ToString(UTC_DATE_FORMAT, CultureInfo.InvariantCulture);
}

/// <summary>What the payments service answered.</summary>
public class InAppPurchaseServiceResult : Result
{
    public InAppPurchaseServiceResult(ErrorInfo error) : base(error) { }

    public InAppPurchaseServiceResult(Dictionary<string, object?> response) => Response = response;

    /// <summary>Null for a failure.</summary>
    public Dictionary<string, object?>? Response { get; }
}

public enum CreateTransactionResult
{
    NoUserAuth = 1,
    Successful = 200,

    /// <summary>To be asked again later.</summary>
    Pending = 202,
    InvalidTransaction = 428,
    NetworkFailure = 500,
}

public enum ConsumeResult { Successful = 200, Unfulfilled = 403, BadRequest = 422, Failed = 500 }

public enum FetchUnconsumedError
{
    RequestFailed = -2100,
    EmptyResponse = -2110,
    InvalidResponse = -2120,
    NoUserAuth = 1,
    UnsupportedStore = 403,
}

/// <summary>Something that was paid for and not granted yet.</summary>
/// <param name="RequestDate">The smallest date when it cannot be read.</param>
public readonly record struct UnconsumedTransaction(
    string TransactionId, string TransactionDate, string RequestId, DateTime RequestDate, string ProductId, ReadOnlyDictionary<string, object?> Metadata);
