using System.Collections.ObjectModel;

namespace Quarro.Metrics.Notifications;

/// <summary>The game's copy of a notification to the player.</summary>
public sealed class NotificationData(ReceivedNotification received)
{
    public string? Title { get; } = received.Title;
    public string? Text { get; } = received.Text;
    public int Id { get; } = received.Id;

    /// <summary>Additional data from the sender for the game.</summary>
    public ReadOnlyDictionary<string, string> UserData { get; } = new(received.UserData ?? []);

    public string? NotificationProfile { get; } = received.NotificationProfile;
    public int BagdeNumber { get; } = received.BadgeNumber;

    /// <summary>Whether the notification was sent from outside, and not scheduled by the game itself.</summary>
    public bool IsPushNotification { get; } = received.IsPushNotification;
}
