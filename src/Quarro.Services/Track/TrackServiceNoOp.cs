/*
 * Implements the track service with methods that do no work: apart from walking the lists of calls
 * and events, they never look at their arguments. The Log methods that return a plain Result share
 * one finished task, while those that take a list build one success per element, so callers get as
 * many results as they passed in. Methods that would hand out a send key, a factory or an app load
 * id answer null, or a result built from null, and callers have to cope with that. Nothing is kept
 * between calls, so no method has to run before another.
 */
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>Accepts every report, and sends none.</summary>
public class TrackServiceNoOp : TrackServiceBase
{
    /// <summary>
    /// Created once per process and returned to many callers, which works because a finished task
    /// can be awaited any number of times. They all receive the same Result object too, so nothing
    /// specific to one call may be stored in it.
    /// </summary>
    static readonly Task<Result> done = Task.FromResult(Result.Success());

    /// <summary>
    /// There is no queue behind this class, so there is nothing to flush and the call returns at
    /// once.
    /// </summary>
    public override void SendImmediately() { }

    /// <summary>
    /// The default values matter to callers even though the body ignores them: C# takes them from
    /// the declared type of the variable, not from the object. Keep them equal to those of the base
    /// class, or a call would pass different values depending on how the variable is declared.
    /// </summary>
    public override Task<Result> LogCount(
        string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? overrideFromTime = null, string? overrideAppId = null) => done;

