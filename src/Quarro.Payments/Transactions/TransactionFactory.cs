/*
 * Turns store responses into TransactionData and takes paid ones through validation until the
 * purchaser can be told the outcome. Save starts a RetryHelper that runs InternalSave for each
 * attempt; Conclude reads the service's response and either raises the final event through
 * PostSave or returns an error, which asks for another attempt. When the attempts end without
 * success, GiveUp turns the transaction into a failed one. The list of running retriers and the
 * isDisposed flag are shared by these steps, and after Dispose new saves and late responses are
 * dropped.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Track;

namespace Quarro.Payments.IAP.Impl;

/// <summary>
/// Creates transactions from the store's responses, has the payments service validate paid ones, with retries, and reports the results to the purchaser.
/// </summary>
public abstract class TransactionFactoryBase : IDisposable
{
    readonly InAppPurchaserBase inAppPurchaser = null!;
    readonly InAppPurchaseServiceBase service = null!;
    readonly TrackServiceBase trackService = null!;
    readonly InAppPurchaseSettings inAppPurchaseSettings = null!;
    /// <summary>
    /// May be null: the constructor does not check it, and it is only passed on to each
    /// RetryHelper.
    /// </summary>
    readonly TaskDelayer? taskDelayer;
    /// <summary>
    /// Holds a retrier from Save until its task has ended, which lets Dispose stop it and
    /// GetSaveRetryingCount count it. The list has no lock, so changes to it must not overlap.
    /// </summary>
    readonly List<RetryHelper<Result>> saveRetriers = [];
    bool isDisposed;

    protected TransactionFactoryBase(
        InAppPurchaserBase inAppPurchaser, InAppPurchaseServiceBase service, TrackServiceBase trackService, InAppPurchaseSettings inAppPurchaseSettings,
        TaskDelayer? taskDelayer)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(inAppPurchaser, "inAppPurchaser");
        checks.NotNull(service, "service");
        checks.NotNull(trackService, "trackService");
        checks.NotNull(inAppPurchaseSettings, "inAppPurchaseSettings");
        if (!checks.IsSuccessful) return;

        this.inAppPurchaser = inAppPurchaser;
        this.service = service;
        this.trackService = trackService;
        this.inAppPurchaseSettings = inAppPurchaseSettings;
        this.taskDelayer = taskDelayer;
    }

    // ---- Creating transactions ----

    /// <summary>Returns the game's view of a transaction.</summary>
    public abstract Transaction Create(TransactionData data, Option<PassthroughData> passthroughData);

    /// <summary>
    /// A null request is allowed and gives a transaction without passthrough data, whose RequestId
    /// is then "".
    /// </summary>
    public Transaction Create(TransactionData data, PurchaseRequest? request) => Create(data, CreatePassthroughData(request));

    /// <summary>
    /// Has no purchase data, so Save raises the cancelled event without asking the payments
    /// service.
    /// </summary>
    public virtual TransactionData CreateCancelled(string? productId) => Make(productId, Transaction.TransactionState.Cancelled);

    public virtual TransactionData CreateUnknown(string? productId) => Make(productId, Transaction.TransactionState.Unknown);

    public virtual TransactionData CreateFailed(string? productId, TransactionData.FailedData.ErrorType error, string? errorMessage) =>
        CreateFailed(productId, error, errorMessage, Option<TransactionData.PurchaseData>.None());

    /// <summary>
    /// Takes purchase data because a payment can exist although the transaction failed, as after a
    /// rejected receipt. The game can then still read the transaction id and receipt from it.
    /// </summary>
    public virtual TransactionData CreateFailed(
        string? productId, TransactionData.FailedData.ErrorType error, string? errorMessage, Option<TransactionData.PurchaseData> purchaseData) =>
        new(productId, Transaction.TransactionState.Failed, Option<TransactionData.FailedData>.Some(new(error, errorMessage)), purchaseData);

    /// <summary>
    /// Completed here is the store's word only. Save still has such a transaction validated when
    /// NeedsValidation is true.
    /// </summary>
    public virtual TransactionData CreateComplete(string? productId, string? transactionId, string? receiptData, string? date) =>
        Make(productId, Transaction.TransactionState.Completed, new(transactionId, receiptData, date));

    /// <summary>
    /// A pending transaction with purchase data is sent for validation like a completed one, and
    /// becomes Completed when the service accepts it.
    /// </summary>
    public virtual TransactionData CreatePending(string? productId, string? transactionId, string? receiptData, string? date) =>
        Make(productId, Transaction.TransactionState.Pending, new(transactionId, receiptData, date));

    /// <summary>
    /// Carries purchase data too, but InternalSave does not validate this state: it goes straight
    /// to the pending approval event.
    /// </summary>
    public virtual TransactionData CreatePendingApproval(string? productId, string? transactionId, string? receiptData, string? date) =>
        Make(productId, Transaction.TransactionState.PendingApproval, new(transactionId, receiptData, date));

    public static Option<PassthroughData> CreatePassthroughData(PurchaseRequest? request) => request is null
        ? Option<PassthroughData>.None()
        : Option<PassthroughData>.Some(new(request.RequestId, request.ProductId, request.StartTime, request.ReadOnlyMetadata, request.PurchasableItem));

    protected static TransactionData Make(string? productId, Transaction.TransactionState state, TransactionData.PurchaseData? purchase = null) =>
        new(productId, state, null, purchase);

    // ---- Saving transactions ----

    /// <summary>Whether the payments service has to validate payments. A web store has already done so during the payment.</summary>
    protected virtual bool NeedsValidation => inAppPurchaseSettings.DetermineStore() is not Store.Stripe;

    /// <summary>Has a paid transaction validated. The purchaser's events report the result.</summary>
    public virtual void Save(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        if (isDisposed) return;
        if (!NeedsValidation)
        {
            // Raises the event before Save returns; no retrier is created, so GetSaveRetryingCount
            // does not change.
            PostSave(transactionData, passthroughData);
            return;
        }

        var retrier = new RetryHelper<Result>(
            () => InternalSave(transactionData, passthroughData), inAppPurchaseSettings.TransactionMaxRetries, inAppPurchaseSettings.TransactionRetryInitialDelay,
            inAppPurchaseSettings.TransactionRetryIntervalMultiplier, inAppPurchaseSettings.TransactionMaxRetryDelay, Log<TransactionFactoryBase>.Instance,
            inAppPurchaseSettings.ThreadDispatcher, taskDelayer);
        // Added before the task starts, because the callback may run at once and must find the
        // retrier in order to remove it.
        saveRetriers.Add(retrier);
        retrier.RunTask().Callback(save =>
        {
            // Success here means that the outcome has already been reported, not that the purchase
            // is good: a rejected receipt also counts, since Conclude has raised its failed event.
            // After Dispose the result is dropped without an event.
            if (!isDisposed && save is not { IsCompletedSuccessfully: true, Result.IsSuccessful: true }) GiveUp(save, transactionData, passthroughData);
            // Removed only after GiveUp, so handlers of the failed event still see this
            // transaction in GetSaveRetryingCount.
            saveRetriers.Remove(retrier);
        });
    }

    /// <summary>The number of transactions whose validation is not finished.</summary>
    public virtual int GetSaveRetryingCount() => saveRetriers.Count;

    /// <summary>Stops the validations without raising events. The store reports these purchases again at the next start.</summary>
    public virtual void Dispose()
    {
        // Set before the retriers are stopped, so that a callback caused by Stop finds the flag
        // and does not report the purchase as failed.
        isDisposed = true;
        saveRetriers.ForEach(static retrier => retrier.Stop());
        GC.SuppressFinalize(this);
    }

    void GiveUp(Task<Result> save, TransactionData? data, Option<PassthroughData> passthrough)
    {
        // The order matters: reading save.Result on a faulted or canceled task would throw, so
        // both cases are handled before it.
        var message =
            save.IsFaulted ? $"Validate Transaction Retry Task has faulted. transactionData={data}"
            : save.IsCanceled ? $"Validate Transaction Retry Task was canceled. transactionData={data}"
            : $"Validate Transaction Retry Task was unsuccessful. errorInfo={save.Result.ErrorInfo}, transactionData={data}";
        Log<TransactionFactoryBase>.Info(save.Exception?.InnerException, message);
        // Keeps the purchase data, so the failed event still identifies the payment. Null data
        // gives a failed transaction with a null product id and a default purchase option.
        PostSave(CreateFailed(data?.ProductId, TransactionData.FailedData.ErrorType.FinishRetryExceeded, message, data?.Purchase ?? default), passthrough);
    }

    Task<Result> InternalSave(TransactionData? data, Option<PassthroughData> passthrough)
    {
        // Task.FromCanceled accepts only a token that is already canceled, hence the new one.
        if (isDisposed) return Task.FromCanceled<Result>(new(canceled: true));

        Log<TransactionFactoryBase>.Info("Saving Transaction. transactionData={0}, request={1}", data, passthrough);
        // Only a payment in one of these two states has something to validate. All else, such as
        // Cancelled, Failed with a purchase, or null, is posted at once, and the success returned
        // keeps Save from calling GiveUp.
        if (data is not { Purchase.IsSet: true, State: Transaction.TransactionState.Pending or Transaction.TransactionState.Completed })
        {
            PostSave(data, passthrough);
            return Task.FromResult(Result.Success());
        }

        // Counted for each attempt, as this method is what the retrier repeats: three attempts
        // give three validation_started counts for one purchase.
        trackService.Count(RequestOf(passthrough), "purchase", "validation_started", data.SanitizedProductId);
        return service.CreateTransaction(data, passthrough).Callback(validation =>
        {
            // The response can arrive after Dispose. The error goes no further, because the
            // callback in Save checks the flag as well.
            if (isDisposed) return Result.Error(null, "The transaction factory was disposed.");
            // An exception that comes out of Conclude, for instance from a purchaser event,
            // becomes an error result and so asks for another attempt. That attempt validates the
            // same transaction again and can raise the same event again.
            try { return Conclude(validation, data, passthrough); }
            catch (Exception e)
            {
                var message = "Error saving transaction, code=saving_transaction_failure " + Names(data, passthrough);
                trackService.Count(null, "save_transaction", "failed", data.SanitizedProductId, e.Message);
                Log<TransactionFactoryBase>.Error(e, message);
                inAppPurchaser.OnPurchaseWarningEvent(data, passthrough, "Exception during saving transaction.");
                return Result.Error(e, message, null, e);
            }
        });
    }

    /// <summary>Handles the payments service's response to a validation. Returns a failure when the validation has to be retried.</summary>
    Result Conclude(Task<CreateTransactionResult> validation, TransactionData data, Option<PassthroughData> passthrough)
    {
        // Purchase has a value here because InternalSave lets only transactions with a purchase
        // get this far; Names relies on the same check.
        var (product, request, transaction) = (data.SanitizedProductId, RequestOf(passthrough), data.Purchase.Value!.TransactionId);
        // Faulted and canceled tasks must be dealt with before the switch, since validation.Result
        // throws for both. Each raises only a warning event, as a later attempt may still succeed.
        if (validation.IsFaulted)
        {
            var cause = validation.Exception.InnerException;
            var message = "Exception during validation, code=validating_transaction_exception, " + Names(data, passthrough);
            trackService.Count(request, "save_transaction", "failed", product, cause?.Message ?? "");
            Log<TransactionFactoryBase>.Warn(cause, message);
            inAppPurchaser.OnPurchaseWarningEvent(data, passthrough, "Exception during validation.");
            return Result.Error(cause, message, null, cause);
        }
        if (validation.IsCanceled)
        {
            var message = "Validate transaction canceled, code=validating_transaction_canceled " + Names(data, passthrough);
            trackService.Count(request, "save_transaction", "canceled", product, "validate_transaction_canceled");
            Log<TransactionFactoryBase>.Info(message);
            inAppPurchaser.OnPurchaseWarningEvent(data, passthrough, "Validation canceled.");
            return Result.Error(null, message);
        }

        switch (validation.Result)
        {
            case CreateTransactionResult.Successful:
                trackService.Count(request, "purchase", "validation_success", product, transaction, value: passthrough.Value?.MillsecondsSinceStartTime);
                Log<TransactionFactoryBase>.Info("Receipt validated transactionId={0}, RequestId={1}", transaction, request);
                // The data may still be Pending, for which PostSave has no event. ToCompleted
                // makes sure that the completed event is raised.
                PostSave(data.ToCompleted(), passthrough);
                return Result.Success();

            case CreateTransactionResult.Pending:
                // The error result keeps the validation going, so this event can be raised once
                // per attempt while the service still answers pending.
                inAppPurchaser.OnPurchasePendingEvent(data, passthrough, willComplete: true);
                return Result.Error(null, "Validate Transaction Pending.");

            case CreateTransactionResult.InvalidTransaction:
                trackService.Count(request, "purchase", "validation_failed", product);
                Log<TransactionFactoryBase>.Info("Receipt validation failed. (this is likely a hacking attempt) transactionId={0}.", transaction);
                const TransactionData.FailedData.ErrorType error = TransactionData.FailedData.ErrorType.ReceiptValidationError;
                PostSave(CreateFailed(data.ProductId, error, "Server receipt validation failed", data.Purchase), passthrough);
                // Returns success although the receipt was rejected: the verdict is final and its
                // failed event has been raised. An error would validate again and could end in a
                // second failed event from GiveUp.
                return Result.Success();

            case CreateTransactionResult.NetworkFailure:
                var message = "Validate transaction failed, code=validating_transaction_failed, " + Names(data, passthrough);
                inAppPurchaser.OnPurchaseWarningEvent(data, passthrough, "Validation failed.");
                Log<TransactionFactoryBase>.Warn(message);
                return Result.Error(null, message);

            // A response without a case of its own raises no event here, but the error result asks
            // for another attempt.
            default:
                return Result.Error(null, "Unhandled Create Transaction Request.");
        }
    }

    /// <summary>Raises the purchaser's event for a transaction that needs no more validation.</summary>
    void PostSave(TransactionData? data, Option<PassthroughData> passthrough)
    {
        // Pending and null match no case, so they raise nothing and log nothing. A new state needs
        // a case here, or its transactions would end without an event.
        switch (data?.State)
        {
            case Transaction.TransactionState.Completed: inAppPurchaser.OnPurchaseCompletedEvent(data, passthrough); break;
            case Transaction.TransactionState.Cancelled: inAppPurchaser.OnPurchaseCancelledEvent(data, passthrough); break;
            case Transaction.TransactionState.Failed: inAppPurchaser.OnPurchaseFailedEvent(data, passthrough); break;
            case Transaction.TransactionState.PendingApproval: inAppPurchaser.OnPurchasePendingApprovalEvent(data, passthrough); break;
            case Transaction.TransactionState.Unknown: Log<TransactionFactoryBase>.Error("PostSave - Unknown TransactionState:{0}", data); break;
        }
    }

    /// <summary>
    /// Gives "" when there is no request or its id is null, so tracking and log texts need no null
    /// check.
    /// </summary>
    static string RequestOf(Option<PassthroughData> passthrough) => passthrough.Value?.PurchaseRequestId ?? "";

    /// <summary>
    /// Call it only for data with a purchase, because it reads the transaction id without a check.
    /// </summary>
    static string Names(TransactionData data, Option<PassthroughData> passthrough) =>
        $"request_id={RequestOf(passthrough)} transaction_id={data.Purchase.Value!.TransactionId} product_id={data.SanitizedProductId}";
}
