/*
 * Turns the life cycle of the game into calls to the track service and into visit, install and
 * locale events. OnAppStarted must come first: it sets HasStarted in the shared state, without
 * which both MayCall here and QTrackBase.Send in the modules refuse to work. The later callbacks
 * refresh the app load id, and a resume also reports a visit, until OnAppShutdown clears the flag.
 * Visits and installs go through the modules that have put themselves into the shared state, not
 * through references held here.
 */
using System.Diagnostics.CodeAnalysis;
using Quarro.Core.ErrorHandling;
using Quarro.Core.Platform;
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>Reports the life-cycle events of the game, such as its start and its pauses.</summary>
public abstract class QTrackCoreBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool OnAppStarted();
    public abstract bool OnAppShutdown();
    public abstract bool OnAppPaused();
    public abstract bool OnAppResumed();
    public abstract bool OnCrash(string? crashInfo);

    /// <summary>Called when loading has ended and the player can do something.</summary>
    public abstract bool OnStartInteractive(string? userData);

    public abstract bool OnStopInteractive();
    public abstract bool OnAppLocaleUpdate(string? localeType, string? localeValue);
    public abstract bool OnUserAuthenticated();
}

/// <inheritdoc/>
public sealed class QTrackCore(QTrackSharedState? sharedState) : QTrackCoreBase(sharedState)
{
    public const string PREFS_INSTALL_KEY = "Quarro_QDK_20_Services_Track_Install";

    /// <summary>
    /// Sent as Active with each visit. It starts as false, so the visit from OnAppStarted reports
    /// false unless OnStartInteractive was called earlier.
    /// </summary>
    bool isGameActive;

    /// <summary>
    /// Null after disposal or without common services, in which case TriggerVisit and
    /// TriggerInstall quietly do nothing.
    /// </summary>
    ServiceSession? Session => IsDisposed ? null : SharedState?.ServicesCommon?.Client.Session;

    public override bool OnAppStarted()
    {
        if (SharedState is null) return false;
        // Must precede the next two calls, which are refused while the flag is false.
        SharedState.HasStarted = true;
        // The result is dropped, so OnAppStarted returns true even if the service was not called.
        InitializeAppLoadId("QTrackCore.OnAppStarted", analyticsTriggered: true);
        TriggerVisit();
        return true;
    }

    public override bool OnAppShutdown()
    {
        if (SharedState is null) return false;
        // Has to run before the flag is cleared, or MayCall would refuse it.
        RefreshAppLoadId(nameof(OnAppShutdown));
        SharedState.HasStarted = false;
        return true;
    }

    public override bool OnAppPaused() => Refresh(nameof(OnAppPaused));

    public override bool OnAppResumed()
    {
        if (!Refresh(nameof(OnAppResumed))) return false;
        TriggerVisit();
        return true;
    }

    public override bool OnCrash(string? crashInfo) => Refresh(nameof(OnCrash));

    public override bool OnStartInteractive(string? userData)
    {
        isGameActive = true;
        return Refresh(nameof(OnStartInteractive));
    }

    public override bool OnStopInteractive()
    {
        isGameActive = false;
        return Refresh(nameof(OnStopInteractive));
    }

    /// <summary>
    /// A module made for this one call is enough, because the started flag and the service that
    /// Send needs are in the shared state.
    /// </summary>
    public override bool OnAppLocaleUpdate(string? localeType, string? localeValue) =>
        new QTrackLocale(SharedState).LogEvent(new QTrackGameLocaleEvent { LocaleType = localeType, Locale = localeValue });

    /// <summary>
    /// True means only that there is a shared state, not that an install was reported.
    /// </summary>
    public override bool OnUserAuthenticated()
    {
        if (SharedState is null) return false;
        TriggerInstall();
        return true;
    }

    /// <summary>
    /// Ignores the result of RefreshAppLoadId, so callers get false only when there is no shared
    /// state.
    /// </summary>
    bool Refresh(string operation)
    {
        if (SharedState is null) return false;
        RefreshAppLoadId(operation);
        return true;
    }

    void TriggerVisit()
    {
        if (Session is { } session) SharedState?.Visit?.LogEvent(new QTrackPlayerActiveEvent { Active = isGameActive, SNUId = session.Snid.Name() });
    }

    /// <summary>Reports the first sign-in for each network and kind of device. If that is rejected, tries again at the next sign-in.</summary>
    void TriggerInstall()
    {
        if (Session is not { } session || SharedState is not { Preferences: { } preferences } state) return;

        var (client, network) = ((long)DeviceInfo.ClientId, session.Snid.Name());
        // One marker for each pair: network "X" on client 3 gives the key
        // "Quarro_QDK_20_Services_Track_Install_X_3".
        var key = FormattableString.Invariant($"{PREFS_INSTALL_KEY}_{network}_{client}");
        if (!string.IsNullOrEmpty(preferences.GetString(key, ""))) return;
        // A missing Install module gives null, which counts as a failure like false does. The
        // marker below is then not written, which is what leaves the next sign-in free to try
        // again.
        if (state.Install?.LogEvent(new QTrackPlayerAuthEvent { ClientId = client, Channel = network }) != true) return;

        preferences.SetString(key, "1");
        preferences.Save();   // otherwise, a game that is killed would report it again
    }

    bool InitializeAppLoadId(string action, bool analyticsTriggered) =>
        MayCall(nameof(InitializeAppLoadId), out var service) && service.InitializeAppLoadId(action, analyticsTriggered) != 0;

    bool RefreshAppLoadId(string operation) =>
        MayCall(nameof(RefreshAppLoadId), out var service) && service.RefreshAppLoadId("QTrackCore." + operation, analyticsTriggered: true) != 0;

    /// <summary>
    /// When this returns true, service is not null, and callers use it without a check. It is read
    /// before the tests because an out parameter must be set on the failing path too.
    /// </summary>
    bool MayCall(string operation, [NotNullWhen(true)] out TrackServiceBase? service)
    {
        service = SharedState?.TrackService;
        if (!(Preconditions.False(IsDisposed, "QTrackCore was already disposed when calling {0}()", operation)
              && Preconditions.True(SharedState is { HasStarted: true }, "mSharedState.HasStarted")
              && Preconditions.NotNull(service, "mSharedState.TrackService"))) return false;
        Log<QTrackCore>.Trace("QTrackCore: {0}() called.", operation);
        return true;
    }
}
