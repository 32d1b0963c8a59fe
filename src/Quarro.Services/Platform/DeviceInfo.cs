using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Platform;

/// <summary>
/// What the kit knows about the device. Never fails: where the device has no answer, a line in the log says so and a fallback is
/// given. What cannot change while the program runs is asked for once.
/// </summary>
public static class DeviceInfo
{
    /// <summary>The fallback of every text.</summary>
    public const string UnknownValue = nameof(TriState.Unknown);

    /// <summary>The advertising id of people who do not want one.</summary>
    public const string ZeroedIDFA = "00000000-0000-0000-0000-000000000000";

    const string isNull = "returned null.";
    const string isNullOrEmpty = "returned null or empty value.";
    const string isNoValue = "returned no value.";
    const string isNegative = "returned negative value.";

    static readonly Lock lockObject = new();
    static DeviceInfoBase? instance;
    static DeviceInfoCache cache = new();
    static bool? overrideIsTablet;

    /// <summary>Whether this thread has set the device information up.</summary>
    [field: ThreadStatic]
    public static bool IsAuthoritativeThread { get; private set; }

    /// <summary>Who answers; chosen at the first question.</summary>
    public static DeviceInfoBase BaseInstance => instance ??= Choose();

    /// <summary>Makes every device a tablet (true) or a phone (false).</summary>
    public static bool? OverrideIsTablet
    {
        get { lock (lockObject) return overrideIsTablet; }
        set
        {
            lock (lockObject) overrideIsTablet = value;
            cache.FormFactor = FormFactor.NoValue;
            Log<DeviceInfoLog>.Trace("{0}.OverrideIsTablet set to {1}.", Provider, value);
        }
    }

    public static string PersistentDataPath =>
        cache.PersistentDataPath ??= Ask(nameof(PersistentDataPath), static d => d.PersistentDataPath, static v => v is null ? isNull : null, out var path) ? path! : "";

    public static string DeviceUniqueIdentifier =>
        cache.DeviceUniqueIdentifier ??= NeverEmpty(nameof(DeviceUniqueIdentifier), static d => d.DeviceUniqueIdentifier);

    public static string CarrierName => Text(ref cache.CarrierName, nameof(CarrierName), static d => d.CarrierName);
    public static string AndroidId => Text(ref cache.AndroidId, nameof(AndroidId), static d => d.AndroidId);
    public static string OperatingSystem => Text(ref cache.OperatingSystem, nameof(OperatingSystem), static d => d.OperatingSystem);
    public static string Manufacturer => Text(ref cache.Manufacturer, nameof(Manufacturer), static d => d.Manufacturer);
    public static string DeviceModel => Text(ref cache.DeviceModel, nameof(DeviceModel), static d => d.DeviceModel);

    public static string ConnectionType => NeverEmpty(nameof(ConnectionType), static d => d.ConnectionType);
    public static string LocaleCode => NeverEmpty(nameof(LocaleCode), static d => d.LocaleCode);
    public static string TimeZone => NeverEmpty(nameof(TimeZone), static d => d.TimeZone);

    public static string GoogleAdvertisingId => Text(nameof(GoogleAdvertisingId), static d => d.GoogleAdvertisingId);
    public static string DeviceName => Text(nameof(DeviceName), static d => d.DeviceName);

    public static TriState AreRemoteNotificationsEnabled => State(nameof(AreRemoteNotificationsEnabled), static d => d.AreRemoteNotificationsEnabled);
    public static TriState AreNotificationsDisplayed => State(nameof(AreNotificationsDisplayed), static d => d.AreNotificationsDisplayed);
    public static TriState IsAdTrackingEnabled => State(nameof(IsAdTrackingEnabled), static d => d.IsAdTrackingEnabled);

    public static FormFactor FormFactor
    {
        get
        {
            if (OverrideIsTablet is { } isTablet) cache.FormFactor = isTablet ? FormFactor.Tablet : FormFactor.Phone;
            return Kind(ref cache.FormFactor, FormFactor.NoValue, FormFactor.Unknown, nameof(FormFactor), static d => d.FormFactor);
        }
    }

    public static ClientId ClientId => Kind(ref cache.ClientId, ClientId.NoValue, ClientId.Unknown, nameof(ClientId), static d => d.ClientId);

    public static Platform Platform => Kind(ref cache.Platform, Platform.NoValue, Platform.Unknown, nameof(Platform), static d => d.Platform);

    public static Version? OperatingSystemVersion =>
        cache.OperatingSystemVersion ??= Ask(nameof(OperatingSystemVersion), static d => d.OperatingSystemVersion, static v => v is null ? isNull : null, out var version) ? version : null;

    public static double DeviceMemoryMB
    {
        get
        {
            if (cache.DeviceMemoryMB < 0 && Ask(nameof(DeviceMemoryMB), static d => d.DeviceMemoryMB, Negative, out var memory))
                cache.DeviceMemoryMB = (float)memory;
            return Math.Max(0, cache.DeviceMemoryMB);
        }
    }

    public static double CurrentMemoryMB => Ask(nameof(CurrentMemoryMB), static d => d.CurrentMemoryMB, Negative, out var memory) ? memory : 0;
    public static double RemainingMemoryMB => Ask(nameof(RemainingMemoryMB), static d => d.RemainingMemoryMB, null, out var memory) ? memory : 0;

