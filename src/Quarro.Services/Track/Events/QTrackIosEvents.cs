using System.Globalization;

namespace Quarro.Qdk.Services.Track;

// Events that only iOS devices report. Dates are in seconds since 1970.

/// <summary>Reports that the game has registered with the system's attribution of installations to advertisements.</summary>
public class QTrackIosAdNetworkAttributionRegistration : QTrackEvent
{
    public const string EventName = "count.ios_adnetwork_attribution_registration";
    public const string EventVersion = "1.0.0";

    public int? IosAdAttributionInstallCallCount { get; set; }
    public long AppInstallTs { get; set; }
    public long? ClientDeviceTs { get; set; }

    public override TrackEventBase? ToTrackEvent() => new TrackEventBuilder(EventName, EventVersion)
        .Datum(TrackServiceConstants.Counter, EventName)
        .DatumIfSet(TrackServiceConstants.Value, IosAdAttributionInstallCallCount)
        .Datum(TrackServiceConstants.Class, AppInstallTs.ToString(CultureInfo.InvariantCulture))
        .ClientDeviceTs(ClientDeviceTs).Build();
}

/// <summary>Reports the conversion value of a player who came through an advertisement.</summary>
public class QTrackIosAppAdCv : QTrackEvent
{
    public const string EventName = "count.ios_app_ad_cv";
    public const string EventVersion = "1.0.0";

    public long InstallTime { get; set; }
    public int ConversionValue { get; set; }
    public long? ClientDeviceTs { get; set; }

    public override TrackEventBase? ToTrackEvent() => new TrackEventBuilder(EventName, EventVersion)
        .Datum(TrackServiceConstants.Counter, EventName)
        .Datum(TrackServiceConstants.Class, InstallTime.ToString(CultureInfo.InvariantCulture))
        .Datum(TrackServiceConstants.Value, ConversionValue)
        .ClientDeviceTs(ClientDeviceTs).Build();
}

/// <summary>Reports whether the player allows the game to track them across apps.</summary>
public abstract class QTrackIosAppTrackingTransparencyEvent : QTrackEvent
{
    public const string AuthorizationStatusAuthorized = "authorized";
    public const string AuthorizationStatusDenied = "denied";
    public const string AuthorizationStatusNotDetermined = "notDetermined";
    public const string AuthorizationStatusRestricted = "restricted";

    public const string SurfaceInApp = "in_app";
    public const string SurfaceOutApp = "out_app";

    public string? AuthorizationStatus { get; set; }

    /// <summary>Where the player was asked, for example <see cref="SurfaceInApp"/>.</summary>
    public string? Surface { get; set; }
    public long AppInstallTs { get; set; }
    public long? ClientDeviceTs { get; set; }

    public override TrackEventBase? ToTrackEvent() => new TrackEventBuilder(EventName, EventVersion)
        .Datum(TrackServiceConstants.Counter, EventName)
        .Datum(TrackServiceConstants.Kingdom, AuthorizationStatus)
        .Datum(TrackServiceConstants.Phylum, Surface)
        .Datum(TrackServiceConstants.Class, AppInstallTs.ToString(CultureInfo.InvariantCulture))
        .ClientDeviceTs(ClientDeviceTs).Build();

    public abstract string EventName { get; }
    public abstract string EventVersion { get; }
}

/// <summary>Reports the player's answer.</summary>
public class QTrackIosAppTrackingTransparencyConsentCapture : QTrackIosAppTrackingTransparencyEvent
{
    public override string EventName => "count.ios_att_consent_capture";
    public override string EventVersion => "1.0.0";
}

/// <summary>Reports that the player has changed the answer.</summary>
public class QTrackIosAppTrackingTransparencyConsentUpdate : QTrackIosAppTrackingTransparencyConsentCapture
{
    public override string EventName => "count.ios_att_consent_update";
}
