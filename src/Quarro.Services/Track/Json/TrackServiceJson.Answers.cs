using Quarro.Core.JsonUtil;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

// Reads the responses to several reports at once. For batches, the service lists only the failures.
public partial class TrackServiceJson
{
    const int ok = 200;
    const int firstError = 400;

    /// <summary>Reads a response that is a list of booleans, one for each report.</summary>
    static TrackMultiResult ExtractTrackMultiResult(ServiceClientResult<string> content) => ServiceUtils.ExtractResponse(
        content,
        static text => new TrackMultiResult(((List<object?>)Json.Deserialize(text)!).ConvertAll(
            static element => bool.TryParse(StringUtil.ToStringInvariant(element), out var isTaken) && isTaken)),
        static (error, isRetryable) => new TrackMultiResult(error, isRetryable));

    static Result<LogBatchResult, LogBatchError> ExtractLogBatchResult(TrackEvent[] trackCalls, ServiceClientResult<string> content) => ServiceUtils.ExtractResponse(
        content,
        text =>
        {
            var response = LogBatchResponse.ParseOrThrow(Json.Deserialize(text) as Dictionary<string, object?>);
            return Result<LogBatchResult, LogBatchError>.Success(LogBatchResult.Success(
                [.. trackCalls.Select(call => ResultOf(response.BatchResponseByBUuid(call.BatchUuid!), call.BatchIndex))]));
        },
        static (error, isRetryable) => Result<LogBatchResult, LogBatchError>.Error(new LogBatchError(isRetryable), "Failed to extract response", error));

    static Result<LogBatchCallError> ResultOf(LogBatchUniqueBatchResponse? batch, int index)
    {
        if (batch is null) return Result<LogBatchCallError>.Success();
        if (batch.IsBatchFailure()) return Result<LogBatchCallError>.Error((LogBatchCallError)batch.ErrorCode, batch.ErrorMsg);
        return batch.RecordResponseByIndex(index) is { } record
            ? Result<LogBatchCallError>.Error((LogBatchCallError)record.ErrorCode, record.ErrorMsg)
            : Result<LogBatchCallError>.Success();
    }

    static Result<LogEventsResult, LogEventsError> ExtractLogEventsResult(TrackEvent[] trackEvents, ServiceClientResult<string> content) => ServiceUtils.ExtractResponse(
        content,
        text =>
        {
            var response = LogEventsResponse.ParseOrThrow(Json.Deserialize(text) as Dictionary<string, object?>);
            return Result<LogEventsResult, LogEventsError>.Success(LogEventsResult.Success(
                [.. trackEvents.Select(item => ResultOf(response.BatchResponseByBUuid(item.BatchUuid!), item.BatchIndex))]));
        },
        static (error, isRetryable) => Result<LogEventsResult, LogEventsError>.Error(new LogEventsError(isRetryable), "Failed to extract response", error));

    static Result<TrackEventError> ResultOf(LogEventsUniqueBatchResponse? batch, int index)
    {
        if (batch is null) return Result<TrackEventError>.Success();
        if (batch.IsBatchFailure()) return Result<TrackEventError>.Error(new TrackEventError(batch.ErrorCode, batch.ErrorMsg, eventHasBeenLogged: false));
        return batch.RecordResponseByIndex(index) is { } record
            ? Result<TrackEventError>.Error(new TrackEventError(record.ErrorCode, record.ErrorMsg, !record.IsRecordFullFailure()))
            : Result<TrackEventError>.Success();
    }

    // ---- The format of the responses ----

    /// <summary>The response to several batches. A batch that is not listed succeeded.</summary>
    public record LogBatchResponse(int TotalBatches, Dictionary<string, LogBatchUniqueBatchResponse> BatchResults)
    {
        const string unable = "Unable to parse logBatch response json.";

        public static LogBatchResponse ParseOrThrow(Dictionary<string, object?>? content) => new(
            CollectionsUtil.GetIntOrThrow(NotNull(content, unable), "batches"),
            ParseList(content!, "batchResults", unable, LogBatchUniqueBatchResponse.ParseOrThrow, static batch => batch.BatchUuid));

        public LogBatchUniqueBatchResponse? BatchResponseByBUuid(string bUuid) => BatchResults.GetValueOrDefault(bUuid);
    }

    /// <summary>A batch with failures: either the whole batch failed, or only the listed records.</summary>
    public record LogBatchUniqueBatchResponse(string BatchUuid, int HttpCode, int ErrorCode, string ErrorMsg, Dictionary<int, LogBatchRecordResponse> Records)
    {
        const string unable = "Unable to parse logBatch batch response json.";

