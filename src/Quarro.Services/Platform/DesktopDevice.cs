/*
 * Answers device queries on a desktop with constants or with values from the runtime, Device and
 * DeviceInfo. Most methods wrap their value in an Answer, whose field depends on the kind of
 * value: text, truth value or number. The nested classes stand in for the few Android objects that
 * callers ask for a data folder or for Google Play services.
 */
using System.Globalization;
using System.Runtime.InteropServices;
using Vessel;

namespace Quarro.Core.Platform;

/// <summary>On desktop computers, replaces the maker's Java class that reads device information on phones.</summary>
static class DesktopDevice
{
    /// <summary>
    /// A new Answer has boolResult false, so this means "not enabled". The tracking and tablet
    /// queries below answer no in the same way.
    /// </summary>
    public static Answer Quarro_Core_Platform_AreRemoteNotificationsEnabled() => new();
    /// <summary>
    /// Answers with the text "False", not with boolResult, unlike the query above.
    /// </summary>
    public static Answer Quarro_Core_Platform_AreNotificationsDisplayed() => new() { stringResult = "False" };
    public static Answer Quarro_Core_Platform_CarrierName() => new() { stringResult = "" };
    public static Answer Quarro_Core_Platform_ConnectionType() => new() { stringResult = "wifi" };
    public static Answer Quarro_Core_Platform_IsAdTrackingEnabled() => new();
    /// <summary>
    /// Uses the identifier of DeviceInfo, so both report the same device. That property must
    /// therefore not be derived from this method, or the two would call each other endlessly.
    /// </summary>
    public static Answer Quarro_Core_Platform_AndroidId() => new() { stringResult = DeviceInfo.DeviceUniqueIdentifier };
    public static Answer Quarro_Core_Platform_GoogleAdvertisingId() => new() { stringResult = DeviceInfo.ZeroedIDFA };
    /// <summary>
    /// The invariant culture has an empty name; "en-US" replaces it.
    /// </summary>
    public static Answer Quarro_Core_Platform_LocaleCode() => new() { stringResult = CultureInfo.CurrentCulture.Name is { Length: > 0 } name ? name : "en-US" };
    /// <summary>
    /// Returns the bare text, not an Answer.
    /// </summary>
    public static string Quarro_Core_Platform_TimeZone() => TimeZoneInfo.Local.Id;
    public static Answer Quarro_Core_Platform_IsTablet() => new();
    public static Answer Quarro_Core_Platform_OperatingSystem() => new() { stringResult = RuntimeInformation.OSDescription };
    public static Answer Quarro_Core_Platform_Manufacturer() => new() { stringResult = "Desktop" };
    /// <summary>
    /// The architecture of the system, such as X64, even if the process itself runs under another
    /// one.
    /// </summary>
    public static Answer Quarro_Core_Platform_DeviceModel() => new() { stringResult = RuntimeInformation.OSArchitecture.ToString() };
    public static Answer Quarro_Core_Platform_DeviceName() => new() { stringResult = "Desktop" };   // the computer's real name is private
    public static Answer Quarro_Core_Platform_DeviceMemoryMB() => new() { doubleResult = Device.MemoryMB };
    /// <summary>
    /// The working set is in bytes: 536,870,912 / 1024 / 1024 gives 512.
    /// </summary>
    public static Answer Quarro_Core_Platform_CurrentMemoryMB() => new() { doubleResult = Environment.WorkingSet / 1024.0 / 1024.0 };
    /// <summary>
    /// Subtracts only this process's memory, not that of other programs: 8192 in total with 512 in
    /// use gives 7680.
    /// </summary>
    public static Answer Quarro_Core_Platform_RemainingMemoryMB() => new() { doubleResult = Device.MemoryMB - Environment.WorkingSet / 1024.0 / 1024.0 };
    public static Answer Quarro_Core_Platform_ScreenHeight() => new() { doubleResult = Device.ScreenHeight };
    public static Answer Quarro_Core_Platform_ScreenWidth() => new() { doubleResult = Device.ScreenWidth };
    public static Answer Quarro_Core_Platform_ScreenDpi() => new() { doubleResult = Device.ScreenDpi };

    /// <summary>
    /// Only the field that fits the query is filled; the others keep their defaults.
    /// </summary>
    public sealed class Answer
    {
        public string exceptionString = "";
        public string? stringResult;
        public bool boolResult;
        public double doubleResult;
    }

    /// <summary>Replaces the Android activity.</summary>
    public sealed class Activity
    {
        public Folder getFilesDir() => new();
        /// <summary>
        /// Returns itself, so getFilesDir works on the activity and on its context alike.
        /// </summary>
        public Activity getApplicationContext() => this;
    }

    public sealed class Folder
    {
        public string getAbsolutePath() => Device.DataPath;
    }

    /// <summary>Replaces the class that looks for Google Play services. A desktop has none.</summary>
    public sealed class Google
    {
        const int serviceMissing = 1;

        public static Google getInstance() => new();
        /// <summary>
        /// The argument is ignored; the answer is the same for any activity.
        /// </summary>
        public int isGooglePlayServicesAvailable(object activity) => serviceMissing;
    }
}
