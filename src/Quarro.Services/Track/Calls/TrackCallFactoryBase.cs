/*
 * Declares how reports are created as data and how they are restored from stored text. Some
 * reports have two overloads: an abstract one and a virtual one with further or wider arguments,
 * which by default reduces them and calls the abstract one. A factory that supports the additional
 * arguments overrides both and may let the abstract one forward to the virtual one; if it
 * overrides only the former in that way, the two call each other without end. Defaults of optional
 * arguments are taken from the static type at compile time, so overrides should repeat the same
 * values.
 */
using Quarro.Core.Platform;
using Quarro.Qdk.Services.Common;

namespace Quarro.Qdk.Services.Track;

/// <summary>
/// Creates track calls: reports that can be stored and sent later. Each method takes the same arguments as the corresponding one of
/// <see cref="TrackServiceBase"/>, and returns null if they are invalid.
/// </summary>
public abstract class TrackCallFactoryBase
{
    /// <summary>Creates a track call from its stored text.</summary>
    public abstract TrackCallBase? FromString(string source, string type, TrackCallTag tag);

    /// <inheritdoc cref="FromString(string, string, TrackCallTag)"/>
    public abstract TrackCallBase? FromString(string source, string type, string batchUuid, int batchIndex, TrackCallTag tag);

    /// <summary>
    /// Has no clientDeviceTs, unlike most of the others; the only time it takes is
    /// overrideFromTime.
    /// </summary>
    public abstract TrackCallBase? CreateCountTrack(
        string? counter, long? value = null, Taxonomy? taxonomy = null, string? attribute = null, bool? sampleByUser = null, double? sampleRate = null,
        DateTime? overrideFromTime = null, string? overrideAppId = null);

