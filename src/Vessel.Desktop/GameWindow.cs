using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Input;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>How a program wants its window.</summary>
public sealed record WindowOptions(string Title)
{
    /// <summary>Size at the first start, where the player does not have content enlarged.</summary>
    public int Width { get; init; } = 540;
    public int Height { get; init; } = 960;

    /// <summary>The smallest size to which the player can shrink the window, likewise.</summary>
    public int SmallestWidth { get; init; } = 270;
    public int SmallestHeight { get; init; } = 480;

    /// <summary>Draws in memory even where there is OpenGL.</summary>
    public bool WithoutOpenGL { get; init; } = Environment.GetEnvironmentVariable("VESSEL_SOFTWARE") == "1";
}

/// <summary>Thrown when there is no window to play in. The message says why.</summary>
public sealed class NoWindowException(string reason) : Exception(reason);

/// <summary>A native window that runs a scene: it passes on what the player does, lets time go by and shows each frame.</summary>
public sealed unsafe class GameWindow
{
    // After a long frame the game goes on where it was instead of leaping ahead.
    static readonly TimeSpan longestFrame = TimeSpan.FromSeconds(1 / 3d), restWhilePaused = TimeSpan.FromMilliseconds(50);

    /// <summary>How long the program may go on without its window, to finish an upload for example.</summary>
    static readonly TimeSpan longestEnd = TimeSpan.FromSeconds(2);

    // While the player only looks on, candles flicker and smoke rises. Thirty pictures a second do for that, and spare the battery.
    static readonly TimeSpan untilResting = TimeSpan.FromSeconds(10), restingPicture = TimeSpan.FromSeconds(.9 / 30);

    /// <summary>The key of the preference that holds the window's place.</summary>
    const string PlaceKey = "window_place";

    /// <summary>How long the window may take to answer <see cref="Raise"/>.</summary>
    static readonly TimeSpan raiseTime = TimeSpan.FromSeconds(2);

    static volatile bool isClosing;
    static TaskCompletionSource<bool>? raising;   // answered by the next frame

    readonly Scene scene;
    readonly Screen screen;
    readonly WindowOptions options;
    readonly PlaceTracker place;
    Vector2 pixels;
    float contentScale;
    float density = 1;
    TimeSpan shortestFrame;
    long lastTouch = Stopwatch.GetTimestamp(), lastPicture;
    volatile bool closes;

