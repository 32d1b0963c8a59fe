using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics.Adapters;
using TrackServiceBase = Quarro.Qdk.Services.Track.TrackServiceBase;

namespace Quarro.Metrics.Analytics;

/// <summary>The state that the parts of analytics share: settings, services, the clock and the current session.</summary>
public sealed class SharedState : IDisposable
{
    readonly TimeProvider clock = TimeUtil.Clock;
    readonly long startTime = TimeUtil.Clock.GetTimestamp();

    public SharedState(AnalyticsSettings settings, TrackServiceBase trackService, PreferencesBase preferences)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(trackService, "trackService");
        checks.NotNull(preferences, "preferences");
        if (!checks.IsSuccessful) return;

        Settings = settings;
        TrackService = trackService;
        Preferences = preferences;
        CachedDeviceModel = DeviceInfo.DeviceModel;
        CachedClientId = DeviceInfo.ClientId;
        CachedDeviceMemoryMB = DeviceInfo.DeviceMemoryMB;
        CachedCarrierName = DeviceInfo.CarrierName;
    }

    /// <summary>Whether this class logs errors.</summary>
    public bool EnableLoggerError { get; set; } = true;

    public AnalyticsSettings Settings { get; } = null!;
    public TrackServiceBase TrackService { get; } = null!;
    public PreferencesBase Preferences { get; } = null!;

    public string? CachedDeviceModel { get; }
    public ClientId CachedClientId { get; }
    public double CachedDeviceMemoryMB { get; }
    public string? CachedCarrierName { get; }

    public bool IsOffline { get; set; }

    /// <summary>The id of the current session; null if there is none.</summary>
    public string? SessionId { get; set; }

    /// <summary>Whether the game is running.</summary>
    public bool HasStarted { get; set; }

    public GamePhase CurrentGamePhase { get; set; }

    /// <summary>A text by which the game distinguishes measurements of the same phase; never null.</summary>
    [AllowNull]
    public string CurrentUserData { get; set => field = value ?? ""; } = "";

    /// <summary>Replaces the kit's clock; null uses that clock.</summary>
    public Func<DateTime>? UtcNowFunction { get; set; }

    public DateTime UtcNow => UtcNowFunction?.Invoke() ?? TimeUtil.CurrentDateTime();

    /// <summary>The time for measuring durations within this run, which does not jump when the system clock is changed.</summary>
    public TimeSpan Elapsed => UtcNowFunction is { } now ? now() - DateTime.UnixEpoch : clock.GetElapsedTime(startTime);

    public LogServiceBase? LogServiceFacade => Settings.LogServiceFacade;

    public bool CheckStarted(string methodName)
    {
        if (!HasStarted && EnableLoggerError) Log<SharedState>.Error("{0}() has been called before OnAppStarted().", methodName);
        return HasStarted;
    }

    public void LogError(string errorText)
    {
        if (EnableLoggerError) Log<SharedState>.Error(errorText);
    }

    public void LogError(string errorText, object?[] parameters)
    {
        if (EnableLoggerError) Log<SharedState>.ErrorParams(errorText, parameters);
    }

    /// <summary>Returns the name of a phase in reports.</summary>
    public static string GetCurrentGamePhase(GamePhase phase, string? userData) => string.IsNullOrEmpty(userData) ? phase.ToString() : $"{phase}-{userData}";

    public void FillBuilder(LogBuilderBase builder) => FillBuilder(builder, CurrentGamePhase, CurrentUserData);

    /// <summary>Sets all data of a measurement except its category and values.</summary>
    public void FillBuilder(LogBuilderBase builder, GamePhase gamePhase, string? userData)
    {
        builder.GamePhase = GetCurrentGamePhase(gamePhase, userData);
        builder.AppVersion = Settings.AppVersion;
        builder.MemoryUsageMB = DeviceInfo.CurrentMemoryMB;
        builder.SessionId = SessionId;
        builder.DeviceModel = CachedDeviceModel;
        builder.ClientId = CachedClientId;
        builder.DeviceMemoryMB = CachedDeviceMemoryMB;
        builder.CarrierName = CachedCarrierName;
    }

    public void Dispose() { }
}
