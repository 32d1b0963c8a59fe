/*
 * Talks to the payments service about products, purchases and transactions. The public methods
 * check their input and, apart from FetchProducts, the user's session, then build a body or query
 * and send it with RequestJson or RequestString. A refused call returns a completed task with a
 * failure and sends nothing. JSON answers go through ForwardServiceClientResult, or through the
 * parsing in FetchUnconsumed; where the HTTP status alone matters, ByStatus maps it to an
 * enumeration. InitializePurchase comes before the payment, CreateTransaction or FailedTransaction
 * after it, and Consume closes a transaction that FetchUnconsumed listed. The methods share the
 * client, the settings and a device dictionary that is built once.
 */
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Payments.IAP.Impl;

/// <inheritdoc/>
public sealed partial class InAppPurchaseService : InAppPurchaseServiceBase
{
    const string ProductsResource = "/v3/products";
    const string TransactionsResource = "/v3/transactions";
    const string FailedTransactionResource = "/v3/failed_transactions";
    const string InitializePurchaseResource = "/v3/transactions/initialize";
    const string UnconsumedResource = "/v3/transactions/unconsumed";
    /// <summary>
    /// Consume fills {0} with the escaped transaction id.
    /// </summary>
    const string ConsumeResource = "/v3/transactions/unconsumed/{0}/consume";
    const string DefaultCurrency = "USD";
    const string DefaultLocale = "en_US";
    /// <summary>
    /// Key for the currency in InitializePurchase and in transaction bodies; FetchProducts sends
    /// its currency under "currency" instead.
    /// </summary>
    const string LocalizedCurrencyArg = "localized_currency";
    const string LocaleArg = "locale";
    const string IapUserAgent = "IAP/" + PackageInfo.PackageVersion;
    /// <summary>
    /// Largest page size that FetchTransactionHistory asks for, and also the replacement for sizes
    /// out of range.
    /// </summary>
    const int maxPerPage = 100;

    /// <summary>
    /// Shared by all instances and handed to the client before each request, so it must not be
    /// changed after it is built.
    /// </summary>
    static readonly Dictionary<string, string> requestHeader = new() { ["IAP-User-Agent"] = IapUserAgent };

    readonly ServiceClientBase serviceClient;
    readonly InAppPurchaseSettings inAppPurchaseSettings;
    readonly ServicesSettings? overrideServicesSettings;   // null to use the settings of the client
    /// <summary>
    /// Null until DeviceArgs is first read.
    /// </summary>
    Dictionary<string, object?>? deviceDict;

    public InAppPurchaseService(ServiceClientBase serviceClient, InAppPurchaseSettings inAppPurchaseSettings)
    {
        (this.serviceClient, this.inAppPurchaseSettings) = (serviceClient, inAppPurchaseSettings);
        // With a local URL, the client's settings are copied into new ones that differ in the
        // service URL. This happens once, here, and both request helpers then pass the result
        // along; without a local URL they pass null.
        if (inAppPurchaseSettings.LocalServiceUrl is { } local)
            overrideServicesSettings = new ServicesSettings.Builder(serviceClient.Settings!) { QuarroServiceUrl = local }.Build();
    }

    /// <summary>
    /// Resources start with a slash and are appended to this name, so staging gives
    /// "iap-staging/v3/products". An environment that is not listed uses "iap".
    /// </summary>
    public override string ServiceName => inAppPurchaseSettings.Environment switch
    {
        Environment.Staging => "iap-staging",
        Environment.Smoke => "iap-smoke",
        Environment.Smoke2 => "iap-smoke-2",
        Environment.Smoke3 => "iap-smoke-3",
        Environment.Smoke4 => "iap-smoke-4",
        _ => "iap",
    };

    /// <summary>
    /// Built on first use and then reused, so the settings read here, such as the game version and
    /// the store, keep the values of that moment. The same instance goes into the bodies of several
    /// requests, so code that receives it must not add or change entries.
    /// </summary>
    Dictionary<string, object?> DeviceArgs => deviceDict ??= new()
    {
        ["device_id"] = DeviceInfo.DeviceUniqueIdentifier,
        ["os"] = inAppPurchaseSettings.GetOS(),
        ["os_version"] = DeviceInfo.OperatingSystem,
        ["form_factor"] = DeviceInfo.FormFactor.ToString(),
        ["manufacturer"] = DeviceInfo.Manufacturer.ToLowerInvariant(),
        ["model"] = DeviceInfo.DeviceModel,
        ["game_version"] = inAppPurchaseSettings.GameVersion,
        ["sdk_version"] = PackageInfo.PackageVersion,
        ["store"] = inAppPurchaseSettings.ActiveStoreName,
    };

