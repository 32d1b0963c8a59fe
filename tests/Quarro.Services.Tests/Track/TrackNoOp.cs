/*
 * Provides a track package and service for tests that need tracking to be present but not to do
 * anything. The service answers at once with success, or with null where a value is asked for, and
 * keeps no state between calls. Methods that take several calls or events return one success for
 * each, so that callers can match results to what they passed.
 */
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Services.Tests.Track;

/// <summary>A track package that sends nothing.</summary>
public sealed class TrackPackageNoOp : TrackPackageBase
{
    public override TrackServiceBase Service { get; } = new TrackServiceNoOp();
    /// <summary>
    /// Null in spite of the declared type, as are the hooks below, so code given this package may
    /// use only Service.
    /// </summary>
    public override BatchedTrackServiceBase BatchedService => null!;
    public override TrackHooksBase TrackHooks => null!;
}

/// <summary>Accepts every report, and sends none.</summary>
public class TrackServiceNoOp : TrackServiceCommon
{
    /// <summary>
    /// One finished task serves all reports, which is possible because a Task can be awaited any
    /// number of times.
    /// </summary>
    static readonly Task<Result> done = Task.FromResult(Result.Success());

    protected override Logger Logger => Log<TrackServiceNoOp>.Instance;
    protected override string ExceptionMessage => "";
    /// <summary>
    /// There is no signed-in player here, and yet reports succeed, unlike with the service that
    /// really sends.
    /// </summary>
    protected override ServiceSession? Session => null;
    public override long? AppLoadId => null;
    public override long? CurrentAppLoadId => null;

    /// <summary>
    /// The create function is never invoked, so arguments are not checked by the call factory: a
    /// report that the factory would refuse succeeds here.
    /// </summary>
    protected override Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create) => done;

    public override void SendImmediately() { }
    /// <summary>
    /// Callers must be ready for null, since there is no factory to create calls with.
    /// </summary>
    public override TrackCallFactoryBase? GetTrackCallFactory() => null;
    public override long? InitializeAppLoadId(string? action, bool analyticsTriggered = false) => null;
    public override long? RefreshAppLoadId(string? action, bool analyticsTriggered = false) => null;
    public override Task<Result> LogConversionValue(int value) => done;
    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface) => done;
    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attSurface) => done;
    public override Task<Result> LogIosAdNetworkAttributionRegistration() => done;
    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string? appId) => Task.FromResult(new AnalyticsFlowResult(null, false));
    /// <summary>
    /// Gives the same empty flow as the method above, so a subclass that overrides GetAnalyticsFlow
    /// changes both.
    /// </summary>
    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string? appId) => GetAnalyticsFlow(appId);
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) => Task.FromResult(Result<TrackEventError>.Success());
    /// <summary>
    /// Passes on to LogMulti, so overriding that method covers both.
    /// </summary>
    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> track) => LogMulti(track);

    /// <summary>
    /// A result without a key. The cast tells the compiler which constructor is meant, since a bare
    /// null has no type.
    /// </summary>
    public override Task<SendKeyResult> BuildSendKey(
        string? channel, Taxonomy? taxonomy, int? externalSendId, ClientId? fromClientId, ClientId? toClientId, int? toGameId, Snid? toSnid, Qid? toQid,
        Pid? fromPlayerId, Pid? targetPlayerId, Pid? sendPlayerId) => Task.FromResult(new SendKeyResult((string?)null));

    public override Task<SendKeyResult> RebuildSendKey(
        string? sendKeyOld, string? overrideChannel, Taxonomy? overrideTaxonomy, int? overrideExternalSendId, string? overrideKey1, string? overrideKey2,
        string? overrideKey3, string? overrideKey4, string? overrideKey5, bool? setNewSendTime, ClientId? overrideFromClientId, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, Qid? overrideToQid, Pid? overrideFromPlayerId, Pid? overrideTargetPlayerId, Pid? overrideSendPlayerId) =>
        Task.FromResult(new SendKeyResult((string?)null));

    /// <summary>
    /// One true for each call, in the order given, so three calls give three and an empty sequence
    /// gives none. The sequence is read once, before the method returns, and a null sequence throws
    /// here instead of giving a failed task.
    /// </summary>
    public override Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls) =>
        Task.FromResult(new TrackMultiResult([.. trackCalls.Select(static _ => true)]));

    /// <summary>
    /// The outer result stands for the whole batch and the inner ones for its calls. Both levels
    /// report success.
    /// </summary>
    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls) =>
        Task.FromResult(Result<LogBatchResult, LogBatchError>.Success(LogBatchResult.Success([.. trackCalls.Select(static _ => Result<LogBatchCallError>.Success())])));

    /// <summary>
    /// Has the same two levels as LogBatch, with the error types for events.
    /// </summary>
    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents) =>
        Task.FromResult(Result<LogEventsResult, LogEventsError>.Success(LogEventsResult.Success([.. trackEvents.Select(static _ => Result<TrackEventError>.Success())])));
}
