using Quarro.Core.ErrorHandling;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Storage;

/// <inheritdoc/>
public sealed partial class StorageService(ServiceClientBase serviceClient, ServicesSettings settings) : StorageServiceBase
{
    const string payloadIds = "ids";
    const string payloadNames = "blob-names";
    const string payloadValues = "values";
    const string payloadReturnBlob = "return-blob";
    const string preconditionPidsNotNull = "Pids parameter can not be null";
    const string preconditionIncrementsLength = "increments parameter cannot be longer than pids parameter";
    const string countersQuery = "?delete-on-get=false&cas-only=false";

    static readonly Dictionary<BlobType, string> segments = new()
    {
        [BlobType.Regular] = "blob",
        [BlobType.Append] = "appendBlob",
        [BlobType.Private] = "privateBlob",
        [BlobType.Increment] = "incBlob",
        [BlobType.PrivateIncrement] = "privateIncBlob",
    };

    // ---- One blob ----

    public override Task<CasResult> CreateBlob(BlobId blobId, BlobType type, string blobData, long? ttl)
    {
        Log<StorageService>.Trace("Create blob called, blobId = {0}, type = {1}", blobId, type);
        return GetResultData(blobId, type, "", WebMethod.Post, new() { ["ttl"] = ttl ?? 0, ["value"] = blobData },
            StorageError.AlreadyExists, GetCas, static error => new CasResult(error));
    }

    public override Task<BlobDataResult> GetBlob(BlobId blobId, BlobType type, Cas? ifCasDiffer = null)
    {
        Log<StorageService>.Trace("Get blob called, blobId = {0}, type = {1}, casOnly = {2}", blobId, type, false);
        return GetResultData(blobId, type, ifCasDiffer is { } known ? $"?if-cas-differ={known}" : "", WebMethod.Get, null, StorageError.Unknown,
            entry => new BlobDataResult(ifCasDiffer is { } same && StatusOf(entry) == StorageStatusCode.NotModified ? new("", same, isBlobChanged: false) : GetBlobData(entry)),
            static error => new(error));
    }

    public override Task<CasResult> GetBlobCas(BlobId blobId, BlobType type)
    {
        Log<StorageService>.Trace("Get blob called, blobId = {0}, type = {1}, casOnly = {2}", blobId, type, true);
        return GetResultData(blobId, type, "?cas-only=1", WebMethod.Get, null, StorageError.Unknown, GetCas, static error => new CasResult(error));
    }

    public override Task<CasResult> SaveBlob(BlobId blobId, string blobData, Cas? cas, bool isPrivate, long? ttl, bool createOnNull = true)
    {
        Log<StorageService>.Trace("Save blob called, blobId = {0}, isPrivate = {1}", blobId, isPrivate);
        return GetResultData(blobId, isPrivate ? BlobType.Private : BlobType.Regular, "", WebMethod.Put,
            new() { ["create-on-null"] = Flag(createOnNull), ["ttl"] = ttl ?? 0, ["value"] = blobData, ["cas"] = cas?.ToString() ?? "" },
            StorageError.Unknown, GetCas, static error => new CasResult(error));
    }

    public override Task<Result<StorageError>> DeleteBlob(BlobId blobId, BlobType type, Cas? cas)
    {
        Log<StorageService>.Trace("Delete blob called, blobId = {0}, type = {1}", blobId, type);
        return GetResultData(blobId, type, cas is { } known ? $"?cas={known}" : "", WebMethod.Delete, null, StorageError.DoesNotExist, Done, Result<StorageError>.Error);
    }

    public override Task<AppendResult> AppendToBlob(BlobId blobId, string blobData, long? ttl)
    {
        Log<StorageService>.Trace("Append to blob called, blobId = {0}", blobId);
        return GetResultData(blobId, BlobType.Append, "", WebMethod.Put, new() { ["ttl"] = ttl ?? 0, ["value"] = blobData },
            StorageError.Unknown, GetLength, static error => new(error));
    }

    public override Task<Result<StorageError>> CreateIncrementBlob(BlobId blobId, BlobType type, int value, long? ttl)
    {
        Log<StorageService>.Trace("Create increment blob called, blobId = {0}", blobId);
        if (value < 0) return Task.FromResult(Result<StorageError>.Error(StorageError.NegativeInitialValue));
        return GetResultData(blobId, BlobType.Increment, "", WebMethod.Post, new() { ["ttl"] = ttl ?? 0, ["value"] = value },
            StorageError.AlreadyExists, Done, Result<StorageError>.Error);
    }

