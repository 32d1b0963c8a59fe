using System.Reflection;
using Quarro.Core.ErrorHandling;
using Quarro.Metrics.Analytics.Adapters;

namespace Quarro.Metrics.Analytics;

public enum Environment { Development, Sandbox, Production }

/// <summary>Determines what analytics reports, and how often. Created by its <see cref="Builder"/>.</summary>
public sealed class AnalyticsSettings
{
    readonly Builder values;

    AnalyticsSettings(Builder values) => this.values = values;

    public string? AppId => values.AppId;
    public string? AppVersion => values.AppVersion;

    /// <summary>Has no effect. Use <see cref="AnalyticsServiceBase.SetOfflineStatus"/> to set whether the player is offline.</summary>
    public bool IsOffline => values.IsOffline;

    public Environment Environment => values.Environment;

    /// <summary>Receives the events of analytics for user acquisition; null for none.</summary>
    public UserAcquisitionAdapterBase? UserAcquisitionAdapter => values.UserAcquisitionAdapter;

    /// <summary>The seconds for which the game had been loading before the service was created.</summary>
    public int ColdStartLoadTime => values.ColdStartLoadTime;

    /// <summary>Whether records that are not critical are sent when no listener of the sampler decides.</summary>
    public bool TrackNonCritical => values.TrackNonCritical;

    /// <summary>Whether the game was installed before it used analytics, so that no install is reported.</summary>
    public bool WasAlreadyInstalled => values.WasAlreadyInstalled;

    /// <summary>Receives the measurements; if null, they are sent as counts.</summary>
    public LogServiceBase? LogServiceFacade => values.LogServiceFacade;

    /// <summary>Whether telemetry also measures the calls of <see cref="LogServiceFacade"/>.</summary>
    public bool LogServiceAnalyticsRequired => values.LogServiceAnalyticsRequired;

    public Demographic? Demographic => values.Demographic;

    // ---- Sessions and records of the player ----

    public TimeSpan NewSessionAfterInactivityTimeSpan => values.NewSessionAfterInactivityTimeSpan;
    public TimeSpan AutoSaveEndSessionAfterTimeSpan => values.AutoSaveEndSessionAfterTimeSpan;
    public TimeSpan BetweenLanguageLogTimeSpan => values.BetweenLanguageLogTimeSpan;
    public TimeSpan BetweenDemographicLogTimeSpan => values.BetweenDemographicLogTimeSpan;
    public TimeSpan BetweenNotificationLogTimeSpan => values.BetweenNotificationLogTimeSpan;
    public TimeSpan BetweenVisitLogTimeSpan => values.BetweenVisitLogTimeSpan;

    // ---- Frame times ----

    /// <summary>The average frame time in milliseconds from which the game counts as slow.</summary>
    public float LowFrameRateInMs => values.LowFrameRateInMs;

    /// <summary>The factor by which the interval between reports grows with each report.</summary>
    public float FrameRateLimiterMultiplier => values.FrameRateLimiterMultiplier;

    public TimeSpan SendFpsToBackendForHighFrameRatesTimeSpan => values.SendFpsToBackendForHighFrameRatesTimeSpan;
    public TimeSpan SendFpsToBackendForLowFrameRatesTimeSpan => values.SendFpsToBackendForLowFrameRatesTimeSpan;

    /// <summary>The number of buckets for frame times, one per millisecond. With 0, frames are not measured.</summary>
    public int MaxFrameTimeStored => values.MaxFrameTimeStored;

    // ---- Telemetry ----

    public TimeSpan DiscardRecordedEventTimeSpan => values.DiscardRecordedEventTimeSpan;
    public TimeSpan MissingCodeFlowTimeSpan => values.MissingCodeFlowTimeSpan;
    public TimeSpan SendRecordedEventEveryTimeSpan => values.SendRecordedEventEveryTimeSpan;
    public float SentRecordedEventLimiterMultiplier => values.SentRecordedEventLimiterMultiplier;
    public TimeSpan SendCodeFlowEveryTimeSpan => values.SendCodeFlowEveryTimeSpan;
    public float SentCodeFlowLimiterMultiplier => values.SentCodeFlowLimiterMultiplier;
    public TimeSpan MaxRecordedEventTime => values.MaxRecordedEventTime;
    public double RecordedEventTimePowerBase => values.RecordedEventTimePowerBase;
    public int TelemetryCodeFlowLimit => values.TelemetryCodeFlowLimit;
    public int TelemetryRecordEventLimit => values.TelemetryRecordEventLimit;
    public TimeSpan TelemetryHeartBeatPeriod => values.TelemetryHeartBeatPeriod;

