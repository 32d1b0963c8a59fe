/*
 * Takes a purchase request through screening by the payments service, the wait for the store and
 * the call to the store. Purchase checks the request and hands it to ScreenAndPurchase, which goes
 * on to PurchaseInternal unless the service refuses; PurchaseAtStore then saves the request and
 * starts the purchase. Refusals after the first checks go through Refuse, so the game hears of
 * them as a failed purchase. The purchaser can be disposed during a wait, so isDisposed is read
 * again afterwards and the rest is dropped without an event.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using ErrorType = Quarro.Payments.IAP.Impl.TransactionData.FailedData.ErrorType;

namespace Quarro.Payments.IAP.Impl;

// Purchases: the payments service screens each request, which is then saved and passed to the store.
public partial class InAppPurchaser
{
    /// <summary>
    /// The checks collect their errors instead of stopping at the first, hence the ?. on a request
    /// that may be null. A request that fails them gets a completed task holding an ErrorInfo; it
    /// is not screened or saved, and no event is raised.
    /// </summary>
    public override Task Purchase(PurchaseRequest purchaseRequest)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(purchaseRequest, "purchaseRequest");
        checks.NotNullOrEmpty(purchaseRequest?.ProductId, "productId");
        checks.NotNullOrEmpty(purchaseRequest?.RequestId, "requestId");
        checks.NotNull(inAppPurchaseService, "inAppPurchaseService");
        checks.False(isDisposed, "isDisposed");
        return checks.IsSuccessful ? ScreenAndPurchase(purchaseRequest) : Task.FromResult(new ErrorInfo(null, checks.ErrorMessage));
    }

    async Task ScreenAndPurchase(PurchaseRequest request)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.Purchase() purchaseRequest = {0}", request);
        var product = Transaction.GetSanitizedProductId(request.ProductId);
        // An item that the caller has set is kept. Otherwise it is looked up by store product id,
        // and stays null when the id is not listed.
        request.PurchasableItem ??= PurchasableItemsByProductId!.GetValueOrDefault(request.ProductId);
        var (locale, currency) = settings.IsActiveStoreMobile ? (null, null) : (WebLocale, WebCurrency);
        trackService.Count(request.RequestId, "purchase", "initiated", product, settings.GameVersion);
        trackService.Count(SessionId, "purchase", "initiated_detail", product, request.RequestId);
        Log<InAppPurchaser>.Info("purchasing productId={0} requestId={1} sessionId={2}", product, request.RequestId, SessionId);

        // Both stay null unless the service's answer fills them, so an exception in the try block
        // leads to a purchase, not a refusal. If reading the product URL throws, result is already
        // set and still goes to the store.
        InAppPurchaseServiceResult? result = null;
        (ErrorType Error, string Message, string Reason)? rejection = null;
        try
        {
            var screening = inAppPurchaseService.InitializePurchase(request, locale, currency);
            await Ended(screening);
            if (isDisposed) return;

            if (screening.IsFaulted)
                Log<InAppPurchaser>.Warn(screening.Exception.InnerException, "InitializePurchase task encountered an exception. initialize_purchase_task=exception");
            else if (screening.IsCanceled) Log<InAppPurchaser>.Info("InitializePurchase task was cancelled. Moving forward with purchase. initialize_purchase_task=cancelled");
            // The task has ended, so this does not wait: it returns the response, or throws the
            // fault or cancellation that Ended held back. The catch block then takes it, and
            // result stays null.
            result = await screening;

            // The order decides which error is reported: when both checks refuse, the game gets
            // RiskScreenFailed. The URL is taken over only when neither refuses.
            if (IsRiskPurchaseRejected(result)) rejection = (ErrorType.RiskScreenFailed, "Risk rejected transactions", "risk_rejected");
            else if (IsPrePurchaseRejected(result)) rejection = (ErrorType.PrePurchaseAuthFailed, "Pre-Purchase Unauthorized", "pre_purchase_unauthorized");
            else if (InAppPurchaserUtil.GetProductUrl(result) is { Length: > 0 } url) request.ProductUrl = url;
        }
        catch (Exception e)
        {
            Log<InAppPurchaser>.Warn(e, "An exception occurred while handling initialize purchase result. code=initialize_purchase_handle_exception method=purchase");
        }

        if (rejection is not { } reason)
        {
            await PurchaseInternal(request, result);
            return;
        }
        trackService.Count(request.RequestId, "purchase", "risk_rejected", product, reason.Reason);
        Refuse(request, reason.Error, reason.Message);
    }

    /// <summary>
    /// Whether the payments service rejects the purchase as likely fraud. False when it did not respond, so that a failed check never blocks a
    /// purchase.
    /// </summary>
    protected bool IsRiskPurchaseRejected(InAppPurchaseServiceResult result)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.IsRiskPurchaseRejected() result = {0}", result);
        if (!result.IsSuccessful)
        {
            Log<InAppPurchaser>.Info("Risk Check - Initialize purchase task was unsuccessful. Moving forward with purchase. initialize_purchase_task=unsuccessful");
            return false;
        }
        // These two results are only logged when they failed; they do not change the answer, which
        // rests on screen_result alone.
        foreach (var (key, name, what) in new[] { ("location_result", "Location", "location"), ("custom_attributes_result", "Metadata", "metadata") })
        {
            var check = CollectionsUtil.GetDictionaryOrDefault(result.Response!, key);
            if (!CollectionsUtil.GetBool(check, "success", false))
                Log<InAppPurchaser>.Warn(
                    $"Initialize Purchase {name} - Failed msg={{0}}", CollectionsUtil.GetString(check, "error", what + " result not present in initialize purchase result"));
        }
        if (CollectionsUtil.GetDictionary(result.Response!, "screen_result", null) is { } screening)
            return IsRefused(screening, "Risk rejected transactions. code=risk_rejected_transaction method=purchase message={0}", "screen");

        Log<InAppPurchaser>.Warn("Initialize Purchase Screen - Warning msg=screen result not present in initialize purchase result");
        return false;
    }

    /// <summary>Whether the payments service does not allow this player to buy. False when it did not respond.</summary>
    protected bool IsPrePurchaseRejected(InAppPurchaseServiceResult result)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.IsPrePurchaseRejected() result = {0}", result);
        if (result.IsSuccessful)
            return CollectionsUtil.GetDictionary(result.Response!, "auth_result", null) is { } authorization
                && IsRefused(authorization, "Unauthorized transaction. code=unauthorized_transaction method=purchase message={0}", "auth");

        Log<InAppPurchaser>.Info("PrePurhcase Check - Initialize purchase task was unsuccessful. Moving forward with purchase. initialize_purchase_task=unsuccessful");
        return false;
    }

    /// <summary>
    /// A check that is present but has no success flag counts as refused, because the default is
    /// false, whereas the callers let the purchase through when the whole check is absent. With
    /// only an error of "x" it logs x and returns true.
    /// </summary>
    static bool IsRefused(Dictionary<string, object?> check, string complaint, string what)
    {
        if (CollectionsUtil.GetBool(check, "success", false)) return false;

        Log<InAppPurchaser>.Error(complaint, CollectionsUtil.GetString(check, "error", what + " error message not present in initialize purchase result"));
        return true;
    }

    /// <summary>
    /// Waits for the store, then either starts the purchase or refuses it. initPurchaseResult is
    /// null when screening gave no response, and the purchase goes ahead all the same.
    /// </summary>
    protected async Task PurchaseInternal(PurchaseRequest purchaseRequest, InAppPurchaseServiceResult? initPurchaseResult)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.PurchaseInternal() purchaseRequest = {0}", purchaseRequest);
        // Hurries a store initialisation that is waiting to retry. It is skipped while the
        // client's player is not signed in, because InitializeStoreWhenReady does not start the
        // store before that.
        if (serviceClient is null or { HasUserAuth: true }) storeInitRetryer.ForceRetryNow();
        var readiness = await WaitForStore();
        if (isDisposed) return;

        switch (readiness)
        {
            case StoreReadiness.TimedOut:
                Log<InAppPurchaser>.Warn("Timed out after {0}s waiting for store to initialize during purchase.", settings.StoreInitTimeout.TotalSeconds);
                Refuse(purchaseRequest, ErrorType.NotInitialized, "Store init timed out.");
                break;
            case StoreReadiness.Failed:
                Log<InAppPurchaser>.Warn("Store failed to initialize. Could not screen purchase. request_id={0}", purchaseRequest.RequestId);
                Refuse(purchaseRequest, ErrorType.NotInitialized, "Store failed to initialize.");
                break;
            // Stores that cannot list their open purchases are not asked, so for them a second
            // purchase of the same product goes on to the store.
            case StoreReadiness.Ready when Store.CanAccessInflightPurchases && Store.IsPurchaseInflight(purchaseRequest.ProductId):
                RefuseConcurrentPurchase(purchaseRequest);
                break;
            default:
                await PurchaseAtStore(purchaseRequest, initPurchaseResult);
                break;
        }
    }

    /// <summary>Fails a request because the store has not finished another purchase of the same product.</summary>
    void RefuseConcurrentPurchase(PurchaseRequest request)
    {
        Log<InAppPurchaser>.Trace("Purchase already inflight. Failing purchase attempt.");
        // Looks for a saved request of the same product that already has a transaction. It serves
        // only the log and analytics; the purchase is refused whether or not one is found.
        var other = passthroughDataRepository.Select((data, transaction) => transaction.IsSet && data.ProductId == request.ProductId).Value;
        if (other is not null)
            Log<InAppPurchaser>.Info("Found an existing purchase request in progress for product id {0}. requestId={1}", request.ProductId, other.PurchaseRequestId);
        trackService.Count(
            request.RequestId, "purchase", "synchronized", Transaction.GetSanitizedProductId(request.ProductId), other?.PurchaseRequestId ?? "unknown_purchase_request");
        Refuse(request, ErrorType.PurchaseAlreadyInProgress, "Found an existing purchase request in progress.");
    }

    async Task PurchaseAtStore(PurchaseRequest request, InAppPurchaseServiceResult? initPurchaseResult)
    {
        // Pruning must come before Add: the new request is not in flight at the store yet, so
        // pruning afterwards could remove it.
        if (Store.CanAccessInflightPurchases) Store.PruneNonInflightPassthroughData();
        passthroughDataRepository.Add(TransactionFactoryBase.CreatePassthroughData(request).Value);

        var userHash = settings.DetectIrregularActivity ? InAppPurchaserUtil.ComputeUserHash(serviceClient) : null;
        trackService.Count(
            request.RequestId, "purchase", "store_purchase_started", Transaction.GetSanitizedProductId(request.ProductId), "",
            settings.DetectIrregularActivity ? userHash : UserHashingDisabled);
        // Null means only that the store reported no error for the call; the outcome of the
        // purchase arrives through the event methods that the store's adapter calls. Without a
        // screening response the store gets an empty one.
        var failure = await TryAtStore(() => Store.Purchase(request, new(userHash, initPurchaseResult?.Response ?? [])));

        // The store raises no event for this failure, and the game waits for one.
        if (!isDisposed && failure is not null) Refuse(request, ErrorType.PurchaseError, failure);
    }

    /// <summary>
    /// Builds the event's data from the request itself, not from the repository, because a request
    /// can be refused before it is saved.
    /// </summary>
    void Refuse(PurchaseRequest request, ErrorType error, string message) =>
        OnPurchaseFailedEvent(transactionFactory.CreateFailed(request.ProductId, error, message), TransactionFactoryBase.CreatePassthroughData(request));
}