    /// <summary>
    /// Both arrays may be null, empty or of different lengths, since neither is read. No sampling
    /// takes place either, so a sampleRate of 0 and one of 1 give the same success.
    /// </summary>
    public override Task<Result> LogCountDetail(
        string[]? stringValues = null, int[]? numberValues = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogPerf(
        PerfMetric metric, int? value = null, Taxonomy? taxonomy = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogLanguage(
        string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogNumFriends(NumFriendsMetric metric, int numFriends, string? experimentName = null, DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// The friends can be given as Qids, as player ids or both. The two arrays are not compared, so
    /// their lengths need not match.
    /// </summary>
    public override Task<Result> LogAppFriend(
        AppFriendAction action, Taxonomy? taxonomy, Qid[]? friendQidList, int? friendGameId = null, DateTime? clientDeviceTs = null,
        Pid[]? friendPlayerIds = null) => done;

    /// <summary>
    /// The personal details end here: they are neither copied to a field nor passed on. Ranges are
    /// not checked, so an ageMin of 40 with an ageMax of 20 still succeeds.
    /// </summary>
    public override Task<Result> LogDemographic(
        int age, string? firstName, string? lastName, string? userName, Gender gender, string? email, string? locale, string? timezone, int? ageMax = null,
        int? ageMin = null, DateTime? birthdate = null, string? city = null, string? state = null, string? country = null, string? zip = null,
        string? ip = null, string? ipCountry = null, string? phone = null, string? pictureUrl = null, bool? emailStatus = null, string? education = null,
        DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogAuth(
        string? authFlow = null, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Qid? connectedQid = null, string? sessionId = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogVisit(
        bool? isActive = null, Taxonomy? taxonomy = null, string? channel = null, Qid? fromQid = null, Snid? fromSnid = null, DateTime? fromTs = null,
        int? externalSendId = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogVisitSendKey(string? sendKey, bool? isActive = null, string? overrideAppId = null, DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// The order of the two times is not checked, so a session that ends before it starts is also
    /// answered with success.
    /// </summary>
    public override Task<Result> LogSession(
        DateTime startTs, DateTime endTs, DateTime? activeTime = null, Taxonomy? taxonomy = null, string? attribute1 = null, DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// The first text is the channel and the send key comes second, while LogInstallSendKey starts
    /// with the send key. Both are strings, so the compiler does not notice when they are swapped.
    /// </summary>
    public override Task<Result> LogInstall(string? channel, string? sendKey = null, Taxonomy? taxonomy = null, int? externalSendId = null) => done;

    public override Task<Result> LogInstallSendKey(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogPreInstall(Taxonomy? taxonomy = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogPreinstallSendkey(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogUninstall(DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogAssociate(
        string? attribute, string? value1, Taxonomy? taxonomy = null, long? value2 = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null) => done;

    /// <summary>
    /// Nothing is encrypted, because no value leaves the method. The names in encryptFields are not
    /// compared with the other parameters, so an unknown name causes no error.
    /// </summary>
    public override Task<Result> LogEncryptAssociate(
        string[]? encryptFields, string? key, string? value, Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null) => done;

    public override Task<Result> LogSocialNetworkTransition(Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogMilestone(string? milestone, string? value, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogLevel(int level, DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// The cast gives the null the type string, which settles the constructor that is called. The
    /// result therefore carries a null key, and a caller must test for that before it puts the key
    /// into a message or link.
    /// </summary>
    public override Task<SendKeyResult> BuildSendKey(
        string? channel, Taxonomy? taxonomy, int? externalSendId, ClientId? fromClientId, ClientId? toClientId, int? toGameId, Snid? toSnid, Qid? toQid,
        Pid? fromPlayerId, Pid? targetPlayerId, Pid? sendPlayerId) => Task.FromResult(new SendKeyResult((string?)null));

    /// <summary>
    /// The old key is not read, so even a usable sendKeyOld leads to a result with a null key. A
    /// caller that still needs the old key has to hold on to it.
    /// </summary>
    public override Task<SendKeyResult> RebuildSendKey(
        string? sendKeyOld, string? overrideChannel, Taxonomy? overrideTaxonomy, int? overrideExternalSendId, string? overrideKey1, string? overrideKey2,
        string? overrideKey3, string? overrideKey4, string? overrideKey5, bool? setNewSendTime, ClientId? overrideFromClientId, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, Qid? overrideToQid, Pid? overrideFromPlayerId, Pid? overrideTargetPlayerId, Pid? overrideSendPlayerId) => Task.FromResult(new SendKeyResult((string?)null));

    /// <summary>
    /// Accepts the null key that BuildSendKey yields, so the sequence of building a key and then
    /// logging the message runs through without a special case.
    /// </summary>
    public override Task<Result> LogMessageSendKey(string? sendKey, string? status, Qid[]? toQidList = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogMessage(
        Qid[]? toQidList, string? channel, string? sendKey = null, string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null, DateTime? overrideFromTime = null, int? overrideExternalSendId = null,
        Taxonomy? overrideTaxonomy = null, ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        string? status = null) => done;

    public override Task<Result> LogMessageClickSendKey(
        string? sendKey, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null, Snid? sendPrimarySnid = null,
        Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogMessageClick(
        string? sendKey = null, string? overrideChannel = null, string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null, Snid? overrideFromSnid = null, Qid? overrideFromQid = null,
        Snid? sendPrimarySnid = null, Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogSocial(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy = null, string? actionObject = null, int? amount = null, string? attribute1 = null,
        bool? sampleByUser = null, double? sampleRate = null, ClientId? targetClientId = null, int? targetGameId = null, Snid? targetSnid = null,
        DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// Only the name, type and subtype have to be given. Amounts and balances are not checked
    /// against each other, so negative or contradictory numbers succeed as well.
    /// </summary>
    public override Task<Result> LogGoodsPurchase(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? itemCode = null, string? imageUrl = null,
        DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// Has the same parameters as LogGoodsPurchase up to sampleRate, but then takes useType where
    /// the other takes itemCode and imageUrl. Pass these by name, because a positional string would
    /// compile in both methods and mean something else.
    /// </summary>
    public override Task<Result> LogGoodsUse(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? useType = null, DateTime? clientDeviceTs = null) => done;

    /// <summary>
    /// Amounts are whole numbers here, whereas the two goods methods take doubles.
    /// </summary>
    public override Task<Result> LogEconomy(
        int amount1, string? currency1, Taxonomy? taxonomy = null, string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, int? amount2 = null, int? amount3 = null, int? amount4 = null, int? totalAmount = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogPayment(
        int amount1, string? currency1, Provider provider, string? transId = null, string? status = null, string? kingdom = null, string? phylum = null,
        int? amount2 = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogUserAgent(
        string? userAgent, string? browser = null, string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null) => done;

    public override Task<Result> LogConversionValue(int value) => done;

    /// <summary>
    /// With two arguments the status comes first. In the overload below, a single argument is the
    /// surface, so dropping the second argument of a call changes the meaning of the first.
    /// </summary>
    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface) => done;

    public override Task<Result> LogIosAppTrackingTransparencyConsent(string? attSurface) => done;

    public override Task<Result> LogIosAdNetworkAttributionRegistration() => done;

    /// <summary>
    /// The result is built from null and false whatever the appId is, including a null one.
    /// </summary>
    public override Task<AnalyticsFlowResult> GetAnalyticsFlow(string? appId) => Task.FromResult(new AnalyticsFlowResult(null, false));

    public override Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string? appId) => Task.FromResult(new AnalyticsFlowResult(null, false));

    /// <summary>
    /// Walks the list once, before the method returns, and answers true for each element without
    /// looking at it: three calls give three times true, and an empty list gives an empty result. A
    /// null list makes Select throw directly to the caller instead of failing the task.
    /// </summary>
    public override Task<TrackMultiResult> LogMulti(
        IEnumerable<TrackCallBase> trackCalls) => Task.FromResult(new TrackMultiResult([.. trackCalls.Select(static _ => true)]));

    /// <summary>
    /// Success is stated on two levels, once for the batch and once for each call in it. The inner
    /// list has the length and order of trackCalls, so a caller can match results to calls by their
    /// index.
    /// </summary>
    public override Task<Result<LogBatchResult, LogBatchError>> LogBatch(
        IEnumerable<TrackCallBase> trackCalls) =>
        Task.FromResult(Result<LogBatchResult, LogBatchError>.Success(LogBatchResult.Success([.. trackCalls.Select(static _ => Result<LogBatchCallError>.Success())])));

    /// <summary>
    /// Cannot use the shared task, because its result has a different type that carries a
    /// TrackEventError.
    /// </summary>
    public override Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent) => Task.FromResult(Result<TrackEventError>.Success());

    /// <summary>
    /// Built like LogBatch, with one success per event. LogEventsResult is the type that belongs to
    /// tracking here, not the class of that name in the Varo namespace.
    /// </summary>
    public override Task<Result<LogEventsResult, LogEventsError>> LogEvents(
        IEnumerable<TrackEventBase> trackEvents) =>
        Task.FromResult(Result<LogEventsResult, LogEventsError>.Success(LogEventsResult.Success([.. trackEvents.Select(static _ => Result<TrackEventError>.Success())])));

    public override Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> track) => Task.FromResult(new TrackMultiResult([.. track.Select(static _ => true)]));

    /// <summary>
    /// Callers have to check for null before they create calls through the factory.
    /// </summary>
    public override TrackCallFactoryBase? GetTrackCallFactory() => null;

    public override long? AppLoadId() => null;

    public override long? CurrentAppLoadId() => null;

    /// <summary>
    /// Creates no id, so CurrentAppLoadId and AppLoadId still return null afterwards. The same
    /// holds for the refresh methods below.
    /// </summary>
    public override long? InitializeAppLoadId() => null;

    public override long? InitializeAppLoadId(string? action, bool analyticsTriggered = false) => null;

    public override long? RefreshAppLoadId() => null;

    public override long? RefreshAppLoadId(string? action, bool analyticsTriggered = false) => null;
}