    public class Builder
    {
        public string? AppId;
        public string? AppVersion;
        public bool IsOffline;
        public Environment Environment = Environment.Production;
        public bool TrackNonCritical = true;
        public bool WasAlreadyInstalled;
        public LogServiceBase? LogServiceFacade;
        public bool LogServiceAnalyticsRequired = true;
        public Demographic? Demographic = new();
        public UserAcquisitionAdapterBase? UserAcquisitionAdapter;
        public int ColdStartLoadTime;

        public TimeSpan NewSessionAfterInactivityTimeSpan = TimeSpan.FromMinutes(15);
        public TimeSpan AutoSaveEndSessionAfterTimeSpan = TimeSpan.FromMinutes(1);
        public TimeSpan BetweenLanguageLogTimeSpan = TimeSpan.FromDays(7);
        public TimeSpan BetweenDemographicLogTimeSpan = TimeSpan.FromDays(7);
        public TimeSpan BetweenNotificationLogTimeSpan = TimeSpan.FromDays(7);
        public TimeSpan BetweenVisitLogTimeSpan = TimeSpan.FromHours(12);

        public float LowFrameRateInMs = 1000f / 15;
        public float FrameRateLimiterMultiplier = 2;
        public TimeSpan SendFpsToBackendForHighFrameRatesTimeSpan = TimeSpan.FromSeconds(60);
        public TimeSpan SendFpsToBackendForLowFrameRatesTimeSpan = TimeSpan.FromSeconds(15);
        public int MaxFrameTimeStored = 250;

        public TimeSpan DiscardRecordedEventTimeSpan = TimeSpan.FromMinutes(5);
        public TimeSpan MissingCodeFlowTimeSpan = TimeSpan.FromMinutes(5);
        public TimeSpan SendRecordedEventEveryTimeSpan = TimeSpan.FromSeconds(60);
        public float SentRecordedEventLimiterMultiplier = 2;
        public TimeSpan SendCodeFlowEveryTimeSpan = TimeSpan.FromSeconds(60);
        public float SentCodeFlowLimiterMultiplier = 2;
        public TimeSpan MaxRecordedEventTime = TimeSpan.FromMinutes(1);
        public double RecordedEventTimePowerBase = 1.5;
        public int TelemetryCodeFlowLimit = 500;
        public int TelemetryRecordEventLimit = 500;
        public TimeSpan TelemetryHeartBeatPeriod = TimeSpan.FromSeconds(1);

        public Builder(string? appId, string? appVersion)
        {
            if (Preconditions.NotNull(appId, "appId") & Preconditions.NotNull(appVersion, "appVersion")) (AppId, AppVersion) = (appId, appVersion);
        }

        public Builder(AnalyticsSettings settings)
        {
            if (!Preconditions.NotNull(settings, "settings")) return;
            foreach (var setting in typeof(Builder).GetFields(BindingFlags.Public | BindingFlags.Instance)) setting.SetValue(this, setting.GetValue(settings.values));
        }

        /// <summary>Returns null, and logs errors, if a value is invalid.</summary>
        public AnalyticsSettings? Build()
        {
            var checks = new MultiPreconditions();
            checks.NotNull(Demographic, "Demographic");
            checks.True(ColdStartLoadTime >= 0, "ColdStartLoadTime >= 0");
            checks.True(LowFrameRateInMs >= 0, "LowFrameRateInMs >= 0");
            checks.True(FrameRateLimiterMultiplier > 0, "FrameRateLimiterMultiplier > 0");
            checks.True(MaxFrameTimeStored >= 0, "MaxFrameTimeStored >= 0");
            checks.True(SentRecordedEventLimiterMultiplier >= 0, "SentRecordedEventLimiterMultiplier >= 0");
            checks.True(SentCodeFlowLimiterMultiplier >= 0, "SentCodeFlowLimiterMultiplier >= 0");
            checks.True(RecordedEventTimePowerBase >= 0, "RecordedEventTimePowerBase >= 0");
            checks.True(TelemetryHeartBeatPeriod > TimeSpan.Zero, "TelemetryHeartBeatPeriod > TimeSpan.Zero");
            return checks.IsSuccessful ? new((Builder)MemberwiseClone()) : null;
        }
    }
}