        public static LogBatchUniqueBatchResponse ParseOrThrow(Dictionary<string, object?>? content)
        {
            var uuid = CollectionsUtil.GetStringOrThrow(NotNull(content, unable), "batchUuid");
            var (httpCode, errorCode, errorMsg) = ReadError(content!);
            return new(uuid, httpCode, errorCode, errorMsg,
                httpCode == ok ? ParseList(content!, "records", unable, LogBatchRecordResponse.ParseOrThrow, static record => record.Index) : []);
        }

        public LogBatchRecordResponse? RecordResponseByIndex(int index) => Records.GetValueOrDefault(index);

        public bool IsBatchFailure() => HttpCode != ok;
    }

    public record LogBatchRecordResponse(int Index, int ErrorCode, string ErrorMsg)
    {
        public static LogBatchRecordResponse ParseOrThrow(Dictionary<string, object?>? content)
        {
            var index = CollectionsUtil.GetIntOrThrow(NotNull(content, "Unable to parse logBatch batch record response json."), "index");
            var (_, errorCode, errorMsg) = ReadError(content!);
            return new(index, errorCode, errorMsg);
        }
    }

    /// <inheritdoc cref="LogBatchResponse"/>
    public record LogEventsResponse(int TotalBatches, Dictionary<string, LogEventsUniqueBatchResponse> BatchResults)
    {
        const string unable = "Unable to parse logEvents response json.";

        public static LogEventsResponse ParseOrThrow(Dictionary<string, object?>? content) => new(
            CollectionsUtil.GetIntOrThrow(NotNull(content, unable), "batches"),
            ParseList(content!, "batchResults", unable, LogEventsUniqueBatchResponse.ParseOrThrow, static batch => batch.BatchUuid));

        public LogEventsUniqueBatchResponse? BatchResponseByBUuid(string bUuid) => BatchResults.GetValueOrDefault(bUuid);
    }

    /// <inheritdoc cref="LogBatchUniqueBatchResponse"/>
    public record LogEventsUniqueBatchResponse(string BatchUuid, int HttpCode, int ErrorCode, string ErrorMsg, Dictionary<int, LogEventsRecordResponse> Records)
    {
        public static LogEventsUniqueBatchResponse ParseOrThrow(Dictionary<string, object?>? content)
        {
            var uuid = CollectionsUtil.GetStringOrThrow(NotNull(content, "Unable to parse logBatch/logEvents batch response json."), "batchUuid");
            var (httpCode, errorCode, errorMsg) = ReadError(content!);
            return new(uuid, httpCode, errorCode, errorMsg, httpCode == ok
                ? ParseList(content!, "records", "Unable to parse logEvents batch response json.", LogEventsRecordResponse.ParseOrThrow, static record => record.Index)
                : []);
        }

        public LogEventsRecordResponse? RecordResponseByIndex(int index) => Records.GetValueOrDefault(index);

        public bool IsBatchFailure() => HttpCode >= firstError;
    }

    public record LogEventsRecordResponse(int Index, string QTrackEvent, int HttpCode, int ErrorCode, string ErrorMsg)
    {
        public static LogEventsRecordResponse ParseOrThrow(Dictionary<string, object?>? content)
        {
            var index = CollectionsUtil.GetIntOrThrow(NotNull(content, "Unable to parse logEvents batch record response json."), "index");
            var (httpCode, errorCode, errorMsg) = ReadError(content!);
            return new(index, CollectionsUtil.GetString(content!, "qtrackEvent", ""), httpCode, errorCode, errorMsg);
        }

        /// <summary>Whether the event was not recorded at all.</summary>
        public bool IsRecordFullFailure() => HttpCode >= firstError;
    }

    static Dictionary<string, object?> NotNull(Dictionary<string, object?>? content, string unable) => content ?? throw new FormatException(unable + " Null content");

    static (int HttpCode, int ErrorCode, string ErrorMsg) ReadError(Dictionary<string, object?> content) =>
        (CollectionsUtil.GetInt(content, "httpCode", 0), CollectionsUtil.GetInt(content, "errorCode", 0), CollectionsUtil.GetString(content, "errorMsg", ""));

    /// <summary>Reads a list into a dictionary. The list may be missing. Throws if two elements have the same key.</summary>
    static Dictionary<TKey, T> ParseList<TKey, T>(
        Dictionary<string, object?> content, string list, string unable, Func<Dictionary<string, object?>?, T> parse, Func<T, TKey> keyOf) where TKey : notnull
    {
        try { return CollectionsUtil.GetListOrDefault<object?>(content, list).Select(element => parse(element as Dictionary<string, object?>)).ToDictionary(keyOf); }
        catch (Exception e) { throw new FormatException($"{unable} Parsing '{list}[]' key failed. {e}", e); }
    }
}
