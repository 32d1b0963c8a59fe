/*
 * Turns the outcomes reported through the On...Event methods into events for the game, and counts
 * them for tracking. A completed purchase is also stored in transactionsPendingCompletion, and
 * transactionCompleteRetryer is run to get it delivered. It stays stored, and its event can be
 * raised again, until the game calls FinishTransaction and the store accepts that; only then is
 * its id noted in finishedTransactions. Handlers and waits can outlive the purchaser, so
 * isDisposed is tested again after several of them.
 */
using System.Diagnostics.CodeAnalysis;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Payments.IAP.Impl;

// The results of purchases: the events that report them, and the paid purchases that the game has not finished yet.
public partial class InAppPurchaser
{
    /// <summary>
    /// A purchase that comes without an id is stored under the empty text. FinishTransaction maps a
    /// null id the same way, so the entry can still be found.
    /// </summary>
    readonly Dictionary<string, (TransactionData Data, Option<PassthroughData> Passthrough)> transactionsPendingCompletion = [];
    /// <summary>
    /// Ids whose finish succeeded at the store. A store may report such a purchase again, and
    /// without this set the game would be asked to grant it a second time.
    /// </summary>
    readonly HashSet<string> finishedTransactions = [];

    public override event EventHandler<PurchaseWarningEventArgs>? PurchaseWarningOccurred;
    public override event EventHandler<PurchaseFailedEventArgs>? PurchaseFailed;
    public override event EventHandler<PurchaseCanceledEventArgs>? PurchaseCancelled;
    public override event EventHandler<PurchasePendingEventArgs>? PurchasePending;
    public override event EventHandler<PurchaseRestoredEventArgs>? PurchaseRestored;
    public override event EventHandler<PurchasePendingApprovalEventArgs>? PurchasePendingApprovalOccurred;

    /// <summary>
    /// Holds the handlers of PurchaseCompleted. That event has its own add and remove, so it has no
    /// field of its own that could be tested for null or raised.
    /// </summary>
    event EventHandler<PurchaseCompleteEventArgs>? Completed;

    /// <inheritdoc/>
    /// <remarks>Adding a handler raises the event again for all unfinished purchases, because it may be the only handler that can grant them.</remarks>
    public override event EventHandler<PurchaseCompleteEventArgs>? PurchaseCompleted
    {
        add
        {
            Completed += value;
            // The work is posted to the scene instead of being done inside the accessor, and the
            // count is read only when the posted action runs. The event then reaches all attached
            // handlers, not just the new one. Without a current scene nothing is raised here, and
            // the purchases wait for the next run of CompleteTransaction.
            if (Scene.HasCurrent) Scene.Current.Post(() => { if (transactionsPendingCompletion.Count > 0) CompleteTransaction(); });
        }
        remove => Completed -= value;
    }

    /// <summary>The paid purchases that are not finished, by transaction id.</summary>
    protected Dictionary<string, (TransactionData Data, Option<PassthroughData> Passthrough)> GetPendingCompletion() => transactionsPendingCompletion;

    /// <summary>
    /// Stores the purchase first and raises the event afterwards, so a purchase that arrives while
    /// the game has no handler is kept.
    /// </summary>
    protected internal override void OnPurchaseCompletedEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        Enter(nameof(OnPurchaseCompletedEvent), transactionData, passthroughData);
        if (!CanRaise(transactionData, transactionData?.Purchase, "PurchaseCompletedEvent", "Complete", out var purchase)) return;

