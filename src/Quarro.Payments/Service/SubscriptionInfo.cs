using System.Globalization;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>One subscription of a player, as the payments service knows it. A date that is not known is the smallest there is.</summary>
public sealed class SubscriptionInfo : IEquatable<SubscriptionInfo>
{
    public long GameSkuId { get; set; }
    public DateTime CancelledAt { get; set; }
    public DateTime CreatedAt { get; set; }
    public DateTime ExpiresAt { get; set; }
    public DateTime RenewedAt { get; set; }
    public DateTime StartedAt { get; set; }
    public DateTime UpdatedAt { get; set; }
    public string? OriginalTransactionIdentifier { get; set; }
    public string? PlayerId { get; set; }
    public string? Qid { get; set; }
    public string? ProductId { get; set; }
    public string? VendorId { get; set; }

    /// <summary>Fails when it cannot tell whether the subscription was cancelled.</summary>
    public static SubscriptionInfo FromDictionary(Dictionary<string, object?> subscriptionInfoDictionary)
    {
        return new()
        {
            GameSkuId = CollectionsUtil.GetLong(subscriptionInfoDictionary, "appId", -1),
            CancelledAt = subscriptionInfoDictionary.GetValueOrDefault("cancelled_at") is { } date ? DateTime.Parse((string)date, CultureInfo.InvariantCulture, utc) : DateTime.MinValue,
            CreatedAt = Date("created_at"),
            ExpiresAt = Date("expires_at"),
            RenewedAt = Date("renewed_at"),
            StartedAt = Date("started_at"),
            UpdatedAt = Date("updatedAt"),
            OriginalTransactionIdentifier = Text("original_transaction_id"),
            PlayerId = Text("playerId"),
            Qid = Text("qid"),
            ProductId = Text("product_id"),
            VendorId = Text("vendor_id"),
        };

        DateTime Date(string key) => ToDate(Text(key));
        string Text(string key) => CollectionsUtil.GetString(subscriptionInfoDictionary, key, "");
    }

    public bool Equals(SubscriptionInfo? other) => other is not null
        && (ProductId, OriginalTransactionIdentifier, VendorId, PlayerId) == (other.ProductId, other.OriginalTransactionIdentifier, other.VendorId, other.PlayerId);

    public override bool Equals(object? obj) => Equals(obj as SubscriptionInfo);

    public override int GetHashCode() => HashCode.Combine(ProductId, OriginalTransactionIdentifier, VendorId, PlayerId);

    public static bool operator ==(SubscriptionInfo? a, SubscriptionInfo? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(SubscriptionInfo? a, SubscriptionInfo? b) => !(a == b);

    const DateTimeStyles utc = DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal;

    /// <summary>The smallest date for a text that is none.</summary>
    internal static DateTime ToDate(string? dateString) =>
        DateTime.TryParse(dateString, CultureInfo.InvariantCulture, utc, out var date) ? date : DateTime.MinValue;
}

/// <summary>Whether the player may still get a subscription at its first price.</summary>
public class SubscriptionIntroductoryPricingEligibilityResult : Result
{
    public SubscriptionIntroductoryPricingEligibilityResult(Dictionary<string, object?> response) => Response = response;

    public SubscriptionIntroductoryPricingEligibilityResult(ErrorInfo error) : base(error) { }

    /// <summary>What the payments service answered; null for a failure.</summary>
    public Dictionary<string, object?>? Response { get; }
}
