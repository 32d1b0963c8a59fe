/*
 * Turns the JSON list of purchase requests in storage into the two dictionaries that
 * PassthroughDataRepository merges: requests by id, and transaction ids by request id. The
 * repository's constructor drives it in a fixed order: Exists, Load, and Delete only once the
 * merge has been saved, so an unreadable list stays in storage. Load reads and parses the text,
 * and CreatePassthroughData converts the elements one by one.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>Reads the purchase requests that older versions saved, so that the repository can import them.</summary>
public interface IPurchaseRequestLegacySerializer
{
    /// <summary>Returns none when the file cannot be read.</summary>
    Option<PassthroughDataLoadResult> Load();

    bool Exists();
    void Delete();
}

/// <inheritdoc/>
public class PurchaseRequestLegacySerializer(IOServiceBase ioService, string storageKey) : IPurchaseRequestLegacySerializer
{
    /// <summary>
    /// Not part of the key schema, so CreatePassthroughData reads this field from the JSON object
    /// itself.
    /// </summary>
    const string TransactionIdKey = "transaction_id";

    public static readonly PassthroughDataKeySchema PurchaseRequestKeySchema = new("request_id", "product_id", "start_time_8601", "metadata", "purchasable_item");

    public bool Exists() => ioService.Exists(storageKey, "");

    public void Delete() => ioService.Delete(storageKey, "");

    public Option<PassthroughDataLoadResult> Load()
    {
        var text = ioService.LoadString(storageKey, "");
        // An empty list still counts as loaded and gives two empty dictionaries; only text that
        // cannot be read or parsed as a list gives none.
        return text.IsSuccessful && Json.DeserializeList(text.SuccessValue, out _) is { } list
            ? Option<PassthroughDataLoadResult>.Some(CreatePassthroughData(list))
            : Option<PassthroughDataLoadResult>.None();
    }

    /// <summary>Reads the requests in a list and skips those that cannot be read. Of two with the same id, the first one is kept.</summary>
    public PassthroughDataLoadResult CreatePassthroughData(List<object?> jsonList)
    {
        var loaded = new PassthroughDataLoadResult([], []);
        foreach (var element in jsonList)
        {
            if (element is not Dictionary<string, object?> json)
            {
                Log<PurchaseRequestLegacySerializer>.Warn("Failed to load legacy Purchase Requests due to the data not being a JSON Dictionary. dropped_data={0}", element);
                continue;
            }
            var request = PassthroughData.FromJsonDict(json, PurchaseRequestKeySchema);
            // The order of the branches matters: a transaction is linked only after TryAdd has
            // accepted its request. If two elements have the id r1, with the transactions t1 and
            // t2, the second is dropped as a whole and r1 stays linked to t1.
            if (!request.IsSuccessful)
                Log<PurchaseRequestLegacySerializer>.Warn("Failed to load legacy Purchase Requests due to parsing issues. {0}", request.ErrorInfo.Message);
            else if (!loaded.PassthroughDataSet.TryAdd(request.SuccessValue.PurchaseRequestId!, request.SuccessValue))
                Log<PurchaseRequestLegacySerializer>.Warn("Loaded mutliple legacy Purchase Requests with the same Id. dropped_data={0}", request.SuccessValue);
            else if (CollectionsUtil.GetString(json, TransactionIdKey, null) is { Length: > 0 } transaction)
                loaded.AssociatedSet[request.SuccessValue.PurchaseRequestId!] = transaction;
        }
        return loaded;
    }
}
