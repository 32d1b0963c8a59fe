using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Payments.IAP.Impl;

/// <summary>
/// Stores the purchase requests that were passed to the store, and the transactions that paid for them. Methods that change something return whether the
/// change was saved.
/// </summary>
public interface IPassthroughDataRepository
{
    /// <summary>Adds a request, or replaces the one with the same id and keeps its transaction.</summary>
    bool Add(PassthroughData? data);

    bool Remove(string? purchaseRequestId);

    /// <summary>
    /// Removes those of the given requests that are stored, and calls <paramref name="onRemove"/> before each removal. Returns false when there were
    /// none.
    /// </summary>
    bool Remove(IEnumerable<PassthroughData> passthroughDataCollection, Action<PassthroughData>? onRemove);

    /// <summary>Links a transaction to the request that it pays for. A previous link of the transaction is removed.</summary>
    bool Associate(string? purchaseRequestId, string? transactionId);

    Option<PassthroughData> FindByPurchaseRequestId(string? purchaseRequestId);

    Option<PassthroughData> FindByTransactionId(string? transactionId);

    /// <param name="matcher">Receives each request and the id of its transaction, if there is one.</param>
    Option<PassthroughData> Select(Func<PassthroughData, Option<string>, bool> matcher);

    /// <inheritdoc cref="Select"/>
    /// <returns>A lazy sequence: copy it before you change the repository.</returns>
    IEnumerable<PassthroughData> SelectMany(Func<PassthroughData, Option<string>, bool> matcher);
}

/// <param name="passthroughDataSet">The requests by their ids.</param>
/// <param name="associatedSet">The transaction ids by the ids of their requests.</param>
public class PassthroughDataLoadResult(Dictionary<string, PassthroughData> passthroughDataSet, Dictionary<string, string?> associatedSet)
{
    public Dictionary<string, PassthroughData> PassthroughDataSet { get; } = passthroughDataSet;
    public Dictionary<string, string?> AssociatedSet { get; } = associatedSet;
}

/// <inheritdoc cref="IPassthroughDataRepository"/>
public class PassthroughDataRepository : IPassthroughDataRepository
{
    const string passthroughDataKey = "passthroughData";
    const string associatedKey = "associated";
    const string storageExtensionName = "json";

    readonly IOServiceBase ioService;
    readonly string storageKey;
    readonly Dictionary<string, PassthroughData> cachedPassthroughData = [];
    readonly Dictionary<string, string?> associated = [];
    bool isFileUnreadable;   // the file could not be read, and must not be overwritten before HandleUnreadableFile

    /// <param name="legacySerializer">Reads the requests of older versions, which are imported once; may be null.</param>
    public PassthroughDataRepository(IOServiceBase ioService, string storageKey, IPurchaseRequestLegacySerializer? legacySerializer)
    {
        (this.ioService, this.storageKey) = (ioService, storageKey);
        if (!ioService.Exists(storageKey, storageExtensionName))
            Log<PassthroughDataRepository>.Info(
                "PassthroughDataRepository - unable to load. Data doesn't exist in storage. key={0}, extension={1}", storageKey, storageExtensionName);
        else if (Load() is { IsSet: true } loaded) TakeOver(loaded.Value);
        else isFileUnreadable = true;

        if (legacySerializer?.Exists() == true && legacySerializer.Load() is { IsSet: true } legacy && Merge(legacy.Value.PassthroughDataSet, legacy.Value.AssociatedSet))
            legacySerializer.Delete();
    }

    // ---- Changing ----

    public bool Add(PassthroughData? data)
    {
        if (!Preconditions.NotNull(data, "data") || !Preconditions.NotNullOrEmpty(data.PurchaseRequestId, "purchaseRequestId")) return false;

        cachedPassthroughData[data.PurchaseRequestId] = data;
        return Save();
    }

