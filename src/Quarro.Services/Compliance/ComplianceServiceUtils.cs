using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Compliance;

/// <summary>Reads the answers of the compliance service, which have a layout of their own.</summary>
public static class ComplianceServiceUtils
{
    /// <summary>The code for a request that brought no answer, or none that can be used.</summary>
    public const int ClientSideErrorCodeUnknown = 4999;

    /// <summary>The code for a request that was not sent.</summary>
    public const int ClientSideErrorCodePreconditions = 4998;

    public static IReadOnlyDictionary<string, ComplianceServiceErrorCategory> ErrorCategories { get; } = new Dictionary<string, ComplianceServiceErrorCategory>
    {
        ["Compliance.Player.Deleted"] = ComplianceServiceErrorCategory.PlayerDeleted,
    };

    /// <summary>What keeps a request for a player from being sent; null for nothing.</summary>
    internal static ComplianceErrorData? CheckAuth(ServiceClientBase serviceClient, Pid? appAuthPlayerId)
    {
        var checks = new MultiPreconditions();
        checks.HasUserOrInternalAuth(serviceClient, appAuthPlayerId);
        return checks.IsSuccessful ? null
            : new(ClientSideErrorCodePreconditions, ComplianceServiceErrorCategory.Precondition, "PreconditionFailure", checks.ErrorMessage);
    }

    /// <summary>Turns any end of a request into a result: who waits for a PIN must not wait for ever.</summary>
    public static Task<Result<T, ComplianceErrorData>> ParseComplianceResponse<T>(Task<ServiceClientResult<string>> task, Func<JsonReader?, T?> parseData)
        where T : class => task.Callback(ended =>
    {
        if (ended.IsCanceled) return Failed<T>("Task was canceled.");
        if (ended.IsFaulted) return Failed<T>("Task was faulted.", ended.Exception);
        if (ended.Result.Response?.Text is not { Length: > 0 } text) return Failed<T>(ended.Result.ErrorInfo?.Message ?? "The answer is empty.");

        try { return ParseComplianceResponse(new JsonReader(text, 0), parseData) ?? Failed<T>("The answer has neither data nor an error."); }
        catch (Exception e) { return Failed<T>(e.Message, e); }
    });

    static Result<T, ComplianceErrorData>? ParseComplianceResponse<T>(JsonReader reader, Func<JsonReader?, T?> parseData) where T : class
    {
        int? status = null;
        JsonReader? data = null, errorData = null;
        JsonRecord.Read(reader, Log<ComplianceServiceBase>.Instance, nameof(ParseComplianceResponse),
            ("status_code", r => status = r.ReadInt()),
            ("data", r => data = Remember(r)),
            ("error_data", r => errorData = Remember(r)));

        if (status is 0) return parseData(data) is { } value ? Result<T, ComplianceErrorData>.Success(value) : null;
        return ComplianceErrorData.Parse(errorData) is { } error ? Result<T, ComplianceErrorData>.Error(error) : null;
    }

    static JsonReader Remember(JsonReader reader)
    {
        var here = new JsonReader(reader);
        reader.IgnoreObject();
        return here;
    }

    static Result<T, ComplianceErrorData> Failed<T>(string message, Exception? exception = null) => Result<T, ComplianceErrorData>.Error(
        new ComplianceErrorData(ClientSideErrorCodeUnknown, ComplianceServiceErrorCategory.Unknown, message, null), message, null, exception);
}
