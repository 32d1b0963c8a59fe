/*
 * Defines the performance metrics and turns them into dictionaries for the request by reflection.
 * ToJson takes the writable public properties of the concrete class, reads their current values
 * and stores them under camel-case names; the list of properties is cached per class. The classes
 * in between only contribute properties that several metrics share. Declaring a property is
 * therefore enough to send it, and renaming one changes the request. Metric has no setter and
 * stays out of the dictionary, and LogService adds it to the path or to the batch item.
 */
using System.Collections.Concurrent;
using System.Reflection;
using System.Text.Json;

namespace Quarro.Qdk.Services.Log;

/// <summary>
/// The base of performance metrics, whose values are all texts. Each property with a setter is sent under its name in camel case, those
/// of base classes first. A property that is not set is sent as null.
/// </summary>
public abstract class PerformanceMetricMembers
{
    /// <summary>
    /// Shared by all instances and filled on first use of each class. It holds the full list, since
    /// what is left out can depend on an instance's values. If two threads build a list at once,
    /// both get the same content.
    /// </summary>
    static readonly ConcurrentDictionary<Type, (string Name, PropertyInfo Property)[]> members = [];

    /// <summary>
    /// No member has a null name, so null leaves nothing out. Metrics that must drop a key override
    /// this method.
    /// </summary>
    public virtual Dictionary<string, object?> ToJson() => ToJsonWithout(null);

    /// <summary>
    /// The argument is compared with the converted name, so it must be "levelId"; "LevelId" would
    /// leave nothing out. GetType gives the concrete class, which brings in the properties of
    /// derived metrics. Each call returns a new dictionary, to which LogService adds the metric's
    /// name in a batch.
    /// </summary>
    protected Dictionary<string, object?> ToJsonWithout(string? leftOut) => members.GetOrAdd(GetType(), static type => [.. MembersOf(type)])
        .Where(member => member.Name != leftOut).ToDictionary(static member => member.Name, member => member.Property.GetValue(this));

    /// <summary>
    /// Recurses up to the common base, then appends each class's own properties on the way back.
    /// PerformanceMetricLevel gets 10 device keys, 4 load-time keys, then levelId and sequence: 16
    /// in all. Without DeclaredOnly, inherited properties would appear twice and ToDictionary would
    /// throw on the duplicate name; declaring a property again in a derived class has the same
    /// effect. Sorting by token is needed because reflection promises no order.
    /// </summary>
    static IEnumerable<(string Name, PropertyInfo Property)> MembersOf(Type type) => type == typeof(PerformanceMetricMembers) ? [] :
    [
        .. MembersOf(type.BaseType!),
        .. type.GetProperties(BindingFlags.Public | BindingFlags.Instance | BindingFlags.DeclaredOnly)
            .Where(static property => property.CanWrite).OrderBy(static property => property.MetadataToken)
            .Select(static property => (JsonNamingPolicy.CamelCase.ConvertName(property.Name), property)),
    ];
}

/// <summary>
/// A property added here becomes a key of each derived metric, including those with a load time.
/// The service can reject a key for a particular metric, as PerformanceMetricLast60Seconds shows.
/// </summary>
public class PerformanceMetricWithDeviceInfo : PerformanceMetricMembers
{
    public string? BuildId { get; set; }
    public string? DeviceManufacturer { get; set; }
    /// <summary>
    /// Numbers are texts too. The caller formats them, and they are sent unchanged and unchecked.
    /// </summary>
    public string? DeviceMemoryMB { get; set; }
    public string? DeviceModel { get; set; }
    public string? DeviceSKU { get; set; }
    public string? DeviceType { get; set; }
    public string? NetworkCarrier { get; set; }
    public string? ErrorCount { get; set; }
    public string? WarningCount { get; set; }
    public string? SessionId { get; set; }
}

/// <summary>
/// Its four keys follow the ten device keys. The metrics that add nothing to it send these 14 and
/// differ only in their Metric.
/// </summary>
public class PerformanceMetricWithLoadTime : PerformanceMetricWithDeviceInfo
{
    public string? DefconId { get; set; }
    public string? LoadDataType { get; set; }
    public string? LoadTimeMS { get; set; }
    public string? SkillLevel { get; set; }
}