    /// <summary>
    /// With every argument optional, a call without any compiles, so check the result for null.
    /// </summary>
    public abstract TrackCallBase? CreateCountDetailTrack(
        string[]? stringValues = null, int[]? numberValues = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreatePerfTrack(
        PerfMetric metric, int? value = null, Taxonomy? taxonomy = null, bool? sampleByUser = null, double? sampleRate = null, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateLanguageTrack(
        string? language, int? value1 = null, int? value2 = null, Taxonomy? taxonomy = null, bool? isChanged = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The metric says what is counted and numFriends is the count. Both are required, so 0 has to
    /// be stated explicitly.
    /// </summary>
    public abstract TrackCallBase? CreateNumFriendsTrack(NumFriendsMetric metric, int numFriends, string? experimentName = null, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateAppFriendTrack(
        AppFriendAction action, Taxonomy? taxonomy, Qid[]? friendQidList, int? friendGameId = null, DateTime? clientDeviceTs = null,
        Pid[]? friendPlayerIds = null);

    /// <summary>
    /// Parameters up to timezone have no default, so callers pass null for what they do not know.
    /// As ageMax precedes ageMin, named arguments are the clearest way to give them.
    /// </summary>
    public abstract TrackCallBase? CreateDemographicTrack(
        int age, string? firstName, string? lastName, string? userName, Gender gender, string? email, string? locale, string? timezone, int? ageMax = null,
        int? ageMin = null, DateTime? birthdate = null, string? city = null, string? state = null, string? country = null, string? zip = null,
        string? ip = null, string? ipCountry = null, string? phone = null, string? pictureUrl = null, bool? emailStatus = null, string? education = null,
        DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateAuthTrack(
        string? authFlow = null, DateTime? authTime = null, string? ip = null, bool? ssoStatus = null, Snuid? connectedSnUid = null,
        Snid? connectedSnid = null, Qid? connectedQid = null, string? sessionId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The numbered values have mixed types: value1 and value4 are strings, value2 and value3 are
    /// whole numbers.
    /// </summary>
    public abstract TrackCallBase? CreateAssociateTrack(
        string? attribute, string? value1, Taxonomy? taxonomy = null, long? value2 = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null);

    public abstract TrackCallBase? CreateEncryptAssociateTrack(
        string[]? encryptFields, string? key, string? value, Taxonomy? taxonomy = null, long? value3 = null, string? value4 = null,
        DateTime? clientDeviceTs = null, Snid? overrideSnid = null, Qid? qid = null);

    /// <summary>
    /// Takes up to eight arguments. A ninth selects the virtual overload.
    /// </summary>
    public abstract TrackCallBase? CreateVisitTrack(
        bool? isActive = null, Taxonomy? taxonomy = null, string? channel = null, Qid? fromQid = null, Snid? fromSnid = null, DateTime? fromTs = null,
        int? externalSendId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops fromPlayerId and passes the rest on unchanged, so a factory without support for player
    /// ids still creates the visit. No parameter has a default, which keeps calls with fewer than
    /// nine arguments on the abstract overload.
    /// </summary>
    public virtual TrackCallBase? CreateVisitTrack(
        bool? isActive, Taxonomy? taxonomy, string? channel, Qid? fromQid, Snid? fromSnid, DateTime? fromTs, int? externalSendId, DateTime? clientDeviceTs,
        Pid? fromPlayerId) =>
        CreateVisitTrack(isActive, taxonomy, channel, fromQid, fromSnid, fromTs, externalSendId, clientDeviceTs);

    public abstract TrackCallBase? CreateVisitSendKeyTrack(string? sendKey, bool? isActive = null, string? overrideAppId = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The activeTime is a DateTime like the start and the end, so callers cannot pass a TimeSpan.
    /// </summary>
    public abstract TrackCallBase? CreateSessionTrack(
        DateTime startTs, DateTime endTs, DateTime? activeTime = null, Taxonomy? taxonomy = null, string? attribute1 = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Has no parameter for a time; a caller who needs one must use the overload with
    /// overrideFromTime.
    /// </summary>
    public abstract TrackCallBase? CreateInstallTrack(string? channel, string? sendKey = null, Taxonomy? taxonomy = null, int? externalSendId = null);

    /// <summary>
    /// Drops both overrideFromTime and fromPlayerId. A factory that does not override this creates
    /// the install without the requested time, and the caller is not told. The four remaining
    /// arguments bind to the abstract overload, since this one needs at least five.
    /// </summary>
    public virtual TrackCallBase? CreateInstallTrack(
        string? channel, string? sendKey, Taxonomy? taxonomy, int? externalSendId, DateTime? overrideFromTime, Pid? fromPlayerId = null) =>
        CreateInstallTrack(channel, sendKey, taxonomy, externalSendId);

    public abstract TrackCallBase? CreateInstallSendKeyTrack(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreatePreInstallTrack(Taxonomy? taxonomy = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops fromPlayerId. The two arguments that remain select the abstract overload, because this
    /// one has no defaults.
    /// </summary>
    public virtual TrackCallBase? CreatePreInstallTrack(
        Taxonomy? taxonomy, DateTime? clientDeviceTs, Pid? fromPlayerId) =>
        CreatePreInstallTrack(taxonomy, clientDeviceTs);

    public abstract TrackCallBase? CreatePreinstallSendkeyTrack(string? sendKey, int? externalSendId = null, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateUninstallTrack(DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateSocialTrack(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy = null, string? actionObject = null, int? amount = null, string? attribute1 = null,
        bool? sampleByUser = null, double? sampleRate = null, ClientId? targetClientId = null, int? targetGameId = null, Snid? targetSnid = null,
        DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops targetPlayerIds. If a caller names the targets only by player ids and passes a null
    /// targetQidList, the abstract overload receives no targets at all, and its result depends on
    /// whether it accepts that.
    /// </summary>
    public virtual TrackCallBase? CreateSocialTrack(
        string? action, Qid[]? targetQidList, Taxonomy? taxonomy, string? actionObject, int? amount, string? attribute1, bool? sampleByUser,
        double? sampleRate, ClientId? targetClientId, int? targetGameId, Snid? targetSnid, DateTime? clientDeviceTs, Pid[]? targetPlayerIds) =>
        CreateSocialTrack(action, targetQidList, taxonomy, actionObject, amount, attribute1, sampleByUser, sampleRate, targetClientId, targetGameId,
            targetSnid, clientDeviceTs);

    /// <summary>
    /// Neither prior value has a default, since both are needed to say which identity the player
    /// had before.
    /// </summary>
    public abstract TrackCallBase? CreateSocialNetworkTransitionTrack(Snid priorSnid, Qid priorQid, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateMilestoneTrack(string? milestone, string? value, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateLevelTrack(int level, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Shares its parameters up to sampleRate with CreateGoodsUseTrack; keep the two lists in step.
    /// </summary>
    public abstract TrackCallBase? CreateGoodsPurchaseTrack(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? itemCode = null, string? imageUrl = null,
        DateTime? clientDeviceTs = null);

    /// <summary>
    /// Ends with useType where CreateGoodsPurchaseTrack has itemCode and imageUrl.
    /// </summary>
    public abstract TrackCallBase? CreateGoodsUseTrack(
        string? goodsName, GoodsType goodsType, GoodsSubtype goodsSubtype, Taxonomy? taxonomy = null, double? amount1 = null, double? totalAmount = null,
        string? currency1 = null, string? currency2 = null, string? currency3 = null, string? currency4 = null, string? currencyFlow = null,
        double? value1 = null, double? value2 = null, double? value3 = null, double? value4 = null, double? paidAmount = null, double? paidBalance = null,
        double? freeAmount = null, double? freeBalance = null, double? sampleRate = null, string? useType = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Can be called with just amount1 and currency1. The overload for fractions needs at least
    /// eleven arguments, so a short call with an amount of 2.5 does not compile.
    /// </summary>
    public abstract TrackCallBase? CreateEconomyTrack(
        int amount1, string? currency1, Taxonomy? taxonomy = null, string? currency2 = null, string? currency3 = null, string? currency4 = null,
        string? currencyFlow = null, int? amount2 = null, int? amount3 = null, int? amount4 = null, int? totalAmount = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// The casts select the int overload and cut each amount toward zero: 12.75 becomes 12 and -0.5
    /// becomes 0, while null stays null. Each amount is cut on its own, so amounts of 1.6 and 1.6
    /// with a total of 3.2 arrive as 1, 1 and 3. Amounts have to be within the range of int. A
    /// factory that can store fractions should override this, as JsonTrackCallFactory does.
    /// </summary>
    public virtual TrackCallBase? CreateEconomyTrack(
        double amount1, string? currency1, Taxonomy? taxonomy, string? currency2, string? currency3, string? currency4, string? currencyFlow, double? amount2,
        double? amount3, double? amount4, double? totalAmount, DateTime? clientDeviceTs = null) =>
        CreateEconomyTrack((int)amount1, currency1, taxonomy, currency2, currency3, currency4, currencyFlow, (int?)amount2, (int?)amount3, (int?)amount4,
            (int?)totalAmount, clientDeviceTs);

    /// <summary>
    /// Only whole amounts are accepted, and there is no overload for fractions, so callers convert
    /// the amount themselves.
    /// </summary>
    public abstract TrackCallBase? CreatePaymentTrack(
        int amount1, string? currency1, Provider provider, string? transId = null, string? status = null, string? kingdom = null, string? phylum = null,
        int? amount2 = null, DateTime? clientDeviceTs = null);

    public abstract TrackCallBase? CreateUserAgentTrack(
        string? userAgent, string? browser = null, string? version = null, string? os = null, string? locale = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Up to fifteen arguments bind here, the last being status.
    /// </summary>
    public abstract TrackCallBase? CreateMessageTrack(
        Qid[]? toQidList, string? channel, string? sendKey = null, string? abstractKey1 = null, string? abstractKey2 = null, string? abstractKey3 = null,
        string? abstractKey4 = null, string? abstractKey5 = null, DateTime? abstractFromTime = null, int? abstractExternalSendId = null,
        Taxonomy? abstractTaxonomy = null, ClientId? abstractToClientId = null, int? abstractToGameId = null, Snid? abstractToSnid = null,
        string? status = null);

    /// <summary>
    /// Drops fromPlayerId and targetPlayerIds, so receivers given only as player ids do not reach
    /// the abstract overload. All seventeen arguments must be written out, which is why a call with
    /// fifteen cannot come back here.
    /// </summary>
    public virtual TrackCallBase? CreateMessageTrack(
        Qid[]? toQidList, string? channel, string? sendKey, string? abstractKey1, string? abstractKey2, string? abstractKey3, string? abstractKey4,
        string? abstractKey5, DateTime? abstractFromTime, int? abstractExternalSendId, Taxonomy? abstractTaxonomy, ClientId? abstractToClientId,
        int? abstractToGameId, Snid? abstractToSnid, string? status, Pid? fromPlayerId, Pid[]? targetPlayerIds) =>
        CreateMessageTrack(toQidList, channel, sendKey, abstractKey1, abstractKey2, abstractKey3, abstractKey4, abstractKey5, abstractFromTime,
            abstractExternalSendId, abstractTaxonomy, abstractToClientId, abstractToGameId, abstractToSnid, status);

    /// <summary>
    /// Identifies the message by sendKey alone, so it has no parameters for the channel or the
    /// abstract keys.
    /// </summary>
    public abstract TrackCallBase? CreateMessageClickSendKeyTrack(
        string? sendKey, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null, Snid? sendPrimarySnid = null,
        Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Even sendKey is optional, as the message can be described by its channel and abstract keys
    /// instead.
    /// </summary>
    public abstract TrackCallBase? CreateMessageClickTrack(
        string? sendKey = null, string? abstractChannel = null, string? abstractKey1 = null, string? abstractKey2 = null, string? abstractKey3 = null,
        string? abstractKey4 = null, string? abstractKey5 = null, string? clickType1 = null, string? clickType2 = null, string? clickType3 = null,
        Taxonomy? abstractTaxonomy = null, int? abstractExternalSendId = null, Snid? abstractFromSnid = null, Qid? abstractFromQid = null,
        Snid? sendPrimarySnid = null, Qid? sendPrimaryQid = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops targetPlayerId and sendPlayerId, the last two of nineteen arguments, and passes the
    /// first seventeen on in the same order. Both have the same type, so an override has to keep
    /// the target first.
    /// </summary>
    public virtual TrackCallBase? CreateMessageClickTrack(
        string? sendKey, string? abstractChannel, string? abstractKey1, string? abstractKey2, string? abstractKey3, string? abstractKey4,
        string? abstractKey5, string? clickType1, string? clickType2, string? clickType3, Taxonomy? abstractTaxonomy, int? abstractExternalSendId,
        Snid? abstractFromSnid, Qid? abstractFromQid, Snid? sendPrimarySnid, Qid? sendPrimaryQid, DateTime? clientDeviceTs, Pid? targetPlayerId,
        Pid? sendPlayerId) =>
        CreateMessageClickTrack(sendKey, abstractChannel, abstractKey1, abstractKey2, abstractKey3, abstractKey4, abstractKey5, clickType1, clickType2,
            clickType3, abstractTaxonomy, abstractExternalSendId, abstractFromSnid, abstractFromQid, sendPrimarySnid, sendPrimaryQid, clientDeviceTs);

    public abstract TrackCallBase? CreateMessageSendKeyTrack(string? sendKey, string? status, Qid[]? toQidList = null, DateTime? clientDeviceTs = null);

    /// <summary>
    /// Drops targetPlayerIds. The sendKey, status and toQidList still reach the abstract overload,
    /// so a call that names its receivers in both ways loses only the player ids.
    /// </summary>
    public virtual TrackCallBase? CreateMessageSendKeyTrack(
        string? sendKey, string? status, Qid[]? toQidList, DateTime? clientDeviceTs, Pid[]? targetPlayerIds) =>
        CreateMessageSendKeyTrack(sendKey, status, toQidList, clientDeviceTs);
}
