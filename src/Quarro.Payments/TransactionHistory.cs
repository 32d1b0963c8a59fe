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

    /// <summary>What the clock showed where the purchase was made.</summary>
    public DateTime TransactionDate => TransactionDateTimeOffset.DateTime;
}

/// <summary>Which page of a player's past purchases is wanted.</summary>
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

    /// <summary>Null for a failure.</summary>
    public ReadOnlyCollection<TransactionHistory>? TransactionsHistory { get; }
}
