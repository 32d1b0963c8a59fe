using System.Globalization;

namespace Tallowmere.App.Notifications;

/// <summary>A reminder that the player's device shows at a given time. Content refers to its fields by name.</summary>
public class KairoNotification
{
    public string? Title;
    public string? Text;

    /// <summary>When to show it, in local time ("2027-10-31 18:30"), or in UTC with a "Z" at the end.</summary>
    public string? DateTime;

    public string? AndroidSmallIcon;
    public string? AndroidLargeIcon;

    /// <summary>A newer notification replaces an older one of the same category.</summary>
    public string? UniqueCategory;

    string? cachedDateTime;
    DateTime cachedDateTimeVal;

    /// <summary>The parsed <see cref="DateTime"/>; the earliest possible time if it cannot be parsed.</summary>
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

    /// <summary>Two notifications are equal if they have the same title, text and time.</summary>
    public override bool Equals(object? other) =>
        other is KairoNotification { } same && (same.Text, same.Title, same.DateTime) == (Text, Title, DateTime);

    public override int GetHashCode() => HashCode.Combine(Title, Text, DateTime);

    public override string ToString() => $"{DateTime}:{UniqueCategory}:{Title}:{Text}";
}
