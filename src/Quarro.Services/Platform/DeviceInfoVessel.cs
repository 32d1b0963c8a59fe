using Quarro.Core.QLogger;
using Vessel;

namespace Quarro.Core.Platform;

/// <summary>The values that are read in the same way on all devices on which the engine runs.</summary>
public abstract class DeviceInfoVesselCommon : DeviceInfoBase
{
    const string identifierKey = "Quarro_Core_VesselUtil_DeviceInfo_DeviceUniqueIdentifierKey";

    public override string? PersistentDataPath => Device.DataPath;

    /// <summary>A random id, which is created at the first start and kept in the preferences.</summary>
    public override string? DeviceUniqueIdentifier
    {
        get
        {
            var preferences = Preferences.Current;
            if (preferences.HasKey(identifierKey)) return preferences.GetString(identifierKey);

            var identifier = Guid.NewGuid().ToString();
            preferences.SetString(identifierKey, identifier);
            if (!preferences.Save())
                Log<DeviceInfoVesselCommonLog>.Error(new IOException("The preferences could not be written."),
                    "Caught exception in DeviceInfoVesselCommon: {0} = {1}", identifierKey, identifier);
            return identifier;
        }
    }
}

/// <summary>The type under whose name <see cref="DeviceInfoVesselCommon"/> logs.</summary>
public sealed class DeviceInfoVesselCommonLog;

/// <summary>A developer's computer.</summary>
public sealed class DeviceInfoVesselEditor : DeviceInfoVesselCommon
{
    public override Platform Platform => Platform.Android;
    public override double DeviceMemoryMB => Device.MemoryMB;
    public override double CurrentMemoryMB => GC.GetTotalMemory(forceFullCollection: false) / 1024.0 / 1024.0;
    public override int ScreenHeight => Device.ScreenHeight;
    public override int ScreenWidth => Device.ScreenWidth;
    public override double ScreenDpi => Device.ScreenDpi;
}
