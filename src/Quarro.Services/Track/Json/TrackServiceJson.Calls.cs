using Quarro.Core.ErrorHandling;
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Key = Quarro.Qdk.Services.Track.TrackServiceConstants;

namespace Quarro.Qdk.Services.Track;

// Sends single reports, and requests send keys.
public partial class TrackServiceJson
{
    protected override string NumFriendsLine => "LogNumFriends called with metric {0}.";
    protected override string PreinstallSendkeyLine => "LogPreInstallSendKey called.";

    public override Task<Result> LogAuth(
        string? authFlow = null, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Qid? connectedQid = null, string? sessionId = null, DateTime? clientDeviceTs = null) =>
        HasSession & Preconditions.NotNull(authFlow, "authFlow") & Preconditions.NotNull(sessionId, "sessionId")
            ? base.LogAuth(authFlow, authTime, ip, ssoStatus, connectedSnUid, connectedSnid, connectedQid, sessionId, clientDeviceTs)
            : preconditionFailedTask;

    public override Task<Result> LogSocialNetworkTransition(Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs = null) =>
        HasSession ? base.LogSocialNetworkTransition(priorSnid, priorQid, clientDeviceTs) : preconditionFailedTask;

    public override Task<Result> LogConversionValue(int value) => OnlyTrace("LogConversionValue called");

    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface) =>
        OnlyTrace("LogIosAppTrackingTransparencyConsent called");

    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attSurface) => OnlyTrace("LogIosAppTrackingTransparencyConsent called");

    public override Task<Result> LogIosAdNetworkAttributionRegistration() => OnlyTrace("LogIosAdNetworkAttributionRegistration called");

    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> track) => Guarded(() =>
    {
        if (!Preconditions.NotNull(track, "trackCalls")) return FailedMulti(preconditionFailed);

        TrackEvent[] items = [.. track.Select(static call => new TrackEvent(call))];
        Logger.Trace("LogMultiCount called with {0} calls.", items.Length);
        trackHooks.RaiseTrackCallsGenerated(TrackApi.LogCount.TrackType, items.Length);
        return SendMulti("/track/logMultiCount", Key.Logs, items, static (logs, item) =>
        {
            logs.ObjectBegin();
            logs.Write(item.Data);
            logs.ObjectEnd();
        });
    }, FailedMultiResult);

    protected override Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create)
    {
        if (messageSenders.ContainsKey(kind) && !Preconditions.True(serviceClient.HasUserAuth, "serviceClient.HasUserAuth")) return preconditionFailedTask;

        TraceCall(line, values);
        return Guarded(() =>
        {
            trackHooks.RaiseTrackCallsGenerated(kind.TrackType, 1);
            if (create(trackCallFactory) is not JsonTrackCall report) return preconditionFailedTask;

            var request = NewRequest();
            request.Write(report.Json);
            return WriteSender(request, kind, report.Json)
                ? Send($"/track/log{char.ToUpperInvariant(kind.TrackType[0])}{kind.TrackType[1..]}", request).CallbackOrForwardErrors(ToResult)
                : Failed(sessionMissing);
        }, Failure);
    }

    /// <summary>Converts the response to a single report, which is the text "true" for a success.</summary>
    static Result ToResult(Task<ServiceClientResult<string>> answer) => ServiceUtils.ExtractResponse(
        answer.Result,
        static text => text == "true" ? Result.Success() : Result.Error(text, "Server returned unrecognized data for track call."),
        static error => Result.Error(error));

    /// <summary>
    /// Writes the members that identify the player in reports about messages: as the sender of a message, or as its receiver if the
    /// report is about a click.
    /// </summary>
    static readonly Dictionary<TrackApi, Func<JsonFragment, ServiceSession, JsonFragment>> messageSenders = new()
    {
        [TrackApi.LogMessageSendKey] = static (request, session) => request
            .PutIfSet(Key.ClientId, DeviceInfo.ClientId, asText: true)
            .PutIfSet(Key.FromPrimarySn, session.Snid).PutIfSet(Key.FromPrimaryQid, session.Qid).PutIfSet(Key.OverrideSnid, Snid.Quarro, asText: true),
        [TrackApi.LogMessage] = static (request, session) => request
            .PutIfSet(Key.Qid, IdOf(session)).PutIfSet(Key.ClientId, DeviceInfo.ClientId, asText: true)
            .PutIfSet(Key.OverrideSnid, Snid.Quarro, asText: true).PutIfSet(Key.FromPrimarySn, session.Snid).PutIfSet(Key.FromPrimaryQid, session.Qid),
        [TrackApi.LogMessageClickSendKey] = static (request, session) => request   // in addition to the standard properties
            .PutIfSet(Key.TargetPrimarySn, session.Snid).PutIfSet(Key.TargetPrimaryQid, session.Qid),
        [TrackApi.LogMessageClick] = static (request, session) => request
            .PutIfSet(Key.OverrideSnid, Snid.Quarro, asText: true).PutIfSet(Key.Qid, IdOf(session))
            .PutIfSet(Key.ClientId, DeviceInfo.ClientId, asText: true)
            .PutIfSet(Key.TargetPrimarySn, session.Snid).PutIfSet(Key.TargetPrimaryQid, session.Qid),
    };

    /// <summary>Writes the members that identify the player, except for those that the report itself contains. Returns false if nobody is signed in.</summary>
    bool WriteSender(JsonFragment request, TrackApi kind, JsonFragment report)
    {
        var isMessage = messageSenders.TryGetValue(kind, out var write);
        if ((!isMessage || kind == TrackApi.LogMessageClickSendKey)
            && !standardPropsStrategy.Write(request, writeOverrideSnid: !report.Has(Key.OverrideSnid), writeQid: !report.Has(Key.Qid))) return false;

        if (isMessage) write!(request, serviceClient.Session!);
        return true;
    }

    // ---- Send keys, which identify a message and the visits and installations that result from it ----

    public override Task<SendKeyResult> BuildSendKey(
        string? channel, Taxonomy? taxonomy, int? externalSendId, ClientId? fromClientId, ClientId? toClientId, int? toGameId, Snid? toSnid, Qid? toQid,
        Pid? fromPlayerId, Pid? targetPlayerId, Pid? sendPlayerId) =>
        RequestSendKey("BuildSendKey", request => TrackUtils.WriteBuildSendKey(
            request, channel, taxonomy, externalSendId, fromClientId, toClientId, toGameId, toSnid, toQid, fromPlayerId, targetPlayerId, sendPlayerId));

    public override Task<SendKeyResult> RebuildSendKey(
        string? sendKeyOld, string? overrideChannel, Taxonomy? overrideTaxonomy, int? overrideExternalSendId, string? overrideKey1, string? overrideKey2,
        string? overrideKey3, string? overrideKey4, string? overrideKey5, bool? setNewSendTime, ClientId? overrideFromClientId, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, Qid? overrideToQid, Pid? overrideFromPlayerId, Pid? overrideTargetPlayerId, Pid? overrideSendPlayerId) =>
        RequestSendKey("RebuildSendKey", request => TrackUtils.WriteRebuildSendKey(
            request, sendKeyOld, overrideChannel, overrideTaxonomy, overrideExternalSendId, overrideKey1, overrideKey2, overrideKey3, overrideKey4,
            overrideKey5, setNewSendTime, overrideFromClientId, overrideToClientId, overrideToGameId, overrideToSnid, overrideToQid, overrideFromPlayerId,
            overrideTargetPlayerId, overrideSendPlayerId));

    Task<SendKeyResult> RequestSendKey(string operation, Func<JsonFragment, bool> write) => Guarded(() =>
    {
        if (!HasSession) return Failed(preconditionFailed);

        Logger.Trace(operation + " called.");
        var request = NewRequest();
        if (!write(request)) return Failed("Precondition failed when creating " + operation);

        request.PutIfSet(Key.Qid, IdOf(serviceClient.Session!)).PutIfSet(Key.ClientId, DeviceInfo.ClientId, asText: true);
        return Send($"/track/{char.ToLowerInvariant(operation[0])}{operation[1..]}", request).CallbackOrForwardErrors(static answer => ServiceUtils.ExtractResponse(
            answer.Result,
            static text => new SendKeyResult(bool.TryParse(text, out _) ? null : text),   // a boolean is not a key, but no failure either
            static error => new SendKeyResult(error)));

        static Task<SendKeyResult> Failed(string message) => Task.FromResult(new SendKeyResult(new ErrorInfo(null, message)));
    }, _ => new SendKeyResult(new ErrorInfo(null, ExceptionMessage)));

    bool HasSession => Preconditions.NotNull(serviceClient.Session, "serviceClient.Session");

    static string IdOf(ServiceSession session) => session.HasPlayerId ? session.PlayerId.ToString() : session.Qid.ToString();

    /// <summary>Logs the call and returns a success, for reports that this service does not send.</summary>
    Task<Result> OnlyTrace(string line)
    {
        Logger.Trace(line);
        return Task.FromResult(Result.Success());
    }
}
