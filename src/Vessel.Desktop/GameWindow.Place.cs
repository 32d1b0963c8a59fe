using System.Diagnostics;
using SDL;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Place and size of the window.</summary>
public sealed unsafe partial class GameWindow
{
    /// <summary>The key of the preference that holds the window's place.</summary>
    const string PlaceKey = "window_place";

    static TimeSpan Now => Stopwatch.GetElapsedTime(0);

    Display? Display => Screen.Measure(SDL_GetDisplayForWindow(screen.Window));

    bool Has(SDL_WindowFlags flag) => (SDL_GetWindowFlags(screen.Window) & flag) != 0;

    /// <summary>Whether the player has given the window its size, rather than the desktop.</summary>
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

    void NotePlace()
    {
        if (IsFree) place.Change(Area, Now);
    }

    /// <summary>Remembers whether the window is maximised: SDL forgets it when the window is minimised.</summary>
    void NoteState() => wasMaximised = Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED);

    /// <summary>Stores the place for the next start.</summary>
    void KeepPlace()
    {
        if (!Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED)) NoteState();
        var (x, y, width, height) = place.Current;
        var stored = new WindowPlace(x, y, (int)MathF.Round(width / contentScale), (int)MathF.Round(height / contentScale), wasMaximised);
        Preferences.Current.SetString(PlaceKey, stored.ToString());
    }

    /// <summary>
    /// Resizes the window when its content is enlarged by another factor than before: the player has changed the setting, or moved the window
    /// to another display. A maximised window follows when it is restored.
    /// </summary>
    void FollowScale()
    {
        if (!IsFree || Display is not { } display || display.Scale == contentScale) return;
        var (_, _, width, height) = Area;
        (width, height) = WindowPlace.Fit((int)MathF.Round(width / contentScale), (int)MathF.Round(height / contentScale), display);
        contentScale = display.Scale;
        SetSmallestSize();
        SDL_SetWindowSize(screen.Window, width, height);
    }

    void SetSmallestSize() => SDL_SetWindowMinimumSize(screen.Window, (int)(options.SmallestWidth * contentScale), (int)(options.SmallestHeight * contentScale));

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