    public bool Remove(string? purchaseRequestId)
    {
        if (!Preconditions.NotNull(purchaseRequestId, "purchaseRequestId")) return false;
        return Preconditions.True(Drop(purchaseRequestId), "There is no request {0}", purchaseRequestId) && Save();
    }

    public bool Remove(IEnumerable<PassthroughData> passthroughDataCollection, Action<PassthroughData>? onRemove)
    {
        var hasRemoved = false;
        foreach (var data in passthroughDataCollection)
        {
            if (data.PurchaseRequestId is not { } id || !cachedPassthroughData.ContainsKey(id)) continue;

            onRemove.SafeInvoke(Log<PassthroughDataRepository>.Instance, data);
            hasRemoved |= Drop(id);
        }
        return hasRemoved && Save();
    }

    public bool Associate(string? purchaseRequestId, string? transactionId) => InternalAssociate(purchaseRequestId, transactionId, doSave: true);

    public bool InternalAssociate(string? purchaseRequestId, string? transactionId, bool doSave)
    {
        if (!Preconditions.True(purchaseRequestId is not null && cachedPassthroughData.ContainsKey(purchaseRequestId), "purchaseRequestId"))
        {
            Log<PassthroughDataRepository>.Warn(
                "Unable to associate transaction with passthrough data because passthrough data doesn't exist. transactionId={0}, purchaseRequestId={1}",
                transactionId, purchaseRequestId);
            return false;
        }
        if (associated.FirstOrDefault(link => link.Value == transactionId).Key is { } former) associated.Remove(former);
        associated[purchaseRequestId!] = transactionId;
        return !doSave || Save();
    }

    /// <summary>Adds requests from another source and saves. Of two requests with the same id, the more complete one is kept.</summary>
    public bool Merge(IDictionary<string, PassthroughData> passthroughSet, IDictionary<string, string?> associatedSet)
    {
        MergeUnsaved(passthroughSet, associatedSet);
        return Save();
    }

    /// <summary>Returns 1 when the first request is more complete than the second, -1 when it is less complete or the second is null, or else 0.</summary>
    public int ComparePassthroughData(PassthroughData a, PassthroughData? b)
    {
        if (b is null) return -1;

        foreach (var (hasA, hasB) in new[]
        {
            (!string.IsNullOrEmpty(a.ProductId), !string.IsNullOrEmpty(b.ProductId)),
            (!string.IsNullOrEmpty(a.PurchaseRequestId), !string.IsNullOrEmpty(b.PurchaseRequestId)),
            (a.PurchasableItem is not null, b.PurchasableItem is not null),
        })
            if (hasA != hasB) return hasA ? 1 : -1;
        return 0;
    }

    // ---- Finding ----

    public Option<PassthroughData> FindByPurchaseRequestId(string? purchaseRequestId) =>
        string.IsNullOrEmpty(purchaseRequestId) ? Option<PassthroughData>.None() : Option<PassthroughData>.Create(cachedPassthroughData.GetValueOrDefault(purchaseRequestId));

    public Option<PassthroughData> FindByTransactionId(string? transactionId) => string.IsNullOrEmpty(transactionId)
        ? Option<PassthroughData>.None()
        : associated.Where(link => link.Value == transactionId).Select(link => cachedPassthroughData.GetValueOrDefault(link.Key)).OfType<PassthroughData>().FirstOption();

    public Option<PassthroughData> Select(Func<PassthroughData, Option<string>, bool> matcher) => SelectMany(matcher).FirstOption();

    public IEnumerable<PassthroughData> SelectMany(Func<PassthroughData, Option<string>, bool> matcher) =>
        cachedPassthroughData.Values.Where(data => matcher(data, GetAssociated(data.PurchaseRequestId)));

    /// <summary>Returns the id of the transaction that paid for a request.</summary>
    public Option<string> GetAssociated(string? purchaseRequestId) =>
        string.IsNullOrEmpty(purchaseRequestId) ? Option<string>.None() : Option<string>.Create(associated.GetValueOrDefault(purchaseRequestId));