    public override Task<IncrementResult> IncrementBlob(BlobId blobId, BlobType type, int value, bool returnNewValue, long? ttl, bool createOnNull = true)
    {
        Log<StorageService>.Trace("Increment blob called, blobId = {0}", blobId);
        return GetResultData(blobId, BlobType.Increment, "", WebMethod.Put,
            new() { ["create-on-null"] = Flag(createOnNull), ["ttl"] = ttl ?? 0, [payloadReturnBlob] = Flag(returnNewValue), ["value"] = value },
            StorageError.Unknown, GetNewValue, static error => new(error));
    }

    // ---- Several blobs ----

    public override Task<MultiBlobDataResult> GetBlobs(IEnumerable<BlobId> blobIds, bool isAppend, bool deleteOnGet = false) =>
        DoMultiBlobRequest([.. blobIds], $"{(isAppend ? "appendBlobs" : "blobs")}/users/get{Query(false, deleteOnGet)}",
            entry => GetBlobDataResult(entry, deleteOnGet), static blobs => new MultiBlobDataResult(blobs), static error => new(error));

    public override Task<MultiCasResult> GetBlobsCas(IEnumerable<BlobId> blobIds, bool isAppend) =>
        DoMultiBlobRequest([.. blobIds], $"{(isAppend ? "appendBlobs" : "blobs")}/users/get{Query(true, false)}",
            GetCasResult, static blobs => new MultiCasResult(blobs), static error => new(error));

    public override Task<MultiBlobDataResult> GetBlobs(Pid[] pids, string blobName, bool isAppend, bool deleteOnGet = false) =>
        DoMultiBlobRequest(pids, blobName, isAppend ? BlobType.Append : BlobType.Regular, "get" + Query(false, deleteOnGet), new() { [payloadIds] = Ids(pids) },
            entry => GetBlobDataResult(entry, deleteOnGet), static blobs => new MultiBlobDataResult(blobs), static error => new(error));

    public override Task<MultiCasResult> GetBlobsCas(Pid[] pids, string blobName, bool isAppend) =>
        DoMultiBlobRequest(pids, blobName, isAppend ? BlobType.Append : BlobType.Regular, "get" + Query(true, false), new() { [payloadIds] = Ids(pids) },
            GetCasResult, static blobs => new MultiCasResult(blobs), static error => new(error));

