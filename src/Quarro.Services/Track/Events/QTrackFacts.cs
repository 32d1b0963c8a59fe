using Quarro.Core.Platform;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

// The events that are reported when a run begins or the game returns to the foreground, one class for each value. Values that the kit can
// determine itself are set in the constructors.

/// <summary>An event whose value is a text. Its count is always 1.</summary>
public abstract class QTrackTextFact : QTrackAppLoadMetaData
{
    protected QTrackTextFact(string eventName, string eventVersion, string counter, string? kingdom = null) : base(eventName, eventVersion) =>
        (Counter, Value, Kingdom) = (counter, 1, kingdom);
}

public class QTrackQdkVersion() : QTrackTextFact(eventName, eventVersion, "qdk_version")
{
    public const string eventName = "count.qdk_version";
    public const string eventVersion = "1.0.0";

    public string? PackageName { get => Kingdom; set => Kingdom = value; }
    public string? QdkVersion { get => Phylum; set => Phylum = value; }
}

public class QTrackQdkLanguage : QTrackTextFact
{
    public const string eventName = "count.qdk_language";
    public const string eventVersion = "1.0.0";

    public QTrackQdkLanguage() : base(eventName, eventVersion, "qdk_language", "track") => QdkLanguage = TrackServiceConstants.ImplementationTag;

    public string? PackageName { get => Kingdom; set => Kingdom = value; }
    public string? QdkLanguage { get => Phylum; set => Phylum = value; }
}

public class QTrackClientBuildVersion() : QTrackTextFact(eventName, eventVersion, "client_build_version")
{
    public const string eventName = "count.client_build_version";
    public const string eventVersion = "1.0.0";

    public string? ClientBuildVersion { get => Kingdom; set => Kingdom = value; }
}

public class QTrackClientOsVersion() : QTrackTextFact(eventName, eventVersion, "client_os_version", DeviceInfo.OperatingSystem)
{
    public const string eventName = "count.client_os_version";
    public const string eventVersion = "1.0.0";

    /// <summary>The name of the preference that stores the operating system that was last reported, and when.</summary>
    public const string ClientOsVersionKey = "qtrack_client_os_version";

    /// <summary>The number of days after which the operating system is reported again.</summary>
    public const int UpdateInterval = 7;

    public string? ClientOsVersion { get => Kingdom; set => Kingdom = value; }
}

public class QTrackClientMake() : QTrackTextFact(eventName, eventVersion, "client_make", DeviceInfo.DeviceName)
{
    public const string eventName = "count.client_make";
    public const string eventVersion = "1.0.0";

    public string? ClientMake { get => Kingdom; set => Kingdom = value; }
}

public class QTrackClientModelVersion() : QTrackTextFact(eventName, eventVersion, "client_model_version", DeviceInfo.DeviceModel)
{
    public const string eventName = "count.client_model_version";
    public const string eventVersion = "1.0.0";

    public string? ClientModelVersion { get => Kingdom; set => Kingdom = value; }
}

public class QTrackClientNetworkCarrier() : QTrackTextFact(eventName, eventVersion, "client_network_carrier", DeviceInfo.CarrierName)
{
    public const string eventName = "count.client_network_carrier";
    public const string eventVersion = "1.0.0";

    public string? ClientNetworkCarrier { get => Kingdom; set => Kingdom = value; }
}

public class QTrackClientNetworkConnection() : QTrackTextFact(eventName, eventVersion, "client_network_connection", DeviceInfo.ConnectionType)
{
    public const string eventName = "count.client_network_connection";
    public const string eventVersion = "1.0.0";

    public string? ClientNetworkConnection { get => Kingdom; set => Kingdom = value; }
}

/// <summary>The memory in megabytes. The name says bytes because it is the name of the event in the service.</summary>
public class QTrackDeviceMemoryCapacityBytes() : QTrackTextFact(eventName, eventVersion, "device_memory_capacity_bytes", NumberText.Of(DeviceInfo.DeviceMemoryMB))
{
    public const string eventName = "count.device_memory_capacity_bytes";
    public const string eventVersion = "1.0.0";

    public string? DeviceMemoryCapacityBytes { get => Kingdom; set => Kingdom = value; }
}

public class QTrackRemainingDeviceMemory() : QTrackTextFact(eventName, eventVersion, "client_memory", NumberText.Of(DeviceInfo.RemainingMemoryMB))
{
    public const string eventName = "count.client_memory";
    public const string eventVersion = "1.0.0";

    public string? ClientMemory { get => Kingdom; set => Kingdom = value; }
}

