/*
 * Gives each subject of events a small module whose LogEvent accepts only the event types of that
 * subject. Nearly all the work is in QTrackBase.Send, which checks disposal, the started flag and
 * null events, then passes the event to the track service. The modules add names for the log, and
 * QTrackDemographics also checks and completes its data. The abstract bases are the types that
 * QTrackPackageBase exposes, while QTrackPackage creates the sealed classes around one shared
 * state.
 */
using Quarro.Core.QLogger;
using Quarro.Qdk.Services.Track;

namespace Quarro.Metrics.QTrack;

// The modules, each of which reports the events of one subject. They share a file because they are so small.

public abstract class QTrackAdjustBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackAdjustAttributionEvent? attributionEvent);
}

public sealed class QTrackAdjust(QTrackSharedState? sharedState) : QTrackAdjustBase(sharedState)
{
    /// <summary>
    /// Worked out on first use and then kept. A null result is not kept, so without a shared state
    /// each read tries again.
    /// </summary>
    public string? PrefsAdjustIdKey => field ??= SharedState?.GetPrefsKey("adjust_id");

    public override bool LogEvent(QTrackAdjustAttributionEvent? attributionEvent) => Send(attributionEvent, "attributionEvent");
}

public abstract class QTrackDemographicsBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackPlayerDemographicsData? playerDemographicsData);
}

public sealed class QTrackDemographics(QTrackSharedState? sharedState) : QTrackDemographicsBase(sharedState)
{
    /// <summary>
    /// The base constructor already reads this for its trace, so an override must not depend on
    /// anything that a constructor body in the derived class sets.
    /// </summary>
    private protected override string Name => "QTrackPlayerDemographics";

    /// <summary>Reports the player's data, with this game as the source app. Returns false if the data does not say where it was entered.</summary>
    public override bool LogEvent(QTrackPlayerDemographicsData? playerDemographicsData)
    {
        // Looks into the data only when Send would not refuse it for these same reasons. Otherwise
        // control falls through to Send, which makes the checks itself and returns false, so the
        // refusal is reported in one place.
        if (SharedState is { HasStarted: true } && !IsDisposed && playerDemographicsData is { } data)
        {
            // Tested before SourceAppId is set, so that rejected data goes back to the caller
            // unchanged.
            if (data.GetChannel() is null)
            {
                Log<QTrackDemographics>.Info("QTrackPlayerDemographics: LogEvent required field missing");
                return false;
            }
            // Writes to the caller's own object and replaces any value it had; without settings
            // the value becomes null.
            data.SourceAppId = SharedState.Settings?.AppId;
        }
        return Send(playerDemographicsData, "playerDemographicsData");
    }
}

public abstract class QTrackEconomyBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackGameEconomyAction? qTrackEvent);
}

public sealed class QTrackEconomy(QTrackSharedState? sharedState) : QTrackEconomyBase(sharedState)
{
    public override bool LogEvent(QTrackGameEconomyAction? qTrackEvent) => Send(qTrackEvent, "qTrackEvent");
}

public abstract class QTrackGraphBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackPlayerGraphAction? friendListEvent);
}

public sealed class QTrackGraph(QTrackSharedState? sharedState) : QTrackGraphBase(sharedState)
{
    /// <summary>
    /// The kind affects only the trace log, where this name appears in place of the class name
    /// QTrackPlayerGraphAction.
    /// </summary>
    public override bool LogEvent(QTrackPlayerGraphAction? friendListEvent) => Send(friendListEvent, "friendListEvent", kind: "QTrackFriendListEvent");
}

public abstract class QTrackGuildsBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackGuildEvent? guildEvent);
}

public sealed class QTrackGuilds(QTrackSharedState? sharedState) : QTrackGuildsBase(sharedState)
{
    /// <summary>
    /// Send takes the type from the parameter, so the trace log shows QTrackGuildEvent whichever
    /// subclass is passed. The same holds for notifications in QTrackMessaging.
    /// </summary>
    public override bool LogEvent(QTrackGuildEvent? guildEvent) => Send(guildEvent, "guildEvent");
}

public abstract class QTrackInAppPurchaseBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackInAppPurchaseEvent? inAppPurchaseEvent);
}