/// <summary>
/// Not derived from the device class, so login metrics carry no build, device or session keys.
/// </summary>
public class PerformanceMetricWithLoginFunnel : PerformanceMetricMembers
{
    public string? Category { get; set; }
    public string? LoginType { get; set; }
    public string? Context { get; set; }
    public string? FunnelStep { get; set; }
}

public sealed class PerformanceMetricAppInfo : PerformanceMetricMembers, IPerformanceMetric
{
    /// <summary>
    /// Without a setter this is skipped by MembersOf. A single metric is posted to a path ending in
    /// "/metric/app_info"; in a batch, the item gets the key "metric" with this value.
    /// </summary>
    public string Metric => "app_info";
    public string? AppBuildNumber { get; set; }
    public string? AppVersion { get; set; }
    /// <summary>
    /// Declared here, like SessionId, because the base class has no device properties. Both would
    /// have to go if the base became PerformanceMetricWithDeviceInfo, or their names would occur
    /// twice.
    /// </summary>
    public string? BuildId { get; set; }
    public string? GameSKU { get; set; }
    public string? SessionId { get; set; }
}

public sealed class PerformanceMetricBetweenLevels : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "between_levels";
    public string? AvgFrameTime { get; set; }
    public string? Defcon { get; set; }
    public string? LevelId { get; set; }
    public string? MaxFrameTime { get; set; }
    public string? MemUsage { get; set; }
}

public sealed class PerformanceMetricComplete : PerformanceMetricWithLoadTime, IPerformanceMetric
{
    public string Metric => "complete";
}

public sealed class PerformanceMetricDemographic : PerformanceMetricMembers, IPerformanceMetric
{
    public string Metric => "demographic";
    public string? AgeMax { get; set; }
    public string? AgeMin { get; set; }
    /// <summary>
    /// Neither a format nor a range is enforced here, and AgeMin is not compared with AgeMax.
    /// </summary>
    public string? Birthdate { get; set; }
    public string? City { get; set; }
    public string? Country { get; set; }
    public string? Email { get; set; }
    public string? EmailStatus { get; set; }
    public string? FirstName { get; set; }
    public string? Gender { get; set; }
    public string? IpCountry { get; set; }
    public string? LastName { get; set; }
    public string? Locale { get; set; }
    public string? Phone { get; set; }
    public string? PictureUrl { get; set; }
    public string? State { get; set; }
    public string? Timezone { get; set; }
    public string? UserName { get; set; }
    public string? Zip { get; set; }
}

public sealed class PerformanceMetricDeviceInfo : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "device_info";
    /// <summary>
    /// Sent as "osVersion": the conversion lowers the leading capitals up to the one that starts
    /// the next word.
    /// </summary>
    public string? OSVersion { get; set; }
}

public sealed class PerformanceMetricFirstClick : PerformanceMetricWithLoadTime, IPerformanceMetric
{
    public string Metric => "first_click";
}

public sealed class PerformanceMetricInteractive : PerformanceMetricWithLoadTime, IPerformanceMetric
{
    public string Metric => "interactive";
}

public sealed class PerformanceMetricLast60Seconds : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "last_60_seconds";
    /// <summary>
    /// The unit is part of the key, "avgFrameTimeMS", while other metrics send "avgFrameTime".
    /// Moving these properties to a shared base would change the request.
    /// </summary>
    public string? AvgFrameTimeMS { get; set; }
    public string? Defcon { get; set; }
    /// <summary>
    /// Can be set but is not sent. ToJson drops it by the text "levelId", so renaming the property
    /// would let it through.
    /// </summary>
    public string? LevelId { get; set; }
    public string? MaxFrameTimeMS { get; set; }
    public string? MemUsageMB { get; set; }

    /// <summary>Leaves out the level, which the service does not accept for this metric.</summary>
    public override Dictionary<string, object?> ToJson() => ToJsonWithout("levelId");
}

public sealed class PerformanceMetricLevel : PerformanceMetricWithLoadTime, IPerformanceMetric
{
    public string Metric => "level";
    public string? LevelId { get; set; }
    public string? Sequence { get; set; }
}

/// <summary>
/// Sends just levelId and timestamp, since it extends the common base directly.
/// </summary>
public sealed class PerformanceMetricLevelUp : PerformanceMetricMembers, IPerformanceMetric
{
    public string Metric => "level_up";
    public string? LevelId { get; set; }
    public string? Timestamp { get; set; }
}

