using System.Collections.ObjectModel;

namespace Quarro.Metrics.Notifications;

/// <summary>The game's own copy of a message that the player was sent.</summary>
public sealed class NotificationData(ReceivedNotification received)
{
    public string? Title { get; } = received.Title;
    public string? Text { get; } = received.Text;
    public int Id { get; } = received.Id;

    /// <summary>What the sender has put into it for the game.</summary>
    public ReadOnlyDictionary<string, string> UserData { get; } = new(received.UserData ?? []);

    public string? NotificationProfile { get; } = received.NotificationProfile;
    public int BagdeNumber { get; } = received.BadgeNumber;

    /// <summary>Whether somebody else has sent it, not the game itself.</summary>
    public bool IsPushNotification { get; } = received.IsPushNotification;
}
