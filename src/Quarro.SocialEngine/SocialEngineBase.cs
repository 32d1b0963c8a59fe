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
/// The one place through which the game reaches the kit's packages. The common layer is always there. A package is null if it is switched off in
/// <see cref="FeaturesEnabledSwitch"/>, or if it lacks its settings or another package that it needs. After disposal everything is null.
/// </summary>
public abstract class SocialEngineBase : IDisposable
{
    public abstract SocialEngineSettings Settings { get; }

    // ---- The common layer, on which all packages are built ----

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

    /// <summary>Brings what is logged to the maker.</summary>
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
    public abstract VaroPackageBase? Varo { get; }

    // ---- What the application does ----

    /// <summary>Says where the player is now.</summary>
    public abstract void SetGamePhase(GamePhase gamePhase);

    /// <param name="optionalUserData">Tells places in the same phase apart.</param>
    public abstract void SetGamePhase(GamePhase gamePhase, string? optionalUserData);

    /// <summary>To be called once, when the kit has been built.</summary>
    public abstract void OnAppStarted();

    /// <summary>To be called in every frame.</summary>
    public abstract void Update(float deltaTimeSeconds);

    public abstract void Pause(bool paused);

    /// <summary>The player leaves for good, and the session ends. A game that may be started again soon does not call it.</summary>
    public abstract void OnAppShutdown();

    /// <summary>Ends all packages, also from within a callback of one of them.</summary>
    public abstract void Dispose();
}
