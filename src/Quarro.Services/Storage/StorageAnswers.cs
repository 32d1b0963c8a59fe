using Quarro.Core.JsonUtil;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Storage;

// Reads the responses. A response has an entry for each blob, under "data", the blob's name and the player's id. Each entry has a status of its own.
public sealed partial class StorageService
{
    const string failed = "0.0";

    /// <summary>Converts the entry of one blob. A refusal may be in an HTTP error or in a successful response; both are handled in the same way.</summary>
    static TResult GetResultData<TResult>(
        ServiceClientResult<Dictionary<string, object?>> content, BlobId blobId, StorageError defaultError,
        Func<Dictionary<string, object?>, TResult> successFunc, Func<ErrorInfo<StorageError>, TResult> errorFunc)
    {
        if ((content.IsSuccessful ? content.ResponseValue : Json.DeserializeObject(content.Response?.Text, out _)) is not { } reply)
            return errorFunc(new(StorageError.InternalError, "Response data was not JSON.", content.ErrorInfo));

        try
        {
            var entry = EntryOf(reply, blobId);
            if (GetStorageError(entry) is not { } error) return successFunc(entry);

            var reason = CollectionsUtil.GetString(CollectionsUtil.GetDictionaryOrDefault(entry, "error_data"), "reason", null);
            return errorFunc(new(error is StorageError.Unknown ? defaultError : error, reason));
        }
        catch (Exception e)
        {
            return errorFunc(new(StorageError.InternalError, "Could not deserialize standard storage response.", null, e));
        }
    }

    static TResult ReadEntries<TEntry, TResult>(
        ServiceClientResult<Dictionary<string, object?>> content, BlobId[] blobIds, Func<Dictionary<string, object?>, TEntry> readEntry,
        Func<Dictionary<BlobId, TEntry>, TResult> successFunc, Func<ErrorInfo<StorageError>, TResult> errorFunc)
    {
        if (!content.IsSuccessful) return errorFunc(new(StorageError.InternalError, "Error communicating with service.", content.ErrorInfo));

        try
        {
            var entries = new Dictionary<BlobId, TEntry>();
            foreach (var blobId in blobIds) entries[blobId] = readEntry(EntryOf(content.ResponseValue, blobId));
            return successFunc(entries);
        }
        catch (Exception e)
        {
            return errorFunc(new(StorageError.InternalError, "Could not read data from multi blob get operation.", null, e));
        }
    }

    /// <summary>Returns the error of one blob, or null if there is none.</summary>
    static StorageError? GetStorageError(Dictionary<string, object?> playerResult)
    {
        if (StatusOf(playerResult) != failed) return null;

        var data = CollectionsUtil.GetDictionaryOrDefault(playerResult, "error_data");
        if (CollectionsUtil.GetString(data, "deleteWithCas", null) is "Incorrect CAS") return StorageError.CasMismatch;
        return CollectionsUtil.GetString(data, "reason", null) switch
        {
            "No data." => StorageError.DoesNotExist,
            "Post save.Cannot create.Data present." => StorageError.CasMismatch,
            "Negative value is not allowed." => StorageError.NegativeInitialValue,
            _ => StorageError.Unknown,
        };
    }

    static BlobDataResult GetBlobDataResult(Dictionary<string, object?> playerResult, bool isDeleting) =>
        GetStorageError(playerResult) is { } error ? new(new ErrorInfo<StorageError>(error)) : new(GetBlobData(playerResult, isDeleting));

    static CasResult GetCasResult(Dictionary<string, object?> playerResult) =>
        GetStorageError(playerResult) is { } error ? new(new ErrorInfo<StorageError>(error)) : GetCas(playerResult);

    static AppendResult GetAppendBlobDataResult(Dictionary<string, object?> playerResult) =>
        GetStorageError(playerResult) is { } error ? new(new ErrorInfo<StorageError>(error)) : GetLength(playerResult);

    static IncrementResult GetIncrementResult(Dictionary<string, object?> playerResult) =>
        GetStorageError(playerResult) is { } error ? new(new ErrorInfo<StorageError>(error)) : GetNewValue(playerResult);

    // ---- Entries without an error ----

    /// <param name="isDeleting">Whether the request deletes the blob, which then has no token.</param>
    static BlobData GetBlobData(Dictionary<string, object?> entry, bool isDeleting = false)
    {
        var data = CollectionsUtil.GetDictionaryOrThrow(entry, "data");
        return new(CollectionsUtil.GetStringOrThrow(data, "blob"), isDeleting ? default : new(CollectionsUtil.GetLongOrThrow(data, "cas")));
    }

    static CasResult GetCas(Dictionary<string, object?> entry) =>
        new(new Cas(CollectionsUtil.GetLongOrThrow(CollectionsUtil.GetDictionaryOrThrow(entry, "data"), "cas")));

    static AppendResult GetLength(Dictionary<string, object?> entry) => new(CollectionsUtil.GetLongOrThrow(entry, "appendBlobSize"));

    static IncrementResult GetNewValue(Dictionary<string, object?> entry) =>
        new(CollectionsUtil.GetNullableLong(CollectionsUtil.GetDictionaryOrThrow(entry, "data"), "blob"));

    static Result<StorageError> Done(Dictionary<string, object?> entry) => Result<StorageError>.Success();

    static string StatusOf(Dictionary<string, object?> entry) => CollectionsUtil.GetStringOrThrow(entry, "status_code");

    static Dictionary<string, object?> EntryOf(Dictionary<string, object?> reply, BlobId blobId)
    {
        var named = CollectionsUtil.GetDictionaryOrThrow(CollectionsUtil.GetDictionaryOrThrow(reply, "data"), blobId.BlobName);
        return CollectionsUtil.GetDictionaryOrThrow(named, blobId.UserId.ToString());
    }
}
