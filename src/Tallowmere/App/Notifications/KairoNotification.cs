using System.Globalization;

namespace Tallowmere.App.Notifications;

/// <summary>A reminder that the player's device shows at a given time. Content names its members as they are here.</summary>
public class KairoNotification
{
    public string? Title;
    public string? Text;

    /// <summary>When to show it, on the device's own clock: "2027-10-31 18:30". With a Z behind it, the time of Greenwich.</summary>
    public string? DateTime;

    public string? AndroidSmallIcon;
    public string? AndroidLargeIcon;

    /// <summary>A newer notification replaces an older one of the same category.</summary>
    public string? UniqueCategory;

    string? cachedDateTime;
    DateTime cachedDateTimeVal;

    /// <summary>What <see cref="DateTime"/> says; the earliest of all times while it says nothing that can be understood.</summary>
    public DateTime DateTimeVal
    {
        get
        {
            if (DateTime == cachedDateTime) return cachedDateTimeVal;

            cachedDateTime = DateTime;
            System.DateTime.TryParse(DateTime, CultureInfo.InvariantCulture, out cachedDateTimeVal);
            return cachedDateTimeVal;
        }
    }

    /// <summary>Two are equal that say the same at the same time.</summary>
    public override bool Equals(object? other) =>
        other is KairoNotification { } same && (same.Text, same.Title, same.DateTime) == (Text, Title, DateTime);

    public override int GetHashCode() => HashCode.Combine(Title, Text, DateTime);

    public override string ToString() => $"{DateTime}:{UniqueCategory}:{Title}:{Text}";
}
