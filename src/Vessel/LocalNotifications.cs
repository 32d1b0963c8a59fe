namespace Vessel;

/// <summary>What a player is reminded of while the program is closed, and when by the device's own clock.</summary>
public sealed record LocalNotification(string? Title, string? Text, DateTime FireTime)
{
    public string? SmallIcon { get; init; }
    public string? LargeIcon { get; init; }

    /// <summary>Comes back to the program with the player who opens it.</summary>
    public string? Data { get; init; }
}

/// <summary>A kind of notification, which players can silence by itself.</summary>
public sealed record NotificationChannel(string Id, string Name, string Description);

/// <summary>A notification that the device has taken.</summary>
public sealed record SentNotification(int Id, string Channel, LocalNotification Notification);

/// <summary>
/// Stands in for the service by which a phone reminds its player. It shows nothing: it keeps what it is sent, and tells when that falls due,
/// as long as the program runs.
/// </summary>
public static class LocalNotifications
{
    /// <summary>What <see cref="Send"/> answers when the device does not take a notification.</summary>
    public const int Refused = -1;

    /// <summary>How long a phone may sleep over a notification.</summary>
    public static readonly TimeSpan Lateness = TimeSpan.FromMinutes(15);

    static readonly Dictionary<string, NotificationChannel> channels = [];
    static readonly List<SentNotification> scheduled = [];
    static int sent;

    /// <summary>One has fallen due. Told on the main thread.</summary>
    public static event Action<SentNotification>? Received;

    /// <summary>The one by which the player has opened the program, also long after.</summary>
    public static SentNotification? LastOpened { get; private set; }

    /// <summary>What waits for its time.</summary>
    public static IReadOnlyList<SentNotification> Scheduled => scheduled;

    // ---- How the device is ----

    public static TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>It takes none.</summary>
    public static bool IsRefusing { get; set; }

    /// <summary>It saves power, and tells of everything with a delay.</summary>
    public static bool IsLate { get; set; }

    /// <summary>The player opens the program by a notification, or without one.</summary>
    public static void Tap(SentNotification? notification) => LastOpened = notification;

    // ---- What programs ask of it ----

    public static void Register(NotificationChannel channel) => channels[channel.Id] = channel;

    /// <returns>The notification's id, or <see cref="Refused"/>, also when nobody has registered the channel.</returns>
    public static int Send(LocalNotification notification, string channel)
    {
        if (IsRefusing || !channels.ContainsKey(channel)) return Refused;
        var taken = new SentNotification(++sent, channel, notification);
        scheduled.Add(taken);
        WaitFor(taken);
        return taken.Id;
    }

    public static void CancelAll() => scheduled.Clear();

    /// <summary>Looks once a frame. Without a scene nobody is there to be told.</summary>
    static void WaitFor(SentNotification taken) => SynchronizationContext.Current?.Post(look, taken);

    static readonly SendOrPostCallback look = static waiting =>
    {
        var taken = (SentNotification)waiting!;
        if (!scheduled.Contains(taken)) return;
        if (Clock.GetLocalNow().DateTime - (IsLate ? Lateness : TimeSpan.Zero) < taken.Notification.FireTime)
        {
            WaitFor(taken);
            return;
        }
        scheduled.Remove(taken);
        Received?.Invoke(taken);
    };
}
