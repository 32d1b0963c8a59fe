/*
 * Carries what a store reported about one purchase: the product, the state, and optionally a
 * failure and the payment's data. TransactionFactoryBase creates instances, takes them through
 * validation and hands them to the purchaser, while Transaction reads its own values from one. The
 * step to a completed purchase goes through ToCompleted, which leaves the existing instance as it
 * was. The nested classes hold the failure with its error numbers, and the payment with extra data
 * for particular stores.
 */
using System.Globalization;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>The result of a purchase in any store. Do not change it: create a new instance instead.</summary>
public class TransactionData(
    string? productId, Transaction.TransactionState state, Option<TransactionData.FailedData> failed, Option<TransactionData.PurchaseData> purchase) : IEquatable<TransactionData>
{
    /// <summary>
    /// Filled at the first read of SanitizedProductId and not cleared when ProductId is set, so the
    /// product id must be final before that read. For example, "com.game.gems" is kept here as
    /// "gems.game.com".
    /// </summary>
    string? sanitizedProductId;

    public TransactionData(string? productId, Transaction.TransactionState state, FailedData? failed, PurchaseData? purchased)
        : this(productId, state, Option<FailedData>.Create(failed), Option<PurchaseData>.Create(purchased)) { }

    public string? ProductId { get; set; } = productId;
    public Transaction.TransactionState State { get; set; } = state;

    /// <summary>The reason of a failure.</summary>
    public Option<FailedData> Failed { get; set; } = failed;

    /// <summary>The transaction id, receipt and other data that the store returned for a payment.</summary>
    public Option<PurchaseData> Purchase { get; set; } = purchase;

    /// <inheritdoc cref="Transaction.GetSanitizedProductId"/>
    public string? SanitizedProductId => sanitizedProductId ??= Transaction.GetSanitizedProductId(ProductId);

    /// <summary>
    /// Callers must use the return value. A Pending instance with a purchase gives a new Completed
    /// one that shares the same Failed and Purchase values, and the old one stays Pending. Without
    /// a purchase there is no payment to complete, so the same instance comes back, as it does when
    /// the state is already Completed.
    /// </summary>
    public TransactionData ToCompleted() =>
        State is Transaction.TransactionState.Completed || Purchase.IsEmpty ? this : new(ProductId, Transaction.TransactionState.Completed, Failed, Purchase);

    public bool Equals(TransactionData? other) =>
        other is not null && ProductId == other.ProductId && State == other.State && Failed.Equals(other.Failed) && Purchase.Equals(other.Purchase);

    /// <summary>
    /// The types must match exactly, so an instance of a subclass does not equal one of this class.
    /// For null the left side is null and the comparison is false, so the cast is not reached.
    /// </summary>
    public override bool Equals(object? obj) => obj?.GetType() == GetType() && Equals((TransactionData)obj);

    /// <summary>
    /// Mixes the four values that Equals compares; the cached id is left out because it follows
    /// from ProductId. Setting a property can change the code, so do not do that while the instance
    /// is a key in a dictionary or a set.
    /// </summary>
    public override int GetHashCode() => unchecked(
        (((((ProductId?.GetHashCode() ?? 0) * 397) ^ (int)State) * 397 ^ Failed.GetHashCode()) * 397) ^ Purchase.GetHashCode());

    public override string ToString() =>
        $"SanitizedProductId: {sanitizedProductId}, ProductId: {ProductId}, State: {State}, Failed: {Failed}, Complete: {Purchase}, SanitizedProductId: {SanitizedProductId}";

    public class FailedData(FailedData.ErrorType error, string? errorMessage)
    {
        /// <summary>
        /// Built once by casting the numbers, so PurchaseError becomes the event value with -5000.
        /// The cast does not check that the event enum has that number, so a new error must be
        /// added to both enums. Two members here with the same number would make ToDictionary throw
        /// while the class is initialised.
        /// </summary>
        static readonly Dictionary<ErrorType, PurchaseFailedEventArgs.ErrorType> eventErrors =
            Enum.GetValues<ErrorType>().ToDictionary(static error => error, static error => (PurchaseFailedEventArgs.ErrorType)error);

        public ErrorType Error { get; set; } = error;
        public string? ErrorMessage { get; set; } = errorMessage;

        /// <summary>Returns the same error as a value for <see cref="PurchaseFailedEventArgs"/>.</summary>
        public PurchaseFailedEventArgs.ErrorType EventArgErrorType() => eventErrors.TryGetValue(Error, out var told)
            ? told
            : throw new ArgumentOutOfRangeException(nameof(Error), Error, "There is no such failure.");

        public override string ToString() => $"Error: {Error}, ErrorMessage: {ErrorMessage}";

        /// <summary>The numbers are those of <see cref="PurchaseFailedEventArgs.ErrorType"/>.</summary>
        public enum ErrorType
        {
            NotInitialized = -1000,
            RiskScreenFailed = -3000,
            /// <summary>
            /// Transaction.TransactionError has no member with this number, so Transaction.Error
            /// reports it as RiskScreenFailed.
            /// </summary>
            PrePurchaseAuthFailed = -3001,
            PurchaseAlreadyInProgress = -3100,
            ReceiptValidationError = -4000,
            PurchaseError = -5000,
            /// <summary>
            /// Set by the transaction factory when validation ended without a verdict.
            /// </summary>
            FinishRetryExceeded = -6000,
            /// <summary>
            /// The numbers from -7001 to -7006 have no counterpart in Transaction.TransactionError,
            /// so Transaction.Error is null for them although the state is Failed. Read Error or
            /// EventArgErrorType here to tell them apart.
            /// </summary>
            StripeAuthenticationError = -7001,
            StripeKeyNotFound = -7002,
            InvalidWebRequest = -7003,
            InvalidWebResponse = -7004,
            StripeJsError = -7005,
            StripePurchaseFailed = -7006,
        }
    }

    public class PurchaseData(string? transactionId, string? receiptData, string? date)
    {
        /// <summary>
        /// This and the next two constructors differ only in their last parameter's type, so a bare
        /// null there does not compile as ambiguous. Each sets its own store's option and leaves
        /// the other two at their default.
        /// </summary>
        public PurchaseData(string? transactionId, string? receiptData, string? date, AmazonData? amazon) : this(transactionId, receiptData, date) =>
            Amazon = Option<AmazonData>.Create(amazon);

        public PurchaseData(string? transactionId, string? receiptData, string? date, GooglePlayData? googlePlay) : this(transactionId, receiptData, date) =>
            GooglePlay = Option<GooglePlayData>.Create(googlePlay);

        public PurchaseData(string? transactionId, string? receiptData, string? date, SimulatorData? simulator) : this(transactionId, receiptData, date) =>
            Simulator = Option<SimulatorData>.Create(simulator);

        public string? TransactionId { get; set; } = transactionId;
        public string? ReceiptData { get; set; } = receiptData;
        public string? Date { get; set; } = date;

        // Each is set by one store only.
        public Option<AmazonData> Amazon { get; set; }
        public Option<GooglePlayData> GooglePlay { get; set; }
        public Option<SimulatorData> Simulator { get; set; }

        /// <summary>
        /// The factory logs whole transactions, so this text ends up in logs. The receipt goes
        /// through LogText.Secret for that reason, as do the signature and purchase token of
        /// GooglePlayData; treat a new confidential value likewise.
        /// </summary>
        public override string ToString() =>
            $"TransactionId: {TransactionId}, ReceiptData: {LogText.Secret(ReceiptData)}, Date: {Date}, Amazon: {Amazon}, GooglePlay: {GooglePlay}, Simulator: {Simulator}";

        public class AmazonData(string? userId, bool sandbox)
        {
            public string? UserId { get; set; } = userId;
            public bool Sandbox { get; set; } = sandbox;

            public override string ToString() => $"UserId: {UserId}, Sandbox: {Sandbox}";
        }

        public class GooglePlayData(string? signature, string? packageName, long purchaseTime, string? purchaseToken)
        {
            public string? Signature { get; set; } = signature;
            public string? PackageName { get; set; } = packageName;

            /// <summary>In milliseconds since 1970.</summary>
            public long PurchaseTime { get; set; } = purchaseTime;

            public string? PurchaseToken { get; set; } = purchaseToken;

            public override string ToString() => FormattableString.Invariant(
                $"Signature: {LogText.Secret(Signature)}, PackageName: {PackageName}, PurchaseTime: {PurchaseTime}, PurchaseToken: {LogText.Secret(PurchaseToken)}");
        }

        /// <param name="delayedUntil">The time until which the payments service reports the purchase as pending.</param>
        public class SimulatorData(DateTime delayedUntil)
        {
            public DateTime DelayedUntil { get; set; } = delayedUntil;

            public override string ToString() => "DelayedUntil: " + DelayedUntil.ToString(InAppPurchaseServiceBase.UTC_DATE_FORMAT, CultureInfo.InvariantCulture);
        }
    }
}
