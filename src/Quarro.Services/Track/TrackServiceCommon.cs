/*
 * Turns the arguments of each report into three things, an operation kind, a log text and a
 * delegate that creates the track call, and hands them to the abstract Report. Where an operation
 * has two overloads, the shorter one calls the longer one with null for what is missing, so that
 * only the longer one deals with Report. The delegate may run later than the call, so it matters
 * what is read at once and what is read inside it. Derived classes supply Report, the logger, the
 * exception message and the session, and have Guarded, Failure and TraceCall to build on.
 */
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Level = Quarro.Core.QLogger.LogLevel;

namespace Quarro.Qdk.Services.Track;

/// <summary>Creates a track call from the arguments of each operation. Derived classes send or queue it.</summary>
public abstract class TrackServiceCommon : TrackServiceBase
{
    /// <summary>
    /// Passed as the action when a caller uses an app load id method without arguments, which tells
    /// those calls apart from the ones that name an action.
    /// </summary>
    const string deprecatedApi = "DeprecatedAPI";

    protected abstract Logger Logger { get; }

    /// <summary>The message for the log and for the caller when an exception was caught.</summary>
    protected abstract string ExceptionMessage { get; }

    /// <summary>The session of the player whose reports these are; null if nobody is signed in.</summary>
    protected abstract ServiceSession? Session { get; }

    // Log texts that differ between the derived services.
    protected virtual string NumFriendsLine => "LogNumFriends called with metric {0}, numFriends {1}.";
    /// <summary>
    /// Goes to Report without values, so an override must not contain placeholders. An override of
    /// NumFriendsLine, in contrast, gets the metric as {0} and the number of friends as {1}.
    /// </summary>
    protected virtual string PreinstallSendkeyLine => "LogPreInstallSendkey called.";

    /// <param name="line">The text for the log, with <paramref name="values"/> as its arguments.</param>
    /// <param name="create">Creates the track call. Returns null if an argument is invalid.</param>
    protected abstract Task<Result> Report(TrackApi kind, string line, ReadOnlySpan<object?> values, Func<TrackCallFactoryBase, TrackCallBase?> create);

    /// <summary>
    /// For log texts without placeholders. The values are a span, which can be neither stored in a
    /// field of a class nor captured by a lambda, so an implementation of Report that defers its
    /// work has to use or copy them before it returns.
    /// </summary>
    protected Task<Result> Report(TrackApi kind, string line, Func<TrackCallFactoryBase, TrackCallBase?> create) => Report(kind, line, [], create);

    /// <summary>Runs an operation. If it throws, logs the exception and returns a failed result.</summary>
    protected Task<T> Guarded<T>(Func<Task<T>> operation, Func<Exception, T> failure)
    {
        // The try covers the call of the operation up to the moment it hands back its task. The
        // task is returned as it is, without being awaited here.
        try { return operation(); }
        catch (Exception e)
        {
            // The whole exception goes to the log at this point, so the failure delegate can leave
            // its details out of the result.
            Logger.Error(e, ExceptionMessage);
            // A completed task lets the caller await a failure in the same way as a normal result.
            return Task.FromResult(failure(e));
        }
    }

    /// <summary>
    /// Has the shape that Guarded expects of its failure argument when T is Result, which is why it
    /// takes an exception that it does not use. The caller learns only ExceptionMessage.
    /// </summary>
    protected Result Failure(Exception e) => Result.Error(new ErrorInfo(null, ExceptionMessage));

    /// <summary>
    /// Takes the same text and values as Report, so an implementation can pass them straight on
    /// before it does anything else.
    /// </summary>
    protected void TraceCall(string line, ReadOnlySpan<object?> values)
    {
        // The level is checked first, so that the values are copied into a new array only when
        // trace output is on.
        if (Logger.IsEnabled(Level.Trace)) Logger.TraceParams(line, values.ToArray());
    }

    /// <summary>
    /// The argument selects the overload that takes an action; analyticsTriggered keeps its
    /// default, false. RefreshAppLoadId() works the same way.
    /// </summary>
    public override long? InitializeAppLoadId() => InitializeAppLoadId(deprecatedApi);

    public override long? RefreshAppLoadId() => RefreshAppLoadId(deprecatedApi);