    /// <summary>
    /// The service gets the numeric value of the client id, not its name.
    /// </summary>
    static int Client => (int)DeviceInfo.ClientId;

    // ---- Before the purchase ----

    public override Task<InAppPurchaseServiceResult> InitializePurchase(PurchaseRequest? request, string? locale, string? currency)
    {
        Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.InitializePurchase() request = {0}", request);
        // Comes before the session check and before the body, which reads the request's
        // properties.
        if (request is null) return Refuse("Unable to complete Initialize Purchase because PurchaseRequest is null");
        if (!serviceClient.HasUserAuth) return Refuse("No session is available to screen the user for risk.");

        // The start time is converted to UTC before it is formatted, so 14:00 in a zone two hours
        // ahead is sent as 12:00 with a Z.
        var body = new Dictionary<string, object?>
        {
            ["store"] = inAppPurchaseSettings.ActiveStoreName,
            ["product_id"] = request.ProductId,
            ["request_id"] = request.RequestId,
            ["request_date"] = FormatDateTime(request.StartTime),
            ["custom_attributes"] = request.ReadOnlyMetadata,
            ["client_id"] = Client,
        };
        // Locale and currency are left out when null or empty; no default takes their place here,
        // unlike in FetchProducts.
        if (!string.IsNullOrEmpty(locale)) body[LocaleArg] = locale;
        if (!string.IsNullOrEmpty(currency)) body[LocalizedCurrencyArg] = currency;
        Log<InAppPurchaseService>.Debug("Calling Initialize Purchase Request {0} with args {1}", ServiceName + InitializePurchaseResource, LogText.Body(Json.Serialize(body)));
        return ForwardServiceClientResult(RequestJson(InitializePurchaseResource, WebMethod.Post, body), "InitializePurchase");

        // Logs the reason and returns it as a completed failure, so callers handle a refusal like
        // an error from the service.
        static Task<InAppPurchaseServiceResult> Refuse(string reason)
        {
            Log<InAppPurchaseService>.Warn(reason);
            return Failed(reason);
        }
    }

    public override Task<InAppPurchaseServiceResult> FetchProducts(IEnumerable<string?> productIds, string? currency, string? locale)
    {
        Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.FetchProducts() productIds = {0}", productIds);
        // WaitForReady can return null. A faulted task stands in for it, so that this case takes
        // the same error path as a failed wait instead of throwing at the caller.
        var ready = serviceClient.WaitForReady() ?? Task.FromException<bool>(new ObjectDisposedException(nameof(serviceClient)));
        return ready.CallbackOrLogErrors(Log<InAppPurchaseService>.Instance, "FetchProducts", _ =>
        {
            // Built after the wait, so the settings are read once the client is ready. The product
            // ids are not copied: a list that the caller changes during the wait is sent as
            // changed. A null locale becomes "en_US" and a null currency "USD".
            var body = new Dictionary<string, object?>
            {
                ["product_ids"] = productIds,
                [LocaleArg] = locale ?? DefaultLocale,
                ["currency"] = currency ?? DefaultCurrency,
                ["device"] = DeviceArgs,
            };
            if (!string.IsNullOrEmpty(inAppPurchaseSettings.GameSkuLabel)) body["game_sku"] = inAppPurchaseSettings.GameSku;
            return ForwardServiceClientResult(RequestJson(ProductsResource, WebMethod.Post, body), "FetchProducts");
        });
    }

    // ---- After the purchase ----

    public override Task<CreateTransactionResult> CreateTransaction(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.CreateTransaction() transactionData = {0}, passthroughData = {1}", transactionData, passthroughData);
        // The session is checked before the data, so null data without a session gives NoUserAuth,
        // not InvalidTransaction.
        if (!serviceClient.HasUserAuth) return Task.FromResult(CreateTransactionResult.NoUserAuth);
        // TransactionToRequestArgs dereferences the data, and a transaction is not recorded
        // without its purchase. Either failed check ends the call before a request is made.
        if (!Preconditions.NotNull(transactionData, "transactionData") || !Preconditions.True(transactionData.Purchase.IsSet, "transactionData.Purchase"))
            return Task.FromResult(CreateTransactionResult.InvalidTransaction);

        Log<InAppPurchaseService>.Debug("Calling Create Transaction {0}", ServiceName + TransactionsResource);
        return RequestString(TransactionsResource, TransactionToRequestArgs(transactionData, passthroughData)).Callback(call =>
        {
            // Task.Exception is null for a task that succeeded or was cancelled. For a faulted one
            // it is an AggregateException, so the inner exception carries the useful message.
            // Logging does not change the outcome, which ByStatus decides.
            if (call.Exception?.InnerException is { } e) Log<InAppPurchaseService>.Info("Create Transaction Exception Handled. Exception={0}", e.Message);
            // For example, 202 becomes Pending and 428 InvalidTransaction. A status without a
            // member, such as 404, and a request that never got an answer both become
            // NetworkFailure.
            return ByStatus(call, CreateTransactionResult.NetworkFailure);
        });
    }

