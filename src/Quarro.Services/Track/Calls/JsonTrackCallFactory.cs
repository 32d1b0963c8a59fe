/*
 * Turns the arguments of a report into a JsonTrackCall, and turns stored text back into one. To
 * create a call, New makes an empty fragment, the matching writer of TrackUtils fills it and tells
 * whether it succeeded, and Call wraps it with the type of the API or returns null. This relies on
 * arguments being evaluated from left to right, so that the fragment is filled before Call reads
 * it. Where a report has two overloads, the simpler one forwards to the other, which does the
 * writing. FromString goes the opposite way through Read. The factory itself holds no state.
 */
using Quarro.Core.JsonUtil;
using Quarro.Core.Platform;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <inheritdoc/>
public class JsonTrackCallFactory : TrackCallFactoryBase
{
    /// <summary>
    /// The source is what SerializeData returned: members without braces, thus empty or beginning
    /// with a quote. A refused text or type still gives an object, but one with a null TrackType
    /// and an empty Json, so a caller has to check TrackType and not just compare with null.
    /// </summary>
    public override TrackCallBase FromString(string source, string type, TrackCallTag tag) => new JsonTrackCall(Read(source), type, tag);

    /// <summary>
    /// The type and members are checked first and the batch separately. With an empty batchUuid or
    /// a batchIndex of -1, the call keeps its type and members, but BatchUuid stays null and
    /// BatchIndex stays 0. An index of 0 is valid.
    /// </summary>
    public override TrackCallBase FromString(string source, string type, string? batchUuid, int batchIndex, TrackCallTag tag) =>
        new JsonTrackCall(Read(source), type, batchUuid, batchIndex, tag);

    /// <summary>
    /// Shows the pattern of the other writers: New hands the same fragment to WriteCount and to
    /// json, WriteCount adds the members and returns true, and Call then wraps json with the type
    /// of LogCount. If WriteCount returns false, the fragment is dropped with whatever it already
    /// contains.
    /// </summary>
    public override TrackCallBase? CreateCountTrack(
        string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? overrideFromTime = null, string? overrideAppId = null) =>
        Call(TrackApi.LogCount, TrackUtils.WriteCount(
            New(out var json), counter, value, taxonomy, attribute, sampleByUser, sampleRate, overrideFromTime, overrideAppId), json);

    /// <summary>
    /// The two arrays are independent: they are neither paired nor compared in length here. Null
    /// and empty arrays are handed on as they are, so a distinction between them can only be made
    /// in WriteCountDetail.
    /// </summary>
    public override TrackCallBase? CreateCountDetailTrack(
        string[]? stringValues = null, int[]? numberValues = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogCountDetail, TrackUtils.WriteCountDetail(
            New(out var json), stringValues, numberValues, sampleByUser, sampleRate, clientDeviceTs), json);

    /// <summary>
    /// Only the metric is required. A missing value is passed on as null and not as 0, so that the
    /// writer can tell it from a measured zero.
    /// </summary>
    public override TrackCallBase? CreatePerfTrack(
        PerfMetric metric, int? value = null, Taxonomy? taxonomy = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogPerf, TrackUtils.WritePerf(New(out var json), metric, value, taxonomy, sampleByUser, sampleRate, clientDeviceTs), json);

    /// <summary>
    /// The language has no default, so a caller has to state it, even if it is null. The neighbours
    /// value1 and value2 have the same type, so the compiler does not notice if they are exchanged.
    /// </summary>
    public override TrackCallBase? CreateLanguageTrack(
        string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogLanguage, TrackUtils.WriteLanguage(New(out var json), language, value1, value2, taxonomy, isChanged, clientDeviceTs), json);

