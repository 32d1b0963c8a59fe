namespace Quarro.Metrics.Analytics;

/// <summary>A purchase, as the store knows it.</summary>
public class TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature, string? productId)
{
    public TransactionInfo(string? transactionId, string? receiptData, string? receiptSignature) : this(transactionId, receiptData, receiptSignature, null) { }

    public string? TransactionId { get; set; } = transactionId;
    public string? ReceiptData { get; set; } = receiptData;
    public string? ReceiptSignature { get; set; } = receiptSignature;
    public string? ProductId { get; set; } = productId;
}

/// <summary>Lives as long as the service runs. Nothing happens in it on this platform.</summary>
public sealed class AutoTrack : IDisposable
{
    AutoTrack() { }

    public static AutoTrack Create(AnalyticsService service) => new();

    public void Dispose() { }
}

public abstract class TrackSoxServiceBase;
