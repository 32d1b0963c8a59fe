namespace Quarro.Metrics.Notifications;

/// <summary>How messages reach the player. Made by its <see cref="Builder"/>.</summary>
public sealed class NotificationsSettings
{
    NotificationsSettings() { }

    /// <summary>The language that the player is written to.</summary>
    public string? Locale { get; private init; }

    /// <summary>The game, as the messaging service knows it.</summary>
    public string? ProductId { get; private init; }

    /// <summary>Whether the game hears of messages that come while it runs.</summary>
    public bool HandleReceivedNotifications { get; private init; }

    /// <summary>Whether this is a build for testers, whose messages go another way.</summary>
    public bool UseApnsSandbox { get; private init; }

    public sealed class Builder(string? locale, string? productId)
    {
        public string? Locale = locale, ProductId = productId;
        public bool HandleReceivedNotifications = true, UseApnsSandbox;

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
