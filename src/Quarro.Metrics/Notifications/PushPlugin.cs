using Vessel;

namespace Quarro.Metrics.Notifications;

/// <summary>A notification, as the plug-in delivers it.</summary>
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

/// <summary>The only access to the device's push plug-in.</summary>
public sealed class PushPluginManager
{
    PushPluginManager() { }

    public static PushPluginManager Instance { get; } = new();

    /// <summary>Raised with the name of the push service and the device's registration id there.</summary>
    public event Action<string, string>? RegistrationIdReceived;

    /// <summary>Raised with an error message when the registration has failed.</summary>
    public event Action<string>? PushRegistrationFailed;

    /// <summary>Raised when the player has clicked a notification.</summary>
    public event Action<ReceivedNotification>? NotificationClicked;

    public event Action<IReadOnlyList<ReceivedNotification>>? NotificationsReceived;

    /// <param name="deliverReceived">Whether to deliver notifications that arrive while the game is running.</param>
    /// <param name="firstId">The first id of the notifications.</param>
    /// <param name="incrementalIds">Whether each notification gets an id of its own.</param>
    public bool Initialize(bool deliverReceived, int firstId, bool incrementalIds) => PushPlugin.Initialize(deliverReceived);

    public bool SetPushNotificationsEnabled(bool enabled) => PushPlugin.Enable(enabled);

    internal void Register(string provider, string id) => RegistrationIdReceived?.Invoke(provider, id);
    internal void FailRegistration(string error) => PushRegistrationFailed?.Invoke(error);
    internal void Click(ReceivedNotification clicked) => NotificationClicked?.Invoke(clicked);
    internal void Deliver(IReadOnlyList<ReceivedNotification> received) => NotificationsReceived?.Invoke(received);
}

/// <summary>Simulates the push plug-in, which does not exist on desktops. Only tests send notifications here.</summary>
public static class PushPlugin
{
    const string provider = "FCM";
    const string idKey = "push_registration_id";

    static bool deliversReceived;

    /// <summary>How a registration is answered. <see cref="PlatformAnswer.Refused"/> means that the player does not want notifications.</summary>
    public static PlatformAnswer Answers { get; set; }

    /// <summary>Whether the device has the plug-in.</summary>
    public static bool IsInstalled { get; set; } = true;

    /// <summary>Simulates that the player clicks a notification.</summary>
    public static void Click(ReceivedNotification message) => PushPluginManager.Instance.Click(message);

    /// <summary>Simulates notifications that arrive while the game is running.</summary>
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
        if (enabled) SimulatedPlatform.Answer(how, () =>
        {
            if (how is PlatformAnswer.Failed) PushPluginManager.Instance.FailRegistration("There is no push service on this device.");
            else PushPluginManager.Instance.Register(provider, RegistrationId);
        });
        return true;
    }

    /// <summary>The registration id of the device, which stays the same while the game is installed.</summary>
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