    public override Task<InAppPurchaseServiceResult> FailedTransaction(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(transactionData, "transactionData");
        // For null data the state is null too, so this check fails as well and does not throw. The
        // data is therefore known to exist below, where the ! relies on it.
        checks.True(transactionData?.State is Transaction.TransactionState.Failed, "transactionData.State");
        if (!checks.IsSuccessful) return Failed(checks.ErrorMessage);

        Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.Failed() transactionData = {0}, passthroughData = {1}", transactionData, passthroughData);
        return serviceClient.HasUserAuth
            ? ForwardServiceClientResult(RequestJson(FailedTransactionResource, WebMethod.Post, TransactionToRequestArgs(transactionData!, passthroughData)), "Failed")
            : Failed("No session is available to fail the transaction.");
    }

    /// <summary>Returns the body of a request that describes a transaction.</summary>
    Dictionary<string, object?> TransactionToRequestArgs(TransactionData transactionData, Option<PassthroughData> passthroughData)
    {
        // CreateTransaction and FailedTransaction share this body. These entries are present in
        // both cases; the ones below are added when the part they come from exists, so an absent
        // part leaves its keys out.
        var args = new Dictionary<string, object?>
        {
            ["game_sku"] = inAppPurchaseSettings.GameSku,
            ["product_id"] = transactionData.ProductId,
            ["device"] = DeviceArgs,
            ["client_id"] = Client,
        };
        // CreateTransaction has made sure that a purchase is set, but FailedTransaction has not,
        // so null has to be handled here and in the store checks below.
        var purchase = transactionData.Purchase.Value;
        if (purchase is not null)
        {
            args["transaction_identifier"] = purchase.TransactionId;
            args["receipt_data"] = purchase.ReceiptData;
            args["transaction_date"] = purchase.Date;
        }
        if (transactionData.Failed.Value is { } failure)
        {
            args["error_code"] = failure.Error.ToString();
            args["error_message"] = failure.ErrorMessage;
        }
        // The passthrough data links the transaction to the request that started the purchase. Its
        // item can be missing on its own, in which case the request id and metadata are still
        // sent.
        if (passthroughData.Value is { } request)
        {
            args["request_id"] = request.PurchaseRequestId;
            args["metadata"] = request.Metadata;
            if (request.PurchasableItem is { } item)
            {
                args["game_sku_id"] = item.GameSkuId;
                args["localized_amount"] = item.PriceAmount;
                args[LocalizedCurrencyArg] = item.Currency;
            }
        }
        // From here on come details of single stores. The ?. skips them when there is no purchase.
        if (purchase?.GooglePlay.Value is { } google) args["receipt_signature"] = google.Signature;
        if (purchase?.Amazon.Value is { } amazon)
        {
            args["receipt_user_id"] = amazon.UserId;
            args["sandbox"] = amazon.Sandbox;
        }
        if (purchase?.Simulator.Value is { } simulator) args["delayed_until"] = FormatDateTime(simulator.DelayedUntil);
        return args;
    }

    // ---- Past and unconsumed transactions ----

    public override Task<InAppPurchaseServiceResult> FetchTransactionHistory(int page, int perPage)
    {
        Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.FetchTransactionHistory() page = {0}, perPage = {1}", page, perPage);
        if (!serviceClient.HasUserAuth) return Failed("No session is available with a user to get transaction history for.");
        // The pattern also fails for a null session, so both a missing session and one without a
        // player ID end here.
        if (serviceClient.Session is not { HasPlayerId: true }) return Failed("User does not have a player ID to get transaction history for.");

        // Pages count from 1. Lower values are corrected with a warning instead of failing the
        // call, so page 0 fetches page 1.
        if (page < 1)
        {
            Log<InAppPurchaseService>.Warn("Page cannot be less than 1 - changed value to 1.");
            page = 1;
        }
        // Zero passes unchanged, while -1 and 101 both become 100.
        if (perPage is < 0 or > maxPerPage)
        {
            Log<InAppPurchaseService>.Warn("PerPage cannot be less than 0 or greater than 100 - changed value to 100");
            perPage = maxPerPage;
        }
        // Formatted with the invariant culture so that the query does not depend on the player's
        // regional settings, for example "?page=1&per_page=100".
        return ForwardServiceClientResult(
            RequestJson(FormattableString.Invariant($"{TransactionsResource}?page={page}&per_page={perPage}"), WebMethod.Get), "FetchTransactionHistory");
    }