    public override Task<MultiAppendResult> AppendToBlobs(string blobName, Pid[] pids, string blobData, bool deleteOnGet = false)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(blobData, "blobData");
        return AppendToBlobs(checks, blobName, pids, [blobData], deleteOnGet);
    }

    public override Task<MultiAppendResult> AppendToBlobs(string blobName, Pid[] pids, IEnumerable<string> blobData, bool deleteOnGet = false) =>
        AppendToBlobs(new(), blobName, pids, [.. blobData], deleteOnGet);

    public override Task<MultiIncrementResult> IncrementBlobs(Pid[] pids, string blobName, int[]? values)
    {
        values ??= [1];
        if (!Preconditions.NotNull(pids, preconditionPidsNotNull)) return Refused(preconditionPidsNotNull);
        if (!Preconditions.True(pids.Length >= values.Length, preconditionIncrementsLength)) return Refused(preconditionIncrementsLength);

        return DoMultiBlobRequest(pids, blobName, BlobType.Increment, "put" + countersQuery,
            new() { [payloadIds] = Ids(pids), [payloadValues] = values.Cast<object?>().ToList(), [payloadReturnBlob] = Flag(true) },
            GetIncrementResult, static blobs => new MultiIncrementResult(blobs), static error => new(error));
    }

    public override Task<MultiIncrementResult> GetIncrementBlobs(Pid[] pids, string blobName) => Preconditions.NotNull(pids, preconditionPidsNotNull)
        ? DoMultiBlobRequest(pids, blobName, BlobType.Increment, "get" + countersQuery, new() { [payloadIds] = Ids(pids) },
            GetIncrementResult, static blobs => new MultiIncrementResult(blobs), static error => new(error))
        : Refused(preconditionPidsNotNull);

    public override Task<MultiIncrementResult> GetIncrementBlobs(IEnumerable<BlobId> blobIds) =>
        DoMultiBlobRequest([.. blobIds], "incBlobs/users/get" + countersQuery,
            GetIncrementResult, static blobs => new MultiIncrementResult(blobs), static error => new(error));

    Task<MultiAppendResult> AppendToBlobs(MultiPreconditions checks, string blobName, Pid[] pids, List<object?> values, bool deleteOnGet)
    {
        Log<StorageService>.Trace("Append to blobs called, blobData = {0}", () => string.Join(", ", values.Select(static text => LogText.Body(text as string))));
        checks.NotNull(blobName, "blobName");
        checks.NotNull(pids, "pids");
        checks.True(serviceClient.HasUserAuth, "No user session set for service calls.");
        if (!checks.IsSuccessful) return Task.FromResult(new MultiAppendResult(new ErrorInfo<StorageError>(StorageError.InternalError, checks.ErrorMessage)));

        return DoMultiBlobRequest(pids, blobName, BlobType.Append, $"put?delete-on-get={Flag(deleteOnGet)}",
            new() { [payloadValues] = values, [payloadIds] = Ids(pids) },
            GetAppendBlobDataResult, static appends => new MultiAppendResult(appends), static error => new(error));
    }

    // ---- Requests ----

    static Task<MultiIncrementResult> Refused(string message) =>
        Task.FromResult(new MultiIncrementResult(new ErrorInfo<StorageError>(StorageError.InternalError, message)));

    static string Flag(bool value) => value ? "true" : "false";

    static string Query(bool casOnly, bool deleteOnGet) => (casOnly, deleteOnGet) switch
    {
        (true, true) => "?cas-only=1&delete-on-get=true",
        (true, false) => "?cas-only=1",
        (false, true) => "?delete-on-get=true",
        _ => "",
    };

    static Dictionary<string, object?> Payload(object payload) => new() { ["payload"] = payload };

    static List<object?> Ids(IEnumerable<Pid> pids) => [.. pids.Select(static pid => pid.ToString())];

    string Root => $"storage/v1/app/{settings.QuarroAppId}/";

    string MakeUrl(BlobId blobId, BlobType type) => $"{Root}{segments[type]}/{Uri.EscapeDataString(blobId.BlobName)}/user/{blobId.UserId}";

    static bool IsUsable(string? blobName) => PathPart.IsUsable(blobName, "blobName");

    static ErrorInfo<StorageError> UnusableName => new(StorageError.InternalError, "The blob's name cannot be used.");

    async Task<TResult> GetResultData<TResult>(
        BlobId blobId, BlobType type, string query, WebMethod method, Dictionary<string, object?>? payload, StorageError defaultError,
        Func<Dictionary<string, object?>, TResult> successFunc, Func<ErrorInfo<StorageError>, TResult> errorFunc)
    {
        if (!IsUsable(blobId.BlobName)) return errorFunc(UnusableName);

        var content = await serviceClient.RequestJson(MakeUrl(blobId, type) + query, method, payload is null ? null : Payload(payload));
        return GetResultData(content, blobId, defaultError, successFunc, errorFunc);
    }

    Task<TResult> DoMultiBlobRequest<TEntry, TResult>(
        Pid[] pids, string blobName, BlobType type, string operation, Dictionary<string, object?> payload,
        Func<Dictionary<string, object?>, TEntry> readEntry, Func<Dictionary<BlobId, TEntry>, TResult> successFunc, Func<ErrorInfo<StorageError>, TResult> errorFunc) =>
        IsUsable(blobName)
            ? DoMultiBlobRequest([.. pids.Select(pid => new BlobId(pid, blobName))], $"{segments[type]}/{Uri.EscapeDataString(blobName)}/users/{operation}", payload,
                readEntry, successFunc, errorFunc)
            : Task.FromResult(errorFunc(UnusableName));

    Task<TResult> DoMultiBlobRequest<TEntry, TResult>(
        BlobId[] blobIds, string path,
        Func<Dictionary<string, object?>, TEntry> readEntry, Func<Dictionary<BlobId, TEntry>, TResult> successFunc, Func<ErrorInfo<StorageError>, TResult> errorFunc) =>
        DoMultiBlobRequest(blobIds, path,
            new() { [payloadIds] = Ids(blobIds.Select(static id => id.UserId)), [payloadNames] = blobIds.Select(static id => (object?)id.BlobName).ToList() },
            readEntry, successFunc, errorFunc);

    async Task<TResult> DoMultiBlobRequest<TEntry, TResult>(
        BlobId[] blobIds, string path, Dictionary<string, object?> payload,
        Func<Dictionary<string, object?>, TEntry> readEntry, Func<Dictionary<BlobId, TEntry>, TResult> successFunc, Func<ErrorInfo<StorageError>, TResult> errorFunc)
    {
        var content = await serviceClient.RequestJson(Root + path, WebMethod.Post, Payload(payload));
        return ReadEntries(content, blobIds, readEntry, successFunc, errorFunc);
    }
}
