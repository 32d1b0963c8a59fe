using System.Globalization;

namespace Vessel.Desktop;

/// <summary>A rectangle on the desktop, in the units in which the system places windows.</summary>
readonly record struct Area(int X, int Y, int Width, int Height)
{
    /// <summary>Returns this area, moved and shrunk as little as possible, so that it lies within another one.</summary>
    public Area Inside(Area room)
    {
        var (width, height) = (Math.Min(Width, room.Width), Math.Min(Height, room.Height));
        return new(Math.Clamp(X, room.X, room.X + room.Width - width), Math.Clamp(Y, room.Y, room.Y + room.Height - height), width, height);
    }

    /// <summary>Returns which part of this area lies within another one, from 0 to 1.</summary>
    public float ShareIn(Area room)
    {
        var width = Math.Min(X + Width, room.X + room.Width) - Math.Max(X, room.X);
        var height = Math.Min(Y + Height, room.Y + room.Height) - Math.Max(Y, room.Y);
        return width > 0 && height > 0 ? (float)width / Width * height / Height : 0;
    }
}

/// <summary>A display: the area that windows may cover, and the factor by which the player has set content to be enlarged there.</summary>
readonly record struct Display(Area Room, float Scale);

/// <summary>Size, position and state of a window, as they are stored between two runs.</summary>
/// <param name="Width">Width at a content scale of 1, so that the window keeps its apparent size when the scale changes between two runs.</param>
/// <param name="Height">Height, likewise.</param>
sealed record WindowPlace(int X, int Y, int Width, int Height, bool IsMaximised)
{
    /// <summary>The height of the upper part of a window that decides on which display it lies.</summary>
    const int HeadHeight = 100;

    const string Maximised = "maximised";

    /// <summary>Returns the text from which <see cref="Parse"/> reads this place.</summary>
    public override string ToString() => string.Create(CultureInfo.InvariantCulture, $"{X} {Y} {Width} {Height}{(IsMaximised ? " " + Maximised : "")}");

    /// <summary>Reads a stored place. Returns null when there is none, or when the text is damaged.</summary>
    public static WindowPlace? Parse(string text)
    {
        var parts = text.Split(' ');
        if (parts.Length < 4) return null;
        Span<int> numbers = stackalloc int[4];
        for (var i = 0; i < numbers.Length; i++)
            if (!int.TryParse(parts[i], NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture, out numbers[i])) return null;
        return numbers[2] > 0 && numbers[3] > 0 ? new(numbers[0], numbers[1], numbers[2], numbers[3], parts[^1] == Maximised) : null;
    }

    /// <summary>
    /// Returns the area in which the window opens: the stored one, moved and shrunk to fit on the display that shows most of its upper edge. Null if that
    /// lies on no connected display.
    /// </summary>
    public Area? On(Display[] displays)
    {
        var (found, most) = ((Area?)null, 0f);
        foreach (var (room, scale) in displays)
        {
            var area = new Area(X, Y, (int)MathF.Round(Width * scale), (int)MathF.Round(Height * scale));
            if ((area with { Height = HeadHeight }).ShareIn(room) is var share && share > most) (found, most) = (area.Inside(room), share);
        }
        return found;
    }

    /// <summary>Returns the size of a window on a display: multiplied by the display's content scale, or by less if it would not fit.</summary>
    public static (int Width, int Height) Fit(int width, int height, Display display)
    {
        const float most = .92f;   // the rest is for the title bar
        var scale = Math.Min(display.Scale, most * Math.Min(display.Room.Width / (float)width, display.Room.Height / (float)height));
        return ((int)(width * scale), (int)(height * scale));
    }
}

/// <summary>
/// Remembers the area of a window that is neither maximised nor minimised. Systems report the new size before they report that the
/// window is maximised, so a change counts only after it has lasted for a moment.
/// </summary>
sealed class PlaceTracker(Area start)
{
    static readonly TimeSpan settling = TimeSpan.FromSeconds(.5);

    Area settled = start;
    TimeSpan changedAt = TimeSpan.MinValue;

    /// <summary>The window's last area while it was neither maximised nor minimised.</summary>
    public Area Current { get; private set; } = start;

    /// <summary>Called when the window was moved or resized.</summary>
    /// <param name="now">The current time of any monotonic clock.</param>
    public void Change(Area area, TimeSpan now)
    {
        if (now - settling > changedAt) settled = Current;
        (Current, changedAt) = (area, now);
    }

    /// <summary>Called when the window was maximised or minimised: undoes changes of the last half second, which were part of that.</summary>
    public void Leave(TimeSpan now)
    {
        if (now - settling <= changedAt) Current = settled;
    }
}
