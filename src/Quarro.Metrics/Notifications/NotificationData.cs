namespace Quarro.Metrics.Notifications;

/// <summary>The game's own copy of a message that the player was sent.</summary>
public sealed class NotificationData
{
    public string? Title { get; init; }
    public string? Text { get; init; }
    public int Id { get; init; }
}
