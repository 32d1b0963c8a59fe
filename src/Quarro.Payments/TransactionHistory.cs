using System.Collections.ObjectModel;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>One past purchase.</summary>
public class TransactionHistory
{
    public string? TransactionId { get; set; }
    public string? ProductId { get; set; }
    public string? os { get; set; }
    public DateTimeOffset TransactionDateTimeOffset { get; set; }

    /// <summary>The date and time of the purchase, in the time zone that the payments service gave.</summary>
    public DateTime TransactionDate => TransactionDateTimeOffset.DateTime;
}

/// <summary>Selects one page of the player's past purchases.</summary>
public class TransactionHistoryRequest
{
    public int Page { get; set; } = 1;
    public int PerPage { get; set; } = 100;

    public override string ToString() => FormattableString.Invariant($"[Page={Page}, PerPage={PerPage}]");
}

public class FetchTransactionHistoryResult : Result
{
    public FetchTransactionHistoryResult(ReadOnlyCollection<TransactionHistory> transactionHistory) => TransactionsHistory = transactionHistory;

    public FetchTransactionHistoryResult(ErrorInfo fetchError) : base(fetchError) { }

    /// <summary>The purchases on the requested page; null after a failure.</summary>
    public ReadOnlyCollection<TransactionHistory>? TransactionsHistory { get; }
}
