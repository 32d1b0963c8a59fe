using Quarro.Core.ErrorHandling;
using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Quarro.Metrics.Analytics;

namespace Quarro.Metrics.Notifications;

/// <summary>Tells the game of messages that its player was sent.</summary>
public abstract class NotificationHandlerBase : IDisposable
{
    /// <summary>The player has opened the game by one of them.</summary>
    public abstract event EventHandler<NotificationClickedEventArgs>? NotificationClicked;

    /// <summary>They came while the game was running.</summary>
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
/// <remarks>Each message carries the key by which the maker knows that it was sent. That is for analytics; the game does not see it.</remarks>
public sealed class NotificationHandler : NotificationHandlerBase
{
    const string sendKeyKey = "sendkey";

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
        manager.NotificationClicked += OnClicked;
        if (settings.HandleReceivedNotifications) manager.NotificationsReceived += OnReceived;
    }

    public override event EventHandler<NotificationClickedEventArgs>? NotificationClicked;
    public override event EventHandler<NotificationsReceivedEventArgs>? NotificationsReceived;

    void OnClicked(ReceivedNotification clicked)
    {
        if (clicked.UserData?.Remove(sendKeyKey, out var sendKey) == true) analyticsService!.OnPushNotificationClicked(sendKey);
        else Log<NotificationHandler>.Warn("Encountered a received notification with no send key. ID = {0}", clicked.Id);
        NotificationClicked.SafeInvoke(Log<NotificationHandler>.Instance, this, new(new(clicked)));
    }

    void OnReceived(IReadOnlyList<ReceivedNotification> received)
    {
        if (!Preconditions.NotNull(received, "received")) return;

        foreach (var message in received) message.UserData?.Remove(sendKeyKey);
        NotificationsReceived.SafeInvoke(Log<NotificationHandler>.Instance, this, new([.. received.Select(static message => new NotificationData(message))]));
    }

    protected override void Dispose(bool disposing)
    {
        if (isDisposed || !disposing) return;
        isDisposed = true;
        if (pushPluginManager is null) return;
        pushPluginManager.NotificationClicked -= OnClicked;
        pushPluginManager.NotificationsReceived -= OnReceived;
    }
}
