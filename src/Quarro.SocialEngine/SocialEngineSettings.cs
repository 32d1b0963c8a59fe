using Quarro.Ads.Engine;
using Quarro.Authentication;
using Quarro.Authentication.Facebook;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.QTrack;
using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Parley;
using Quarro.Qdk.Services.Track;

namespace Quarro.SocialEngine.Core;

/// <summary>The settings of the kit, with a part for each package. A package without its part is not built. Created by a <see cref="Builder"/>.</summary>
public sealed class SocialEngineSettings
{
    public delegate void AuthenticationAcquiredSession(object? sender, AcquiredSessionEventArgs args);

    public AnalyticsSettings? AnalyticsSettings { get; private init; }

    /// <summary>Null for a game without logins through Facebook.</summary>
    public LoginChannelFacebookSettings? FacebookSettings { get; private init; }

    public AuthenticationFlowSettings? AuthenticationFlow { get; private init; }

    /// <summary>Called once, as soon as services can be called for the player.</summary>
    public AuthenticationAcquiredSession? AcquiredSessionDelegate { get; private init; }

    /// <summary>The game's id in the maker's services.</summary>
    public string? AppId { get; private init; }

    public string? AppVersion { get; private init; }
    public CommonSettings? CommonSettings { get; private init; }

    /// <summary>Null for a game that sends no log records to the maker.</summary>
    public LogSettings? LogSettings { get; private init; }

    public NotificationsSettings? Notifications { get; private init; }
    public InAppPurchaseSettings? InAppPurchaseSettings { get; private init; }
    public TrackSettings? TrackSettings { get; private init; }
    public AdjustSettings? AdjustSettings { get; private init; }
    public TrackerEnvironment TrackerEnvironment { get; private init; }
    public TrackerLogLevel TrackerLogLevel { get; private init; }

    /// <summary>Determines the conversion values of ads; null to read them from experiments.</summary>
    public SKAdConversionValueAdapterBase? AdConversionValueAdapter { get; private init; }

    public QadeSettings? Qade { get; private init; }
    public ParleySettings? ParleySettings { get; private init; }

    /// <summary>Whether the device counts as online while the real-time channel is connected.</summary>
    public bool UseParleyNetStatus { get; private init; }

    public QTrackSettings? QTrackSettings { get; private init; }

    /// <summary>Creates the settings. Parts without an app id and version get those given here.</summary>
    public sealed class Builder
    {
        public AnalyticsSettings? AnalyticsSettings = new AnalyticsSettings.Builder("", "").Build();
        public LoginChannelFacebookSettings? FacebookSettings;
        public AuthenticationFlowSettings? AuthenticationFlow = new AuthenticationFlowSettings.Builder(new AuthenticationFlowCallbacksNoOp()).Build();
        public AuthenticationAcquiredSession? AcquiredSessionDelegate;
        public string? AppId;
        public string? AppVersion;
        public CommonSettings? CommonSettings;
        public LogSettings? LogSettings = new LogSettings.Builder().Build();
        public NotificationsSettings? Notifications;
        public InAppPurchaseSettings? InAppPurchaseSettings;
        public TrackSettings? TrackSettings = new TrackSettings.Builder { StoragePath = DeviceInfo.PersistentDataPath }.Build();
        public AdjustSettings? AdjustSettings;
        public TrackerEnvironment TrackerEnvironment;
        public TrackerLogLevel TrackerLogLevel = TrackerLogLevel.Verbose;
        public SKAdConversionValueAdapterBase? AdConversionValueAdapter;
        public QadeSettings? QadeSettings;
        public ParleySettings? ParleySettings = new ParleySettings.Builder().Build();
        public bool UseParleyNetStatus;
        public QTrackSettings? QTrackSettings = new QTrackSettings.Builder("", "") { DisableDataModelTwoTracking = true }.Build();

        static Builder() => VesselServices.Register();   // the default values below need information about the device

        public Builder(string AppId, string AppVersion)
        {
            if (Preconditions.NotNull(AppId, "socialEngineId") & Preconditions.NotNull(AppVersion, "socialEngineVersion"))
                (this.AppId, this.AppVersion) = (AppId, AppVersion);
        }

        public SocialEngineSettings Build()
        {
            if (CommonSettings?.ServicesSettings is { } services && services.QuarroAppId != AppId)
                Log<SocialEngineSettings>.Warn(
                    "SocialEngineSettings.CommonSettings.ServicesSettings.QuarroAppId of {0} does not match SocialEngineSettings.AppId of {1}", services.QuarroAppId, AppId);

            if (TrackSettings is { AppVersion: null }) TrackSettings = new TrackSettings.Builder(TrackSettings) { AppVersion = AppVersion }.Build();
            if (QTrackSettings is { } qTrack && IsUnassigned(qTrack.AppId, qTrack.AppVersion))
                QTrackSettings = new QTrackSettings.Builder(qTrack) { AppId = AppId, AppVersion = AppVersion }.Build();
            if (AnalyticsSettings is { } analytics && IsUnassigned(analytics.AppId, analytics.AppVersion))
                AnalyticsSettings = new AnalyticsSettings.Builder(analytics) { AppId = AppId, AppVersion = AppVersion }.Build();

            return new()
            {
                AppId = AppId,
                AppVersion = AppVersion,
                CommonSettings = CommonSettings,
                AuthenticationFlow = AuthenticationFlow,
                AcquiredSessionDelegate = AcquiredSessionDelegate,
                FacebookSettings = FacebookSettings,
                LogSettings = LogSettings,
                TrackSettings = TrackSettings,
                QTrackSettings = QTrackSettings,
                AnalyticsSettings = AnalyticsSettings,
                AdjustSettings = AdjustSettings,
                TrackerEnvironment = TrackerEnvironment,
                TrackerLogLevel = TrackerLogLevel,
                AdConversionValueAdapter = AdConversionValueAdapter,
                ParleySettings = ParleySettings,
                UseParleyNetStatus = UseParleyNetStatus,
                InAppPurchaseSettings = InAppPurchaseSettings,
                Notifications = Notifications,
                Qade = QadeSettings,
            };
        }

        static bool IsUnassigned(string? appId, string? appVersion) => string.IsNullOrEmpty(appId) && string.IsNullOrEmpty(appVersion);
    }
}

/// <summary>Reports that services can be called for the player.</summary>
public sealed class AcquiredSessionEventArgs(Snid sessionSnid) : EventArgs
{
    /// <summary>The kind of account that identifies the player in this session.</summary>
    public Snid SessionSnid => sessionSnid;
}
