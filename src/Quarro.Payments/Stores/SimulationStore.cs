/*
 * Runs the purchase flow without a native plug-in. Products come from the payments service, and a
 * controller taken from the settings decides how each purchase ends. That decision is turned into
 * transaction data and saved through the transaction factory, which is where the outcome is
 * delivered; the task returned to the caller only says that the store has answered. Initialising
 * and finishing a purchase have nothing to wait for, so they return an already completed task. The
 * factory adds one kind of transaction of its own: a completed purchase that carries the time
 * until which it counts as pending.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Core.VesselUtil;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>A simulated store: the payments service provides the products, and a controller in the settings decides the result of each purchase.</summary>
public sealed class SimulationStore : StoreCommon
{
    /// <summary>
    /// Names the JSON keys from which each product in the service's response is read.
    /// </summary>
    static readonly StoreProductKeySchema simulationStoreProductKeySchema = new("product_id", "name", "description", "display_price", "currency", "price_amount");
    /// <summary>
    /// One completed task can be shared by all callers, because its result can no longer change and
    /// it may be awaited repeatedly.
    /// </summary>
    static readonly Task<Result> done = Task.FromResult(Result.Success());

    readonly InAppPurchaserBase inAppPurchaser;
    /// <summary>
    /// Kept under its concrete type because CreateTransaction needs CreateSimulatorComplete, which
    /// the base type of the public property does not declare.
    /// </summary>
    readonly SimulationTransactionFactory transactionFactory;
    readonly InAppPurchaseServiceBase inAppPurchaseService;
    readonly TrackServiceBase trackService;
    readonly ISimulatorStoreController controller;

    public SimulationStore(
        InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase inAppPurchaseService, InAppPurchaseSettings settings,
        IPassthroughDataRepository passthroughDataRepository, TrackServiceBase trackService, SimulationTransactionFactory? transactionFactoryOverride = null)
        : base(passthroughDataRepository)
    {
        Preconditions.NotNull(trackService, "trackService");
        (this.inAppPurchaser, this.inAppPurchaseService, this.trackService) = (inAppPurchaser, inAppPurchaseService, trackService);
        // Read once here, so replacing the controller in the settings later does not affect a
        // store that already exists.
        controller = settings.SimulatorStoreController;
        // A factory passed in is used as it is, and Dispose disposes it together with the store,
        // so it should not be shared with a longer-lived owner.
        transactionFactory = transactionFactoryOverride ?? new(inAppPurchaser, inAppPurchaseService, trackService, settings, null);
    }

    public override TransactionFactoryBase TransactionFactory => transactionFactory;

    /// <summary>
    /// Put before the shared error codes, so a failed product fetch is logged as
    /// "simulation_get_products_failure".
    /// </summary>
    protected override string StorePrefix => "simulation_";

    public override Task<Result> Initialize()
    {
        Log<SimulationStore>.Trace("Entered SimulationStore.Initialize()");
        return done;
    }

    public override bool PostInitialize()
    {
        Log<SimulationStore>.Trace("Entered SimulationStore.PostInitialize()");
        return true;
    }

    /// <summary>
    /// Only the factory needs disposing: this store never calls GetCallbacksInString, so it has no
    /// plug-in callbacks to unregister.
    /// </summary>
    public override void Dispose()
    {
        Log<SimulationStore>.Info("Dispose");
        transactionFactory.Dispose();
    }

    public override Task<FetchStoreProductsResult> FetchProducts(IEnumerable<string?> productIds)
    {
        Log<SimulationStore>.Trace("Entered SimulationStore.FetchProducts() productIds = {0}", productIds);
        return inAppPurchaseService.FetchProducts(productIds, null, null).CallbackOrLogErrors(Log<SimulationStore>.Instance, "FetchProducts", fetch =>
        {
            // A failed service call and a response without the "products" key both end as
            // InvalidResponse; only the second carries a message.
            if (!fetch.Result.IsSuccessful) return new(FetchStoreProductsError.InvalidResponse, null);

            var products = FetchProductResultToProductsList(fetch.Result.Response, "products");
            // Products that fail validation are still returned, in the invalid list. Since
            // onceEach keeps its default of false, a repeated product stays among the valid ones.
            // The log text skips {2}, the reason string that SortProducts also passes.
            return products.IsSuccessful
                ? SortProducts(products.SuccessValue, static json => StoreProduct.FromDictionary(json, simulationStoreProductKeySchema), Log<SimulationStore>.Instance,
                    "", "StoreProducts is not valid. ProductId={0} code={1} category=store_product_not_valid validationMessage={3}")
                : new(FetchStoreProductsError.InvalidResponse, $"invalid response from Facebook Store Fetch Products (no products): {fetch.Result}");
        });
    }

    public override Task<Result> Purchase(PurchaseRequest purchaseRequest, AdditionalPurchaseParams? prePurchaseParams)
    {
        Preconditions.NotNull(purchaseRequest, "purchaseRequest");
        Log<SimulationStore>.Trace("Entered SimulationStore.Purchase() request = {0}", purchaseRequest);
        trackService.Count(inAppPurchaser.SessionId, "purchase", "purchase_callback", "", "start");
        // The continuation handles every way the decision can end, so a cancelled or faulted
        // controller task also produces a saved transaction.
        return controller.OnPurchase(purchaseRequest, prePurchaseParams).Callback(decision =>
        {
            // Result is read only after success, since reading it on a cancelled or faulted task
            // would throw. In those cases config is null.
            var config = decision.IsCompletedSuccessfully ? decision.Result : null;
            var data = CreateTransaction(decision, config, purchaseRequest.ProductId);
            // Dropping the metadata saves the transaction with an unset option, as if its request
            // were unknown. Without a config the request is kept.
            transactionFactory.Save(data, config?.DropMetadata == true ? default : TransactionFactoryBase.CreatePassthroughData(purchaseRequest));

            trackService.Count(purchaseRequest.RequestId, "purchase", "purchase_callback", data.SanitizedProductId, "simulator_store", inAppPurchaser.SessionId);
            // Delayed purchases are counted here too, at once, because they are created in the
            // Completed state.
            if (data.State is Transaction.TransactionState.Completed)
                trackService.Count(purchaseRequest.RequestId, "purchase", "purchase_callback", data.SanitizedProductId, "complete", inAppPurchaser.SessionId);
            // Success even when the simulated purchase failed or was cancelled; callers must take
            // the outcome from the saved transaction.
            return Result.Success();
        });
    }

    /// <summary>
    /// Maps the decision to transaction data; the order of the checks sets which setting wins. The
    /// task is passed beside the config because a null config alone cannot tell a cancelled
    /// decision from a faulted one.
    /// </summary>
    TransactionData CreateTransaction(Task decision, SimulatorPurchaseConfig? config, string? productId)
    {
        var (now, id) = (TimeUtil.CurrentDateTime(), Guid.NewGuid().ToString());
        var date = InAppPurchaseServiceBase.FormatDateTime(now);
        // The delay is checked first and so overrides the status: with a delay of 30 seconds at
        // 12:00:00, even a Failed config gives a completed transaction that is pending until
        // 12:00:30. A delay of zero also takes this path; only null skips it.
        if (config?.DelayDuration is { } delay) return transactionFactory.CreateSimulatorComplete(productId, id, "", date, now + delay);
        if (decision.IsCanceled || config?.Status is SimulatorPurchaseStatus.Cancelled) return transactionFactory.CreateCancelled(productId);

        // Whatever is left counts as a failure: the Failed status, a faulted decision or a null
        // config.
        return config?.Status is SimulatorPurchaseStatus.Success
            ? transactionFactory.CreateComplete(productId, id, "", date)
            : transactionFactory.CreateFailed(productId, TransactionData.FailedData.ErrorType.PurchaseError, "Simulated Failure");
    }

    public override Task<Result> FinishPurchase(TransactionData? transactionData)
    {
        Log<SimulationStore>.Trace("Entered SimulationStore.FinishPurchase() CompleteTransactionData = {0}", transactionData);
        return done;
    }

    public override void OnResume() => Log<SimulationStore>.Trace("Entered SimulationStore.OnResume()");

    // There is no plug-in, so these callbacks are never called.
    public override void OnInitializationCallback(PluginCallbackResult callbackResult) => TraceCallback(nameof(OnInitializationCallback), callbackResult);
    public override void OnGetProductsCallback(PluginCallbackResult callbackResult) => TraceCallback(nameof(OnGetProductsCallback), callbackResult);
    public override void OnPurchaseCallback(PluginCallbackResult callbackResult) => TraceCallback(nameof(OnPurchaseCallback), callbackResult);
    public override void OnRestorePurchaseCallback(PluginCallbackResult callbackResult) => TraceCallback(nameof(OnRestorePurchaseCallback), callbackResult);
    public override void OnFinishPurchaseCallback(PluginCallbackResult callbackResult) => TraceCallback(nameof(OnFinishPurchaseCallback), callbackResult);

    /// <summary>
    /// The operation name is joined into the format string itself, so {0} remains free for the
    /// response text.
    /// </summary>
    static void TraceCallback(string operation, PluginCallbackResult callbackResult) =>
        Log<SimulationStore>.Trace("Entered SimulationStore." + operation + "() callbackData = {0}", TextOf(callbackResult));
}

public class SimulationTransaction(TransactionData data, Option<PassthroughData> passthroughData) : Transaction(data, passthroughData);

public class SimulationTransactionFactory(
    InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase service, TrackServiceBase trackService, InAppPurchaseSettings inAppPurchaseSettings,
    TaskDelayer? taskDelayer)
    : TransactionFactoryBase(inAppPurchaser, service, trackService, inAppPurchaseSettings, taskDelayer)
{
    /// <summary>Always true, even when this store replaces one that needs no validation, because no payment was made here.</summary>
    protected override bool NeedsValidation => true;

    public override Transaction Create(TransactionData data, Option<PassthroughData> passthroughData)
    {
        Log<SimulationTransactionFactory>.Trace("Entered SimulationTransactionFactory.Create()");
        return new SimulationTransaction(data, passthroughData);
    }

    /// <param name="delayedUntil">The time until which the payments service reports the purchase as pending.</param>
    public TransactionData CreateSimulatorComplete(string? productId, string transactionId, string receiptData, string date, DateTime delayedUntil) => Make(
        productId, Transaction.TransactionState.Completed, new(transactionId, receiptData, date, new TransactionData.PurchaseData.SimulatorData(delayedUntil)));
}
