using Quarro.Core.ErrorHandling;

namespace Quarro.Metrics.QTrack;

/// <summary>Whose events the catalogue's are. Made by its <see cref="Builder"/>.</summary>
public sealed class QTrackSettings
{
    QTrackSettings() { }

    public string? AppId { get; private init; }
    public string? AppVersion { get; private init; }

    /// <summary>Kept for those that give it; nothing depends on it.</summary>
    public bool DisableDataModelTwoTracking { get; private init; }

    public class Builder
    {
        public string? AppId, AppVersion;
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
