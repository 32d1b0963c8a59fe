using Quarro.Core.ErrorHandling;

namespace Quarro.Metrics.QTrack;

/// <summary>Identifies the game whose events are reported. Created by its <see cref="Builder"/>.</summary>
public sealed class QTrackSettings
{
    QTrackSettings() { }

    public string? AppId { get; private init; }
    public string? AppVersion { get; private init; }

    /// <summary>Has no effect; kept for existing callers.</summary>
    public bool DisableDataModelTwoTracking { get; private init; }

    public class Builder
    {
        public string? AppId;
        public string? AppVersion;
        public bool DisableDataModelTwoTracking;

        public Builder(string? appId, string? appVersion)
        {
            if (Preconditions.NotNull(appId, "appId") & Preconditions.NotNull(appVersion, "appVersion")) (AppId, AppVersion) = (appId, appVersion);
        }

        public Builder(QTrackSettings settings)
        {
            if (Preconditions.NotNull(settings, "settings"))
                (AppId, AppVersion, DisableDataModelTwoTracking) = (settings.AppId, settings.AppVersion, settings.DisableDataModelTwoTracking);
        }

        public QTrackSettings Build() => new() { AppId = AppId, AppVersion = AppVersion, DisableDataModelTwoTracking = DisableDataModelTwoTracking };
    }
}
