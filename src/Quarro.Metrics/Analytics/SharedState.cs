using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics.Adapters;
using TrackServiceBase = Quarro.Qdk.Services.Track.TrackServiceBase;

namespace Quarro.Metrics.Analytics;

/// <summary>What the parts of analytics have in common: settings, ways out, the clock, and how the session stands.</summary>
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

        (Settings, TrackService, Preferences) = (settings, trackService, preferences);
        (CachedDeviceModel, CachedClientId) = (DeviceInfo.DeviceModel, DeviceInfo.ClientId);
        (CachedDeviceMemoryMB, CachedCarrierName) = (DeviceInfo.DeviceMemoryMB, DeviceInfo.CarrierName);
    }

    /// <summary>Whether what goes wrong here is logged.</summary>
    public bool EnableLoggerError { get; set; } = true;

    public AnalyticsSettings Settings { get; } = null!;
    public TrackServiceBase TrackService { get; } = null!;
    public PreferencesBase Preferences { get; } = null!;

    public string? CachedDeviceModel { get; }
    public ClientId CachedClientId { get; }
    public double CachedDeviceMemoryMB { get; }
    public string? CachedCarrierName { get; }

    public bool IsOffline { get; set; }

    /// <summary>Null when there is no session.</summary>
    public string? SessionId { get; set; }

    /// <summary>Whether the game runs.</summary>
    public bool HasStarted { get; set; }

    public GamePhase CurrentGamePhase { get; set; }

    /// <summary>Whatever the game wants to tell phases apart by; never null.</summary>
    [AllowNull]
    public string CurrentUserData { get; set => field = value ?? ""; } = "";

    /// <summary>Tells the time in place of the kit's clock.</summary>
    public Func<DateTime>? UtcNowFunction { get; set; }

    public DateTime UtcNow => UtcNowFunction?.Invoke() ?? TimeUtil.CurrentDateTime();

    /// <summary>For spans within this run: goes on evenly when somebody sets the clock.</summary>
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

    /// <summary>How reports name a phase.</summary>
    public static string GetCurrentGamePhase(GamePhase phase, string? userData) => string.IsNullOrEmpty(userData) ? phase.ToString() : $"{phase}-{userData}";

    public void FillBuilder(LogBuilderBase builder) => FillBuilder(builder, CurrentGamePhase, CurrentUserData);

    /// <summary>Fills in all but what the measurement is about.</summary>
    public void FillBuilder(LogBuilderBase builder, GamePhase gamePhase, string? userData)
    {
        (builder.GamePhase, builder.AppVersion) = (GetCurrentGamePhase(gamePhase, userData), Settings.AppVersion);
        (builder.MemoryUsageMB, builder.SessionId) = (DeviceInfo.CurrentMemoryMB, SessionId);
        (builder.DeviceModel, builder.ClientId) = (CachedDeviceModel, CachedClientId);
        (builder.DeviceMemoryMB, builder.CarrierName) = (CachedDeviceMemoryMB, CachedCarrierName);
    }

    public void Dispose() { }
}