    /// <summary>
    /// The number is a plain int and cannot be left out. Zero and negative numbers reach
    /// WriteNumFriends unchanged, and its result decides whether there is a call.
    /// </summary>
    public override TrackCallBase? CreateNumFriendsTrack(
        NumFriendsMetric metric, int numFriends, string? experimentName = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogNumFriends, TrackUtils.WriteNumFriends(New(out var json), metric, numFriends, experimentName, clientDeviceTs), json);

    /// <summary>
    /// The taxonomy and friendQidList have no defaults, so a caller without them must pass null
    /// explicitly. The list and friendPlayerIds are independent, and this method does not require
    /// that either is given.
    /// </summary>
    public override TrackCallBase? CreateAppFriendTrack(
        AppFriendAction action, Taxonomy? taxonomy, Qid[]? friendQidList, int? friendGameId = null, DateTime? clientDeviceTs = null,
        Pid[]? friendPlayerIds = null) =>
        Call(TrackApi.LogAppFriend, TrackUtils.WriteAppFriend(
            New(out var json), action, taxonomy, friendQidList, friendGameId, clientDeviceTs, friendPlayerIds), json);

    /// <summary>
    /// Many neighbouring arguments have the same type, so a wrong order compiles. Note that ageMax
    /// comes before ageMin. When a parameter is added or moved, change the base declaration and the
    /// argument list of WriteDemographic along with it; named arguments protect the callers.
    /// </summary>
    public override TrackCallBase? CreateDemographicTrack(
        int age, string? firstName, string? lastName, string? userName, Gender gender, string? email, string? locale, string? timezone,
        int? ageMax = null, int? ageMin = null, DateTime? birthdate = null, string? city = null, string? state = null, string? country = null,
        string? zip = null, string? ip = null, string? ipCountry = null, string? phone = null, string? pictureUrl = null, bool? emailStatus = null,
        string? education = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogDemographic, TrackUtils.WriteDemographic(
            New(out var json), age, firstName, lastName, userName, gender, email, locale, timezone, ageMax, ageMin, birthdate, city, state, country, zip,
            ip, ipCountry, phone, pictureUrl, emailStatus, education, clientDeviceTs), json);

    /// <summary>
    /// Every argument is optional, so a call without any compiles and it is up to WriteAuth to
    /// accept it. The arguments authTime and clientDeviceTs are two separate times; neither is
    /// filled in from the other here.
    /// </summary>
    public override TrackCallBase? CreateAuthTrack(
        string? authFlow = null, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Qid? connectedQid = null, string? sessionId = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogAuth, TrackUtils.WriteAuth(
            New(out var json), authFlow, authTime, ip, ssoStatus, connectedSnUid, connectedSnid, connectedQid, sessionId, clientDeviceTs), json);

    /// <summary>
    /// The types catch only some mistakes in the order: value1 and value4 are strings, but value2
    /// and value3 are both long? and can be exchanged unnoticed.
    /// </summary>
    public override TrackCallBase? CreateAssociateTrack(
        string? attribute, string? value1, Taxonomy? taxonomy = null, long? value2 = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null) =>
        Call(TrackApi.LogAssociate, TrackUtils.WriteAssociate(
            New(out var json), attribute, value1, taxonomy, value2, value3, value4, clientDeviceTs, overrideSnid, qid), json);

    /// <summary>
    /// Has an API type and a writer of its own instead of a flag on CreateAssociateTrack. The
    /// encryptFields are only handed on to the writer here. The numbering skips value2: value is
    /// followed by taxonomy, value3 and value4.
    /// </summary>
    public override TrackCallBase? CreateEncryptAssociateTrack(
        string[]? encryptFields, string? key, string? value, Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null) =>
        Call(TrackApi.LogEncryptAssociate, TrackUtils.WriteEncryptAssociate(
            New(out var json), encryptFields, key, value, taxonomy, value3, value4, clientDeviceTs, overrideSnid, qid), json);

