using System.IO.Compression;
using Quarro.Core.JsonUtil;
using Quarro.Core.Net;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Common;

/// <summary>
/// Converts the result of a service call into the result of a service. Each service has its own errors: one for responses that cannot be
/// understood, one for calls that failed on the way, and a table of the others. The key of a table entry is a part of the category and
/// message in the response's headers. The first matching entry is used, so a longer key must precede one that it contains.
/// </summary>
public static class ServiceUtils
{
    const string categoryHeader = "ERROR-CATEGORY";
    const string messageHeader = "ERROR-MESSAGE";

    /// <summary>Reads the envelope of a response, whether the call succeeded or failed. The result must have a response.</summary>
    public static QuarroServiceResponse<TSuccess, TError>? ParseQsr<TSuccess, TError>(
        ServiceClientResult<string> result, Func<JsonReader?, TSuccess> parseData, Func<JsonReader?, TError> parseErrorData) =>
        QuarroServiceResponse<TSuccess, TError>.Parse(new(result.Response!.Text!, 0), parseData, parseErrorData);

    /// <inheritdoc cref="ParseQsr{TSuccess, TError}(ServiceClientResult{string}, Func{JsonReader, TSuccess}, Func{JsonReader, TError})"/>
    public static Task<QuarroServiceResponse<TSuccess, TError>?> ParseQsr<TSuccess, TError>(
        Task<ServiceClientResult<string>> task, Func<JsonReader?, TSuccess> parseData, Func<JsonReader?, TError> parseErrorData) =>
        task.CallbackOrForwardErrors(answered => ParseQsr(answered.Result, parseData, parseErrorData));

    /// <summary>Converts a successful response, or looks up the error by the response's headers.</summary>
    public static Task<Result<TSuccess, TError>> ExtractResponse<TContent, TSuccess, TError>(
        Task<ServiceClientResult<TContent>> task, IDictionary<string, TError>? errors, TError unknownError, TError internalError,
        Func<TContent, TSuccess> successResult) => task.Callback(ended =>
        Interruption(ended, nameof(ExtractResponse), internalError) is { } interruption ? Result<TSuccess, TError>.Error(interruption)
        : ended.Result.IsSuccessful ? Extract(ended.Result, unknownError, successResult)
        : Result<TSuccess, TError>.Error(ErrorOf(ended.Result, errors, unknownError, internalError)));

    /// <summary>Converts a successful response. Every failed call results in <paramref name="internalError"/>.</summary>
    public static Task<Result<TSuccess, TError>> ExtractResponse<TContent, TSuccess, TError>(
        Task<ServiceClientResult<TContent>> task, TError unknownError, TError internalError, Func<TContent, TSuccess> successResult) => task.Callback(ended =>
        Interruption(ended, nameof(ExtractResponse), internalError) is { } interruption ? Result<TSuccess, TError>.Error(interruption)
        : ended.Result.IsSuccessful ? Extract(ended.Result, unknownError, successResult)
        : Result<TSuccess, TError>.Error(internalError, "ExtractResponse antecedent was not successful.", ended.Result.ErrorInfo));

    /// <summary>Checks whether a call succeeded. A response with error headers counts as failed, whatever its status.</summary>
    public static Task<Result<TError>> CheckIfResponseSuccessful<TContent, TError>(
        Task<ServiceClientResult<TContent>> task, IDictionary<string, TError>? errors, TError unknownError, TError internalError) => task.Callback(ended =>
        Interruption(ended, nameof(CheckIfResponseSuccessful), internalError) is { } interruption ? Result<TError>.Error(interruption)
        : ended.Result.IsSuccessful && ended.Result.Response is { } response && !HasErrorHeaders(response) ? Result<TError>.Success()
        : Result<TError>.Error(ErrorOf(ended.Result, errors, unknownError, internalError)));

    /// <summary>Checks whether a call succeeded, for services that put a status into the JSON of the response: 0 means success.</summary>
    public static Task<Result<TError>> CheckIfResponseSuccessful<TError>(
        Task<ServiceClientResult<Dictionary<string, object?>>> task, TError unknownError, TError internalError) => task.Callback(ended =>
    {
        if (Interruption(ended, nameof(CheckIfResponseSuccessful), internalError) is { } interruption) return Result<TError>.Error(interruption);
        if (!ended.Result.IsSuccessful) return Result<TError>.Error(internalError, null, ended.Result.ErrorInfo);

        var answer = ended.Result.ResponseValue;
        switch (CollectionsUtil.GetNullableInt(answer, "status") ?? CollectionsUtil.GetNullableInt(answer, "status_code"))
        {
            case null: return Result<TError>.Error(internalError, "Unable to parse status/status_code from response data.");
            case 0: return Result<TError>.Success();
        }
        try { return Result<TError>.Error(GetErrorInfo(answer, unknownError)); }
        catch (Exception e) { return Result<TError>.Error(internalError, "Unable to parse error info", null, e); }
    });