    public override Task<Result<List<UnconsumedTransaction>, FetchUnconsumedError>> FetchUnconsumed()
    {
        Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.FetchUnconsumed()");
        if (!serviceClient.HasUserAuth) return Task.FromResult(Result<List<UnconsumedTransaction>, FetchUnconsumedError>.Error(FetchUnconsumedError.NoUserAuth));

        // The store is kept in a local so that the error message in the callback names it without
        // reading the settings again after the request.
        var (store, path) = (inAppPurchaseSettings.ActiveStoreName, UnconsumedResource + "?store=" + inAppPurchaseSettings.ActiveStoreName);
        Log<InAppPurchaseService>.Debug("Calling Fetch Unconsumed {0}", ServiceName + path);
        return RequestJson(path, WebMethod.Get).CallbackOrForwardErrors(call =>
        {
            var result = call.Result;
            // Must come before the general check: a 403 would otherwise be reported as
            // RequestFailed, and the caller could not tell an unsupported store from a failed
            // request.
            if (result.Response?.Status == (int)FetchUnconsumedError.UnsupportedStore)
                return Error(FetchUnconsumedError.UnsupportedStore, "FetchUnconsumed Unsupported Store - " + store);
            if (!result.IsSuccessful) return Error(FetchUnconsumedError.RequestFailed, "FetchUnconsumed Task Unsuccessful", result.ErrorInfo);
            if (result.ResponseValue is not { } answer) return Error(FetchUnconsumedError.EmptyResponse, "FetchUnconsumed Empty Response");
            // The null default separates a response without the list, which is an error, from an
            // empty list, which is a success with no transactions. The spread runs the iterator to
            // its end here, so its warnings are logged before the result is returned.
            return CollectionsUtil.GetList<object?>(answer, "transactions", null) is { } transactions
                ? Result<List<UnconsumedTransaction>, FetchUnconsumedError>.Success([.. ReadUnconsumed(transactions, answer)])
                : Error(FetchUnconsumedError.EmptyResponse, "FetchUnconsumed Response missing transactions");
        });

        static Result<List<UnconsumedTransaction>, FetchUnconsumedError> Error(FetchUnconsumedError error, string message, ErrorInfo? cause = null) =>
            Result<List<UnconsumedTransaction>, FetchUnconsumedError>.Error(error, message, cause);
    }

    /// <summary>
    /// Skips an entry that cannot be used and goes on, so that one bad entry does not hide the
    /// other paid transactions. Being an iterator, it does nothing until it is enumerated.
    /// </summary>
    static IEnumerable<UnconsumedTransaction> ReadUnconsumed(List<object?> transactions, Dictionary<string, object?> answer)
    {
        // The order matters: the texts below are taken by index, so texts[3] is the request date
        // and texts[4] the product id. A new key belongs at the end, or the indexes have to change
        // too.
        string[] needed = ["transaction_id", "transaction_date", "purchase_request_id", "purchase_request_date", "product_id"];
        foreach (var element in transactions)
        {
            if (element is not Dictionary<string, object?> json)
            {
                Log<InAppPurchaseService>.Warn("FetchUnconsumed - invalid transaction in list of unconsumed transactions. fetch_unconsumed_list={0}", LogText.Value(answer));
                continue;
            }
            var texts = Array.ConvertAll(needed, key => CollectionsUtil.GetString(json, key, ""));
            // A missing key was read as an empty text, so this one test finds both missing and
            // empty values.
            if (texts.Contains(""))
            {
                Log<InAppPurchaseService>.Warn(
                    "FetchUnconsumed - a transaction is missing keys or values in list of unconsumed transactions. unconsumed_transaction={0}", LogText.Value(json));
                continue;
            }
            // A request date that is present but unreadable does not drop the transaction; it
            // becomes DateTime.MinValue. The transaction date stays text. The custom attributes
            // are not among the needed keys, so their absence does not skip an entry.
            yield return new(texts[0], texts[1], texts[2], SubscriptionInfo.ToDate(texts[3]), texts[4], new(CollectionsUtil.GetDictionaryOrDefault(json, "custom_attributes")));
        }
    }

