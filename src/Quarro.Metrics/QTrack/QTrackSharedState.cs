using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>The state that the modules of the package share. Its first four properties are null if the constructor missed an argument.</summary>
public sealed class QTrackSharedState : IDisposable
{
    public QTrackSharedState(QTrackSettings settings, TrackServiceBase trackService, PreferencesBase preferences, ServicesCommonPackageBase servicesCommon)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(trackService, "trackService");
        checks.NotNull(preferences, "preferences");
        checks.NotNull(servicesCommon, "servicesCommon");
        if (!checks.IsSuccessful) return;

        Settings = settings;
        TrackService = trackService;
        Preferences = preferences;
        ServicesCommon = servicesCommon;
    }

    public QTrackSettings? Settings { get; }
    public TrackServiceBase? TrackService { get; }
    public PreferencesBase? Preferences { get; }
    public ServicesCommonPackageBase? ServicesCommon { get; }

    /// <summary>Whether the game is running. Otherwise, the modules reject events.</summary>
    public bool HasStarted { get; set; }

    // The modules through which the core reports. Their constructors set these properties.
    public QTrackVisit? Visit { get; set; }
    public QTrackInstall? Install { get; set; }

    public bool IsDisposed { get; private set; }

    public string GetPrefsKey(string subKey) => $"Quarro_Metrics_QTrack_{subKey}_{Settings?.AppId}";

    public void Dispose() => IsDisposed = true;
}
