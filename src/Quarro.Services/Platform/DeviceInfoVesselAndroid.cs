using Quarro.Core.QLogger;
using Vessel;

namespace Quarro.Core.Platform;

/// <summary>An Android device, asked through the maker's Java class; or whatever stands in for it.</summary>
public sealed class DeviceInfoVesselAndroid : DeviceInfoVesselCommon
{
    /// <summary>The maker's Java class: one static operation a value.</summary>
    public const string JavaClass = "com.quarro.core.platform.DeviceInfo";

    public const string GoogleJavaClass = "com.google.android.gms.common.GoogleApiAvailability";

    const string operationPrefix = "Quarro_Core_Platform_";
    const int googleSuccess = 0;

    public override string? PersistentDataPath
    {
        get
        {
            var ours = base.PersistentDataPath!;
            if (IsWritable(ours)) return ours;

            var files = Java.Call<string>(Java.Call<object>(Java.Activity, "getFilesDir")!, "getAbsolutePath");
            if (string.IsNullOrEmpty(files))
            {
                Log<DeviceInfoVesselAndroid>.Warn("getFilesDir().getAbsolutePath() return null or empty.  Using {0}", ours);
                return ours;
            }
            if (IsWritable(files))
            {
                Log<DeviceInfoVesselAndroid>.Info("Using the internal file directory for DeviceInfo.PersistentDataPath: {0}", files);
                return files;
            }
            Log<DeviceInfoVesselAndroid>.Warn("Neither directory can be written.  Using {0}", ours);
            return ours;
        }
    }

    public override TriState AreRemoteNotificationsEnabled => StateOf(Ask<bool>(nameof(AreRemoteNotificationsEnabled)));

    public override TriState AreNotificationsDisplayed => Ask<string>(nameof(AreNotificationsDisplayed))?.ToUpperInvariant() switch
    {
        "TRUE" => TriState.True,
        "FALSE" => TriState.False,
        _ => TriState.Unknown,
    };

    public override TriState IsAdTrackingEnabled =>
        HasAdvertisingId(nameof(IsAdTrackingEnabled)) ? StateOf(Ask<bool>(nameof(IsAdTrackingEnabled))) : TriState.False;

    public override string? GoogleAdvertisingId =>
        HasAdvertisingId(nameof(GoogleAdvertisingId)) ? Ask<string>(nameof(GoogleAdvertisingId)) : DeviceInfo.UnknownValue;

    public override string? TimeZone =>
        Java.CallStatic<string>(JavaClass, operationPrefix + nameof(TimeZone)) is { Length: > 0 } zone ? zone : DeviceInfo.UnknownValue;

    public override string? CarrierName => Ask<string>(nameof(CarrierName));
    public override string? ConnectionType => Ask<string>(nameof(ConnectionType));
    public override string? AndroidId => Ask<string>(nameof(AndroidId));
    public override string? LocaleCode => Ask<string>(nameof(LocaleCode));
    public override string? OperatingSystem => Ask<string>(nameof(OperatingSystem));
    public override string? Manufacturer => Ask<string>(nameof(Manufacturer));
    public override string? DeviceModel => Ask<string>(nameof(DeviceModel));
    public override string? DeviceName => Ask<string>(nameof(DeviceName));

    public override FormFactor FormFactor => Ask<bool>("IsTablet") ? FormFactor.Tablet : FormFactor.Phone;
    public override ClientId ClientId => IsAmazon ? ClientId.Kindle : base.ClientId;
    public override Platform Platform => IsAmazon ? Platform.Amazon : Platform.Android;

    public override double DeviceMemoryMB => Ask<double>(nameof(DeviceMemoryMB));
    public override double CurrentMemoryMB => Ask<double>(nameof(CurrentMemoryMB));
    public override double RemainingMemoryMB => Ask<double>(nameof(RemainingMemoryMB));
    public override int ScreenHeight => (int)Ask<double>(nameof(ScreenHeight));
    public override int ScreenWidth => (int)Ask<double>(nameof(ScreenWidth));
    public override double ScreenDpi => Ask<double>(nameof(ScreenDpi));

    bool IsAmazon => Manufacturer?.Contains("amazon", StringComparison.OrdinalIgnoreCase) ?? false;

    static TriState StateOf(bool value) => value ? TriState.True : TriState.False;

    /// <summary>The answer is an object with a field for each kind of value, and one for what went wrong.</summary>
    static T? Ask<T>(string value)
    {
        var operation = operationPrefix + value;
        var answer = Java.CallStatic<object>(JavaClass, operation)!;
        if (Java.Get<string>(answer, "exceptionString") is { Length: > 0 } exception)
            Log<DeviceInfoVesselAndroid>.Error("Exception in Java method {0}\n{1}", operation, exception);
        return Java.Get<T>(answer, typeof(T) == typeof(bool) ? "boolResult" : typeof(T) == typeof(double) ? "doubleResult" : "stringResult");
    }

    bool HasAdvertisingId(string askedFor)
    {
        var google = Java.CallStatic<object>(GoogleJavaClass, "getInstance")!;
        if (Java.Call<int>(google, "isGooglePlayServicesAvailable", Java.Activity) == googleSuccess) return ClientId is not ClientId.Kindle;

        Log<DeviceInfoVesselAndroid>.Info(askedFor + " called while Google Play Services are not available.");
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
