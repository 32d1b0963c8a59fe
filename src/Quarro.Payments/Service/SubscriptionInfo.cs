/*
 * Holds a player's subscription as the payments service describes it, and the answer about
 * introductory prices. FromDictionary reads the JSON through two local helpers that replace
 * missing or unreadable values with defaults, but it is strict about the cancellation date. ToDate
 * does the lenient parsing and also serves the list of unconsumed transactions. Equality rests on
 * four identifying texts, not on the dates.
 */
using System.Globalization;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP;

/// <summary>A subscription of a player. Unknown dates are <see cref="DateTime.MinValue"/>.</summary>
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

    /// <summary>Reads a subscription. Throws when the cancellation date cannot be read, because the subscription might be cancelled.</summary>
    public static SubscriptionInfo FromDictionary(Dictionary<string, object?> subscriptionInfoDictionary)
    {
        // A missing app id becomes -1 and a missing text "". A cancellation date that is absent or
        // null means not cancelled and becomes DateTime.MinValue; an empty or malformed text
        // throws a FormatException, and a value that is no string an InvalidCastException.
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

        // A missing date arrives as "" and so ends up as DateTime.MinValue, like an invalid one.
        DateTime Date(string key) => ToDate(Text(key));
        string Text(string key) => CollectionsUtil.GetString(subscriptionInfoDictionary, key, "");
    }

    /// <summary>
    /// Dates, Qid and GameSkuId do not count, so a renewed subscription equals its earlier record.
    /// </summary>
    public bool Equals(SubscriptionInfo? other) => other is not null
        && (ProductId, OriginalTransactionIdentifier, VendorId, PlayerId) == (other.ProductId, other.OriginalTransactionIdentifier, other.VendorId, other.PlayerId);

    public override bool Equals(object? obj) => Equals(obj as SubscriptionInfo);

    /// <summary>
    /// Must use the same four properties as Equals. They can be set, so changing one while the
    /// object is in a hash set or is a dictionary key makes it impossible to find.
    /// </summary>
    public override int GetHashCode() => HashCode.Combine(ProductId, OriginalTransactionIdentifier, VendorId, PlayerId);

    /// <summary>
    /// Tests the left side for null first, so that two nulls are equal and Equals is not called on
    /// null.
    /// </summary>
    public static bool operator ==(SubscriptionInfo? a, SubscriptionInfo? b) => a is null ? b is null : a.Equals(b);
    public static bool operator !=(SubscriptionInfo? a, SubscriptionInfo? b) => !(a == b);

    /// <summary>
    /// A text without an offset is taken as UTC, and one with an offset is converted:
    /// 10:00:00+02:00 becomes 08:00:00.
    /// </summary>
    const DateTimeStyles utc = DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal;

    /// <summary>Parses a date in UTC. Returns <see cref="DateTime.MinValue"/> for an invalid text.</summary>
    internal static DateTime ToDate(string? dateString) =>
        DateTime.TryParse(dateString, CultureInfo.InvariantCulture, utc, out var date) ? date : DateTime.MinValue;
}

/// <summary>Whether the player can still get subscriptions at their introductory prices.</summary>
public class SubscriptionIntroductoryPricingEligibilityResult : Result
{
    /// <summary>
    /// Passes no error to the base class, so the result counts as a success.
    /// </summary>
    public SubscriptionIntroductoryPricingEligibilityResult(Dictionary<string, object?> response) => Response = response;

    public SubscriptionIntroductoryPricingEligibilityResult(ErrorInfo error) : base(error) { }

    /// <summary>The response of the payments service; null after a failure.</summary>
    public Dictionary<string, object?>? Response { get; }
}
