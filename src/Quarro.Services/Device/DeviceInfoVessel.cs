using Vessel;

namespace Quarro.Core.Platform;

/// <summary>What every device has on which the engine runs.</summary>
public abstract class DeviceInfoVesselCommon : DeviceInfoBase
{
    const string identifierKey = "Quarro_Core_VesselUtil_DeviceInfo_DeviceUniqueIdentifierKey";

    public override string? PersistentDataPath => Device.DataPath;

    /// <summary>Made up at the first start, and kept for as long as the program stays installed.</summary>
    public override string? DeviceUniqueIdentifier
    {
        get
        {
            var preferences = Preferences.Current;
            if (!preferences.HasKey(identifierKey))
            {
                preferences.SetString(identifierKey, Guid.NewGuid().ToString());
                preferences.Save();
            }
            return preferences.GetString(identifierKey);
        }
    }
}

/// <summary>The machine on which the game is being made.</summary>
public sealed class DeviceInfoVesselEditor : DeviceInfoVesselCommon
{
    public override Platform Platform => Platform.Android;
    public override double DeviceMemoryMB => Device.MemoryMB;
    public override double CurrentMemoryMB => GC.GetTotalMemory(forceFullCollection: false) / 1024.0 / 1024.0;
    public override int ScreenHeight => Device.ScreenHeight;
    public override int ScreenWidth => Device.ScreenWidth;
    public override double ScreenDpi => Device.ScreenDpi;
}
