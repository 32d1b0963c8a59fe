namespace Vessel;

/// <summary>A notification that the device shows to the player, also while the program is closed.</summary>
/// <param name="FireTime">When it is shown, in the device's local time.</param>
public sealed record LocalNotification(string? Title, string? Text, DateTime FireTime)
{
    public string? SmallIcon { get; init; }
    public string? LargeIcon { get; init; }

    /// <summary>Data for the program, which it receives when the player taps the notification.</summary>
    public string? Data { get; init; }
}

/// <summary>A category of notifications, which players can silence separately.</summary>
public sealed record NotificationChannel(string Id, string Name, string Description);

/// <summary>A notification that the device has accepted.</summary>
public sealed record SentNotification(int Id, string Channel, LocalNotification Notification);

/// <summary>
/// Simulates a phone's notification service. Nothing is shown; notifications are stored, and an event is raised when one is due while the program
/// runs.
/// </summary>
public static class LocalNotifications
{
    /// <summary>The result of <see cref="Send"/> if the device refuses a notification.</summary>
    public const int Refused = -1;

    /// <summary>By how much a device that saves power delays notifications.</summary>
    public static readonly TimeSpan Lateness = TimeSpan.FromMinutes(15);

    static readonly Dictionary<string, NotificationChannel> channels = [];
    static readonly List<SentNotification> scheduled = [];
    static int sent;

    /// <summary>Raised on the main thread when a notification is due.</summary>
    public static event Action<SentNotification>? Received;

    /// <summary>The notification by which the player has opened the program; null if it was opened without one.</summary>
    public static SentNotification? LastOpened { get; private set; }

    /// <summary>The notifications that are not due yet.</summary>
    public static IReadOnlyList<SentNotification> Scheduled => scheduled;

    // ---- The simulated device ----

    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>Whether the player sees the notifications. Not on a desktop, where they are only simulated.</summary>
    public static bool IsVisible { get; set; }

    /// <summary>Whether the device refuses all notifications.</summary>
    public static bool IsRefusing { get; set; }

    /// <summary>Whether the device saves power, and delays all notifications.</summary>
    public static bool IsLate { get; set; }

    /// <summary>Simulates that the player opens the program by a notification, or without one (null).</summary>
    public static void Tap(SentNotification? notification) => LastOpened = notification;

    // ---- The service ----

    public static void Register(NotificationChannel channel) => channels[channel.Id] = channel;

    /// <returns>The notification's id, or <see cref="Refused"/>, also if the channel was not registered.</returns>
    public static int Send(LocalNotification notification, string channel)
    {
        if (IsRefusing || !channels.ContainsKey(channel)) return Refused;
        var accepted = new SentNotification(++sent, channel, notification);
        scheduled.Add(accepted);
        WaitFor(accepted);
        return accepted.Id;
    }

    public static void CancelAll() => scheduled.Clear();

    /// <summary>Checks in every frame whether a notification is due. Does nothing without a scene.</summary>
    static void WaitFor(SentNotification accepted) => SynchronizationContext.Current?.Post(check, accepted);

    static readonly SendOrPostCallback check = static waiting =>
    {
        var accepted = (SentNotification)waiting!;
        if (!scheduled.Contains(accepted)) return;
        if (Clock.GetLocalNow().DateTime - (IsLate ? Lateness : TimeSpan.Zero) < accepted.Notification.FireTime)
        {
            WaitFor(accepted);
            return;
        }
        scheduled.Remove(accepted);
        Received?.Invoke(accepted);
    };
}
