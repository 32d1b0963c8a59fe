using Quarro.Core.QLogger;
using Vessel;

namespace Quarro.Core.Platform;

/// <summary>Reads information about an Android device from the maker's Java class, or from the class that replaces it on desktops.</summary>
public sealed class DeviceInfoVesselAndroid : DeviceInfoVesselCommon
{
    /// <summary>The maker's Java class, which has a static method for each value.</summary>
    public const string JavaClass = "com.quarro.core.platform.DeviceInfo";

    public const string GoogleJavaClass = "com.google.android.gms.common.GoogleApiAvailability";

    const string operationPrefix = "Quarro_Core_Platform_";
    const int googleSuccess = 0;

    public override string? PersistentDataPath
    {
        get
        {
            var engineFolder = base.PersistentDataPath!;
            if (IsWritable(engineFolder)) return engineFolder;

            var files = Java.Call<string>(Java.Call<object>(Java.Activity, "getFilesDir")!, "getAbsolutePath");
            if (string.IsNullOrEmpty(files))
            {
                Log<DeviceInfoVesselAndroid>.Warn("getFilesDir().getAbsolutePath() return null or empty.  Using {0}", engineFolder);
                return engineFolder;
            }
            if (IsWritable(files))
            {
                Log<DeviceInfoVesselAndroid>.Info("Using the internal file directory for DeviceInfo.PersistentDataPath: {0}", files);
                return files;
            }
            Log<DeviceInfoVesselAndroid>.Warn("Neither directory can be written.  Using {0}", engineFolder);
            return engineFolder;
        }
    }

    public override TriState AreRemoteNotificationsEnabled => StateOf(ReadValue<bool>(nameof(AreRemoteNotificationsEnabled)));

    public override TriState AreNotificationsDisplayed => ReadValue<string>(nameof(AreNotificationsDisplayed))?.ToUpperInvariant() switch
    {
        "TRUE" => TriState.True,
        "FALSE" => TriState.False,
        _ => TriState.Unknown,
    };

    public override TriState IsAdTrackingEnabled =>
        HasAdvertisingId(nameof(IsAdTrackingEnabled)) ? StateOf(ReadValue<bool>(nameof(IsAdTrackingEnabled))) : TriState.False;

    public override string? GoogleAdvertisingId =>
        HasAdvertisingId(nameof(GoogleAdvertisingId)) ? ReadValue<string>(nameof(GoogleAdvertisingId)) : DeviceInfo.UnknownValue;

    public override string? TimeZone =>
        Java.CallStatic<string>(JavaClass, operationPrefix + nameof(TimeZone)) is { Length: > 0 } zone ? zone : DeviceInfo.UnknownValue;

    public override string? CarrierName => ReadValue<string>(nameof(CarrierName));
    public override string? ConnectionType => ReadValue<string>(nameof(ConnectionType));
    public override string? AndroidId => ReadValue<string>(nameof(AndroidId));
    public override string? LocaleCode => ReadValue<string>(nameof(LocaleCode));
    public override string? OperatingSystem => ReadValue<string>(nameof(OperatingSystem));
    public override string? Manufacturer => ReadValue<string>(nameof(Manufacturer));
    public override string? DeviceModel => ReadValue<string>(nameof(DeviceModel));
    public override string? DeviceName => ReadValue<string>(nameof(DeviceName));

    public override FormFactor FormFactor => ReadValue<bool>("IsTablet") ? FormFactor.Tablet : FormFactor.Phone;
    public override ClientId ClientId => IsAmazon ? ClientId.Kindle : base.ClientId;
    public override Platform Platform => IsAmazon ? Platform.Amazon : Platform.Android;

    public override double DeviceMemoryMB => ReadValue<double>(nameof(DeviceMemoryMB));
    public override double CurrentMemoryMB => ReadValue<double>(nameof(CurrentMemoryMB));
    public override double RemainingMemoryMB => ReadValue<double>(nameof(RemainingMemoryMB));
    public override int ScreenHeight => (int)ReadValue<double>(nameof(ScreenHeight));
    public override int ScreenWidth => (int)ReadValue<double>(nameof(ScreenWidth));
    public override double ScreenDpi => ReadValue<double>(nameof(ScreenDpi));

    bool IsAmazon => Manufacturer?.Contains("amazon", StringComparison.OrdinalIgnoreCase) ?? false;

    static TriState StateOf(bool value) => value ? TriState.True : TriState.False;

    /// <summary>Calls the Java method for a value. It returns an object with a field for each type of value, and one for the text of an exception.</summary>
    static T? ReadValue<T>(string value)
    {
        var operation = operationPrefix + value;
        var answer = Java.CallStatic<object>(JavaClass, operation)!;
        if (Java.Get<string>(answer, "exceptionString") is { Length: > 0 } exception)
            Log<DeviceInfoVesselAndroid>.Error("Exception in Java method {0}\n{1}", operation, exception);
        return Java.Get<T>(answer, typeof(T) == typeof(bool) ? "boolResult" : typeof(T) == typeof(double) ? "doubleResult" : "stringResult");
    }

    bool HasAdvertisingId(string property)
    {
        var google = Java.CallStatic<object>(GoogleJavaClass, "getInstance")!;
        if (Java.Call<int>(google, "isGooglePlayServicesAvailable", Java.Activity) == googleSuccess) return ClientId is not ClientId.Kindle;

        Log<DeviceInfoVesselAndroid>.Info(property + " called while Google Play Services are not available.");
        return false;
    }

    static bool IsWritable(string directory)
    {
        var file = Path.Combine(directory, "ec4b297d59178d25616a06de5d8aa5ed.txt");
        try
        {
            Directory.CreateDirectory(directory);
            File.WriteAllText(file, "test");
            File.Delete(file);
            return true;
        }
        catch (Exception) { return false; }
    }
}
