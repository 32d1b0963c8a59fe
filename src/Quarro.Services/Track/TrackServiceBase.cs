/*
 * Defines the contract through which the game and the kit report events, build send keys and
 * manage app load ids. Several operations come as a pair of overloads, one of which has a body
 * that calls the other. For reports the longer overload drops or narrows its extra arguments and
 * calls the shorter one; for send keys the shorter one adds null ids and calls the longer one. A
 * derived class that turns the direction round for a report has to override both overloads, or the
 * two would call each other without end. Groups of reports go out as track calls or event objects
 * through the operations near the end.
 */
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Reports what happens in the game and the kit to the tracking service. The methods do not throw: every failure is in the result.
/// Optional arguments that are null are left out of the report.
/// </summary>
public abstract class TrackServiceBase
{
    /// <summary>Whether reports contain the properties of <see cref="Draft4StandardPropsStrategy"/>.</summary>
    public bool IsThisDraft4Strategy { get; set; }

    /// <summary>
    /// Returns nothing, so a caller can neither wait for the sending to finish nor learn from this
    /// call whether a report got through.
    /// </summary>
    public abstract void SendImmediately();

    /// <summary>
    /// Only the counter has to be given: LogCount("wins", 3) passes 3 as the value and leaves
    /// taxonomy, sampling, time and app id null.
    /// </summary>
    public abstract Task<Result> LogCount(
        string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? overrideFromTime = null, string? overrideAppId = null);