    /// <summary>
    /// The counter is used twice, as {0} in the log text and as an argument of the track call. The
    /// other arguments do not reach the log. A null overrideFromTime goes to the factory as null,
    /// unlike in LogMessage, where the current time takes its place.
    /// </summary>
    public override Task<Result> LogCount(
        string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? overrideFromTime = null, string? overrideAppId = null) =>
        Report(TrackApi.LogCount, "LogCount called for counter {0}.", [counter], calls => calls.CreateCountTrack(
            counter, value, taxonomy, attribute, sampleByUser, sampleRate, overrideFromTime, overrideAppId));

    /// <summary>
    /// The delegate holds references to the two arrays, not copies, so a change that the caller
    /// makes before the delegate runs shows in the report. The same goes for the id arrays of the
    /// other methods.
    /// </summary>
    public override Task<Result> LogCountDetail(
        string[]? stringValues = null, int[]? numberValues = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogCountDetail, "LogCountDetail called.", calls => calls.CreateCountDetailTrack(
            stringValues, numberValues, sampleByUser, sampleRate, clientDeviceTs));

    /// <summary>
    /// The order in the brackets gives the placeholders their meaning: metric is {0}, value is {1}.
    /// A missing value is logged as null, not as 0.
    /// </summary>
    public override Task<Result> LogPerf(
        PerfMetric metric, int? value = null, Taxonomy? taxonomy = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogPerf, "LogPerf called with metric: {0}, value: {1}.", [metric, value], calls => calls.CreatePerfTrack(
            metric, value, taxonomy, sampleByUser, sampleRate, clientDeviceTs));

    public override Task<Result> LogLanguage(
        string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogLanguage, "LogLanguage called with language {0}.", [language], calls => calls.CreateLanguageTrack(
            language, value1, value2, taxonomy, isChanged, clientDeviceTs));

    /// <summary>
    /// The text comes from a property that derived services can override, so the order of the two
    /// values is part of the agreement with them.
    /// </summary>
    public override Task<Result> LogNumFriends(NumFriendsMetric metric, int numFriends, string? experimentName = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogNumFriends, NumFriendsLine, [metric, numFriends], calls => calls.CreateNumFriendsTrack(
            metric, numFriends, experimentName, clientDeviceTs));

    /// <summary>
    /// A single overload takes both kinds of friend ids, so there is no shorter form that forwards
    /// to it. Only the action is logged, not the ids.
    /// </summary>
    public override Task<Result> LogAppFriend(
        AppFriendAction action, Taxonomy? taxonomy, Qid[]? friendQidList, int? friendGameId = null, DateTime? clientDeviceTs = null,
        Pid[]? friendPlayerIds = null) =>
        Report(TrackApi.LogAppFriend, "LogAppFriend called with action {0}.", [action], calls => calls.CreateAppFriendTrack(
            action, taxonomy, friendQidList, friendGameId, clientDeviceTs, friendPlayerIds));

    /// <summary>
    /// The log text says no more than that the call was made. Names, e-mail, phone and birthdate go
    /// to the factory alone, and a change of the text should keep it that way. The arguments keep
    /// the order of the parameters, with ageMax before ageMin.
    /// </summary>
    public override Task<Result> LogDemographic(
        int age, string? firstName, string? lastName, string? userName, Gender gender, string? email, string? locale, string? timezone,
        int? ageMax = null, int? ageMin = null, DateTime? birthdate = null, string? city = null, string? state = null, string? country = null,
        string? zip = null, string? ip = null, string? ipCountry = null, string? phone = null, string? pictureUrl = null, bool? emailStatus = null,
        string? education = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogDemographic, "LogDemographic called.", calls => calls.CreateDemographicTrack(
            age, firstName, lastName, userName, gender, email, locale, timezone, ageMax, ageMin, birthdate, city, state, country, zip, ip, ipCountry,
            phone, pictureUrl, emailStatus, education, clientDeviceTs));

    /// <summary>
    /// The IP address and the session id are kept out of the log text. authTime and clientDeviceTs
    /// are independent: if one is null, it is not filled from the other.
    /// </summary>
    public override Task<Result> LogAuth(
        string? authFlow = null, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Qid? connectedQid = null, string? sessionId = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogAuth, "LogAuth called.", calls => calls.CreateAuthTrack(
            authFlow, authTime, ip, ssoStatus, connectedSnUid, connectedSnid, connectedQid, sessionId, clientDeviceTs));