    /// <summary>
    /// The ninth argument, a null fromPlayerId, selects the long overload. With eight arguments,
    /// the call would come back to this method and never end.
    /// </summary>
    public override TrackCallBase? CreateVisitTrack(
        bool? isActive = null, Taxonomy? taxonomy = null, string? channel = null, Qid? fromQid = null, Snid? fromSnid = null, DateTime? fromTs = null,
        int? externalSendId = null, DateTime? clientDeviceTs = null) =>
        CreateVisitTrack(isActive, taxonomy, channel, fromQid, fromSnid, fromTs, externalSendId, clientDeviceTs, null);

    /// <summary>
    /// Has to be overridden together with the short overload. The inherited version calls the short
    /// one, which forwards to this one, so without this override the two would call each other
    /// until the stack overflows.
    /// </summary>
    public override TrackCallBase? CreateVisitTrack(
        bool? isActive, Taxonomy? taxonomy, string? channel, Qid? fromQid, Snid? fromSnid, DateTime? fromTs, int? externalSendId,
        DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        Call(TrackApi.LogVisit, TrackUtils.WriteVisit(
            New(out var json), isActive, taxonomy, channel, fromQid, fromSnid, fromTs, externalSendId, clientDeviceTs, fromPlayerId), json);

    /// <summary>
    /// A report type of its own and not a visit with one more member: it takes none of the channel,
    /// taxonomy or from arguments of CreateVisitTrack, but an overrideAppId. A null isActive is
    /// passed on as null, not as false.
    /// </summary>
    public override TrackCallBase? CreateVisitSendKeyTrack(
        string? sendKey, bool? isActive = null, string? overrideAppId = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogVisitSendKey, TrackUtils.WriteVisitSendKey(New(out var json), sendKey, isActive, overrideAppId, clientDeviceTs), json);

    /// <summary>
    /// Both startTs and endTs are required and have the same type, so exchanging them compiles;
    /// they are handed on without being compared here. The activeTime is also a DateTime, so a
    /// TimeSpan does not fit.
    /// </summary>
    public override TrackCallBase? CreateSessionTrack(
        DateTime startTs, DateTime endTs, DateTime? activeTime = null, Taxonomy? taxonomy = null, string? attribute1 = null,
        DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogSession, TrackUtils.WriteSession(New(out var json), startTs, endTs, activeTime, taxonomy, attribute1, clientDeviceTs), json);

    /// <summary>
    /// The two nulls are overrideFromTime and fromPlayerId. The first of them is what selects the
    /// long overload; with only four arguments, this method would call itself.
    /// </summary>
    public override TrackCallBase? CreateInstallTrack(string? channel, string? sendKey = null, Taxonomy? taxonomy = null, int? externalSendId = null) =>
        CreateInstallTrack(channel, sendKey, taxonomy, externalSendId, null, null);

    /// <summary>
    /// Because overrideFromTime has no default, the overloads stay distinct: one to four arguments
    /// bind to the short one, and a fifth selects this one. Giving it a default would blur that
    /// rule.
    /// </summary>
    public override TrackCallBase? CreateInstallTrack(
        string? channel, string? sendKey, Taxonomy? taxonomy, int? externalSendId, DateTime? overrideFromTime, Pid? fromPlayerId = null) =>
        Call(TrackApi.LogInstall, TrackUtils.WriteInstall(
            New(out var json), channel, sendKey, taxonomy, externalSendId, overrideFromTime, fromPlayerId), json);

    /// <summary>
    /// Takes a sendKey but no channel or taxonomy, and has the type of LogInstallSendKey. A sendKey
    /// given to CreateInstallTrack is reported under LogInstall instead, so the two are not
    /// interchangeable.
    /// </summary>
    public override TrackCallBase? CreateInstallSendKeyTrack(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogInstallSendKey, TrackUtils.WriteInstallSendKey(New(out var json), sendKey, externalSendId, clientDeviceTs), json);

    /// <summary>
    /// The third argument selects the long overload even though it is null.
    /// </summary>
    public override TrackCallBase? CreatePreInstallTrack(Taxonomy? taxonomy = null, DateTime? clientDeviceTs = null) =>
        CreatePreInstallTrack(taxonomy, clientDeviceTs, null);

    /// <summary>
    /// None of the parameters has a default, so calls with up to two arguments bind to the short
    /// overload. The spelling varies between LogPreInstall and WritePreinstall, so search for them
    /// without regard to case.
    /// </summary>
    public override TrackCallBase? CreatePreInstallTrack(Taxonomy? taxonomy, DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        Call(TrackApi.LogPreInstall, TrackUtils.WritePreinstall(New(out var json), taxonomy, clientDeviceTs, fromPlayerId), json);

    /// <summary>
    /// The method and the API end in Sendkey, but the writer in SendKey. C# is case-sensitive, so a
    /// rename has to treat them separately.
    /// </summary>
    public override TrackCallBase? CreatePreinstallSendkeyTrack(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogPreinstallSendkey, TrackUtils.WritePreinstallSendKey(New(out var json), sendKey, externalSendId, clientDeviceTs), json);

    /// <summary>
    /// The time is the only argument. JsonTrackCall accepts a fragment without members, so if the
    /// writer succeeds without adding any, the result is still a valid call with a type.
    /// </summary>
    public override TrackCallBase? CreateUninstallTrack(DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogUninstall, TrackUtils.WriteUninstall(New(out var json), clientDeviceTs), json);

    /// <summary>
    /// Adds a null targetPlayerIds as the thirteenth argument, so that reports with and without
    /// player ids go through the same WriteSocial and cannot drift apart.
    /// </summary>
    public override TrackCallBase? CreateSocialTrack(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy = null, string? actionObject = null, int? amount = null, string? attribute1 = null,
        bool? sampleByUser = null, double? sampleRate = null, ClientId? targetClientId = null, int? targetGameId = null, Snid? targetSnid = null,
        DateTime? clientDeviceTs = null) =>
        CreateSocialTrack(
            action, targetQidList, taxonomy, actionObject, amount, attribute1, sampleByUser, sampleRate, targetClientId, targetGameId, targetSnid,
            clientDeviceTs, null);

    /// <summary>
    /// Both targetQidList and targetPlayerIds are handed on, even if one or both are null; which
    /// combinations are valid is up to WriteSocial. This override also breaks the circle between
    /// the short overload and the inherited long one.
    /// </summary>
    public override TrackCallBase? CreateSocialTrack(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy, string? actionObject, int? amount, string? attribute1, bool? sampleByUser,
        double? sampleRate, ClientId? targetClientId, int? targetGameId, Snid? targetSnid, DateTime? clientDeviceTs, Pid[]? targetPlayerIds) =>
        Call(TrackApi.LogSocial, TrackUtils.WriteSocial(
            New(out var json), action, targetQidList, taxonomy, actionObject, amount, attribute1, sampleByUser, sampleRate, targetClientId, targetGameId,
            targetSnid, clientDeviceTs, targetPlayerIds), json);

    /// <summary>
    /// Both prior values are required, as a transition is described by where it started. The new
    /// network is not an argument.
    /// </summary>
    public override TrackCallBase? CreateSocialNetworkTransitionTrack(Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogSocialNetworkTransition, TrackUtils.WriteSocialNetworkTransition(New(out var json), priorSnid, priorQid, clientDeviceTs), json);

    /// <summary>
    /// Both strings must be stated but may be null by their type, so validity is decided by
    /// WriteMilestone and shows up only as a null result.
    /// </summary>
    public override TrackCallBase? CreateMilestoneTrack(string? milestone, string? value, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogMilestone, TrackUtils.WriteMilestone(New(out var json), milestone, value, clientDeviceTs), json);

    /// <summary>
    /// Each int, including 0 and negative ones, reaches WriteLevel, so a limit on levels would
    /// belong there and not here.
    /// </summary>
    public override TrackCallBase? CreateLevelTrack(int level, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogLevel, TrackUtils.WriteLevel(New(out var json), level, clientDeviceTs), json);

    /// <summary>
    /// Differs from CreateGoodsUseTrack in the API, the writer and the arguments after sampleRate:
    /// itemCode and imageUrl here, useType there. The arguments up to sampleRate are the same in
    /// both, so a change to them usually concerns both methods and their base declarations.
    /// </summary>
    public override TrackCallBase? CreateGoodsPurchaseTrack(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? itemCode = null, string? imageUrl = null,
        DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogGoodsPurchase, TrackUtils.WriteGoodsPurchase(
            New(out var json), goodsName, goodsType, goodsSubtype, taxonomy, amount1, totalAmount, currency1, currency2, currency3, currency4,
            currencyFlow, value1, value2, value3, value4, paidAmount, paidBalance, freeAmount, freeBalance, sampleRate, itemCode, imageUrl,
            clientDeviceTs), json);

    /// <summary>
    /// The neighbours paidAmount, paidBalance, freeAmount and freeBalance are all double?, so the
    /// compiler does not notice a wrong order. An amount that is left out arrives as null and not
    /// as 0.
    /// </summary>
    public override TrackCallBase? CreateGoodsUseTrack(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? useType = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogGoodsUse, TrackUtils.WriteGoodsUse(
            New(out var json), goodsName, goodsType, goodsSubtype, taxonomy, amount1, totalAmount, currency1, currency2, currency3, currency4,
            currencyFlow, value1, value2, value3, value4, paidAmount, paidBalance, freeAmount, freeBalance, sampleRate, useType, clientDeviceTs), json);

    /// <summary>
    /// The cast to double selects the other overload. Without it, the int overload would be the
    /// better match and this method would call itself without end. Nothing is lost, since a double
    /// represents each int exactly; the nullable amounts are converted implicitly, and null stays
    /// null.
    /// </summary>
    public override TrackCallBase? CreateEconomyTrack(
        int amount1, string? currency1, Taxonomy? taxonomy = null, string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, int? amount2 = null, int? amount3 = null, int? amount4 = null, int? totalAmount = null,
        DateTime? clientDeviceTs = null) =>
        CreateEconomyTrack(
            (double)amount1, currency1, taxonomy, currency2, currency3, currency4, currencyFlow, amount2, amount3, amount4, totalAmount, clientDeviceTs);

    /// <summary>
    /// Keeps fractions: an amount of 2.5 reaches WriteEconomy as 2.5, whereas the inherited version
    /// would cut it to 2. That version would also call the int overload, which forwards here, so
    /// both overrides are needed.
    /// </summary>
    public override TrackCallBase? CreateEconomyTrack(
        double amount1, string? currency1, Taxonomy? taxonomy, string? currency2, string? currency3, string? currency4, string? currencyFlow,
        double? amount2, double? amount3, double? amount4, double? totalAmount, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogEconomy, TrackUtils.WriteEconomy(
            New(out var json), amount1, currency1, taxonomy, currency2, currency3, currency4, currencyFlow, amount2, amount3, amount4, totalAmount,
            clientDeviceTs), json);

    /// <summary>
    /// The amounts are whole numbers, and unlike CreateEconomyTrack there is no overload for
    /// fractions. The kingdom and phylum are given as separate strings and not as a Taxonomy.
    /// </summary>
    public override TrackCallBase? CreatePaymentTrack(
        int amount1, string? currency1, Provider provider, string? transId = null, string? status = null, string? kingdom = null, string? phylum = null,
        int? amount2 = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogPayment, TrackUtils.WritePayment(
            New(out var json), amount1, currency1, provider, transId, status, kingdom, phylum, amount2, clientDeviceTs), json);

    /// <summary>
    /// All arguments but the time are strings, so only their order tells browser, version, os and
    /// locale apart. Nothing is derived from userAgent here: parts that are left out are passed on
    /// as null.
    /// </summary>
    public override TrackCallBase? CreateUserAgentTrack(
        string? userAgent, string? browser = null, string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogUserAgent, TrackUtils.WriteUserAgent(New(out var json), userAgent, browser, version, os, locale, clientDeviceTs), json);

    /// <summary>
    /// The two nulls after status are fromPlayerId and targetPlayerIds. They raise the count from
    /// fifteen arguments to seventeen, which selects the long overload.
    /// </summary>
    public override TrackCallBase? CreateMessageTrack(
        Qid[]? toQidList, string? channel, string? sendKey = null, string? abstractKey1 = null, string? abstractKey2 = null, string? abstractKey3 = null,
        string? abstractKey4 = null, string? abstractKey5 = null, DateTime? abstractFromTime = null, int? abstractExternalSendId = null,
        Taxonomy? abstractTaxonomy = null, ClientId? abstractToClientId = null, int? abstractToGameId = null, Snid? abstractToSnid = null,
        string? status = null) =>
        CreateMessageTrack(
            toQidList, channel, sendKey, abstractKey1, abstractKey2, abstractKey3, abstractKey4, abstractKey5, abstractFromTime, abstractExternalSendId,
            abstractTaxonomy, abstractToClientId, abstractToGameId, abstractToSnid, status, null, null);

    /// <summary>
    /// The strings from sendKey to abstractKey5 are passed by position, so a new key has to go in
    /// the same place here, in the base class and in WriteMessage. Without this override, the short
    /// overload and the inherited long one would call each other.
    /// </summary>
    public override TrackCallBase? CreateMessageTrack(
        Qid[]? toQidList, string? channel, string? sendKey, string? abstractKey1, string? abstractKey2, string? abstractKey3, string? abstractKey4,
        string? abstractKey5, DateTime? abstractFromTime, int? abstractExternalSendId, Taxonomy? abstractTaxonomy, ClientId? abstractToClientId,
        int? abstractToGameId, Snid? abstractToSnid, string? status, Pid? fromPlayerId, Pid[]? targetPlayerIds) =>
        Call(TrackApi.LogMessage, TrackUtils.WriteMessage(
            New(out var json), toQidList, channel, sendKey, abstractKey1, abstractKey2, abstractKey3, abstractKey4, abstractKey5, abstractFromTime,
            abstractExternalSendId, abstractTaxonomy, abstractToClientId, abstractToGameId, abstractToSnid, status, fromPlayerId, targetPlayerIds), json);

    /// <summary>
    /// The sendKey must be stated here, whereas CreateMessageClickTrack makes it optional and takes
    /// the channel and abstract keys as well. The two have different API types.
    /// </summary>
    public override TrackCallBase? CreateMessageClickSendKeyTrack(
        string? sendKey, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null, Snid? sendPrimarySnid = null,
        Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null) =>
        Call(TrackApi.LogMessageClickSendKey, TrackUtils.WriteMessageClickSendKey(
            New(out var json), sendKey, clickType1, clickType2, clickType3, sendPrimarySnid, sendPrimaryQid, clientDeviceTs), json);

    /// <summary>
    /// Every argument has a default, so even a call without arguments compiles and binds here. The
    /// two nulls at the end are targetPlayerId and sendPlayerId.
    /// </summary>
    public override TrackCallBase? CreateMessageClickTrack(
        string? sendKey = null, string? abstractChannel = null, string? abstractKey1 = null, string? abstractKey2 = null, string? abstractKey3 = null,
        string? abstractKey4 = null, string? abstractKey5 = null, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null,
        Taxonomy? abstractTaxonomy = null, int? abstractExternalSendId = null, Snid? abstractFromSnid = null, Qid? abstractFromQid = null,
        Snid? sendPrimarySnid = null, Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null) =>
        CreateMessageClickTrack(
            sendKey, abstractChannel, abstractKey1, abstractKey2, abstractKey3, abstractKey4, abstractKey5, clickType1, clickType2, clickType3,
            abstractTaxonomy, abstractExternalSendId, abstractFromSnid, abstractFromQid, sendPrimarySnid, sendPrimaryQid, clientDeviceTs, null, null);

    /// <summary>
    /// The last two arguments have the same type, and the target comes first. In CreateMessageTrack
    /// it is the other way round, with fromPlayerId before targetPlayerIds, so take care when
    /// copying an argument list.
    /// </summary>
    public override TrackCallBase? CreateMessageClickTrack(
        string? sendKey, string? abstractChannel, string? abstractKey1, string? abstractKey2, string? abstractKey3, string? abstractKey4,
        string? abstractKey5, string? clickType1, string? clickType2, string? clickType3, Taxonomy? abstractTaxonomy, int? abstractExternalSendId,
        Snid? abstractFromSnid, Qid? abstractFromQid, Snid? sendPrimarySnid, Qid? sendPrimaryQid, DateTime? clientDeviceTs, Pid? targetPlayerId,
        Pid? sendPlayerId) =>
        Call(TrackApi.LogMessageClick, TrackUtils.WriteMessageClick(
            New(out var json), sendKey, abstractChannel, abstractKey1, abstractKey2, abstractKey3, abstractKey4, abstractKey5, clickType1, clickType2,
            clickType3, abstractTaxonomy, abstractExternalSendId, abstractFromSnid, abstractFromQid, sendPrimarySnid, sendPrimaryQid, clientDeviceTs,
            targetPlayerId, sendPlayerId), json);

    /// <summary>
    /// The fifth argument is needed although it is null: four arguments would bind to this method
    /// again.
    /// </summary>
    public override TrackCallBase? CreateMessageSendKeyTrack(string? sendKey, string? status, Qid[]? toQidList = null, DateTime? clientDeviceTs = null) =>
        CreateMessageSendKeyTrack(sendKey, status, toQidList, clientDeviceTs, null);

    /// <summary>
    /// Here toQidList follows sendKey and status, while CreateMessageTrack has it first. It and
    /// targetPlayerIds are handed on independently of each other.
    /// </summary>
    public override TrackCallBase? CreateMessageSendKeyTrack(
        string? sendKey, string? status, Qid[]? toQidList, DateTime? clientDeviceTs, Pid[]? targetPlayerIds) =>
        Call(TrackApi.LogMessageSendKey, TrackUtils.WriteMessageSendKey(
            New(out var json), sendKey, status, toQidList, clientDeviceTs, targetPlayerIds), json);

    /// <summary>Parses stored members. Invalid JSON becomes null, which the constructor of a track call refuses.</summary>
    static JsonFragment Read(string source)
    {
        // Leaving the fragment as it is would not be enough: an empty one counts as valid and
        // would become a call with a type but no members. After WriteNull, the text is not empty
        // and does not begin with a quote, so the constructor refuses it. TryRead therefore has to
        // assign a fragment even when it fails.
        if (!TrackUtils.TryRead(source, out var json)) json.WriteNull();
        return json;
    }

    /// <summary>
    /// Returns the new fragment and also assigns it to json, so that a single expression can pass
    /// it to the writer and then to Call. Both must refer to the same object: if the writer filled
    /// a copy, Call would get an empty fragment, which is valid, and the members would be lost
    /// silently.
    /// </summary>
    static JsonFragment New(out JsonFragment json) => json = new();

    /// <summary>
    /// A new call has no tag and no batch yet. The constructor checks the type and the first
    /// character of the fragment once more; if that fails, the result is a call without a type and
    /// not null.
    /// </summary>
    static JsonTrackCall? Call(TrackApi api, bool isWritten, JsonFragment json) => isWritten ? new(json, api.TrackType) : null;
}