    // ---- The file ----

    public Option<PassthroughDataLoadResult> Load()
    {
        if (!ioService.Exists(storageKey, storageExtensionName)) return Option<PassthroughDataLoadResult>.None();

        var text = ioService.LoadString(storageKey, storageExtensionName);
        if (!text.IsSuccessful) return Option<PassthroughDataLoadResult>.None();

        if (Json.DeserializeObject(text.SuccessValue, out _) is not { } file || CollectionsUtil.GetDictionary(file, passthroughDataKey, null) is not { } requests)
        {
            Log<PassthroughDataRepository>.Error("json is malformed: {0}, code=passthrough_data_load_failed", LogText.Body(text.SuccessValue));
            return Option<PassthroughDataLoadResult>.None();
        }

        var loaded = new PassthroughDataLoadResult([], []);
        foreach (var (id, json) in requests)
        {
            var request = PassthroughData.FromJsonDict(json as Dictionary<string, object?>);
            if (request.IsSuccessful) loaded.PassthroughDataSet[id] = request.SuccessValue;
            else Log<PassthroughDataRepository>.Warn("Failed to load PassthroughData due to parsing issues. {0}", request.ErrorInfo.Message);
        }
        foreach (var (id, transaction) in CollectionsUtil.GetDictionaryOrDefault(file, associatedKey)) loaded.AssociatedSet[id] = transaction as string;
        return Option<PassthroughDataLoadResult>.Some(loaded);
    }

    /// <summary>Saves all requests. After a failure, the next change saves them again.</summary>
    public bool Save()
    {
        if (HandleUnreadableFile())
        {
            var text = Json.Serialize(new Dictionary<string, object?>
            {
                [passthroughDataKey] = CollectionsUtil.MapValues(cachedPassthroughData, static data => data.ToJsonDictionary()),
                [associatedKey] = associated,
            });
            if (ioService.SaveString(storageKey, text, storageExtensionName)) return true;
        }
        Log<PassthroughDataRepository>.Warn("PassthroughDataRepository - Saving Failed");
        return false;
    }

    /// <summary>
    /// Makes sure that saving does not destroy a file that could not be read, since it may contain paid purchases: the file is read again or, if that
    /// fails, renamed. Returns false when it can be neither read nor renamed.
    /// </summary>
    bool HandleUnreadableFile()
    {
        if (!isFileUnreadable) return true;

        if (!ioService.Exists(storageKey, storageExtensionName)) Log<PassthroughDataRepository>.Warn("The file with purchase requests, which could not be read, was deleted. key={0}", storageKey);
        else if (Load() is { IsSet: true } late) MergeUnsaved(late.Value.PassthroughDataSet, late.Value.AssociatedSet);
        else if (!ioService.SetAside(storageKey, storageExtensionName)) return false;
        isFileUnreadable = false;
        return true;
    }

    void TakeOver(PassthroughDataLoadResult loaded)
    {
        foreach (var (id, data) in loaded.PassthroughDataSet) cachedPassthroughData[id] = data;
        foreach (var (id, transaction) in loaded.AssociatedSet) associated[id] = transaction;
    }

    void MergeUnsaved(IDictionary<string, PassthroughData> passthroughSet, IDictionary<string, string?> associatedSet)
    {
        foreach (var (id, data) in passthroughSet)
            if (!cachedPassthroughData.TryGetValue(id, out var known) || ComparePassthroughData(data, known) == 1) cachedPassthroughData[id] = data;
        foreach (var (id, transaction) in associatedSet)
            if (cachedPassthroughData.ContainsKey(id)) InternalAssociate(id, transaction, doSave: false);
    }

    bool Drop(string purchaseRequestId)
    {
        associated.Remove(purchaseRequestId);
        return cachedPassthroughData.Remove(purchaseRequestId);
    }
}