public sealed class PerformanceMetricLoadToInteractive : PerformanceMetricWithLoadTime, IPerformanceMetric
{
    public string Metric => "load_to_interactive";
    public string? AvgFrameTime { get; set; }
    public string? MaxFrameTime { get; set; }
    public string? MemUsage { get; set; }
    /// <summary>
    /// A key of its own, "defcon", next to the inherited "defconId"; both are sent.
    /// </summary>
    public string? Defcon { get; set; }
}

public sealed class PerformanceMetricLobby : PerformanceMetricWithLoadTime, IPerformanceMetric
{
    public string Metric => "lobby";
}

public sealed class PerformanceMetricLoginFunnel : PerformanceMetricWithLoginFunnel, IPerformanceMetric
{
    public string Metric => "login_funnel";
    public string? ConfirmationMethod { get; set; }

    /// <summary>
    /// A missing or empty method removes the key, where other unset properties are sent as null.
    /// What remains is category, loginType, context and funnelStep.
    /// </summary>
    public override Dictionary<string, object?> ToJson() => string.IsNullOrEmpty(ConfirmationMethod) ? ToJsonWithout("confirmationMethod") : base.ToJson();
}

public sealed class PerformanceMetricLoginFunnelFailure : PerformanceMetricWithLoginFunnel, IPerformanceMetric
{
    public string Metric => "login_funnel_failure";
    public string? ErrorMessage { get; set; }
    public string? ConfirmationMethod { get; set; }

    /// <summary>
    /// Same rule for the method only: errorMessage is sent even when it is null.
    /// </summary>
    public override Dictionary<string, object?> ToJson() => string.IsNullOrEmpty(ConfirmationMethod) ? ToJsonWithout("confirmationMethod") : base.ToJson();
}

public sealed class PerformanceMetricLoginFunnelView : PerformanceMetricWithLoginFunnel, IPerformanceMetric
{
    public string Metric => "login_funnel_view";
    public string? ViewName { get; set; }
}

public sealed class PerformanceMetricNetworkPerf : PerformanceMetricMembers, IPerformanceMetric
{
    public string Metric => "network_perf";
    public string? ConnTime { get; set; }
    public string? ConnType { get; set; }
    /// <summary>
    /// This and DeviceType are declared here because the metric does not include the other device
    /// keys.
    /// </summary>
    public string? DeviceModel { get; set; }
    public string? DeviceType { get; set; }
    public string? ReqContLength { get; set; }
    public string? ReqHost { get; set; }
    public string? ReqMethod { get; set; }
    public string? ReqSendTime { get; set; }
    public string? ReqUri { get; set; }
    public string? ResCompressed { get; set; }
    public string? ResContLength { get; set; }
    public string? ResStatus { get; set; }
}

public sealed class PerformanceMetricSessionInfo : PerformanceMetricMembers, IPerformanceMetric
{
    public string Metric => "session_info";
    public string? NetworkConnection { get; set; }
    public string? ResumeType { get; set; }
    public string? SessionId { get; set; }
}

public sealed class PerformanceMetricStutterGameAction : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "stutter_game_action";
    public string? GameActionId { get; set; }
    /// <summary>
    /// Declared in each stutter metric, which places its key after the class's other keys. From a
    /// shared base it would come before them.
    /// </summary>
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricStutterLast60Seconds : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "stutter_last_60_seconds";
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricStutterLevel : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "stutter_level";
    /// <summary>
    /// Sent with this metric, unlike the level of PerformanceMetricLast60Seconds, so ToJson needs
    /// no override.
    /// </summary>
    public string? LevelId { get; set; }
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricStutterLoadToInteractive : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "stutter_load_to_interactive";
    public string? StutterRate { get; set; }
}

public sealed class PerformanceMetricToActivity : PerformanceMetricWithDeviceInfo, IPerformanceMetric
{
    public string Metric => "to_activity";
    public string? AvgFrameTime { get; set; }
    public string? Defcon { get; set; }
    /// <summary>
    /// Keys follow the order of declaration, so this one is sent between defcon and maxFrameTime,
    /// after the device keys.
    /// </summary>
    public string? GameActionId { get; set; }
    public string? MaxFrameTime { get; set; }
    public string? MemUsage { get; set; }
}
