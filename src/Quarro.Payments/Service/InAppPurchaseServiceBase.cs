using System.Collections.ObjectModel;
using System.Globalization;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>The client of the maker's payments service, which screens purchases, validates payments and records them.</summary>
public abstract class InAppPurchaseServiceBase
{
    public const string UTC_DATE_FORMAT = "yyyy-MM-dd'T'HH:mm:ss'Z'";

    /// <summary>Asks the service whether a purchase is allowed, before the store is involved.</summary>
    public abstract Task<InAppPurchaseServiceResult> InitializePurchase(PurchaseRequest? request, string? locale, string? currency);

    public abstract Task<InAppPurchaseServiceResult> FetchProducts(IEnumerable<string?> productIds, string? currency, string? locale);

    /// <summary>Sends a paid transaction to the service, which validates and records it.</summary>
    public abstract Task<CreateTransactionResult> CreateTransaction(TransactionData? transactionData, Option<PassthroughData> passthroughData);

    /// <summary>Reports a purchase that failed.</summary>
    public abstract Task<InAppPurchaseServiceResult> FailedTransaction(TransactionData? transactionData, Option<PassthroughData> passthroughData);

    public abstract Task<InAppPurchaseServiceResult> FetchTransactionHistory(int page, int perPage);

    /// <summary>Returns the transactions that were paid for and not granted yet.</summary>
    public abstract Task<Result<List<UnconsumedTransaction>, FetchUnconsumedError>> FetchUnconsumed();

    /// <summary>Records that an unconsumed transaction was granted.</summary>
    public abstract Task<ConsumeResult> Consume(string transactionId);

    /// <summary>Sends an iOS receipt that lists the player's subscriptions, so that the service restores them.</summary>
    public abstract Task<Result> SubscriptionReclaim(string? appReceipt);

    /// <summary>Sends the Google Play receipts of the player's subscriptions, so that the service restores them.</summary>
    public abstract Task<Result> SubscriptionReclaim(List<Dictionary<string, object?>> receiptsData);

    public abstract Task<SubscriptionIntroductoryPricingEligibilityResult> GetSubscriptionIntroductoryPricingStatus();

    /// <returns>The subscriptions by the ids of their products.</returns>
    public abstract Task<Result<Dictionary<string, SubscriptionInfo>, ErrorInfo>> GetUserSubscriptionsInformation(bool active);

    /// <summary>Pays with a card.</summary>
    /// <param name="id">The id of the saved card, or that of the payment source for a new one.</param>
    public abstract Task<Result<MakeWebPurchaseResult, ErrorInfo>> MakeWebPurchase(
        string id, string? email, string requestId, string productId, bool isUsingSavedCard, bool shouldSaveCard, Option<ReadOnlyDictionary<string, object?>> metadata);

    public abstract Task<Result<WebConfigResult, ErrorInfo>> GetWebConfig();

    /// <returns>The remaining cards; none after a failure.</returns>
    public abstract Task<Option<ReadOnlyCollection<WebStoreCardInfo>>> DeleteSavedCard(ReadOnlyCollection<string> cardsToDelete);

    /// <summary>The first part of the service's request paths.</summary>
    public abstract string ServiceName { get; }

    public static string FormatDateTime(DateTime dateTime) => dateTime.ToUniversalTime().ToString(UTC_DATE_FORMAT, CultureInfo.InvariantCulture);
}

/// <summary>A response of the payments service.</summary>
public class InAppPurchaseServiceResult : Result
{
    public InAppPurchaseServiceResult(ErrorInfo error) : base(error) { }

    public InAppPurchaseServiceResult(Dictionary<string, object?> response) => Response = response;

    /// <summary>Null after a failure.</summary>
    public Dictionary<string, object?>? Response { get; }
}

public enum CreateTransactionResult
{
    NoUserAuth = 1,
    Successful = 200,

    /// <summary>The service has not decided yet: ask again later.</summary>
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

/// <summary>A transaction that was paid for and not granted yet.</summary>
/// <param name="RequestDate"><see cref="DateTime.MinValue"/> when it cannot be read.</param>
public readonly record struct UnconsumedTransaction(
    string TransactionId, string TransactionDate, string RequestId, DateTime RequestDate, string ProductId, ReadOnlyDictionary<string, object?> Metadata);