    public static int ScreenWidth => (int)Measure(ref cache.ScreenWidth, nameof(ScreenWidth), static d => d.ScreenWidth);
    public static int ScreenHeight => (int)Measure(ref cache.ScreenHeight, nameof(ScreenHeight), static d => d.ScreenHeight);
    public static double ScreenDpi => Measure(ref cache.ScreenDpi, nameof(ScreenDpi), static d => d.ScreenDpi);

    /// <summary>Has another provider answer from now on.</summary>
    public static void InitializeWithCustomImplementation(DeviceInfoBase newValue)
    {
        if (!Preconditions.NotNull(newValue, "newValue")) return;

        MarkAuthoritativeThread();
        instance = newValue;
        ClearCache();
        Log<DeviceInfoLog>.Trace("DeviceInfo instance initialized as: {0}.", Provider);
    }

    public static void Reset()
    {
        instance = null;
        ClearCache();
    }

    public static void ClearCache() => cache = new();

    public static void MarkAuthoritativeThread() => IsAuthoritativeThread = true;

    /// <summary>Settles what storage depends on, before there is any.</summary>
    public static void InitCachedValues() => _ = (PersistentDataPath, DeviceUniqueIdentifier, ScreenWidth, ScreenHeight, ScreenDpi);

    static Type Provider => BaseInstance.GetType();

    static DeviceInfoBase Choose()
    {
        const string android = "Quarro.Core.Platform.DeviceInfoVesselAndroid";

        MarkAuthoritativeThread();
        if (!ReflectionHelper.TryResolve<DeviceInfoBase>(android, out var chosen))
        {
            Log<DeviceInfoLog>.Error($"Attempt to reflect {android} failed.  Returning DeviceInfoDefault.");
            chosen = new DeviceInfoDefault();
        }
        Log<DeviceInfoLog>.Trace("DeviceInfo instance created: {0}.", chosen.GetType());
        if (chosen is DeviceInfoDefault)
            Log<DeviceInfoLog>.Error("Running on an unrecognized platform for DeviceInfo.  Using the default implementation; some values returned by DeviceInfo will be inaccurate.");
        return chosen;
    }

    /// <summary>Asks the provider. False when it fails, or when there is something to say against its answer.</summary>
    static bool Ask<T>(string name, Func<DeviceInfoBase, T> question, Func<T, string?>? objection, out T? answer)
    {
        try
        {
            answer = question(BaseInstance);
            if (objection?.Invoke(answer) is { } said)
            {
                Log<DeviceInfoLog>.Error("{0}.{1} {2}", Provider, name, said);
                return false;
            }
            if (name is not nameof(DeviceName))   // people call their phones by their own names
                Log<DeviceInfoLog>.Trace("{0}.{1} returned {2}.", Provider, name, answer);
            return true;
        }
        catch (Exception e)
        {
            Log<DeviceInfoLog>.Error(e, "{0}.{1} failed.", Provider, name);
            answer = default;
            return false;
        }
    }

    static string? Negative(double value) => value < 0 ? isNegative : null;

    static string Text(string name, Func<DeviceInfoBase, string?> question) =>
        Ask(name, question, static v => v is null ? isNull : null, out var text) ? text! : UnknownValue;

    static string NeverEmpty(string name, Func<DeviceInfoBase, string?> question) =>
        Ask(name, question, static v => string.IsNullOrEmpty(v) ? isNullOrEmpty : null, out var text) ? text! : UnknownValue;

    static string Text(ref string? cached, string name, Func<DeviceInfoBase, string?> question) =>
        Known(name, cached) ?? (Ask(name, question, static v => v is null ? isNull : null, out var text) ? cached = text! : UnknownValue);

    static T? Known<T>(string name, T? cached)
    {
        if (cached is not null) Log<DeviceInfoLog>.Trace("{0}.{1} {2} cached.", Provider, name, cached);
        return cached;
    }

    static TriState State(string name, Func<DeviceInfoBase, TriState> question) => Ask(name, question, null, out var state) ? state : TriState.Unknown;

    static T Kind<T>(ref T cached, T noValue, T unknown, string name, Func<DeviceInfoBase, T> question) where T : struct, Enum
    {
        if (!EqualityComparer<T>.Default.Equals(cached, noValue)) return Known(name, cached);
        return Ask(name, question, v => EqualityComparer<T>.Default.Equals(v, noValue) ? isNoValue : null, out var kind) ? cached = kind : unknown;
    }

    /// <summary>A window may not be there yet, so a size of 0 is asked for again.</summary>
    static double Measure(ref double cached, string name, Func<DeviceInfoBase, double> question)
    {
        if (cached <= 0) cached = Ask(name, question, Negative, out var size) ? size : 0;
        return cached;
    }

    /// <summary>What has been asked for so far.</summary>
    sealed class DeviceInfoCache
    {
        public string? PersistentDataPath, CarrierName, AndroidId, OperatingSystem, Manufacturer, DeviceModel, DeviceUniqueIdentifier;
        public FormFactor FormFactor = FormFactor.NoValue;
        public ClientId ClientId = ClientId.NoValue;
        public Platform Platform = Platform.NoValue;
        public Version? OperatingSystemVersion;
        public float DeviceMemoryMB = -1;
        public double ScreenDpi, ScreenWidth, ScreenHeight;
    }
}

/// <summary>Names the logger of <see cref="DeviceInfo"/>.</summary>
public sealed class DeviceInfoLog;
