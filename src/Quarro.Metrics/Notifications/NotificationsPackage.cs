/*
 * Builds the notification services of the game and gives access to them. The constructor creates
 * the messaging service first, then the token manager that saves registrations through it, and the
 * handler that raises notification events; the last two share the one PushPluginManager instance.
 * The properties go through UnlessDisposed. When the app starts, OnAppStartedNotifications
 * requests a token again through the token manager.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;
using Quarro.Qdk.Services.Common;
using Quarro.Qdk.Services.Messaging;

namespace Quarro.Metrics.Notifications;

/// <summary>Notifications, which reach the player outside the game and lead back into it.</summary>
public abstract class NotificationsPackageBase : ServicePackage
{
    public abstract PushNotificationTokenManagerBase TokenManager { get; }
    public abstract NotificationHandlerBase NotificationHandler { get; }
    public abstract MessagingServiceBase Messaging { get; }
    public abstract NotificationsSettings Settings { get; }

    /// <summary>
    /// Does nothing by default, so a derived package overrides it only if it has work to do at
    /// startup.
    /// </summary>
    public virtual void OnAppStartedNotifications() { }
}

/// <inheritdoc/>
public sealed class NotificationsPackage : NotificationsPackageBase
{
    const string Disposed = "Notifications Package is disposed";

    /// <summary>
    /// The null! initializers of these four fields only satisfy the compiler: the fields remain
    /// null if a check in the constructor fails.
    /// </summary>
    readonly PushNotificationTokenManager tokenManager = null!;
    readonly NotificationHandler notificationHandler = null!;
    readonly MessagingService messaging = null!;
    readonly NotificationsSettings settings = null!;

    public NotificationsPackage(
        ServicesCommonPackageBase servicesCommon, AnalyticsPackageBase analytics, PreferencesBase preferences, NotificationsSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(servicesCommon, "servicesCommon");
        checks.NotNull(analytics, "analytics");
        checks.NotNull(preferences, "preferences");
        checks.NotNull(settings, "settings");
        if (!checks.IsSuccessful) return;

        var client = servicesCommon.Client;
        messaging = new(client);
        tokenManager = new(PushPluginManager.Instance, messaging, client, preferences, settings);
        notificationHandler = new(PushPluginManager.Instance, analytics.AnalyticsService, settings);
        this.settings = settings;
        // These two subscribe to events of a static instance and detach only in their Dispose, so
        // the package has to own them. Leaving one out would keep it receiving events after the
        // package is gone.
        Own(tokenManager, notificationHandler);
    }

    public override PushNotificationTokenManagerBase TokenManager => UnlessDisposed(tokenManager, Disposed);
    public override NotificationHandlerBase NotificationHandler => UnlessDisposed(notificationHandler, Disposed);
    public override MessagingServiceBase Messaging => UnlessDisposed(messaging, Disposed);
    public override NotificationsSettings Settings => UnlessDisposed(settings, Disposed);

    /// <summary>Registers the device again, because its registration id may have changed.</summary>
    public override void OnAppStartedNotifications()
    {
        // Uses the property and not the field, so that the check for disposal applies here too;
        // the pattern also skips a null manager. The request is not awaited, and its errors only
        // reach the log.
        if (TokenManager is { HasAlreadyRequestedToken: true } manager)
            manager.RequestPushNotificationToken().LogIfAnyErrors(Log<NotificationsPackage>.Instance, "auto startup pn token request");
    }
}
