using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Handles the position and size of the window.</summary>
public sealed unsafe partial class GameWindow
{
    /// <summary>The key under which the preferences store the window's position, size and state.</summary>
    const string PlaceKey = "window_place";

    /// <summary>Whether <see cref="KeepOnDisplay"/> has placed the window.</summary>
    bool isPlaced;

    /// <summary>The stored size of the window, at a content scale of 1. It may be too large for this display. Null if none was stored.</summary>
    readonly (int Width, int Height)? chosenSize;

    /// <summary>The size with which the window has opened instead of <see cref="chosenSize"/>.</summary>
    (int Width, int Height) openedSize;

    static TimeSpan Now => Stopwatch.GetElapsedTime(0);

    Display? Display => Screen.Measure(SDL_GetDisplayForWindow(screen.Window));

    bool Has(SDL_WindowFlags flag) => (SDL_GetWindowFlags(screen.Window) & flag) != 0;

    /// <summary>Whether the window has a size that the player chose: it is not maximised, minimised, full-screen or hidden.</summary>
    bool IsFree => !Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED | SDL_WindowFlags.SDL_WINDOW_MINIMIZED | SDL_WindowFlags.SDL_WINDOW_FULLSCREEN | SDL_WindowFlags.SDL_WINDOW_HIDDEN);

    Area Area
    {
        get
        {
            int x, y, width, height;
            SDL_GetWindowPosition(screen.Window, &x, &y);
            SDL_GetWindowSize(screen.Window, &width, &height);
            return new(x, y, width, height);
        }
    }

    void StorePlace()
    {
        if (IsFree) place.Change(Area, Now);
    }

    /// <summary>Stores whether the window is maximised, since SDL does not report that any more when the window is minimised.</summary>
    void StoreState() => wasMaximised = Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED);

    /// <summary>Writes the window's position, size and state to the preferences, for the next start.</summary>
    void SavePlace()
    {
        if (!Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED)) StoreState();
        var (x, y, width, height) = place.Current;
        // A window that a small display has shrunk has its chosen size again on a larger one, unless the player has resized it.
        (width, height) = chosenSize is { } chosen && (width, height) == openedSize ? chosen : ((int)MathF.Round(width / contentScale), (int)MathF.Round(height / contentScale));
        var stored = new WindowPlace(x, y, width, height, wasMaximised);
        Preferences.Current.SetString(PlaceKey, stored.ToString());
    }

    /// <summary>
    /// Adapts the window after its display or the display's content scale has changed. The player may have moved it to another display, or changed
    /// the setting. A maximised window is resized when it is restored.
    /// </summary>
    void FollowDisplay()
    {
        if (!IsFree || Display is not { } display) return;
        var (_, _, width, height) = Area;
        var (oldScale, isScaled) = (contentScale, display.Scale != contentScale);
        contentScale = display.Scale;
        SetSmallestSize();
        if (!isScaled) return;
        (width, height) = WindowPlace.Fit((int)MathF.Round(width / oldScale), (int)MathF.Round(height / oldScale), display);
        SDL_SetWindowSize(screen.Window, width, height);
    }

    /// <summary>Limits how far the player can shrink the window. The limit always fits on the display.</summary>
    void SetSmallestSize()
    {
        var (width, height) = WindowPlace.Fit(options.SmallestWidth, options.SmallestHeight, Display ?? new(new(0, 0, int.MaxValue, int.MaxValue), contentScale));
        SDL_SetWindowMinimumSize(screen.Window, width, height);
    }

    /// <summary>
    /// Moves and shrinks the window so that its content and its frame are on the display. Called when the window opens: the size of the frame is
    /// unknown before. A window that opens maximised or minimised is moved when it is restored.
    /// </summary>
    void KeepOnDisplay()
    {
        if (!IsFree || Display is not { } display) return;
        var isFirst = !isPlaced;
        isPlaced = true;
        int top, left, bottom, right;
        if (!SDL_GetWindowBordersSize(screen.Window, &top, &left, &bottom, &right)) top = left = bottom = right = 0;
        if (OperatingSystem.IsWindows()) left = bottom = right = 0;   // these are invisible, and may lie outside the display
        var (x, y, width, height) = display.Room;
        var room = new Area(x + left, y + top, width - left - right, height - top - bottom);
        if (room.Width <= 0 || room.Height <= 0) return;   // the system reports nonsense
        var inside = Area.Inside(room);
        if (isFirst || openedSize == (Area.Width, Area.Height)) openedSize = (inside.Width, inside.Height);
        if (inside == Area) return;
        SDL_SetWindowSize(screen.Window, inside.Width, inside.Height);
        SDL_SetWindowPosition(screen.Window, inside.X, inside.Y);
    }

    /// <summary>Reads the window's size, its pixel density and the display's refresh rate, and passes the size to the scene.</summary>
    void Measure()
    {
        int width, height;
        SDL_GetWindowSizeInPixels(screen.Window, &width, &height);
        density = SDL_GetWindowPixelDensity(screen.Window) is > 0 and var found ? found : 1;
        pixels = new(Math.Max(1, width), Math.Max(1, height));
        scene.ScreenSize = pixels;
        Device.ScreenDpi = 96 * SDL_GetWindowDisplayScale(screen.Window);

        var mode = SDL_GetCurrentDisplayMode(SDL_GetDisplayForWindow(screen.Window));
        shortestFrame = TimeSpan.FromSeconds(.9 / (mode is not null && mode->refresh_rate > 0 ? mode->refresh_rate : 60));
    }
}
