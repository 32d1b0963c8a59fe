using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>Checks requests to the compliance service and reads its responses, which have a layout of their own.</summary>
public static class ComplianceServiceUtils
{
    /// <summary>The error code if there was no response, or an unusable one.</summary>
    public const int ClientSideErrorCodeUnknown = 4999;

    /// <summary>The error code if the request was not sent.</summary>
    public const int ClientSideErrorCodePreconditions = 4998;

    public static IReadOnlyDictionary<string, ComplianceServiceErrorCategory> ErrorCategories { get; } = new Dictionary<string, ComplianceServiceErrorCategory>
    {
        ["Compliance.Player.Deleted"] = ComplianceServiceErrorCategory.PlayerDeleted,
    };

    /// <summary>Checks whether a request for a player may be sent. Returns the error if not, otherwise null.</summary>
    internal static ComplianceErrorData? CheckAuth(ServiceClientBase serviceClient, Pid? appAuthPlayerId)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient, appAuthPlayerId);
        return checks.IsSuccessful ? null
            : new(ClientSideErrorCodePreconditions, ComplianceServiceErrorCategory.Precondition, "PreconditionFailure", checks.ErrorMessage);
    }

    /// <summary>Converts the outcome of a request into a result. A cancelled or failed task becomes an error, too, so that no caller waits for ever.</summary>
    public static Task<Result<T, ComplianceErrorData>> ParseComplianceResponse<T>(Task<ServiceClientResult<string>> task, Func<JsonReader?, T?> parseData)
        where T : class => task.Callback(ended =>
    {
        if (ended.IsCanceled) return Failed<T>("Task was canceled.");
        if (ended.IsFaulted) return Failed<T>("Task was faulted.", ended.Exception);
        if (ended.Result.Response?.Text is not { Length: > 0 } text) return Failed<T>(ended.Result.ErrorInfo?.Message ?? "The response is empty.");

        try { return ParseComplianceResponse(new JsonReader(text, 0), parseData) ?? Failed<T>("The response has neither data nor an error."); }
        catch (Exception e) { return Failed<T>(e.Message, e); }
    });

    static Result<T, ComplianceErrorData>? ParseComplianceResponse<T>(JsonReader reader, Func<JsonReader?, T?> parseData) where T : class
    {
        int? status = null;
        JsonReader? data = null, errorData = null;
        JsonRecord.Read(reader, Log<ComplianceServiceBase>.Instance, nameof(ParseComplianceResponse),
            ("status_code", r => status = r.ReadInt()),
            ("data", r => data = SkipValue(r)),
            ("error_data", r => errorData = SkipValue(r)));

        if (status is 0) return parseData(data) is { } value ? Result<T, ComplianceErrorData>.Success(value) : null;
        return ComplianceErrorData.Parse(errorData) is { } error ? Result<T, ComplianceErrorData>.Error(error) : null;
    }

    static JsonReader SkipValue(JsonReader reader)
    {
        var value = new JsonReader(reader);
        reader.IgnoreObject();
        return value;
    }

    static Result<T, ComplianceErrorData> Failed<T>(string message, Exception? exception = null) => Result<T, ComplianceErrorData>.Error(
        new ComplianceErrorData(ClientSideErrorCodeUnknown, ComplianceServiceErrorCategory.Unknown, message, null), message, null, exception);
}
