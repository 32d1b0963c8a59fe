namespace Tallowmere.App.Notifications;

/// <summary>A reminder that the player's device shows at a given time. Content names its members as they are here.</summary>
public class KairoNotification
{
    public string? Title;
    public string? Text;

    /// <summary>When to show it, on the device's own clock.</summary>
    public string? DateTime;

    public string? AndroidSmallIcon;
    public string? AndroidLargeIcon;

    /// <summary>A newer notification replaces an older one of the same category.</summary>
    public string? UniqueCategory;
}