    /// <summary>
    /// The ninth argument, a null player id, is what leads to the longer overload. Without it the
    /// call would bind to this method again.
    /// </summary>
    public override Task<Result> LogVisit(
        bool? isActive = null, Taxonomy? taxonomy = null, string? channel = null, Qid? fromQid = null, Snid? fromSnid = null, DateTime? fromTs = null,
        int? externalSendId = null, DateTime? clientDeviceTs = null) =>
        LogVisit(isActive, taxonomy, channel, fromQid, fromSnid, fromTs, externalSendId, clientDeviceTs, null);

    /// <summary>
    /// Has to stay overridden as long as the shorter overload calls it: the base body would call
    /// the shorter one, which would come straight back. A null fromPlayerId is passed on as null;
    /// the signed-in player is not put in its place, as LogMessage does.
    /// </summary>
    public override Task<Result> LogVisit(
        bool? isActive, Taxonomy? taxonomy, string? channel, Qid? fromQid, Snid? fromSnid, DateTime? fromTs, int? externalSendId,
        DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        Report(TrackApi.LogVisit, "LogVisit called.", calls => calls.CreateVisitTrack(
            isActive, taxonomy, channel, fromQid, fromSnid, fromTs, externalSendId, clientDeviceTs, fromPlayerId));

    /// <summary>
    /// Only the fact of the call is logged, not the send key; the same holds for the other methods
    /// that take one.
    /// </summary>
    public override Task<Result> LogVisitSendKey(string? sendKey, bool? isActive = null, string? overrideAppId = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogVisitSendKey, "LogVisitSendKey called.", calls => calls.CreateVisitSendKeyTrack(
            sendKey, isActive, overrideAppId, clientDeviceTs));

    /// <summary>
    /// The two times go on as given and are not compared here. If the factory rejects an argument,
    /// the delegate returns null and Report has to deal with it.
    /// </summary>
    public override Task<Result> LogSession(
        DateTime startTs, DateTime endTs, DateTime? activeTime = null, Taxonomy? taxonomy = null, string? attribute1 = null,
        DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogSession, "LogSession called.", calls => calls.CreateSessionTrack(
            startTs, endTs, activeTime, taxonomy, attribute1, clientDeviceTs));

    /// <summary>
    /// The two nulls are overrideFromTime and fromPlayerId. The first is needed to reach the longer
    /// overload; the second only spells out the default.
    /// </summary>
    public override Task<Result> LogInstall(string? channel, string? sendKey = null, Taxonomy? taxonomy = null, int? externalSendId = null) =>
        LogInstall(channel, sendKey, taxonomy, externalSendId, null, null);

    /// <summary>
    /// Passes on the time and the player id that the base body would drop. A null time stays null
    /// here, so no time is fixed at the moment of the call.
    /// </summary>
    public override Task<Result> LogInstall(
        string? channel, string? sendKey, Taxonomy? taxonomy, int? externalSendId, DateTime? overrideFromTime, Pid? fromPlayerId = null) =>
        Report(TrackApi.LogInstall, "LogInstall called.", calls => calls.CreateInstallTrack(
            channel, sendKey, taxonomy, externalSendId, overrideFromTime, fromPlayerId));

    public override Task<Result> LogInstallSendKey(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogInstallSendKey, "LogInstallSendKey called.", calls => calls.CreateInstallSendKeyTrack(sendKey, externalSendId, clientDeviceTs));

    public override Task<Result> LogPreInstall(Taxonomy? taxonomy, DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        Report(TrackApi.LogPreInstall, "LogPreInstall called.", calls => calls.CreatePreInstallTrack(taxonomy, clientDeviceTs, fromPlayerId));

    /// <summary>
    /// The null player id makes three arguments, and so selects the overload that creates the track
    /// call.
    /// </summary>
    public override Task<Result> LogPreInstall(Taxonomy? taxonomy = null, DateTime? clientDeviceTs = null) =>
        LogPreInstall(taxonomy, clientDeviceTs, null);

    /// <summary>
    /// Kind, text and factory method have to belong to the same operation. The compiler checks none
    /// of this, so a copied method with the old kind would still build.
    /// </summary>
    public override Task<Result> LogPreinstallSendkey(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogPreinstallSendkey, PreinstallSendkeyLine, calls => calls.CreatePreinstallSendkeyTrack(sendKey, externalSendId, clientDeviceTs));

    public override Task<Result> LogUninstall(DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogUninstall, "LogUninstall called.", calls => calls.CreateUninstallTrack(clientDeviceTs));

    /// <summary>
    /// The attribute and its values are not logged. overrideSnid and qid go on as given, and null
    /// is not replaced by an id from the session.
    /// </summary>
    public override Task<Result> LogAssociate(
        string? attribute, string? value1, Taxonomy? taxonomy = null, long? value2 = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null) =>
        Report(TrackApi.LogAssociate, "LogAssociate called.", calls => calls.CreateAssociateTrack(
            attribute, value1, taxonomy, value2, value3, value4, clientDeviceTs, overrideSnid, qid));

    /// <summary>
    /// Nothing is encrypted at this point: the factory gets the list of fields together with the
    /// plain key and value.
    /// </summary>
    public override Task<Result> LogEncryptAssociate(
        string[]? encryptFields, string? key, string? value, Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null) =>
        Report(TrackApi.LogEncryptAssociate, "LogEncryptAssociate called.", calls => calls.CreateEncryptAssociateTrack(
            encryptFields, key, value, taxonomy, value3, value4, clientDeviceTs, overrideSnid, qid));

    /// <summary>
    /// Passes only the former ids; the current session is not read here.
    /// </summary>
    public override Task<Result> LogSocialNetworkTransition(Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogSocialNetworkTransition, "LogSocialNetworkTransition called.", calls => calls.CreateSocialNetworkTransitionTrack(
            priorSnid, priorQid, clientDeviceTs));

    /// <summary>
    /// Both texts may be null and are then logged as null; whether the report is valid is decided
    /// when the track call is created.
    /// </summary>
    public override Task<Result> LogMilestone(string? milestone, string? value, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogMilestone, "LogMilestone called with milestone: {0}, value: {1}", [milestone, value], calls => calls.CreateMilestoneTrack(
            milestone, value, clientDeviceTs));

    /// <summary>
    /// Inside this class the name LogLevel means this method, which is why the logger's type of the
    /// same name is used through the alias Level.
    /// </summary>
    public override Task<Result> LogLevel(int level, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogLevel, "LogLevel called with level: {0}", [level], calls => calls.CreateLevelTrack(level, clientDeviceTs));

    /// <summary>
    /// Passes null for toPidList, so the recipients are those in toQidList.
    /// </summary>
    public override Task<Result> LogMessageSendKey(string? sendKey, string? status, Qid[]? toQidList = null, DateTime? clientDeviceTs = null) =>
        LogMessageSendKey(sendKey, status, toQidList, clientDeviceTs, null);

    public override Task<Result> LogMessageSendKey(string? sendKey, string? status, Qid[]? toQidList, DateTime? clientDeviceTs, Pid[]? toPidList) =>
        Report(TrackApi.LogMessageSendKey, "LogMessageSendKey called.", calls => calls.CreateMessageSendKeyTrack(
            sendKey, status, toQidList, clientDeviceTs, toPidList));

    /// <summary>
    /// The two nulls are fromPlayerId and targetPlayerIds. The first does not stay empty: the
    /// longer overload puts the signed-in player in its place.
    /// </summary>
    public override Task<Result> LogMessage(
        Qid[]? toQidList, string? channel, string? sendKey = null, string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null, DateTime? overrideFromTime = null, int? overrideExternalSendId = null,
        Taxonomy? overrideTaxonomy = null, ClientId? overrideToClientId = null, int? overrideToGameId = null, Snid? overrideToSnid = null,
        string? status = null) =>
        LogMessage(
            toQidList, channel, sendKey, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5, overrideFromTime, overrideExternalSendId,
            overrideTaxonomy, overrideToClientId, overrideToGameId, overrideToSnid, status, null, null);

    /// <summary>
    /// Fills in two arguments that may be null, the time and the sending player. targetPlayerIds
    /// has no such fallback and goes on as given.
    /// </summary>
    public override Task<Result> LogMessage(
        Qid[]? toQidList, string? channel, string? sendKey, string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4,
        string? overrideKey5, DateTime? overrideFromTime, int? overrideExternalSendId, Taxonomy? overrideTaxonomy, ClientId? overrideToClientId,
        int? overrideToGameId, Snid? overrideToSnid, string? status, Pid? fromPlayerId, Pid[]? targetPlayerIds)
    {
        var time = overrideFromTime ?? TimeUtil.CurrentDateTime();   // determined now, since the track call may be created later, after the sign-in
        // Player is read inside the delegate, at the moment the track call is created, while the
        // time is fixed before. If a message is reported at 10:00 with nobody signed in and its
        // track call is created at 10:02 after a sign-in, it carries 10:00 and the player who is
        // signed in by then. Moving Player out of the delegate would lose that id.
        return Report(TrackApi.LogMessage, "LogMessage called.", calls => calls.CreateMessageTrack(
            toQidList, channel, sendKey, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5, time, overrideExternalSendId,
            overrideTaxonomy, overrideToClientId, overrideToGameId, overrideToSnid, status, fromPlayerId ?? Player,
            targetPlayerIds));
    }

    public override Task<Result> LogMessageClickSendKey(
        string? sendKey, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null, Snid? sendPrimarySnid = null,
        Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogMessageClickSendKey, "LogMessageClickSendKey called.", calls => calls.CreateMessageClickSendKeyTrack(
            sendKey, clickType1, clickType2, clickType3, sendPrimarySnid, sendPrimaryQid, clientDeviceTs));

    /// <summary>
    /// The two nulls are targetPlayerId and sendPlayerId. The first becomes the signed-in player in
    /// the longer overload, the second stays null.
    /// </summary>
    public override Task<Result> LogMessageClick(
        string? sendKey = null, string? overrideChannel = null, string? overrideKey1 = null, string? overrideKey2 = null, string? overrideKey3 = null,
        string? overrideKey4 = null, string? overrideKey5 = null, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null,
        Taxonomy? overrideTaxonomy = null, int? overrideExternalSendId = null, Snid? overrideFromSnid = null, Qid? overrideFromQid = null,
        Snid? sendPrimarySnid = null, Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null) =>
        LogMessageClick(
            sendKey, overrideChannel, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5, clickType1, clickType2, clickType3,
            overrideTaxonomy, overrideExternalSendId, overrideFromSnid, overrideFromQid, sendPrimarySnid, sendPrimaryQid, clientDeviceTs, null, null);

    /// <summary>
    /// The signed-in player is the fallback for the target here, not for the sender as in
    /// LogMessage, because the one who clicks is the one who got the message. An unknown sender
    /// stays null.
    /// </summary>
    public override Task<Result> LogMessageClick(
        string? sendKey, string? overrideChannel, string? overrideKey1, string? overrideKey2, string? overrideKey3, string? overrideKey4,
        string? overrideKey5, string? clickType1, string? clickType2, string? clickType3, Taxonomy? overrideTaxonomy, int? overrideExternalSendId,
        Snid? overrideFromSnid, Qid? overrideFromQid, Snid? sendPrimarySnid, Qid? sendPrimaryQid, DateTime? clientDeviceTs, Pid? targetPlayerId,
        Pid? sendPlayerId)
    {
        var time = clientDeviceTs ?? TimeUtil.CurrentDateTime();   // determined now, as in LogMessage
        // The local time has replaced clientDeviceTs in the argument list; passing clientDeviceTs
        // here would bring back the null. Player is again read only when the track call is
        // created.
        return Report(TrackApi.LogMessageClick, "LogMessageClick called.", calls => calls.CreateMessageClickTrack(
            sendKey, overrideChannel, overrideKey1, overrideKey2, overrideKey3, overrideKey4, overrideKey5, clickType1, clickType2, clickType3,
            overrideTaxonomy, overrideExternalSendId, overrideFromSnid, overrideFromQid, sendPrimarySnid, sendPrimaryQid, time,
            targetPlayerId ?? Player, sendPlayerId));
    }

    /// <summary>
    /// Passes null for targetPlayerIds, which reaches the factory as null.
    /// </summary>
    public override Task<Result> LogSocial(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy = null, string? actionObject = null, int? amount = null, string? attribute1 = null,
        bool? sampleByUser = null, double? sampleRate = null, ClientId? targetClientId = null, int? targetGameId = null, Snid? targetSnid = null,
        DateTime? clientDeviceTs = null) =>
        LogSocial(
            action, targetQidList, taxonomy, actionObject, amount, attribute1, sampleByUser, sampleRate, targetClientId, targetGameId, targetSnid,
            clientDeviceTs, null);

    /// <summary>
    /// There is no fallback to the signed-in player, because the ids are those of other players, at
    /// whom the action is aimed. Neither the action nor its targets are logged.
    /// </summary>
    public override Task<Result> LogSocial(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy, string? actionObject, int? amount, string? attribute1, bool? sampleByUser,
        double? sampleRate, ClientId? targetClientId, int? targetGameId, Snid? targetSnid, DateTime? clientDeviceTs, Pid[]? targetPlayerIds) =>
        Report(TrackApi.LogSocial, "LogSocial called.", calls => calls.CreateSocialTrack(
            action, targetQidList, taxonomy, actionObject, amount, attribute1, sampleByUser, sampleRate, targetClientId, targetGameId, targetSnid,
            clientDeviceTs, targetPlayerIds));

    /// <summary>
    /// The arguments follow the parameter list one for one. Many neighbours are of the same type,
    /// so compare both lists by name after inserting or moving one.
    /// </summary>
    public override Task<Result> LogGoodsPurchase(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? itemCode = null, string? imageUrl = null,
        DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogGoodsPurchase, "LogGoodsPurchase called.", calls => calls.CreateGoodsPurchaseTrack(
            goodsName, goodsType, goodsSubtype, taxonomy, amount1, totalAmount, currency1, currency2, currency3, currency4, currencyFlow, value1, value2,
            value3, value4, paidAmount, paidBalance, freeAmount, freeBalance, sampleRate, itemCode, imageUrl, clientDeviceTs));

    /// <summary>
    /// Differs from LogGoodsPurchase in the factory method, the kind and the end of the list, where
    /// useType takes the place of itemCode and imageUrl. A change to the shared arguments has to be
    /// made in both.
    /// </summary>
    public override Task<Result> LogGoodsUse(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? useType = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogGoodsUse, "LogGoodsUse called.", calls => calls.CreateGoodsUseTrack(
            goodsName, goodsType, goodsSubtype, taxonomy, amount1, totalAmount, currency1, currency2, currency3, currency4, currencyFlow, value1, value2,
            value3, value4, paidAmount, paidBalance, freeAmount, freeBalance, sampleRate, useType, clientDeviceTs));

    /// <summary>
    /// The cast selects the double overload. Without it the int overload would be the better match
    /// and this method would call itself without end. Nothing is lost on the way, since a double
    /// holds each int exactly; the nullable amounts convert by themselves and null stays null.
    /// </summary>
    public override Task<Result> LogEconomy(
        int amount1, string? currency1, Taxonomy? taxonomy = null, string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, int? amount2 = null, int? amount3 = null, int? amount4 = null, int? totalAmount = null,
        DateTime? clientDeviceTs = null) =>
        LogEconomy(
            (double)amount1, currency1, taxonomy, currency2, currency3, currency4, currencyFlow, amount2, amount3, amount4, totalAmount, clientDeviceTs);

    /// <summary>
    /// Replaces the base body, which cuts amounts to whole numbers. Here 2.5 reaches the factory as
    /// 2.5, and an int amount of 3 arrives through the other overload as 3.0.
    /// </summary>
    public override Task<Result> LogEconomy(
        double amount1, string? currency1, Taxonomy? taxonomy, string? currency2, string? currency3, string? currency4, string? currencyFlow,
        double? amount2, double? amount3, double? amount4, double? totalAmount, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogEconomy, "LogEconomy called.", calls => calls.CreateEconomyTrack(
            amount1, currency1, taxonomy, currency2, currency3, currency4, currencyFlow, amount2, amount3, amount4, totalAmount, clientDeviceTs));

    /// <summary>
    /// Amounts, currency and transaction id are left out of the log text. amount1 stays an int up
    /// to the factory, without the detour through double that LogEconomy takes.
    /// </summary>
    public override Task<Result> LogPayment(
        int amount1, string? currency1, Provider provider, string? transId = null, string? status = null, string? kingdom = null, string? phylum = null,
        int? amount2 = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogPayment, "LogPayment called.", calls => calls.CreatePaymentTrack(
            amount1, currency1, provider, transId, status, kingdom, phylum, amount2, clientDeviceTs));

    /// <summary>
    /// The user agent and the parts given with it are passed on separately; none is worked out from
    /// another here, so a missing browser or version stays null.
    /// </summary>
    public override Task<Result> LogUserAgent(
        string? userAgent, string? browser = null, string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null) =>
        Report(TrackApi.LogUserAgent, "LogUserAgent called.", calls => calls.CreateUserAgentTrack(
            userAgent, browser, version, os, locale, clientDeviceTs));

    /// <summary>
    /// The pattern reads Session once and tests and uses that same object, so a sign-out between
    /// the test and the read cannot cause a null reference. The result is null both when nobody is
    /// signed in and when the session has no player id. The value is not kept, so each use sees the
    /// session of that moment.
    /// </summary>
    Pid? Player => Session is { HasPlayerId: true } session ? session.PlayerId : null;
}
