/*
 * Passes notifications from the push plug-in on to the game as events. NotificationHandler
 * subscribes to PushPluginManager in its constructor, takes the send key out of the user data,
 * copies each notification into a NotificationData and raises the matching event. Clicks are also
 * reported to analytics with their send key, whereas notifications that arrive during play are
 * not. The plug-in manager is a static instance whose events keep the handler reachable, so it
 * stays attached until Dispose is called.
 */
using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;

namespace Quarro.Metrics.Notifications;

/// <summary>Raises events for notifications to the player.</summary>
public abstract class NotificationHandlerBase : IDisposable
{
    /// <summary>Raised when the player has opened the game by clicking a notification.</summary>
    public abstract event EventHandler<NotificationClickedEventArgs>? NotificationClicked;

    /// <summary>Raised for notifications that arrive while the game is running.</summary>
    public abstract event EventHandler<NotificationsReceivedEventArgs>? NotificationsReceived;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected abstract void Dispose(bool disposing);
}

public sealed class NotificationClickedEventArgs(NotificationData clickedNotification) : EventArgs
{
    public NotificationData ClickedNotification => clickedNotification;
}

public sealed class NotificationsReceivedEventArgs(IReadOnlyList<NotificationData> receivedNotifications) : EventArgs
{
    public IReadOnlyList<NotificationData> ReceivedNotifications => receivedNotifications;
}

/// <inheritdoc/>
/// <remarks>
/// Each notification contains a send key, by which the maker identifies it. The key is only for analytics, and removed before the game
/// receives the notification.
/// </remarks>
public sealed class NotificationHandler : NotificationHandlerBase
{
    const string sendKeyKey = "sendkey";

    /// <summary>
    /// Stays null if the constructor was given a null argument; Dispose then has nothing to detach.
    /// </summary>
    readonly PushPluginManager? pushPluginManager;
    readonly AnalyticsServiceBase? analyticsService;
    bool isDisposed;

    public NotificationHandler(PushPluginManager manager, AnalyticsServiceBase analyticsService, NotificationsSettings settings)
    {
        var checks = new MultiPreconditions();
        checks.NotNull(manager, "manager");
        checks.NotNull(analyticsService, "analyticsService");
        checks.NotNull(settings, "settings");
        if (!checks.IsSuccessful) return;

        (pushPluginManager, this.analyticsService) = (manager, analyticsService);
        // Subscribed only after the fields are set, because OnClicked uses analyticsService
        // without a null check.
        manager.NotificationClicked += OnClicked;
        // With the setting off, NotificationsReceived is never raised. With it on, the simulated
        // plug-in still delivers nothing until PushNotificationTokenManager has initialized it
        // with the same setting.
        if (settings.HandleReceivedNotifications) manager.NotificationsReceived += OnReceived;
    }

    public override event EventHandler<NotificationClickedEventArgs>? NotificationClicked;
    public override event EventHandler<NotificationsReceivedEventArgs>? NotificationsReceived;

    void OnClicked(ReceivedNotification clicked)
    {
        // Remove returns the key and deletes it in one step. Comparing with true also sends null
        // user data to the warning; the game gets its event in either case.
        if (clicked.UserData?.Remove(sendKeyKey, out var sendKey) == true) analyticsService!.OnPushNotificationClicked(sendKey);
        else Log<NotificationHandler>.Warn("Encountered a received notification with no send key. ID = {0}", clicked.Id);
        NotificationClicked.SafeInvoke(Log<NotificationHandler>.Instance, this, new(new(clicked)));
    }

    void OnReceived(IReadOnlyList<ReceivedNotification> received)
    {
        if (!Preconditions.NotNull(received, "received")) return;

        // Must come before the copies are made, because NotificationData wraps this same
        // dictionary and the game would see the key. A missing key is not logged here, unlike for
        // clicks.
        foreach (var message in received) message.UserData?.Remove(sendKeyKey);
        // The whole batch becomes one event with a list of its own, so an empty batch still raises
        // an event with an empty list.
        NotificationsReceived.SafeInvoke(Log<NotificationHandler>.Instance, this, new([.. received.Select(static message => new NotificationData(message))]));
    }

    protected override void Dispose(bool disposing)
    {
        if (isDisposed || !disposing) return;
        isDisposed = true;
        if (pushPluginManager is null) return;
        pushPluginManager.NotificationClicked -= OnClicked;
        // Removing a handler that was never added has no effect, so the setting need not be
        // checked again.
        pushPluginManager.NotificationsReceived -= OnReceived;
    }
}
