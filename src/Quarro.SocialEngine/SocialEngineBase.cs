using Quarro.Ads.Engine.Integration;
using Quarro.Authentication;
using Quarro.Core.Net;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Metrics.Notifications;
using Quarro.Metrics.QTrack;
using Quarro.Metrics.UserAcquisition;
using Quarro.Payments.IAP;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Compliance;
using Quarro.Qdk.Services.Identity;
using Quarro.Qdk.Services.Leaderboard;
using Quarro.Qdk.Services.Log;
using Quarro.Qdk.Services.Messaging;
using Quarro.Qdk.Services.Parley;
using Quarro.Qdk.Services.Storage;
using Quarro.Qdk.Services.Track;
using Quarro.Qdk.Services.Varo;

namespace Quarro.SocialEngine.Core;

/// <summary>
/// Provides the packages of the kit to the game. The common layer always exists. A package is null if it is switched off in
/// <see cref="FeaturesEnabledSwitch"/>, or if its settings or a package that it needs are missing. After disposal, the packages and the common
/// layer are null.
/// </summary>
public abstract class SocialEngineBase : IDisposable
{
    public abstract SocialEngineSettings Settings { get; }

    // ---- The common layer, which all packages use ----

    public abstract PreferencesBase Preferences { get; }
    public abstract ThreadDispatcherBase ThreadDispatcher { get; }
    public abstract IHeartBeat HeartBeatCallback { get; }
    public abstract NetSettings NetSettings { get; }
    public abstract WebClientBase WebClient { get; }
    public abstract NetPackageBase Net { get; }
    public abstract ServicesSettings ServicesSettings { get; }
    public abstract ServicesCommonPackageBase ServicesCommon { get; }

    // ---- The packages, each of which can be missing ----

    public abstract AnalyticsPackageBase? Analytics { get; }
    public abstract AuthenticationPackageBase? Authentication { get; }
    public abstract CompliancePackageBase? Compliance { get; }
    public abstract IdentityPackageBase? Identity { get; }
    public abstract LeaderboardPackageBase? Leaderboard { get; }
    public abstract LogPackageBase? Log { get; }

    /// <summary>Sends log lines to the maker.</summary>
    public abstract LogServiceAppender? LogServiceAppender { get; }

    public abstract MessagingPackageBase? Messaging { get; }
    public abstract NotificationsPackageBase? Notifications { get; }
    public abstract ParleyPackageBase? Parley { get; }
    public abstract InAppPurchasePackageBase? Payments { get; }
    public abstract QADEManager? QadeManager { get; }
    public abstract QTrackPackageBase? QTrack { get; }
    public abstract StoragePackageBase? Storage { get; }
    public abstract TrackPackageBase? Track { get; }
    public abstract UserAcquisitionPackageBase? UserAcquisition { get; }

    /// <summary>The experiment service.</summary>
    public abstract VaroPackageBase? Varo { get; }

    // ---- Events of the application ----

    /// <summary>Sets the part of the game in which the player is, for analytics.</summary>
    public abstract void SetGamePhase(GamePhase gamePhase);

    /// <param name="optionalUserData">A detail that distinguishes places in the same phase; null for none.</param>
    public abstract void SetGamePhase(GamePhase gamePhase, string? optionalUserData);

    /// <summary>Call this once, after the kit has been built.</summary>
    public abstract void OnAppStarted();

    /// <summary>Call this in every frame.</summary>
    public abstract void Update(float deltaTimeSeconds);

    public abstract void Pause(bool paused);

    /// <summary>Ends the player's session. Call it when the player closes the game for good, not when it may be started again soon.</summary>
    public abstract void OnAppShutdown();

    /// <summary>Disposes all packages. Can be called from a callback of one of them.</summary>
    public abstract void Dispose();
}
