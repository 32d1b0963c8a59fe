/*
 * Defines a closed set of report types, each a single shared instance that pairs a numeric id with
 * the name used by the tracking service. The instances are listed in TrackApis, from which the map
 * for lookups by name is built. TrackHeartbeat depends on the ids: it sizes its counters by the
 * length of that list and uses the id as the index. A new type therefore needs the next free id
 * and an entry at the end of the list.
 */
namespace Quarro.Qdk.Services.Track;

/// <summary>The types of reports, with their names in the tracking service.</summary>
public sealed class TrackApi
{
    /// <summary>
    /// Stands in for names that the map lacks. Its id 0 is also a valid counter index, so reports
    /// with an unlisted name are counted together instead of causing an error.
    /// </summary>
    public static readonly TrackApi Unknown = new(0, "unknown");
    public static readonly TrackApi LogAppFriend = new(1, "appFriend");
    public static readonly TrackApi LogAssociate = new(2, "associate");
    public static readonly TrackApi LogAuth = new(3, "auth");
    public static readonly TrackApi LogCount = new(4, "count");
    public static readonly TrackApi LogCountDetail = new(5, "countDetail");
    public static readonly TrackApi LogDemographic = new(6, "demographic");
    public static readonly TrackApi LogEconomy = new(7, "economy");
    public static readonly TrackApi LogEncryptAssociate = new(8, "encryptAssociate");
    public static readonly TrackApi LogGoodsPurchase = new(9, "goodsPurchase");
    public static readonly TrackApi LogGoodsUse = new(10, "goodsUse");
    public static readonly TrackApi LogInstall = new(11, "install");
    public static readonly TrackApi LogInstallSendKey = new(12, "installSendKey");
    public static readonly TrackApi LogLanguage = new(13, "language");
    public static readonly TrackApi LogLevel = new(14, "level");
    public static readonly TrackApi LogMessage = new(15, "message");
    public static readonly TrackApi LogMessageClick = new(16, "messageClick");
    public static readonly TrackApi LogMessageClickSendKey = new(17, "messageClickSendKey");
    public static readonly TrackApi LogMessageSendKey = new(18, "messageSendKey");
    public static readonly TrackApi LogMilestone = new(19, "milestone");
    public static readonly TrackApi LogNumFriends = new(20, "numFriends");
    public static readonly TrackApi LogPayment = new(21, "payment");
    public static readonly TrackApi LogPerf = new(22, "perf");
    public static readonly TrackApi LogPreInstall = new(23, "preInstall");
    public static readonly TrackApi LogPreinstallSendkey = new(24, "preinstallSendkey");
    public static readonly TrackApi LogSession = new(25, "session");
    public static readonly TrackApi LogSocial = new(26, "social");
    public static readonly TrackApi LogSocialNetworkTransition = new(27, "socialNetworkTransition");
    public static readonly TrackApi LogUninstall = new(28, "uninstall");
    public static readonly TrackApi LogUserAgent = new(29, "userAgent");
    public static readonly TrackApi LogVersionTracker = new(30, "versionTracker");
    public static readonly TrackApi LogVisit = new(31, "visit");
    public static readonly TrackApi LogVisitSendKey = new(32, "visitSendKey");

    /// <summary>All types, in the order of their ids.</summary>
    public static readonly IReadOnlyList<TrackApi> TrackApis =
    [
        Unknown, LogAppFriend, LogAssociate, LogAuth, LogCount, LogCountDetail, LogDemographic, LogEconomy, LogEncryptAssociate, LogGoodsPurchase,
        LogGoodsUse, LogInstall, LogInstallSendKey, LogLanguage, LogLevel, LogMessage, LogMessageClick, LogMessageClickSendKey, LogMessageSendKey,
        LogMilestone, LogNumFriends, LogPayment, LogPerf, LogPreInstall, LogPreinstallSendkey, LogSession, LogSocial, LogSocialNetworkTransition,
        LogUninstall, LogUserAgent, LogVersionTracker, LogVisit, LogVisitSendKey,
    ];

    /// <summary>
    /// Must stay below TrackApis, and that list below the instances: static fields are initialized
    /// in the order of the text, so an earlier position would read null.
    /// </summary>
    public static readonly IReadOnlyDictionary<string, TrackApi> TrackApisTypeMap = BuildTrackApisTypeMap();

    /// <summary>
    /// Private, so that no instances exist besides the fields above and comparing references is
    /// enough.
    /// </summary>
    TrackApi(short id, string trackType) => (Id, TrackType) = (id, trackType);

    /// <summary>
    /// Equals the position in TrackApis, from 0 to 32. A gap or a higher number would make the
    /// heartbeat's counter index run past its array of 33 entries.
    /// </summary>
    public short Id { get; }

    public string TrackType { get; }

    /// <summary>Returns the type with exactly this name, or <see cref="Unknown"/> if there is none.</summary>
    public static TrackApi TrackApiByType(string trackType) => TrackApisTypeMap.GetValueOrDefault(trackType, Unknown);

    /// <summary>
    /// Names must be unique, including their case: ToDictionary throws on a duplicate, which would
    /// make the initialization of the whole class fail.
    /// </summary>
    static Dictionary<string, TrackApi> BuildTrackApisTypeMap() => TrackApis.ToDictionary(static api => api.TrackType);
}
