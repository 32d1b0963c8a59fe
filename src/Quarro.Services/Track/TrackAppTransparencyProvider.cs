/*
 * Defines the hooks for reporting on app tracking consent, ad attribution and conversion values,
 * together with an implementation that only writes trace messages for them. The one lasting effect
 * of that implementation is in its constructor, which reads the time of the first start from the
 * preferences, or stores the current time if there is none yet.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Quarro.Qdk.Services.Track;

/// <summary>Reports what a platform requires from games that track players across apps.</summary>
public abstract class TrackAppTransparencyProviderBase
{
    public abstract void LogConversionValue(TrackServiceBase trackService, int value);

    public abstract void LogIosAppTrackingTransparencyConsent(TrackServiceBase trackService, string? attAuthStatus, string? attSurface);

    public abstract void LogIosAppTrackingTransparencyConsent(TrackServiceBase trackService, string? attSurface);

    public abstract void LogIosAdNetworkAttributionRegistration(TrackServiceBase trackService);
}

/// <summary>For platforms that require nothing. It reports nothing, and only stores the time of the first start.</summary>
public sealed class TrackAppTransparencyProvider : TrackAppTransparencyProviderBase
{
    public const string PREFS_INSTALL_APP_LOAD_TIMESTAMP_SECS = "Quarro_QDK_Services_Track_install_app_load_timestamp_seconds";

    /// <summary>
    /// On a server, or without preferences, a check fails and the initialization is skipped. The
    /// object can still be used, but its timestamp stays 0.
    /// </summary>
    public TrackAppTransparencyProvider(PreferencesBase prefs, bool initializeForServer = false)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(prefs, "prefs");
        checks.False(initializeForServer, "initializeForServer");
        if (checks.IsSuccessful) InitializeAppTransparency(prefs);
    }

    /// <summary>The time of the first start of this install, in seconds since 1970.</summary>
    public long FirstColdStartInstallTimestampInSecondsSinceEpoch { get; private set; }

    /// <summary>
    /// A fixed answer, since nothing here asks the player for consent.
    /// </summary>
    public static string GetAuthStatus() => QTrackIosAppTrackingTransparencyEvent.AuthorizationStatusNotDetermined;

    public override void LogConversionValue(TrackServiceBase trackService, int value) =>
        Log<TrackAppTransparencyProvider>.Trace("BTS LogConversionValue called");

    public override void LogIosAppTrackingTransparencyConsent(TrackServiceBase trackService, string? attAuthStatus, string? attSurface) =>
        Log<TrackAppTransparencyProvider>.Trace("LogIosAppTrackingTransparencyConsent({0}, {1}) called", attAuthStatus, attSurface);

    public override void LogIosAppTrackingTransparencyConsent(TrackServiceBase trackService, string? attSurface) =>
        Log<TrackAppTransparencyProvider>.Trace("LogIosAppTrackingTransparencyConsent({0}) called", attSurface);

    public override void LogIosAdNetworkAttributionRegistration(TrackServiceBase trackService) =>
        Log<TrackAppTransparencyProvider>.Trace("LogIosAdNetworkAttributionRegistration called");

    /// <summary>
    /// The first start finds no key, so the current time becomes both the result and the stored
    /// value. If that was 1000, a start at time 5000 still yields 1000, because GetLong then finds
    /// the stored value and the method returns before writing.
    /// </summary>
    void InitializeAppTransparency(PreferencesBase prefs)
    {
        try
        {
            var now = TimeUtil.CurrentTimestamp();
            FirstColdStartInstallTimestampInSecondsSinceEpoch = prefs.GetLong(PREFS_INSTALL_APP_LOAD_TIMESTAMP_SECS, now);
            if (prefs.HasKey(PREFS_INSTALL_APP_LOAD_TIMESTAMP_SECS)) return;

            // Reached only while the key is missing, so that a later start cannot overwrite the
            // first time. If storing fails, the error is logged and the property keeps the current
            // time for this run.
            prefs.SetLong(PREFS_INSTALL_APP_LOAD_TIMESTAMP_SECS, now);
            prefs.Save();
        }
        catch (Exception e) { Log<TrackAppTransparencyProvider>.Error(e, "InitializeAppTransparency() failed"); }
    }
}