public class QTrackTimeZone() : QTrackTextFact(eventName, eventVersion, "time_zone", DeviceInfo.TimeZone)
{
    public const string eventName = "count.time_zone";
    public const string eventVersion = "1.0.0";

    public string? TimeZone { get => Kingdom; set => Kingdom = value; }
}

public class QTrackDeviceModel() : QTrackTextFact(eventName, eventVersion, "client_model")
{
    public const string eventName = "count.client_model";
    public const string eventVersion = "1.0.0";

    public string? Model { get => Kingdom; set => Kingdom = value; }
}

public class QTrackAndroidId() : QTrackTextFact(eventName, eventVersion, "android_id")
{
    public const string eventName = "count.android_id";
    public const string eventVersion = "1.0.0";

    public string? AndroidId { get => Kingdom; set => Kingdom = value; }
}

public class QTrackGoogleAid() : QTrackTextFact(eventName, eventVersion, "google_aid")
{
    public const string eventName = "count.google_aid";
    public const string eventVersion = "1.0.0";

    public string? GoogleAid { get => Kingdom; set => Kingdom = value; }
}

public class QTrackIdfa() : QTrackTextFact(eventName, eventVersion, "idfa")
{
    public const string eventName = "count.idfa";
    public const string eventVersion = "1.0.0";

    public string? Idfa { get => Kingdom; set => Kingdom = value; }
}

public class QTrackIdfv() : QTrackTextFact(eventName, eventVersion, "idfv")
{
    public const string eventName = "count.idfv";
    public const string eventVersion = "1.0.0";

    public string? Idfv { get => Kingdom; set => Kingdom = value; }
}

/// <summary>An event whose value is a number.</summary>
public abstract class QTrackNumberFact : QTrackAppLoadMetaData
{
    protected QTrackNumberFact(string eventName, string eventVersion, string counter) : base(eventName, eventVersion) => Counter = counter;
}

/// <summary>An app-load id, with the operation that created it.</summary>
public abstract class QTrackAppLoadIdFact(string eventName, string eventVersion, string counter, bool analyticsTriggered)
    : QTrackNumberFact(eventName, eventVersion, counter)
{
    /// <summary>The operation that created the id. It is stored in another member if the analytics triggered it.</summary>
    public string? Action
    {
        get => analyticsTriggered ? Kingdom : Phylum;
        set
        {
            if (analyticsTriggered) Kingdom = value;
            else (Kingdom, Phylum) = (null, value);
        }
    }
}

/// <summary>Reports the cold app-load id of the previous run, or of the current one if it is the first.</summary>
public class QTrackColdAppLoadId(bool analyticsTriggered = false) : QTrackAppLoadIdFact(eventName, eventVersion, "cold_app_load_id", analyticsTriggered)
{
    public const string eventName = "count.cold_app_load_id";
    public const string eventVersion = "1.0.0";

    public long ColdAppLoadId { get => Value ?? 0; set => Value = value; }
}

public class QTrackWarmAppLoadId(bool analyticsTriggered = false) : QTrackAppLoadIdFact(eventName, eventVersion, "warm_app_load_id", analyticsTriggered)
{
    public const string eventName = "count.warm_app_load_id";
    public const string eventVersion = "1.0.0";

    public long? ColdAppLoadId { get => Value; set => Value = value; }
}

public class QTrackColdAppLoadCounter() : QTrackNumberFact(eventName, eventVersion, "cold_app_load_counter")
{
    public const string eventName = "count.cold_app_load_counter";
    public const string eventVersion = "1.0.0";

    public long ColdAppLoadCounter { get => Value ?? 0; set => Value = value; }
}

public class QTrackWarmAppLoadCounter() : QTrackNumberFact(eventName, eventVersion, "warm_app_load_counter")
{
    public const string eventName = "count.warm_app_load_counter";
    public const string eventVersion = "1.0.0";

    public long WarmAppLoadCounter { get => Value ?? 0; set => Value = value; }
}

public class QTrackServerLoadId() : QTrackNumberFact(eventName, eventVersion, "server_load_id")
{
    public const string eventName = "count.server_load_id";
    public const string eventVersion = "1.0.0";

    public long ServerLoadId { get => Value ?? 0; set => Value = value; }
}

public class QTrackDeviceLocale : QTrackAppLoadMetaData
{
    public const string eventName = "count.device_locale";
    public const string eventVersion = "1.0.0";

    public QTrackDeviceLocale() : base(eventName, eventVersion) =>
        (Counter, DeviceLang, LocaleType) = ("locale", DeviceInfo.LocaleCode.Replace('-', '_'), "device_platform_lang");

    public string? DeviceLang { get => Kingdom; set => Kingdom = value; }
    public string? LocaleType { get => Phylum; set => Phylum = value; }
}
