using System.Globalization;

namespace Vessel.Desktop;

/// <summary>A rectangle on the desktop, in the units in which the system places windows.</summary>
readonly record struct Area(int X, int Y, int Width, int Height);

/// <summary>One display: the area that windows may cover, and the factor by which the player has content enlarged there.</summary>
readonly record struct Display(Area Room, float Scale);

/// <summary>Size, position and state of a window, as they are stored between two runs.</summary>
/// <param name="Width">Width at a content scale of 1, so that the window keeps its apparent size when the scale changes between two runs.</param>
/// <param name="Height">Height, likewise.</param>
sealed record WindowPlace(int X, int Y, int Width, int Height, bool IsMaximised)
{
    /// <summary>How much of the window's upper edge has to lie on a display, so that the player can take hold of its title.</summary>
    const int LeastGrip = 100;

    const string Maximised = "maximised";

    /// <summary>The text that <see cref="Parse"/> reads.</summary>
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
    /// Returns the area in which the window opens: the stored one, no larger than its display. Null when no display shows that place any more.
    /// </summary>
    public Area? On(Display[] displays)
    {
        foreach (var (room, scale) in displays)
        {
            var area = new Area(X, Y, Math.Min((int)MathF.Round(Width * scale), room.Width), Math.Min((int)MathF.Round(Height * scale), room.Height));
            var grip = Math.Min(area.X + area.Width, room.X + room.Width) - Math.Max(area.X, room.X);
            if (grip >= LeastGrip && area.Y >= room.Y && area.Y < room.Y + room.Height - LeastGrip) return area;
        }
        return null;
    }

    /// <summary>Returns the size of a window on a display: enlarged like other content there, and smaller, with the same proportions, when it would not fit.</summary>
    public static (int Width, int Height) Fit(int width, int height, Display display)
    {
        const float most = .92f;   // the window's title takes room too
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

    /// <summary>The area to which the window returns.</summary>
    public Area Current { get; private set; } = start;

    /// <summary>Notes that the window was moved or resized.</summary>
    /// <param name="now">Any clock that runs evenly.</param>
    public void Change(Area area, TimeSpan now)
    {
        if (now - settling > changedAt) settled = Current;
        (Current, changedAt) = (area, now);
    }

    /// <summary>Notes that the window was maximised or minimised: changes of the last moment were part of that.</summary>
    public void Leave(TimeSpan now)
    {
        if (now - settling <= changedAt) Current = settled;
    }
}