        var id = purchase.TransactionId ?? "";
        // This test must come before the purchase is stored, or a finished one would become
        // pending again.
        if (finishedTransactions.Contains(id))
        {
            Log<InAppPurchaser>.Info("The store reported a finished purchase again. TransactionId={0}", id);
            return;
        }
        // The indexer replaces an existing entry, so a second report of an unfinished purchase
        // updates its data instead of throwing.
        transactionsPendingCompletion[id] = (transactionData, passthroughData);
        // The run is not awaited. If it ends without success, for example because no handler was
        // attached in time, that is only logged: the entry stays stored, and attaching a handler
        // later raises the event for it.
        transactionCompleteRetryer.RunTask().Callback(run =>
        {
            if (isDisposed || run is { IsCompletedSuccessfully: true, Result.IsSuccessful: true }) return;
            Log<InAppPurchaser>.Error(run.Exception?.InnerException, "Complete transaction failed, result={0} code=completetransaction_failed", OutcomeOf(run, "Faulted"));
        });
        Log<InAppPurchaser>.Trace("Exited InAppPurchaser.OnPurchaseCompletedEvent() transactionData = {0}, passthroughData = {1}", transactionData, passthroughData);
        trackService.Count(RequestOf(passthroughData), "purchase", "complete_queued", transactionData.SanitizedProductId, SessionId, purchase.TransactionId);
    }

    /// <summary>
    /// Raises <see cref="PurchaseCompleted"/> for all unfinished purchases. Returns a failure, which leads to a retry, while the event has no handlers.
    /// </summary>
    Task<Result> CompleteTransaction()
    {
        // A cancelled task, unlike a failed result, tells the caller that there is nothing left to
        // deliver.
        if (isDisposed) return Task.FromCanceled<Result>(new(canceled: true));
        if (Completed is null)
        {
            Log<InAppPurchaser>.Info("PurchaseCompleted callback is null. Cannot complete transaction(s)");
            return Task.FromResult(Result.Error(null, "Complete Transaction task cannot complete"));
        }

        // Loops over a copy, because a handler may change the dictionary, and adding an entry
        // during enumeration would throw. Entries stay after the event: with A and B unfinished,
        // the arrival of C raises the event for A, B and C, so handlers must cope with seeing a
        // purchase again.
        foreach (var (data, passthrough) in transactionsPendingCompletion.Values.ToArray())
        {
            if (isDisposed) break;   // a handler of the previous event has disposed the purchaser

            // Cannot be null for entries from OnPurchaseCompletedEvent, which stores them only
            // after CanRaise has found the purchase part.
            var purchase = data.Purchase.Value!;
            Completed.SafeInvoke(Log<InAppPurchaser>.Instance, this, new(
                data.ProductId, InfoOf(passthrough), purchase.TransactionId, purchase.ReceiptData, purchase.Date, purchase.GooglePlay.Value?.Signature));
            trackService.Count(
                passthrough.Value?.PurchaseRequestId, "purchase", "completed", data.SanitizedProductId, SessionId, purchase.TransactionId,
                passthrough.Value?.MillsecondsSinceStartTime);
        }
        // Success means that the event was raised, not that the purchases are finished.
        return Task.FromResult(Result.Success());
    }

    /// <summary>
    /// Asks the store to close a purchase that the game has granted. As async void it gives the
    /// caller nothing to await; the outcome shows only in the log, the counts and the pending
    /// entries.
    /// </summary>
    public override async void FinishTransaction(string? transactionId)
    {
        const string step = "finishPurchase";

        transactionId ??= "";   // some stores give no transaction id
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.FinishTransaction() TransactionId = {0}", transactionId);
        if (isDisposed) return;
        // An id that was finished earlier also ends up here, since success removes its entry.
        if (!transactionsPendingCompletion.TryGetValue(transactionId, out var pending))
        {
            Log<InAppPurchaser>.Error("Unable to FinishTransaction because it is not valid. TransactionId={0}", transactionId);
            trackService.Count("", step, "initiated", "", SessionId, transactionId);
            trackService.Count("", step, "failed", "", "could_not_find_transaction", transactionId);
            return;
        }

        var (product, request) = (pending.Data.SanitizedProductId, RequestOf(pending.Passthrough));
        trackService.Count(request, step, "initiated", product, SessionId, transactionId);
        // The store may still be starting when the game finishes a purchase. If it does not become
        // ready, both cases below return with the entry untouched, so the game can call again.
        var readiness = await WaitForStore();
        if (isDisposed) return;

        switch (readiness)
        {
            case StoreReadiness.TimedOut:
                Log<InAppPurchaser>.Warn(
                    "Timed out after {0}s waiting for store to initialize.  Not finishing transaction for product ID {1}, transaction_id={2}. code=finish_transaction_store_init_timed_out",
                    settings.StoreInitTimeout.TotalSeconds, product, transactionId);
                trackService.Count(request, step, "failed", product, "timeout", transactionId);
                return;
            case StoreReadiness.Failed:
                Log<InAppPurchaser>.Warn(
                    "Store failed to initialize. Not finishing transaction for product ID {0}, transaction_id={1}. code=finish_transaction_store_init_failed", product, transactionId);
                trackService.Count(request, step, "failed", product, "store_init_failed");
                return;
        }

        // Gives null on success, or else a text that names the failure and is used as the reason
        // in the count.
        var failure = await TryAtStore(() => Store.FinishPurchase(pending.Data));
        if (isDisposed) return;
        if (failure is null)
        {
            // Removed only now that the store has agreed. Removing it earlier would lose a paid
            // purchase whenever the call fails.
            transactionsPendingCompletion.Remove(transactionId);
            // A missing id is not remembered, because every later purchase without an id would
            // then be taken for a finished one and dropped.
            if (transactionId != "") finishedTransactions.Add(transactionId);
            trackService.Count(request, step, "completed", product, "", transactionId, pending.Passthrough.Value?.MillsecondsSinceStartTime);
        }
        else trackService.Count(request, step, "failed", product, failure, transactionId);
    }

    /// <summary>
    /// Needs only the product id, so it does without CanRaise and its test for a certain part of
    /// the transaction.
    /// </summary>
    protected internal override void OnPurchaseWarningEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData, string message)
    {
        Enter(nameof(OnPurchaseWarningEvent), transactionData, passthroughData);
        if (isDisposed || transactionData is null) return;

        PurchaseWarningOccurred.SafeInvoke(Log<InAppPurchaser>.Instance, this, new(transactionData.ProductId, InfoOf(passthroughData)));
        trackService.Count(RequestOf(passthroughData), "purchase", "warning", transactionData.SanitizedProductId, message);
    }

    /// <summary>
    /// Tells the game first, then reports the failure to the payments service and the tracking.
    /// </summary>
    protected internal override void OnPurchaseFailedEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        Enter(nameof(OnPurchaseFailedEvent), transactionData, passthroughData);
        if (!CanRaise(transactionData, transactionData?.Failed, "PurchaseFailedEvent", "Failed", out var failure)) return;

        PurchaseFailed.SafeInvoke(
            Log<InAppPurchaser>.Instance, this, new(transactionData.ProductId, InfoOf(passthroughData), failure.EventArgErrorType(), failure.ErrorMessage));
        if (isDisposed) return;   // a handler may have disposed the purchaser

        // A failed transaction may have no purchase part; its transaction id is then logged as
        // empty text.
        var (product, request, transaction) = (transactionData.SanitizedProductId, RequestOf(passthroughData), transactionData.Purchase.Value?.TransactionId ?? "");
        // The report runs in the background. An exception in it is logged and does not affect the
        // event already raised or the count below.
        inAppPurchaseService.FailedTransaction(transactionData, passthroughData).Callback(report =>
        {
            if (report.IsFaulted)
                Log<InAppPurchaser>.Error(
                    report.Exception.InnerException, "An error occurred at when logging failed transaction. transaction_id={0} code=purchase_failed_service_exception", transaction);
        });
        trackService.Count(request, "purchase", "failed", product, failure.Error.ToString(), failure.ErrorMessage);
        Log<InAppPurchaser>.WarnParams(
            "Purchase failed, product_id={0}, request_id={1} transaction_error={2} error_message={3} transaction_id={4} code=purchase_failed",
            product, request, failure.Error, failure.ErrorMessage, transaction);
    }

    /// <summary>
    /// Needs no purchase or failure part either; a null transaction is ignored after the trace.
    /// </summary>
    protected internal override void OnPurchaseCancelledEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        Enter(nameof(OnPurchaseCancelledEvent), transactionData, passthroughData);
        if (isDisposed || transactionData is null) return;

        PurchaseCancelled.SafeInvoke(Log<InAppPurchaser>.Instance, this, new(transactionData.ProductId, InfoOf(passthroughData)));
        // The request has ended, so its stored data is dropped. The count below still has the
        // request id, which it reads from the parameter.
        if (passthroughData.IsSet) passthroughDataRepository.Remove(passthroughData.Value.PurchaseRequestId);
        trackService.Count(RequestOf(passthroughData), "purchase", "cancelled", transactionData.SanitizedProductId);
    }

    /// <summary>
    /// A pending purchase is not put into transactionsPendingCompletion, so FinishTransaction
    /// cannot find it until OnPurchaseCompletedEvent has reported it. The event passes willComplete
    /// on to the handlers.
    /// </summary>
    protected internal override void OnPurchasePendingEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData, bool willComplete)
    {
        Enter(nameof(OnPurchasePendingEvent), transactionData, passthroughData);
        if (!CanRaise(transactionData, transactionData?.Purchase, "PurchasePendingEvent", "Complete", out var purchase)) return;

        PurchasePending.SafeInvoke(Log<InAppPurchaser>.Instance, this, new(
            transactionData.ProductId, InfoOf(passthroughData), purchase.TransactionId, purchase.ReceiptData, purchase.Date,
            purchase.GooglePlay.Value?.Signature, willComplete));
        trackService.Count(RequestOf(passthroughData), "purchase", "pending", transactionData.SanitizedProductId, SessionId, purchase.TransactionId);
    }

    /// <summary>
    /// Works like OnPurchasePendingEvent, but its event carries no willComplete value.
    /// </summary>
    protected internal override void OnPurchasePendingApprovalEvent(TransactionData? transactionData, Option<PassthroughData> passthroughData)
    {
        Enter(nameof(OnPurchasePendingApprovalEvent), transactionData, passthroughData);
        if (!CanRaise(transactionData, transactionData?.Purchase, "PurchasePendingApprovalEvent", "Complete", out var purchase)) return;

        PurchasePendingApprovalOccurred.SafeInvoke(Log<InAppPurchaser>.Instance, this, new(
            transactionData.ProductId, InfoOf(passthroughData), purchase.TransactionId, purchase.ReceiptData, purchase.Date, purchase.GooglePlay.Value?.Signature));
        trackService.Count(RequestOf(passthroughData), "purchase", "pending_approval", transactionData.SanitizedProductId, SessionId, purchase.TransactionId);
    }

    /// <summary>
    /// Concerns a restore as a whole, so there is no transaction to check and the count has no
    /// request id.
    /// </summary>
    protected internal override void OnPurchaseRestoredEvent(bool status)
    {
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser.OnPurchaseRestoredEvent() status = {0}", status);
        if (isDisposed) return;

        // An exception from a handler is caught here, so that the count below is still made.
        try { PurchaseRestored?.Invoke(this, new(status)); }
        catch (Exception e) { Log<InAppPurchaser>.Error(e, "An error occurred at onPurchaseRestore callback. code=purchase_restored_event_exception"); }
        trackService.Count(null, "purchase", "restored", status.ToString());
    }

    /// <summary>Logs that an operation was called.</summary>
    static void Enter(string operation, TransactionData? data, Option<PassthroughData> passthrough) =>
        Log<InAppPurchaser>.Trace("Entered InAppPurchaser." + operation + "() transactionData = {0}, passthroughData = {1}", data, passthrough);

    /// <summary>
    /// Returns whether an event can be raised for a transaction, and gets the part of the transaction that the event reports. If the part is missing,
    /// an error is logged.
    /// </summary>
    bool CanRaise<T>([NotNullWhen(true)] TransactionData? data, Option<T>? part, string what, string needed, [NotNullWhen(true)] out T? value) where T : class
    {
        // Assigned before any return, as an out parameter must be. It is null if the transaction
        // or the part is missing. The attributes let callers use both values without further null
        // checks once the result is true.
        value = part?.Value;
        if (isDisposed || data is null) return false;
        // The doubled braces leave a {0} in the text, which the logger fills with the transaction.
        if (value is null) Log<InAppPurchaser>.Error($"Unable to raise {what} because the data was not a {needed} Transaction. data={{0}}", data);
        return value is not null;
    }

    /// <summary>
    /// Gives empty text when the purchase has no passthrough data, as can happen when it was not
    /// started by a request.
    /// </summary>
    static string RequestOf(Option<PassthroughData> passthrough) => passthrough.Value?.PurchaseRequestId ?? "";

    /// <summary>
    /// Converts the internal data to the type that the events show to the game.
    /// </summary>
    static Option<PurchaseRequestInfo> InfoOf(Option<PassthroughData> passthrough) => passthrough.Map(static data => data.ToPurchaseRequestInfo());
}