public sealed class QTrackInAppPurchase(QTrackSharedState? sharedState) : QTrackInAppPurchaseBase(sharedState)
{
    /// <summary>
    /// Replaces the class name in the trace log and in the error after disposal.
    /// </summary>
    private protected override string Name => "InAppPurchase";

    public override bool LogEvent(QTrackInAppPurchaseEvent? inAppPurchaseEvent) => Send(inAppPurchaseEvent, "inAppPurchaseEvent");
}

public abstract class QTrackInstallBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackPlayerAuthEvent? playerAuthEvent);
}

public sealed class QTrackInstall : QTrackInstallBase
{
    /// <summary>
    /// Puts itself into the shared state, where QTrackCore looks for it at a sign-in. Without this
    /// module, QTrackCore reports no install. If two are built on one shared state, the later
    /// assignment replaces the earlier.
    /// </summary>
    public QTrackInstall(QTrackSharedState? sharedState) : base(sharedState)
    {
        if (sharedState is not null) sharedState.Install = this;
    }

    public override bool LogEvent(QTrackPlayerAuthEvent? playerAuthEvent) => Send(playerAuthEvent, "playerAuthEvent");
}

public abstract class QTrackLocaleBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackDeviceLocaleEvent? deviceEvent);
    public abstract bool LogEvent(QTrackGameLocaleEvent? gameEvent);
}

public sealed class QTrackLocale(QTrackSharedState? sharedState) : QTrackLocaleBase(sharedState)
{
    /// <summary>
    /// After disposal, the error names the event class instead of the module, which shows which of
    /// the two overloads was called.
    /// </summary>
    public override bool LogEvent(QTrackDeviceLocaleEvent? deviceEvent) => Send(deviceEvent, "device locale", refusedAs: nameof(QTrackDeviceLocaleEvent));
    public override bool LogEvent(QTrackGameLocaleEvent? gameEvent) => Send(gameEvent, "game locale", refusedAs: nameof(QTrackGameLocaleEvent));
}

public abstract class QTrackMessagingBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackDeviceNotificationAction? notificationEvent);
}

public sealed class QTrackMessaging(QTrackSharedState? sharedState) : QTrackMessagingBase(sharedState)
{
    /// <summary>
    /// Accepts the base class, so scheduled and local notifications both come through here.
    /// </summary>
    public override bool LogEvent(QTrackDeviceNotificationAction? notificationEvent) => Send(notificationEvent, "notificationEvent");
}

public abstract class QTrackSocialBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackInAppGiftingEvent? qTrackEvent);
    public abstract bool LogEvent(QTrackPlayerGiftAction? qTrackEvent);
}

public sealed class QTrackSocial(QTrackSharedState? sharedState) : QTrackSocialBase(sharedState)
{
    /// <summary>
    /// The overload is chosen by the declared type of the argument, so a bare null is ambiguous and
    /// does not compile; a null variable of either type compiles and is refused by Send.
    /// </summary>
    public override bool LogEvent(QTrackInAppGiftingEvent? qTrackEvent) => Send(qTrackEvent, "qTrackEvent");
    public override bool LogEvent(QTrackPlayerGiftAction? qTrackEvent) => Send(qTrackEvent, "qTrackEvent");
}

public abstract class QTrackTermsOfServiceBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackTermsOfServiceAction? termsOfServiceAction);
}

public sealed class QTrackTermsOfService(QTrackSharedState? sharedState) : QTrackTermsOfServiceBase(sharedState)
{
    public override bool LogEvent(QTrackTermsOfServiceAction? termsOfServiceAction) => Send(termsOfServiceAction, "termsOfServiceAction");
}

public abstract class QTrackVisitBase(QTrackSharedState? sharedState) : QTrackBase(sharedState)
{
    public abstract bool LogEvent(QTrackPlayerActiveEvent? playerActiveEvent);
}

public sealed class QTrackVisit : QTrackVisitBase
{
    /// <summary>
    /// Registers itself as QTrackInstall does; QTrackCore uses it to report visits at start and
    /// resume.
    /// </summary>
    public QTrackVisit(QTrackSharedState? sharedState) : base(sharedState)
    {
        if (sharedState is not null) sharedState.Visit = this;
    }

    public override bool LogEvent(QTrackPlayerActiveEvent? playerActiveEvent) => Send(playerActiveEvent, "playerActiveEvent");
}
