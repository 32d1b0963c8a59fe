/*
 * Serves device values from a cache, or reads them through one replaceable DeviceInfoBase. A
 * property first looks in the cache; if the value is missing, a helper calls TryRead, which asks
 * BaseInstance, checks the answer and logs the outcome. The instance is chosen by reflection at
 * the first access, unless InitializeWithCustomImplementation has supplied one. Replacing or
 * resetting the instance also discards the cache, so values of two providers do not mix.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Core.Platform;

/// <summary>
/// Returns information about the device for the whole kit. Never throws: if a value is not available, that is logged, and a fallback is
/// returned. Values that cannot change while the program runs are cached.
/// </summary>
public static class DeviceInfo
{
    /// <summary>The fallback for all texts.</summary>
    public const string UnknownValue = nameof(TriState.Unknown);

    /// <summary>The advertising id of users who do not want one.</summary>
    public const string ZeroedIDFA = "00000000-0000-0000-0000-000000000000";

    const string isNull = "returned null.";
    const string isNullOrEmpty = "returned null or empty value.";
    const string isNoValue = "returned no value.";
    const string isNegative = "returned negative value.";

    /// <summary>
    /// Guards only the override. A bool? consists of a flag and a value, which another thread could
    /// otherwise see half changed.
    /// </summary>
    static readonly Lock lockObject = new();
    /// <summary>
    /// Null until the first access and again after Reset; the next access then chooses anew.
    /// </summary>
    static DeviceInfoBase? instance;
    static DeviceInfoCache cache = new();
    /// <summary>
    /// Kept outside the cache, so it survives ClearCache and Reset.
    /// </summary>
    static bool? overrideIsTablet;

    /// <summary>Whether this thread has initialised the device information.</summary>
    [field: ThreadStatic]
    public static bool IsAuthoritativeThread { get; private set; }

    /// <summary>The object that reads the values; chosen at the first access.</summary>
    public static DeviceInfoBase BaseInstance => instance ??= Choose();

    /// <summary>Overrides the form factor: true for a tablet, false for a phone, null for the real one.</summary>
    public static bool? OverrideIsTablet
    {
        get { lock (lockObject) return overrideIsTablet; }
        set
        {
            lock (lockObject) overrideIsTablet = value;
            // Forgets the form factor that an earlier override left in the cache. Without this,
            // going from true to null would still report a tablet instead of asking the device.
            cache.FormFactor = FormFactor.NoValue;
            Log<DeviceInfoLog>.Trace("{0}.OverrideIsTablet set to {1}.", Provider, value);
        }
    }

    /// <summary>
    /// Falls back to an empty text, not to Unknown. The fallback is cached as well, so a failed
    /// read is not repeated until the cache is cleared.
    /// </summary>
    public static string PersistentDataPath =>
        cache.PersistentDataPath ??= TryRead(nameof(PersistentDataPath), static d => d.PersistentDataPath, static v => v is null ? isNull : null, out var path) ? path! : "";

    /// <summary>
    /// The fallback is cached too: after a failed read the identifier stays Unknown until the cache
    /// is cleared, rather than changing in mid-run.
    /// </summary>
    public static string DeviceUniqueIdentifier =>
        cache.DeviceUniqueIdentifier ??= ReadNonEmptyText(nameof(DeviceUniqueIdentifier), static d => d.DeviceUniqueIdentifier);

    /// <summary>
    /// For these cached texts, only a successful read is stored; after a failure the next access
    /// tries again. An empty text counts as a success.
    /// </summary>
    public static string CarrierName => ReadText(ref cache.CarrierName, nameof(CarrierName), static d => d.CarrierName);
    public static string AndroidId => ReadText(ref cache.AndroidId, nameof(AndroidId), static d => d.AndroidId);
    public static string OperatingSystem => ReadText(ref cache.OperatingSystem, nameof(OperatingSystem), static d => d.OperatingSystem);
    public static string Manufacturer => ReadText(ref cache.Manufacturer, nameof(Manufacturer), static d => d.Manufacturer);
    public static string DeviceModel => ReadText(ref cache.DeviceModel, nameof(DeviceModel), static d => d.DeviceModel);

    /// <summary>
    /// These can change while the program runs, so each access reads them again. An empty text
    /// counts as a failure and becomes Unknown.
    /// </summary>
    public static string ConnectionType => ReadNonEmptyText(nameof(ConnectionType), static d => d.ConnectionType);
    public static string LocaleCode => ReadNonEmptyText(nameof(LocaleCode), static d => d.LocaleCode);
    public static string TimeZone => ReadNonEmptyText(nameof(TimeZone), static d => d.TimeZone);

    /// <summary>
    /// Read at each access as well, but an empty text is passed on as it is.
    /// </summary>
    public static string GoogleAdvertisingId => ReadText(nameof(GoogleAdvertisingId), static d => d.GoogleAdvertisingId);
    public static string DeviceName => ReadText(nameof(DeviceName), static d => d.DeviceName);

    public static TriState AreRemoteNotificationsEnabled => ReadTriState(nameof(AreRemoteNotificationsEnabled), static d => d.AreRemoteNotificationsEnabled);
    public static TriState AreNotificationsDisplayed => ReadTriState(nameof(AreNotificationsDisplayed), static d => d.AreNotificationsDisplayed);
    public static TriState IsAdTrackingEnabled => ReadTriState(nameof(IsAdTrackingEnabled), static d => d.IsAdTrackingEnabled);

    public static FormFactor FormFactor
    {
        get
        {
            // The override is written to the cache, where ReadEnum finds it and returns it without
            // asking the device.
            if (OverrideIsTablet is { } isTablet) cache.FormFactor = isTablet ? FormFactor.Tablet : FormFactor.Phone;
            return ReadEnum(ref cache.FormFactor, FormFactor.NoValue, FormFactor.Unknown, nameof(FormFactor), static d => d.FormFactor);
        }
    }

    public static ClientId ClientId => ReadEnum(ref cache.ClientId, ClientId.NoValue, ClientId.Unknown, nameof(ClientId), static d => d.ClientId);

    public static Platform Platform => ReadEnum(ref cache.Platform, Platform.NoValue, Platform.Unknown, nameof(Platform), static d => d.Platform);

    /// <summary>
    /// After a failure the result is null, which also means "not read yet", so the next access
    /// tries again.
    /// </summary>
    public static Version? OperatingSystemVersion =>
        cache.OperatingSystemVersion ??= TryRead(nameof(OperatingSystemVersion), static d => d.OperatingSystemVersion, static v => v is null ? isNull : null, out var version) ? version : null;

    public static double DeviceMemoryMB
    {
        get
        {
            // A negative cache means "not read yet"; 0 is a valid, cached answer. After a failure
            // the -1 remains, so the next access reads again.
            if (cache.DeviceMemoryMB < 0 && TryRead(nameof(DeviceMemoryMB), static d => d.DeviceMemoryMB, Negative, out var memory))
                cache.DeviceMemoryMB = (float)memory;
            // Turns the -1 of a failed read into 0 for the caller.
            return Math.Max(0, cache.DeviceMemoryMB);
        }
    }

    public static double CurrentMemoryMB => TryRead(nameof(CurrentMemoryMB), static d => d.CurrentMemoryMB, Negative, out var memory) ? memory : 0;
    /// <summary>
    /// Has no check for negative values: a provider that subtracts used from total memory may go
    /// below 0, and that result is returned unchanged.
    /// </summary>
    public static double RemainingMemoryMB => TryRead(nameof(RemainingMemoryMB), static d => d.RemainingMemoryMB, null, out var memory) ? memory : 0;

    /// <summary>
    /// The cast cuts off fractions: 1079.9 becomes 1079. The cache keeps the full value.
    /// </summary>
    public static int ScreenWidth => (int)ReadSize(ref cache.ScreenWidth, nameof(ScreenWidth), static d => d.ScreenWidth);
    public static int ScreenHeight => (int)ReadSize(ref cache.ScreenHeight, nameof(ScreenHeight), static d => d.ScreenHeight);
    public static double ScreenDpi => ReadSize(ref cache.ScreenDpi, nameof(ScreenDpi), static d => d.ScreenDpi);

    /// <summary>Replaces the object that reads the values.</summary>
    public static void InitializeWithCustomImplementation(DeviceInfoBase newValue)
    {
        // Null changes nothing: the old instance and its cache stay in use.
        if (!Preconditions.NotNull(newValue, "newValue")) return;

        MarkAuthoritativeThread();
        // Replaced before the cache is cleared. In the other order, another thread could fill the
        // new cache from the old instance in between.
        instance = newValue;
        ClearCache();
        Log<DeviceInfoLog>.Trace("DeviceInfo instance initialized as: {0}.", Provider);
    }

    public static void Reset()
    {
        instance = null;
        ClearCache();
    }

    /// <summary>
    /// Swaps the whole object instead of emptying its fields. A helper that already holds a
    /// reference to a field of the old cache then writes there, and not into the new one.
    /// </summary>
    public static void ClearCache() => cache = new();

    /// <summary>
    /// Marks only the calling thread; other threads still read false. No method of this class takes
    /// the mark back, not even Reset.
    /// </summary>
    public static void MarkAuthoritativeThread() => IsAuthoritativeThread = true;

    /// <summary>Reads and caches the values that storage depends on. Call it before any storage is created.</summary>
    public static void InitCachedValues() => _ = (PersistentDataPath, DeviceUniqueIdentifier, ScreenWidth, ScreenHeight, ScreenDpi);

    static Type Provider => BaseInstance.GetType();

    static DeviceInfoBase Choose()
    {
        const string android = "Quarro.Core.Platform.DeviceInfoVesselAndroid";

        MarkAuthoritativeThread();
        // The type is looked up by name, so this class needs no direct reference to it. If that
        // fails, the default implementation takes over and the program goes on.
        if (!ReflectionHelper.TryResolve<DeviceInfoBase>(android, out var chosen))
        {
            Log<DeviceInfoLog>.Error($"Attempt to reflect {android} failed.  Returning DeviceInfoDefault.");
            chosen = new DeviceInfoDefault();
        }
        // Uses the local object, not Provider: the instance is not stored yet, so Provider would
        // call this method again without end.
        Log<DeviceInfoLog>.Trace("DeviceInfo instance created: {0}.", chosen.GetType());
        if (chosen is DeviceInfoDefault)
            Log<DeviceInfoLog>.Error("Running on an unrecognized platform for DeviceInfo.  Using the default implementation; some values returned by DeviceInfo will be inaccurate.");
        return chosen;
    }

    /// <summary>Reads a value. If that throws or the value has a problem, logs it and returns false.</summary>
    static bool TryRead<T>(string name, Func<DeviceInfoBase, T> read, Func<T, string?>? findProblem, out T? answer)
    {
        try
        {
            answer = read(BaseInstance);
            // Without a check, any value is accepted. A rejected value stays in the out parameter,
            // so callers may use it only if the result is true.
            if (findProblem?.Invoke(answer) is { } problem)
            {
                Log<DeviceInfoLog>.Error("{0}.{1} {2}", Provider, name, problem);
                return false;
            }
            if (name is not nameof(DeviceName))   // phones often have the names of their owners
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

    /// <summary>
    /// Accepts 0, which is a valid amount and, for screen sizes, means "not known yet".
    /// </summary>
    static string? Negative(double value) => value < 0 ? isNegative : null;

    static string ReadText(string name, Func<DeviceInfoBase, string?> read) =>
        TryRead(name, read, static v => v is null ? isNull : null, out var text) ? text! : UnknownValue;

    static string ReadNonEmptyText(string name, Func<DeviceInfoBase, string?> read) =>
        TryRead(name, read, static v => string.IsNullOrEmpty(v) ? isNullOrEmpty : null, out var text) ? text! : UnknownValue;

    /// <summary>
    /// LogCached returns null if nothing is stored, and only then is the value read. The assignment
    /// stands in the success branch, so Unknown never enters the cache.
    /// </summary>
    static string ReadText(ref string? cached, string name, Func<DeviceInfoBase, string?> read) =>
        LogCached(name, cached) ?? (TryRead(name, read, static v => v is null ? isNull : null, out var text) ? cached = text! : UnknownValue);

    static T? LogCached<T>(string name, T? cached)
    {
        if (cached is not null) Log<DeviceInfoLog>.Trace("{0}.{1} {2} cached.", Provider, name, cached);
        return cached;
    }

    /// <summary>
    /// Needs no check, since the provider can itself answer Unknown, which is also the fallback
    /// after an exception.
    /// </summary>
    static TriState ReadTriState(string name, Func<DeviceInfoBase, TriState> read) => TryRead(name, read, null, out var state) ? state : TriState.Unknown;

    static T ReadEnum<T>(ref T cached, T noValue, T unknown, string name, Func<DeviceInfoBase, T> read) where T : struct, Enum
    {
        // NoValue marks an empty cache, so an answer of NoValue is rejected. Unknown is different:
        // as the provider's own answer it is cached, but as the fallback after a failure it is
        // only returned, and the next access reads again.
        if (!EqualityComparer<T>.Default.Equals(cached, noValue)) return LogCached(name, cached);
        return TryRead(name, read, v => EqualityComparer<T>.Default.Equals(v, noValue) ? isNoValue : null, out var kind) ? cached = kind : unknown;
    }

    /// <summary>Returns a cached size. A size of 0 is read again, since the window may not exist yet.</summary>
    static double ReadSize(ref double cached, string name, Func<DeviceInfoBase, double> read)
    {
        // A failed or negative read also stores 0, so it is repeated at the next access; once a
        // positive size is stored, it stays until the cache is cleared.
        if (cached <= 0) cached = TryRead(name, read, Negative, out var size) ? size : 0;
        return cached;
    }

    /// <summary>The values that have been read so far.</summary>
    sealed class DeviceInfoCache
    {
        /// <summary>
        /// Null marks a text that has not been read yet.
        /// </summary>
        public string? PersistentDataPath;
        public string? CarrierName;
        public string? AndroidId;
        public string? OperatingSystem;
        public string? Manufacturer;
        public string? DeviceModel;
        public string? DeviceUniqueIdentifier;
        public FormFactor FormFactor = FormFactor.NoValue;
        public ClientId ClientId = ClientId.NoValue;
        public Platform Platform = Platform.NoValue;
        public Version? OperatingSystemVersion;
        /// <summary>
        /// Starts at -1 because 0 is a valid answer here, whereas the sizes below start at 0, which
        /// makes ReadSize read them.
        /// </summary>
        public float DeviceMemoryMB = -1;
        public double ScreenDpi;
        public double ScreenWidth;
        public double ScreenHeight;
    }
}

/// <summary>The type under whose name <see cref="DeviceInfo"/> logs.</summary>
public sealed class DeviceInfoLog;
