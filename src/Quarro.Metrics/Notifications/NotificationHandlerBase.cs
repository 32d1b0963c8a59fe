namespace Quarro.Metrics.Notifications;

/// <summary>Tells the game of messages that its player was sent.</summary>
public abstract class NotificationHandlerBase
{
    /// <summary>The player has opened the game by one of them.</summary>
    public abstract event EventHandler<NotificationClickedEventArgs>? NotificationClicked;

    /// <summary>They came while the game was running.</summary>
    public abstract event EventHandler<NotificationsReceivedEventArgs>? NotificationsReceived;
}

public abstract class NotificationsPackageBase
{
    public abstract NotificationHandlerBase? NotificationHandler { get; }
}

public sealed class NotificationClickedEventArgs(NotificationData clickedNotification) : EventArgs
{
    public NotificationData ClickedNotification => clickedNotification;
}

public sealed class NotificationsReceivedEventArgs(IReadOnlyList<NotificationData> receivedNotifications) : EventArgs
{
    public IReadOnlyList<NotificationData> ReceivedNotifications => receivedNotifications;
}