    public abstract Task<Result> LogCountDetail(
        string[]? stringValues = null, int[]? numberValues = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The value is nullable so that a measured 0 can be told from no measurement: 0 is a value
    /// like any other, null means there is none.
    /// </summary>
    public abstract Task<Result> LogPerf(
        PerfMetric metric, int? value = null, Taxonomy? taxonomy = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// isChanged has three states, so a caller that does not know whether the language changed
    /// passes null rather than false.
    /// </summary>
    public abstract Task<Result> LogLanguage(
        string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// numFriends has no null state, so 0 states that the player has no friends. It cannot stand
    /// for an unknown count.
    /// </summary>
    public abstract Task<Result> LogNumFriends(NumFriendsMetric metric, int numFriends, string? experimentName = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Friends can be given by Qid, by Pid or by both, in two separate arrays. taxonomy and
    /// friendQidList have no default, so a caller that knows only player ids has to write null for
    /// them.
    /// </summary>
    public abstract Task<Result> LogAppFriend(
        AppFriendAction action, Taxonomy? taxonomy, Qid[]? friendQidList, int? friendGameId = null, DateTime? clientDeviceTs = null,
        Pid[]? friendPlayerIds = null);

    /// <summary>
    /// ageMax stands before ageMin and both have the same type, so swapping them compiles. Named
    /// arguments avoid this, for example ageMin: 13, ageMax: 17.
    /// </summary>
    public abstract Task<Result> LogDemographic(
        int age, string? firstName, string? lastName, string? userName, Gender gender, string? email, string? locale, string? timezone, int? ageMax = null,
        int? ageMin = null, DateTime? birthdate = null, string? city = null, string? state = null, string? country = null, string? zip = null,
        string? ip = null, string? ipCountry = null, string? phone = null, string? pictureUrl = null, bool? emailStatus = null, string? education = null,
        DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogAuth(
        string? authFlow = null, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Qid? connectedQid = null, string? sessionId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Calls with up to eight arguments come here, because the overload with fromPlayerId has no
    /// defaults and applies only when all nine are written.
    /// </summary>
    public abstract Task<Result> LogVisit(
        bool? isActive = null, Taxonomy? taxonomy = null, string? channel = null, Qid? fromQid = null, Snid? fromSnid = null, DateTime? fromTs = null,
        int? externalSendId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Serves services that have no use for the player id: fromPlayerId is discarded. Passing
    /// exactly eight arguments is what selects the abstract overload; with a ninth this method
    /// would call itself.
    /// </summary>
    public virtual Task<Result> LogVisit(
        bool? isActive, Taxonomy? taxonomy, string? channel, Qid? fromQid, Snid? fromSnid, DateTime? fromTs, int? externalSendId, DateTime? clientDeviceTs,
        Pid? fromPlayerId) =>
        LogVisit(isActive, taxonomy, channel, fromQid, fromSnid, fromTs, externalSendId, clientDeviceTs);

    /// <summary>
    /// Takes a send key where LogVisit takes the channel, the sender and the time as separate
    /// arguments.
    /// </summary>
    public abstract Task<Result> LogVisitSendKey(string? sendKey, bool? isActive = null, string? overrideAppId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// startTs and endTs have the same type, so the compiler does not notice if they are swapped.
    /// </summary>
    public abstract Task<Result> LogSession(
        DateTime startTs, DateTime endTs, DateTime? activeTime = null, Taxonomy? taxonomy = null, string? attribute1 = null, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogInstall(string? channel, string? sendKey = null, Taxonomy? taxonomy = null, int? externalSendId = null);

    /// <summary>
    /// Drops both overrideFromTime and fromPlayerId, so a service that is to honour them has to
    /// override this. Five or six arguments select this overload and up to four the abstract one,
    /// which is how the body avoids calling itself.
    /// </summary>
    public virtual Task<Result> LogInstall(
        string? channel, string? sendKey, Taxonomy? taxonomy, int? externalSendId, DateTime? overrideFromTime, Pid? fromPlayerId = null) =>
        LogInstall(channel, sendKey, taxonomy, externalSendId);

    public abstract Task<Result> LogInstallSendKey(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops fromPlayerId. It takes three arguments to get here, so LogPreInstall() and the
    /// two-argument call in this body both reach the abstract overload.
    /// </summary>
    public virtual Task<Result> LogPreInstall(Taxonomy? taxonomy, DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        LogPreInstall(taxonomy, clientDeviceTs);

    public abstract Task<Result> LogPreInstall(Taxonomy? taxonomy = null, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogPreinstallSendkey(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogUninstall(DateTime? clientDeviceTs = null);

    /// <summary>
    /// The values are of two types: value1 and value4 are text, value2 and value3 whole numbers.
    /// The taxonomy stands between value1 and value2, so a call without one names the rest, as in
    /// LogAssociate("device", "tablet", value2: 3).
    /// </summary>
    public abstract Task<Result> LogAssociate(
        string? attribute, string? value1, Taxonomy? taxonomy = null, long? value2 = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null);

    /// <summary>
    /// Has no value2, so the first number after the taxonomy is value3. A LogAssociate call turned
    /// into this one by position would therefore report its value2 as value3.
    /// </summary>
    public abstract Task<Result> LogEncryptAssociate(
        string[]? encryptFields, string? key, string? value, Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null);

    /// <summary>
    /// Takes the identity from before the change. Both ids are declared as not nullable, so a
    /// caller without a former identity has nothing to report here.
    /// </summary>
    public abstract Task<Result> LogSocialNetworkTransition(Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogMilestone(string? milestone, string? value, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The signature accepts the whole range of int, including 0 and negative levels, so any limit
    /// has to be applied by the caller or by an implementation.
    /// </summary>
    public abstract Task<Result> LogLevel(int level, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Fills the three player ids with null, so a service writes the logic once, in the overload
    /// with eleven parameters. The nulls have to be written out: with only the first eight
    /// arguments the call would bind to this method again.
    /// </summary>
    public virtual Task<SendKeyResult> BuildSendKey(
        string? channel, Taxonomy? taxonomy = null, int? externalSendId = null, ClientId? fromClientId = null, ClientId? toClientId = null,
        int? toGameId = null, Snid? toSnid = null, Qid? toQid = null) =>
        BuildSendKey(channel, taxonomy, externalSendId, fromClientId, toClientId, toGameId, toSnid, toQid, null, null, null);

    /// <summary>
    /// Has no defaults, so a caller that wants to set one player id writes all the arguments and
    /// passes null for those it does not need.
    /// </summary>
    public abstract Task<SendKeyResult> BuildSendKey(
        string? channel, Taxonomy? taxonomy, int? externalSendId, ClientId? fromClientId, ClientId? toClientId, int? toGameId, Snid? toSnid, Qid? toQid,
        Pid? fromPlayerId, Pid? targetPlayerId, Pid? sendPlayerId);

    /// <summary>
    /// Everything but the old key is optional. setNewSendTime is nullable, so null is a third state
    /// besides true and false and is handed on as it is.
    /// </summary>
    public virtual Task<SendKeyResult> RebuildSendKey(
        string? sendKeyOld, string? overrideChannel = null, Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null,
        string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null, string? overrideKey4 = null, string? overrideKey5 = null,
        bool? setNewSendTime = null, ClientId? overrideFromClientId = null, ClientId? overrideToClientId = null, int? overrideToGameId = null,
        Snid? overrideToSnid = null, Qid? overrideToQid = null) =>
        RebuildSendKey(sendKeyOld, overrideChannel, overrideTaxonomy, overrideExternalSendId, overrideKey1, overrideKey2, overrideKey3, overrideKey4,
            overrideKey5, setNewSendTime, overrideFromClientId, overrideToClientId, overrideToGameId, overrideToSnid, overrideToQid, null, null, null);

    /// <summary>
    /// The order has to agree with the argument list in the shorter overload. overrideKey1 to
    /// overrideKey5 are all strings and the last three are all player ids, so a mix-up within
    /// either group compiles.
    /// </summary>
    public abstract Task<SendKeyResult> RebuildSendKey(
        string? sendKeyOld, string? overrideChannel, Taxonomy? overrideTaxonomy, int? overrideExternalSendId, string? overrideKey1, string? overrideKey2,
        string? overrideKey3, string? overrideKey4, string? overrideKey5, bool? setNewSendTime, ClientId? overrideFromClientId, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, Qid? overrideToQid, Pid? overrideFromPlayerId, Pid? overrideTargetPlayerId, Pid? overrideSendPlayerId);

    public abstract Task<Result> LogMessageSendKey(string? sendKey, string? status, Qid[]? toQidList = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops toPidList, so recipients known only by player id are not reported unless a service
    /// overrides this.
    /// </summary>
    public virtual Task<Result> LogMessageSendKey(
        string? sendKey, string? status, Qid[]? toQidList, DateTime? clientDeviceTs, Pid[]? toPidList) =>
        LogMessageSendKey(sendKey, status, toQidList, clientDeviceTs);

    /// <summary>
    /// Has no clientDeviceTs, unlike LogMessageClick; the time a caller can set is
    /// overrideFromTime.
    /// </summary>
    public abstract Task<Result> LogMessage(
        Qid[]? toQidList, string? channel, string? sendKey = null, string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null, DateTime? overrideFromTime = null, int? overrideExternalSendId = null,
        Taxonomy? overrideTaxonomy = null, ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        string? status = null);

    /// <summary>
    /// Drops fromPlayerId and targetPlayerIds and passes the other fifteen arguments on in the same
    /// order.
    /// </summary>
    public virtual Task<Result> LogMessage(
        Qid[]? toQidList, string? channel, string? sendKey, string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4,
        string? overrideKey5, DateTime? overrideFromTime, int? overrideExternalSendId, Taxonomy? overrideTaxonomy, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, string? status, Pid? fromPlayerId, Pid[]? targetPlayerIds) =>
        LogMessage(toQidList, channel, sendKey, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5, overrideFromTime,
            overrideExternalSendId, overrideTaxonomy, overrideToClientId, overrideToGameId, overrideToSnid, status);

    /// <summary>
    /// Here the send key has to be written, even if as null. In LogMessageClick it is optional,
    /// because the details can be given there as overrides.
    /// </summary>
    public abstract Task<Result> LogMessageClickSendKey(
        string? sendKey, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null, Snid? sendPrimarySnid = null,
        Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogMessageClick(
        string? sendKey = null, string? overrideChannel = null, string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null, Snid? overrideFromSnid = null, Qid? overrideFromQid = null,
        Snid? sendPrimarySnid = null, Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops targetPlayerId and sendPlayerId. The arguments before them include two neighbouring
    /// pairs of the same types, overrideFromSnid with overrideFromQid and sendPrimarySnid with
    /// sendPrimaryQid, so a swap of the pairs compiles.
    /// </summary>
    public virtual Task<Result> LogMessageClick(
        string? sendKey, string? overrideChannel, string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4,
        string? overrideKey5, string? clickType1, string? clickType2, string? clickType3, Taxonomy? overrideTaxonomy, int? overrideExternalSendId,
        Snid? overrideFromSnid, Qid? overrideFromQid, Snid? sendPrimarySnid, Qid? sendPrimaryQid, DateTime? clientDeviceTs, Pid? targetPlayerId,
        Pid? sendPlayerId) =>
        LogMessageClick(sendKey, overrideChannel, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5, clickType1, clickType2, clickType3,
            overrideTaxonomy, overrideExternalSendId, overrideFromSnid, overrideFromQid, sendPrimarySnid, sendPrimaryQid, clientDeviceTs);

    public abstract Task<Result> LogSocial(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy = null, string? actionObject = null, int? amount = null, string? attribute1 = null,
        bool? sampleByUser = null, double? sampleRate = null, ClientId? targetClientId = null, int? targetGameId = null, Snid? targetSnid = null,
        DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops targetPlayerIds. Since it has no default, writing null for it still selects this
    /// overload, while leaving it out selects the abstract one.
    /// </summary>
    public virtual Task<Result> LogSocial(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy, string? actionObject, int? amount, string? attribute1, bool? sampleByUser,
        double? sampleRate, ClientId? targetClientId, int? targetGameId, Snid? targetSnid, DateTime? clientDeviceTs, Pid[]? targetPlayerIds) =>
        LogSocial(action, targetQidList, taxonomy, actionObject, amount, attribute1, sampleByUser, sampleRate, targetClientId, targetGameId, targetSnid,
            clientDeviceTs);

    /// <summary>
    /// The parameters up to sampleRate are the same as in LogGoodsUse and in the same order; then
    /// come itemCode and imageUrl here, useType there. The long run of numbers of one type is best
    /// passed by name.
    /// </summary>
    public abstract Task<Result> LogGoodsPurchase(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? itemCode = null, string? imageUrl = null,
        DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogGoodsUse(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? useType = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The form for whole amounts, and the only one that can be called with a short list:
    /// LogEconomy(2, "gold") comes here, while LogEconomy(2.5, "gold") matches no overload.
    /// </summary>
    public abstract Task<Result> LogEconomy(
        int amount1, string? currency1, Taxonomy? taxonomy = null, string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, int? amount2 = null, int? amount3 = null, int? amount4 = null, int? totalAmount = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The casts cut towards zero, so 2.9 becomes 2 and -2.9 becomes -2; null amounts stay null. A
    /// service that has to keep fractions overrides this. The cast of amount1 also selects the int
    /// overload: without it the call would bind to this method again and never end.
    /// </summary>
    public virtual Task<Result> LogEconomy(
        double amount1, string? currency1, Taxonomy? taxonomy, string? currency2, string? currency3, string? currency4, string? currencyFlow, double? amount2,
        double? amount3, double? amount4, double? totalAmount, DateTime? clientDeviceTs = null) =>
        LogEconomy((int)amount1, currency1, taxonomy, currency2, currency3, currency4, currencyFlow, (int?)amount2, (int?)amount3, (int?)amount4,
            (int?)totalAmount, clientDeviceTs);

    /// <summary>
    /// Amounts are whole numbers only; there is no overload for fractions as in LogEconomy.
    /// </summary>
    public abstract Task<Result> LogPayment(
        int amount1, string? currency1, Provider provider, string? transId = null, string? status = null, string? kingdom = null, string? phylum = null,
        int? amount2 = null, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogUserAgent(
        string? userAgent, string? browser = null, string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null);

    public abstract Task<Result> LogConversionValue(int value);

    /// <summary>
    /// Both arguments are strings, so their order matters: status first, then surface.
    /// </summary>
    public abstract Task<Result> LogIosAppTrackingTransparencyConsent(string? attAuthStatus, string? attSurface);

    /// <summary>
    /// A single argument is the surface, not the status.
    /// </summary>
    public abstract Task<Result> LogIosAppTrackingTransparencyConsent(string? attSurface);

    public abstract Task<Result> LogIosAdNetworkAttributionRegistration();

    public abstract Task<AnalyticsFlowResult> GetAnalyticsFlow(string? appId);

    public abstract Task<AnalyticsFlowResult> GetSandboxAndAnalyticsFlow(string? appId);

    /// <summary>
    /// Track calls come from the factory that GetTrackCallFactory returns. Creating one can give
    /// null for an invalid argument, and the elements here are not nullable, so such results have
    /// to be left out first.
    /// </summary>
    public abstract Task<TrackMultiResult> LogMulti(IEnumerable<TrackCallBase> trackCalls);

    /// <summary>
    /// Unlike LogMulti, has separate types for success and error. The sequence may be lazy, and
    /// then each pass over it runs the caller's query again.
    /// </summary>
    public abstract Task<Result<LogBatchResult, LogBatchError>> LogBatch(IEnumerable<TrackCallBase> trackCalls);

    /// <summary>
    /// Takes an event object, which is a different type from the track calls of LogMulti and
    /// LogBatch, so the two kinds cannot be mixed.
    /// </summary>
    public abstract Task<Result<TrackEventError>> LogEvent(TrackEventBase trackEvent);

    public abstract Task<Result<LogEventsResult, LogEventsError>> LogEvents(IEnumerable<TrackEventBase> trackEvents);

    public abstract Task<TrackMultiResult> LogMultiCount(IEnumerable<TrackCallBase> track);

    /// <summary>
    /// Can return null, so a caller has to check the result before creating track calls with it.
    /// </summary>
    public abstract TrackCallFactoryBase? GetTrackCallFactory();

    /// <summary>The id of this run of the game.</summary>
    public abstract long? AppLoadId { get; }

    /// <summary>The id of the period since the game last returned to the foreground.</summary>
    public abstract long? CurrentAppLoadId { get; }

    public abstract long? InitializeAppLoadId();

    /// <summary>
    /// action has no default, so a call without arguments goes to the parameterless overload and
    /// not to this one.
    /// </summary>
    public abstract long? InitializeAppLoadId(string? action, bool analyticsTriggered = false);

    public abstract long? RefreshAppLoadId();

    public abstract long? RefreshAppLoadId(string? action, bool analyticsTriggered = false);
}