    /// <summary>
    /// Finds the enum value for the error code in a response, or <paramref name="unknownError"/>. Some services send negative codes,
    /// others positive ones; our enums use negative values. Throws if the response has no error code or message.
    /// </summary>
    public static ErrorInfo<TError> GetErrorInfo<TError>(IDictionary<string, object?> dict, TError unknownError)
    {
        if (!typeof(TError).IsEnum) throw new ArgumentException("TError must be an enum");

        var error = CollectionsUtil.GetDictionary(dict, "error", null) ?? CollectionsUtil.GetDictionary(dict, "error_data", null)
            ?? throw new ArgumentException("The given dictionary does not have valid values for neither key \"error\" nor \"error_data\"");
        var code = -Math.Abs(CollectionsUtil.GetIntOrThrow(error, "code"));
        var message = CollectionsUtil.GetStringOrThrow(error, "message");

        if (Enum.IsDefined(typeof(TError), code)) return new((TError)Enum.ToObject(typeof(TError), code), message);

        Log<ServiceUtilsLog>.Warn("Received error with unknown code: {0}. Defaulting to GraphServiceError.Unknown.", code);
        return new(unknownError, FormattableString.Invariant($"[Unknown Error Code: {code}] {message}"));
    }

    /// <inheritdoc cref="ExtractResponse{TContent, TResult}(ServiceClientResult{TContent}, Func{TContent, TResult}, Func{ErrorInfo, bool, TResult})"/>
    public static TResult ExtractResponse<TContent, TResult>(
        ServiceClientResult<TContent> content, Func<TContent, TResult> successResult, Func<ErrorInfo, TResult> errorResult) =>
        ExtractResponse(content, successResult, (error, _) => errorResult(error));

    /// <summary>Converts the response with one function, or the error with another one, which also receives whether a retry may succeed.</summary>
    public static TResult ExtractResponse<TContent, TResult>(
        ServiceClientResult<TContent> content, Func<TContent, TResult> successResult, Func<ErrorInfo, bool, TResult> errorResult)
    {
        if (!content.IsSuccessful) return errorResult(content.ErrorInfo, content.IsRetryable);
        try { return successResult(content.ResponseValue); }
        catch (Exception e) { return errorResult(new(null, "Unexpected response.", null, e), false); }
    }

    /// <summary>Converts the response with one function, or the error with another one. The table maps the response's headers to errors.</summary>
    public static TResult ExtractResponse<TContent, TResult, TError>(
        ServiceClientResult<TContent> content, IDictionary<string, object> errors, TError unknownError, TError internalError,
        Func<TContent, TResult> successResult, Func<ErrorInfo<TError>, TResult> errorResult)
    {
        if (content.IsSuccessful)
        {
            Log<ServiceUtilsLog>.Trace("Returning successResult object");
            try { return successResult(content.ResponseValue); }
            catch (Exception e)
            {
                Log<ServiceUtilsLog>.Error(e, "Could not create successResult object.  Result: {0}", content);
                return errorResult(new(unknownError, "Unexpected response.", null, e));
            }
        }

        Log<ServiceUtilsLog>.Trace("content is not successful for some reason.");
        var cause = content.ErrorInfo;
        if (content.Response is not { } response)
        {
            if (cause.Error.ErrorType is TransportError.Timeout) Log<ServiceUtilsLog>.Trace("Timeout: null response. Result: {0}", content);
            else Log<ServiceUtilsLog>.Error("Null response.  Result: {0}", content);
            return errorResult(new(internalError, "No response.", cause));
        }
        if (TryFind(errors, response, out var found))
        {
            Log<ServiceUtilsLog>.Error("error {0} contains error.  Result: {1}", found, content);
            return errorResult(new((TError)found, response.GetHeader(messageHeader)));
        }
        if (IsNetworkConnectionProblemOrInternetIsUnreachable(cause))
        {
            Log<ServiceUtilsLog>.Info("Network connection problem or Internet is unreachable.  Result: {0}", content);
            return errorResult(new(internalError, cause.Message, cause));
        }
        if (HasErrorHeaders(response))
        {
            Log<ServiceUtilsLog>.Error("Service reported some kind of error, but we don't know what it is.  Reporting as unknown error.  Result: {0}", content);
            return errorResult(new(unknownError, response.GetHeader(messageHeader)));
        }
        Log<ServiceUtilsLog>.Error("Some other transport error occurred.  Forwarding along original error.  Result: {0}", content);
        return errorResult(new(internalError, cause.Message, cause));
    }

