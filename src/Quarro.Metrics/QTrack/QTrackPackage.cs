/*
 * Builds the whole set of event modules and offers each through a property typed as its abstract
 * base. The constructor checks its arguments, wraps them in a single QTrackSharedState and hands
 * that to each module, which is how the started flag set by Core reaches the others. The game
 * should call Core.OnAppStarted before it logs through a module, since events are refused until
 * then.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.Util;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

/// <summary>Reports the events of the event catalogue, with a module for each subject.</summary>
public abstract class QTrackPackageBase : ServicePackage
{
    public abstract QTrackAdjustBase Adjust { get; }
    public abstract QTrackDemographicsBase Demographics { get; }
    public abstract QTrackEconomyBase Economy { get; }
    public abstract QTrackGraphBase Graph { get; }
    public abstract QTrackGuildsBase Guilds { get; }
    public abstract QTrackInAppPurchaseBase InAppPurchase { get; }
    public abstract QTrackInstallBase Install { get; }
    public abstract QTrackLocaleBase Locale { get; }
    public abstract QTrackMessagingBase Messaging { get; }
    public abstract QTrackCoreBase Core { get; }
    public abstract QTrackSocialBase Social { get; }
    public abstract QTrackTermsOfServiceBase TermsOfService { get; }
    public abstract QTrackVisitBase Visit { get; }
}

/// <inheritdoc/>
public sealed class QTrackPackage : QTrackPackageBase
{
    public QTrackPackage(QTrackSettings settings, TrackPackageBase track, PreferencesBase preferences, ServicesCommonPackageBase servicesCommon)
    {
        // Tests all four arguments before giving up, instead of stopping at the first null. A
        // failure does not throw: the constructor returns early and leaves the module properties
        // null.
        var checks = new MultiPreconditions();
        checks.NotNull(settings, "settings");
        checks.NotNull(track, "track");
        checks.NotNull(preferences, "preferences");
        checks.NotNull(servicesCommon, "servicesCommon");
        if (!checks.IsSuccessful) return;

        // The track service is read from the package once, here, and the modules then take it from
        // the shared state.
        var sharedState = new QTrackSharedState(settings, track.Service, preferences, servicesCommon);
        Core = new QTrackCore(sharedState);
        Adjust = new QTrackAdjust(sharedState);
        TermsOfService = new QTrackTermsOfService(sharedState);
        Economy = new QTrackEconomy(sharedState);
        Graph = new QTrackGraph(sharedState);
        InAppPurchase = new QTrackInAppPurchase(sharedState);
        Messaging = new QTrackMessaging(sharedState);
        Guilds = new QTrackGuilds(sharedState);
        Demographics = new QTrackDemographics(sharedState);
        Locale = new QTrackLocale(sharedState);
        // Visit and Install write themselves into the shared state as they are constructed. Core
        // may be built before them because it looks them up only when a life-cycle callback runs.
        Visit = new QTrackVisit(sharedState);
        Install = new QTrackInstall(sharedState);
        Social = new QTrackSocial(sharedState);
        // Lists each module and, after them, the state they use. A new module needs an entry here
        // as well as a property and a line above.
        Own(Messaging, InAppPurchase, Graph, Economy, TermsOfService, Adjust, Guilds, Demographics, Locale, Visit, Install, Social, Core, sharedState);
    }

    /// <summary>
    /// The null! keeps the compiler quiet about the early return in the constructor. After failed
    /// checks these properties really are null despite their types, so using one throws.
    /// </summary>
    public override QTrackAdjustBase Adjust { get; } = null!;
    public override QTrackDemographicsBase Demographics { get; } = null!;
    public override QTrackEconomyBase Economy { get; } = null!;
    public override QTrackGraphBase Graph { get; } = null!;
    public override QTrackGuildsBase Guilds { get; } = null!;
    public override QTrackInAppPurchaseBase InAppPurchase { get; } = null!;
    public override QTrackInstallBase Install { get; } = null!;
    public override QTrackLocaleBase Locale { get; } = null!;
    public override QTrackMessagingBase Messaging { get; } = null!;
    public override QTrackCoreBase Core { get; } = null!;
    public override QTrackSocialBase Social { get; } = null!;
    public override QTrackTermsOfServiceBase TermsOfService { get; } = null!;
    public override QTrackVisitBase Visit { get; } = null!;
}
