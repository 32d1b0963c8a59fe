using System.Globalization;

namespace Quarro.Core.Platform;

/// <summary>
/// Reads information about one kind of device. Values that are not overridden are unknown. Properties may throw or return null;
/// <see cref="DeviceInfo"/> handles both.
/// </summary>
public abstract class DeviceInfoBase
{
    public virtual string? PersistentDataPath => "";
    public virtual TriState AreRemoteNotificationsEnabled => TriState.Unknown;
    public virtual TriState AreNotificationsDisplayed => TriState.Unknown;
    public virtual string? CarrierName => DeviceInfo.UnknownValue;
    public virtual string? ConnectionType => DeviceInfo.UnknownValue;
    public virtual TriState IsAdTrackingEnabled => TriState.Unknown;
    public virtual string? LocaleCode => CultureInfo.CurrentCulture.Name is { Length: > 0 } name ? name : "en-US";
    public virtual string? TimeZone => TimeZoneInfo.Local.Id is { Length: > 0 } id and not "Local" ? id : DeviceInfo.UnknownValue;
    public virtual FormFactor FormFactor => FormFactor.Unknown;
    public virtual ClientId ClientId => DeviceInfo.FormFactor is FormFactor.Tablet ? ClientId.AndroidTablet : ClientId.AndroidPhone;
    public virtual string? OperatingSystem => DeviceInfo.UnknownValue;
    public virtual Platform Platform => Platform.Unknown;
    public virtual string? Manufacturer => DeviceInfo.UnknownValue;
    public virtual string? DeviceModel => DeviceInfo.UnknownValue;
    public abstract string? DeviceUniqueIdentifier { get; }
    public virtual string? DeviceName => DeviceInfo.UnknownValue;
    public virtual double DeviceMemoryMB => 0;
    public virtual double CurrentMemoryMB => 0;
    public virtual double RemainingMemoryMB => -1;
    public virtual int ScreenHeight => 0;
    public virtual int ScreenWidth => 0;
    public virtual double ScreenDpi => 0;
    public virtual Version? OperatingSystemVersion => null;
    public virtual string? AndroidId => DeviceInfo.UnknownValue;
    public virtual string? GoogleAdvertisingId => DeviceInfo.UnknownValue;
}

/// <summary>Used on devices of an unknown kind.</summary>
public sealed class DeviceInfoDefault : DeviceInfoBase
{
    public override string? DeviceUniqueIdentifier { get; } = Guid.NewGuid().ToString();
}