    public static bool IsNetworkConnectionProblemOrInternetIsUnreachable(ErrorInfo errorInfo) => errorInfo.InnerError?.Error is WebErrorInfo<WebError>
    {
        ErrorType: WebError.NetworkingError or WebError.Timeout or WebError.NoDns or WebError.NoInternet,
    };

    /// <summary>Whether a service refused the session's token. The same call may succeed with a new token.</summary>
    public static bool IsTokenRefused(IWebResponse response) => response.Status == 403
        && response.GetHeader(categoryHeader) is { } category
        && (category.Equals("vesk.auth.Expired", StringComparison.OrdinalIgnoreCase) || category.Equals("vesk.auth.NetworkTokenInvalid", StringComparison.OrdinalIgnoreCase));

    /// <summary>Whether a service's error was caused by a refused token.</summary>
    public static bool IsTokenRefused(ErrorInfo? errorInfo) =>
        errorInfo is not null && (errorInfo.Error is WebErrorInfo<TransportError> { Response: { } refusal } && IsTokenRefused(refusal) || IsTokenRefused(errorInfo.InnerError));

    /// <summary>Marks the result of a task as checked, so that an error in it is not reported.</summary>
    public static void IgnoreErrors<TResult>(Task<TResult>? task) where TResult : Result =>
        task?.Callback(static ended => { if (ended.IsCompletedSuccessfully) ended.Result.PreventUncheckedError(); });

    /// <summary>Like <see cref="IgnoreErrors"/>, but if the task failed with an exception, that is thrown again in a callback and stays unobserved.</summary>
    public static void DiscardErrors<TResult>(Task<TResult> task) where TResult : Result => task.Callback(static ended => ended.Result.PreventUncheckedError());

    public static IReadOnlyCollection<TInternal>? ParseReadOnlyCollection<TInternal>(JsonReader reader, Func<JsonReader, TInternal> parser) =>
        JsonReaderUtils.ParseList(reader, parser)?.AsReadOnly();

    public static IReadOnlyDictionary<string, TValue>? ParseReadOnlyDictionary<TValue>(JsonReader reader, Func<JsonReader, TValue> parser) =>
        JsonReaderUtils.ParseDictionary(reader, parser)?.AsReadOnly();

    /// <summary>Creates a stream that compresses into memory. The memory stream stays open, so that it can be read afterwards.</summary>
    public static GZipStream CreateGzipCompressionStream(MemoryStream memory) => new(memory, CompressionLevel.Fastest, leaveOpen: true);

    static ErrorInfo<TError>? Interruption<TContent, TError>(Task<ServiceClientResult<TContent>> ended, string operation, TError internalError) =>
        ended.IsCanceled ? new(internalError, operation + " antecedent was canceled.")
        : ended.IsFaulted ? new(internalError, operation + " antecedent was faulted.", null, ended.Exception)
        : null;

    static Result<TSuccess, TError> Extract<TContent, TSuccess, TError>(ServiceClientResult<TContent> result, TError unknownError, Func<TContent, TSuccess> successResult)
    {
        try { return Result<TSuccess, TError>.Success(successResult(result.ResponseValue)); }
        catch (Exception e) { return Result<TSuccess, TError>.Error(unknownError, "An exception occured while parsing the response.", null, e); }
    }

    static ErrorInfo<TError> ErrorOf<TContent, TError>(ServiceClientResult<TContent> result, IDictionary<string, TError>? errors, TError unknownError, TError internalError)
    {
        if (result.Response is not { } response) return new(internalError, "No response.", result.ErrorInfo);
        if (TryFind(errors, response, out var found)) return new(found, response.GetHeader(messageHeader));
        return HasErrorHeaders(response)
            ? new(unknownError, "Error unrecognized: " + ErrorHeaders(response), result.ErrorInfo)
            : new(internalError, "Error occured, but no error headers were provided.", result.ErrorInfo);
    }

    static bool TryFind<TError>(IDictionary<string, TError>? errors, IWebResponse response, out TError found)
    {
        var headers = ErrorHeaders(response);
        foreach (var (part, error) in errors ?? new Dictionary<string, TError>())
        {
            found = error;
            if (headers.Contains(part, StringComparison.Ordinal)) return true;
        }
        found = default!;
        return false;
    }

    static string ErrorHeaders(IWebResponse response) => $"{response.GetHeader(categoryHeader)}|{response.GetHeader(messageHeader)}";

    static bool HasErrorHeaders(IWebResponse response) => ErrorHeaders(response) != "|";
}

/// <summary>The type under whose name <see cref="ServiceUtils"/> and <see cref="QuarroServiceResponse{TSuccess, TError}"/> log.</summary>
public sealed class ServiceUtilsLog;
