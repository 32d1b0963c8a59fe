namespace Quarro.Metrics.Analytics;

/// <summary>The store's data of a purchase.</summary>
public class TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature, string? productId)
{
    public TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature) : this(transactionId, receiptData, receiptSignature, null) { }

    public string? TransactionId { get; set; } = transactionId;
    public string? ReceiptData { get; set; } = receiptData;
    public string? ReceiptSignature { get; set; } = receiptSignature;
    public string? ProductId { get; set; } = productId;
}

/// <summary>Tracks events automatically on other platforms, while the service runs. Does nothing on this one.</summary>
public sealed class AutoTrack : IDisposable
{
    AutoTrack() { }

    public static AutoTrack Create(AnalyticsService service) => new();

    public void Dispose() { }
}

public abstract class TrackSoxServiceBase;
