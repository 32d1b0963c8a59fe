using Quarro.Core.Net;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

// Requests the settings that the service has for an app.
public partial class TrackServiceJson
{
    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string? appId) => GetAnalyticsFlow(appId, "GetAnalyticsFlow");

    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string? appId) => GetAnalyticsFlow(appId, "GetSandboxAndAnalyticsFlow");

    Task<AnalyticsFlowResult> GetAnalyticsFlow(string? appId, string operation) => Guarded(() =>
    {
        Logger.Trace(operation + " called.");
        if (!HasSession) return Task.FromResult(new AnalyticsFlowResult(new ErrorInfo(null, preconditionFailed)));

        return serviceClient.RequestJson($"/track/{char.ToLowerInvariant(operation[0])}{operation[1..]}", WebMethod.Post, new() { [Key.AppId] = appId })
            .CallbackOrForwardErrors(static answer => ServiceUtils.ExtractResponse(
                answer.Result,
                static json =>
                {
                    var flow = ReadFlow(CollectionsUtil.GetDictionaryOrDefault(json, Key.Data));
                    return new AnalyticsFlowResult(flow.AnalyticsFlow, flow.IsSandbox);
                },
                static error => new AnalyticsFlowResult(error)));
    }, _ => new AnalyticsFlowResult(new ErrorInfo(null, ExceptionMessage)));

    static AnalyticsFlowResponse ReadFlow(Dictionary<string, object?> data) => new()
    {
        AnalyticsFlow = CollectionsUtil.GetString(data, Key.AnalyticsFlow, null),
        IsSandbox = CollectionsUtil.GetBool(data, Key.IsSandbox, false),
    };
}