    GameWindow(Scene scene, Screen screen, WindowOptions options, Area area)
    {
        (this.scene, this.screen, this.options) = (scene, screen, options);
        isClosing = false;
        scene.Input.Clipboard = new SystemClipboard();
        contentScale = Display?.Scale ?? 1;
        SetSmallestSize();
        place = new(Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) ? area : Area);
        Measure();
    }

    /// <summary>
    /// Opens a window where the player has left it, lets the program fill its scene, and runs it until the player closes the window or the
    /// scene quits. Then every object is told of its end, and the preferences are written: read them before.
    /// </summary>
    /// <exception cref="NoWindowException">There is no screen, or it shows no window.</exception>
    public static void Run(WindowOptions options, Action<Scene> fill)
    {
        SDL_SetAppMetadata(options.Title, (string?)null, options.Title);   // or task bars would say "dotnet"
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");   // or some desktops switch off their effects
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new NoWindowException($"There is no screen: {SDL_GetError()}");
        XErrors.Survive();
        SDL_EnableScreenSaver();   // who plays moves the mouse
        Drawing.Sprite.PaintsBeside = true;
        Device.AddressOpener = static address => SDL_OpenURL(address);
        var place = WindowPlace.Parse(Preferences.Current.GetString(PlaceKey));
        var area = Screen.Find(options, place);
        using (var screen = Screen.Open(options, area, place is { IsMaximised: true }))
        {
            using (var scene = new Scene())
            {
                var window = new GameWindow(scene, screen, options, area);
                fill(scene);
                window.Loop();
                window.KeepPlace();
                SDL_HideWindow(screen.Window);
                scene.Finish(longestEnd, RestWhileEnding);
            }
            Preferences.Current.Save();
        }
        SDL_Quit();
    }

    /// <summary>
    /// Brings the window to the front; one that is still opening is there anyway. Any other thread may ask. Returns false if the window is
    /// closing, or does not respond.
    /// </summary>
    public static bool Raise()
    {
        var asked = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        asked = Interlocked.CompareExchange(ref raising, asked, null) ?? asked;
        return !isClosing && asked.Task.Wait(raiseTime) && asked.Task.Result;
    }

    void AnswerRaise()
    {
        if (raising is null) return;
        if (!isClosing)
        {
            if (Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED)) SDL_RestoreWindow(screen.Window);
            SDL_RaiseWindow(screen.Window);
        }
        Interlocked.Exchange(ref raising, null)!.SetResult(!isClosing);
    }

    /// <summary>Tells the player something in a small window of its own, before the game has opened one or when it cannot.</summary>
    public static void Tell(string title, string text)
    {
        Console.Error.WriteLine(text);
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_INFORMATION, title, text, null);   // fails without a screen
    }

    void Loop()
    {
        using var interrupted = PosixSignalRegistration.Create(PosixSignal.SIGINT, Close);
        using var terminated = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Close);
        using var abandoned = PosixSignalRegistration.Create(PosixSignal.SIGHUP, Close);   // the terminal is closed from which it was started
        SoundDevice? sound = null;
        var isFirst = true;
        var last = Stopwatch.GetTimestamp();
        while (!closes && !scene.IsOver)
        {
            TakeEvents();
            AnswerRaise();
            var now = Stopwatch.GetTimestamp();
            var elapsed = Stopwatch.GetElapsedTime(last, now);
            last = now;
            scene.Step(elapsed < longestFrame ? elapsed : longestFrame);
            if (IsPictureDue(now))
            {
                screen.Show(scene, (int)pixels.X, (int)pixels.Y);
                lastPicture = now;
            }
            Rest(scene.Clock.IsPaused ? restWhilePaused : shortestFrame, since: now);   // paused, posted work and web requests go on

            if (!isFirst) continue;
            isFirst = false;
            EngineLog.Info($"First picture after {(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds:0} ms");
            sound = SoundDevice.Open(scene.Sound);   // only now, since the picture need not wait for it
        }
        isClosing = true;
        AnswerRaise();
        sound?.Dispose();

        void Close(PosixSignalContext signal) => signal.Cancel = closes = true;
    }

    bool IsPictureDue(long now) => !scene.Clock.IsPaused
        && (Stopwatch.GetElapsedTime(lastTouch, now) < untilResting || Stopwatch.GetElapsedTime(lastPicture, now) >= restingPicture);

    /// <summary>Where showing a picture does not wait for the screen, frames would follow one another as fast as they can.</summary>
    static void Rest(TimeSpan frame, long since)
    {
        var left = frame - Stopwatch.GetElapsedTime(since);
        if (left > TimeSpan.Zero) SDL_DelayNS((ulong)left.TotalNanoseconds);   // SDL_DelayPrecise wakes up every millisecond
    }

    static TimeSpan RestWhileEnding()
    {
        var begin = Stopwatch.GetTimestamp();
        SDL_DelayNS(10_000_000);
        SDL_PumpEvents();
        return Stopwatch.GetElapsedTime(begin);
    }

    // ---- What the player does ----

    void TakeEvents()
    {
        ShowKeyboard(scene.Input.Keyboard is not null);
        SDL_Event e;
        while (SDL_PollEvent(&e))
        {
            lastTouch = Stopwatch.GetTimestamp();
            Take(e);
        }
    }

    void Take(in SDL_Event e)
    {
        var input = scene.Input;
        switch (e.Type)
        {
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: closes = true; break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN:
                place.Leave(Now);
                scene.Pause(true);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED or SDL_EventType.SDL_EVENT_WINDOW_ENTER_FULLSCREEN: place.Leave(Now); break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_SHOWN:
                scene.Pause(false);
                FollowScale();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED: screen.Expose(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOVED: NotePlace(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_RESIZED:
                Measure();
                NotePlace();
                screen.Expose();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED or SDL_EventType.SDL_EVENT_DISPLAY_CONTENT_SCALE_CHANGED:
                FollowScale();
                Measure();
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION: input.MovePointer(At(e.motion.x, e.motion.y)); break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_LEFT: input.PressPointer(At(e.button.x, e.button.y)); break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT: input.ReleasePointer(At(e.button.x, e.button.y)); break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL: input.Scroll(new(e.wheel.x, e.wheel.y)); break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT: input.EnterText(Marshal.PtrToStringUTF8((nint)e.text.text) ?? ""); break;
            case SDL_EventType.SDL_EVENT_KEY_DOWN when keys.TryGetValue(e.key.key, out var key):
                input.PressKey(key, IsCommand(e.key.mod), (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when keys.TryGetValue(e.key.key, out var key): input.ReleaseKey(key); break;
        }
    }

    /// <summary>Whether the keys that are held make a command of another one. Control together with Alt does not: some keyboards write @ that way.</summary>
    static bool IsCommand(SDL_Keymod held) =>
        (held & (OperatingSystem.IsMacOS() ? SDL_Keymod.SDL_KMOD_GUI : SDL_Keymod.SDL_KMOD_CTRL)) != 0 && (held & SDL_Keymod.SDL_KMOD_ALT) == 0;

    /// <summary>A place in the window, from the lower left pixel.</summary>
    Vector2 At(float x, float y) => new(x * density, pixels.Y - y * density);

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

    // ---- Place and size ----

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

    /// <summary>Stores the place for the next start.</summary>
    void KeepPlace()
    {
        var (x, y, width, height) = place.Current;
        var stored = new WindowPlace(x, y, (int)MathF.Round(width / contentScale), (int)MathF.Round(height / contentScale), Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED));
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

    // ---- The keyboard ----

    bool keyboardShown;

    void ShowKeyboard(bool show)
    {
        if (show == keyboardShown) return;
        keyboardShown = show;
        if (show) SDL_StartTextInput(screen.Window);
        else SDL_StopTextInput(screen.Window);
    }

    static readonly Dictionary<SDL_Keycode, Key> keys = new()
    {
        [SDL_Keycode.SDLK_ESCAPE] = Key.Escape, [SDL_Keycode.SDLK_RETURN] = Key.Enter, [SDL_Keycode.SDLK_KP_ENTER] = Key.Enter,
        [SDL_Keycode.SDLK_TAB] = Key.Tab, [SDL_Keycode.SDLK_BACKSPACE] = Key.Backspace, [SDL_Keycode.SDLK_DELETE] = Key.Delete,
        [SDL_Keycode.SDLK_LEFT] = Key.Left, [SDL_Keycode.SDLK_RIGHT] = Key.Right, [SDL_Keycode.SDLK_UP] = Key.Up, [SDL_Keycode.SDLK_DOWN] = Key.Down,
        [SDL_Keycode.SDLK_HOME] = Key.Home, [SDL_Keycode.SDLK_END] = Key.End, [SDL_Keycode.SDLK_PAGEUP] = Key.PageUp, [SDL_Keycode.SDLK_PAGEDOWN] = Key.PageDown,
        [SDL_Keycode.SDLK_A] = Key.A, [SDL_Keycode.SDLK_C] = Key.C, [SDL_Keycode.SDLK_R] = Key.R, [SDL_Keycode.SDLK_V] = Key.V, [SDL_Keycode.SDLK_X] = Key.X,
        [SDL_Keycode.SDLK_Y] = Key.Y, [SDL_Keycode.SDLK_Z] = Key.Z,
        [SDL_Keycode.SDLK_F1] = Key.F1, [SDL_Keycode.SDLK_F2] = Key.F2, [SDL_Keycode.SDLK_F3] = Key.F3, [SDL_Keycode.SDLK_F5] = Key.F5,
        [SDL_Keycode.SDLK_F11] = Key.F11, [SDL_Keycode.SDLK_F12] = Key.F12,
    };

    sealed class SystemClipboard : IClipboard
    {
        public string Text { get => SDL_GetClipboardText() ?? ""; set => SDL_SetClipboardText(value); }
    }
}
