namespace Quarro.Metrics.Notifications;

/// <summary>The settings for notifications. Created by its <see cref="Builder"/>.</summary>
public sealed class NotificationsSettings
{
    NotificationsSettings() { }

    /// <summary>The language of the notifications.</summary>
    public string? Locale { get; private init; }

    /// <summary>The id of the game in the messaging service.</summary>
    public string? ProductId { get; private init; }

    /// <summary>Whether the game receives notifications that arrive while it is running.</summary>
    public bool HandleReceivedNotifications { get; private init; }

    /// <summary>Whether notifications go through the sandbox of APNs, as in builds for testers.</summary>
    public bool UseApnsSandbox { get; private init; }

    public sealed class Builder(string? locale, string? productId)
    {
        public string? Locale = locale;
        public string? ProductId = productId;
        public bool HandleReceivedNotifications = true;
        public bool UseApnsSandbox;

        public Builder(NotificationsSettings notificationsSettings) : this(notificationsSettings.Locale, notificationsSettings.ProductId) =>
            (HandleReceivedNotifications, UseApnsSandbox) = (notificationsSettings.HandleReceivedNotifications, notificationsSettings.UseApnsSandbox);

        public NotificationsSettings Build() => new()
        {
            Locale = Locale,
            ProductId = ProductId,
            HandleReceivedNotifications = HandleReceivedNotifications,
            UseApnsSandbox = UseApnsSandbox,
        };
    }
}
