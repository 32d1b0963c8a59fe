using Vessel;

namespace Quarro.Metrics.Notifications;

/// <summary>A message, as the plug-in delivers it.</summary>
public sealed class ReceivedNotification
{
    public string? Title { get; init; }
    public string? Text { get; init; }
    public int Id { get; init; }
    public Dictionary<string, string>? UserData { get; init; }
    public string? NotificationProfile { get; init; }
    public int BadgeNumber { get; init; }
    public bool IsPushNotification { get; init; } = true;
}

/// <summary>The one way to the device's push plug-in.</summary>
public sealed class PushPluginManager
{
    PushPluginManager() { }

    public static PushPluginManager Instance { get; } = new();

    /// <summary>Tells the name of the network through which messages come, and the id of this device there.</summary>
    public event Action<string, string>? RegistrationIdReceived;

    /// <summary>Tells why there is no such id.</summary>
    public event Action<string>? PushRegistrationFailed;

    /// <summary>The player has opened a message.</summary>
    public event Action<ReceivedNotification>? NotificationClicked;

    public event Action<IReadOnlyList<ReceivedNotification>>? NotificationsReceived;

    /// <param name="deliverReceived">Whether to tell of messages that come while the game runs.</param>
    /// <param name="firstId">Where the ids of messages begin.</param>
    /// <param name="incrementalIds">Whether each has an id of its own.</param>
    public bool Initialize(bool deliverReceived, int firstId, bool incrementalIds) => PushPlugin.Initialize(deliverReceived);

    public bool SetPushNotificationsEnabled(bool enabled) => PushPlugin.Enable(enabled);

    internal void Register(string provider, string id) => RegistrationIdReceived?.Invoke(provider, id);
    internal void FailRegistration(string error) => PushRegistrationFailed?.Invoke(error);
    internal void Click(ReceivedNotification clicked) => NotificationClicked?.Invoke(clicked);
    internal void Deliver(IReadOnlyList<ReceivedNotification> received) => NotificationsReceived?.Invoke(received);
}

/// <summary>Stands in for the push plug-in, which knows no desktops. Nobody sends messages here but tests.</summary>
public static class PushPlugin
{
    const string provider = "FCM", idKey = "push_registration_id";

    static bool deliversReceived;

    /// <summary>What becomes of a registration. <see cref="PlatformAnswer.Refused"/> for a player who wants no messages.</summary>
    public static PlatformAnswer Answers { get; set; }

    /// <summary>Whether the device has the plug-in at all.</summary>
    public static bool IsInstalled { get; set; } = true;

    /// <summary>The player opens a message.</summary>
    public static void Click(ReceivedNotification message) => PushPluginManager.Instance.Click(message);

    /// <summary>Messages come while the game runs.</summary>
    public static void Deliver(params IReadOnlyList<ReceivedNotification> messages)
    {
        if (deliversReceived) PushPluginManager.Instance.Deliver(messages);
    }

    internal static bool Initialize(bool deliverReceived)
    {
        deliversReceived = deliverReceived;
        return IsInstalled;
    }

    internal static bool Enable(bool enabled)
    {
        var how = Answers;
        if (how is PlatformAnswer.Refused) return false;
        if (enabled) StandIn.Answer(how, () =>
        {
            if (how is PlatformAnswer.Failed) PushPluginManager.Instance.FailRegistration("There is no push service on this device.");
            else PushPluginManager.Instance.Register(provider, RegistrationId);
        });
        return true;
    }

    /// <summary>The same for as long as the game stays installed.</summary>
    static string RegistrationId
    {
        get
        {
            if (Preferences.Current.GetString(idKey) is { Length: > 0 } known) return known;
            var made = "local-" + Guid.NewGuid().ToString("N");
            Preferences.Current.SetString(idKey, made);
            Preferences.Current.Save();
            return made;
        }
    }
}