    public override Task<ConsumeResult> Consume(string transactionId)
    {
        // A missing session and an unusable id both give Failed, the same value as a request that
        // fails, so the caller cannot tell these cases apart.
        if (!serviceClient.HasUserAuth || !PathPart.IsUsable(transactionId, "A transaction")) return Task.FromResult(ConsumeResult.Failed);

        // The id becomes one segment of the path. Escaping keeps its special characters from
        // changing the path; a slash, for example, turns into %2F.
        var path = string.Format(CultureInfo.InvariantCulture, ConsumeResource, Uri.EscapeDataString(transactionId));
        Log<InAppPurchaseService>.Debug("Calling Consume {0}", ServiceName + path);
        // The id is already in the path, so the body is empty. A 403 becomes Unfulfilled, a 422
        // BadRequest, and a status without a member, such as 404, Failed.
        return RequestString(path, []).Callback(static call => ByStatus(call, ConsumeResult.Failed));
    }

    // ---- Requests ----

    Task<ServiceClientResult<Dictionary<string, object?>>> RequestJson(string resource, WebMethod method, Dictionary<string, object?>? body = null)
    {
        // The header is set on the client, not passed with the request, so this has to come before
        // the call. The resource must start with a slash because it directly follows the service
        // name.
        serviceClient.SetAdditionnalHeaders(requestHeader);
        return serviceClient.RequestJson(ServiceName + resource, method, body, overrideServicesSettings);
    }

    /// <summary>Sends a request whose response only matters for its status.</summary>
    Task<ServiceClientResult<string>> RequestString(string resource, Dictionary<string, object?> body)
    {
        serviceClient.SetAdditionnalHeaders(requestHeader);
        return serviceClient.RequestString(ServiceName + resource, WebMethod.Post, body, overrideServicesSettings);
    }

    /// <summary>
    /// Turns a client result into the public result type: the response after a success, the
    /// ErrorInfo otherwise. It reads Result without checking the task's state, so faulted and
    /// cancelled tasks are left to CallbackOrLogErrors, which gets the operation's name for that.
    /// </summary>
    static Task<InAppPurchaseServiceResult> ForwardServiceClientResult(Task<ServiceClientResult<Dictionary<string, object?>>> serviceClientTask, string operation) =>
        serviceClientTask.CallbackOrLogErrors(Log<InAppPurchaseService>.Instance, operation, static call =>
        {
            Log<InAppPurchaseService>.Trace("Entered InAppPurchaseService.ForwardServiceClientResult() serviceClientTask = {0}", call.Result);
            if (call.Result.IsSuccessful) return new InAppPurchaseServiceResult(call.Result.ResponseValue);

            Log<InAppPurchaseService>.Warn("Encountered a ServiceClient error: {0}", call.Result.ErrorInfo);
            return new InAppPurchaseServiceResult(call.Result.ErrorInfo);
        });

    /// <summary>Returns the enumeration value that equals the response's HTTP status, or <paramref name="otherwise"/> when there is none.</summary>
    static T ByStatus<T>(Task<ServiceClientResult<string>> call, T otherwise) where T : struct, Enum
    {
        // Without a completed call there is no status to read, and reading Result would throw.
        if (!call.IsCompletedSuccessfully) return otherwise;

        // The status alone decides below; IsSuccessful is not consulted, because error statuses
        // such as 403 are expected answers here.
        call.Result.PreventUncheckedError();
        // A new member of the enumeration is picked up here without further code, so its number
        // must be the HTTP status it stands for. The enumeration must also have the status's type
        // as its base, because Enum.IsDefined throws on a mismatch.
        return call.Result.Response is { } response && Enum.IsDefined(typeof(T), response.Status) ? (T)Enum.ToObject(typeof(T), response.Status) : otherwise;
    }

    /// <summary>
    /// The task is already completed, so a caller that awaits it continues at once.
    /// </summary>
    static Task<InAppPurchaseServiceResult> Failed(string message) => Task.FromResult(new InAppPurchaseServiceResult(new ErrorInfo(null, message)));

    static Result<T, ErrorInfo> Error<T>(string message, Exception? cause = null) => Error<T>(new ErrorInfo(null, message, null, cause));

    /// <summary>
    /// Copies the message and exception out of the ErrorInfo, so that the result carries them
    /// beside the error itself.
    /// </summary>
    static Result<T, ErrorInfo> Error<T>(ErrorInfo error) => Result<T, ErrorInfo>.Error(error, error.Message, null, error.Exception);
}
