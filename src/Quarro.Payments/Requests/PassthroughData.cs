using System.Collections.ObjectModel;
using System.Globalization;
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>The saved form of a purchase request. It is kept because the store may only respond after a restart.</summary>
public sealed class PassthroughData : IEquatable<PassthroughData>
{
    public const string ISO8601_DATE_FORMAT = "o";

    const string readDateFormat = "yyyy-MM-dd'T'HH:mm:ss.fffffffK";

    public static readonly PassthroughDataKeySchema DefaultKeySchema = new("request_id", "product_id", "start_time", "metadata", "item");

    public PassthroughData(string? purchaseRequestId, string? productId, DateTime startTime, ReadOnlyDictionary<string, object?> metadata, PurchasableItem? purchasableItem)
    {
        Preconditions.NotNull(purchasableItem, "PurchasableItem is null when constructing PassthroughData. ProductId={0}", productId);
        PurchaseRequestId = purchaseRequestId;
        ProductId = productId;
        StartTime = startTime;
        Metadata = metadata;
        PurchasableItem = purchasableItem;
    }

    public string? PurchaseRequestId { get; }
    public string? ProductId { get; }
    public DateTime StartTime { get; }
    public ReadOnlyDictionary<string, object?> Metadata { get; }
    public PurchasableItem? PurchasableItem { get; }

    public int MillsecondsSinceStartTime => int.CreateSaturating((TimeUtil.CurrentDateTime() - StartTime).TotalMilliseconds);

    public PurchaseRequestInfo ToPurchaseRequestInfo() => new(PurchaseRequestId, Metadata, PurchasableItem);

    public ReadOnlyDictionary<string, object?> ToJsonDictionary(PassthroughDataKeySchema? keySchema = null)
    {
        var keys = keySchema ?? DefaultKeySchema;
        return new(new Dictionary<string, object?>
        {
            [keys.PurchaseRequestIdKey] = PurchaseRequestId,
            [keys.ProductIdKey] = ProductId,
            [keys.StartTimeKey] = StartTime.ToUniversalTime().ToString(ISO8601_DATE_FORMAT, CultureInfo.InvariantCulture),
            [keys.MetadataKey] = Metadata,
            [keys.PurchasableItemKey] = PurchasableItem?.ToDictionary() ?? [],
        });
    }

    public static Result<PassthroughData, ErrorInfo> FromJsonDict(IDictionary<string, object?>? jsonDict, PassthroughDataKeySchema? keySchema = null)
    {
        var keys = keySchema ?? DefaultKeySchema;
        try
        {
            ArgumentNullException.ThrowIfNull(jsonDict);
            var item = CollectionsUtil.GetDictionary(jsonDict, keys.PurchasableItemKey, null);
            return Result<PassthroughData, ErrorInfo>.Success(new(
                CollectionsUtil.GetStringOrThrow(jsonDict, keys.PurchaseRequestIdKey),
                CollectionsUtil.GetStringOrThrow(jsonDict, keys.ProductIdKey),
                ParseStartTime(CollectionsUtil.GetStringOrThrow(jsonDict, keys.StartTimeKey)),
                new(CollectionsUtil.GetDictionaryOrThrow(jsonDict, keys.MetadataKey)),
                item is null or { Count: 0 } ? null : PurchasableItem.FromDictionary(item)));
        }
        catch (Exception e)
        {
            var message = $"PassthroughData JSON parsing. Unable to create an object from json. json={LogText.Value(jsonDict)}";
            return Result<PassthroughData, ErrorInfo>.Error(new(null, message, null, e), message, null, e);
        }
    }

    /// <summary>Parses the start time of a request. Returns the current time when the text is not a valid date.</summary>
    public static DateTime ParseStartTime(string? startTimeStr)
    {
        Log<PassthroughData>.Trace("Entered PassthroughData.ParseStartTime() startTimeStr = {0}", startTimeStr);
        const DateTimeStyles utc = DateTimeStyles.AssumeUniversal | DateTimeStyles.AdjustToUniversal;
        if (DateTime.TryParseExact(startTimeStr, readDateFormat, CultureInfo.InvariantCulture, utc, out var time)) return time;

        Log<PassthroughData>.Warn("Cannot parse date for PassthroughData. StartTime={0}, code=purchase_requests_load_failed", startTimeStr);
        return TimeUtil.CurrentDateTime();
    }

    public bool Equals(PassthroughData? other) => other is not null && PurchaseRequestId == other.PurchaseRequestId && ProductId == other.ProductId;

    public override bool Equals(object? obj) => Equals(obj as PassthroughData);

    public override int GetHashCode() => unchecked(((PurchaseRequestId?.GetHashCode() ?? 0) * 397) ^ (ProductId?.GetHashCode() ?? 0));

    public override string ToString() => FormattableString.Invariant(
        $"PurchaseRequestId: {PurchaseRequestId}, ProductId: {ProductId}, StartTime: {StartTime}, Metadata: {PrintUtil.CollectionToString(Metadata)}, PurchasableItem: {PurchasableItem}");
}

/// <summary>The JSON keys of a saved purchase request.</summary>
public class PassthroughDataKeySchema(string purchaseRequestIdKey, string productIdKey, string startTimeKey, string metadataKey, string purchasableItemKey)
{
    public string PurchaseRequestIdKey { get; set; } = purchaseRequestIdKey;
    public string ProductIdKey { get; set; } = productIdKey;
    public string StartTimeKey { get; set; } = startTimeKey;
    public string MetadataKey { get; set; } = metadataKey;
    public string PurchasableItemKey { get; set; } = purchasableItemKey;
}
