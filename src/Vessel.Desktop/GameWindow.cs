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
    /// <summary>Size at the start, in the units of the desktop.</summary>
    public int Width { get; init; } = 540;
    public int Height { get; init; } = 960;

    /// <summary>Draws in memory even where there is OpenGL.</summary>
    public bool WithoutOpenGL { get; init; } = Environment.GetEnvironmentVariable("VESSEL_SOFTWARE") == "1";
}

/// <summary>A native window that runs a scene: it passes on what the player does, lets time go by and shows each frame.</summary>
public sealed unsafe class GameWindow
{
    // After a long frame the game goes on where it was instead of leaping ahead.
    static readonly TimeSpan longestFrame = TimeSpan.FromSeconds(1 / 3d), restWhilePaused = TimeSpan.FromMilliseconds(50);

    /// <summary>How long the program may go on without its window, to finish an upload for example.</summary>
    static readonly TimeSpan longestEnd = TimeSpan.FromSeconds(2);

    // While the player only looks on, candles flicker and smoke rises. Thirty pictures a second do for that, and spare the battery.
    static readonly TimeSpan untilResting = TimeSpan.FromSeconds(10), restingPicture = TimeSpan.FromSeconds(.9 / 30);

    readonly Scene scene;
    readonly Screen screen;
    Vector2 pixels;
    float density = 1;
    TimeSpan shortestFrame;
    long lastTouch = Stopwatch.GetTimestamp(), lastPicture;
    volatile bool closes;

    GameWindow(Scene scene, Screen screen)
    {
        (this.scene, this.screen) = (scene, screen);
        scene.Input.Clipboard = new SystemClipboard();
        Measure();
    }

    /// <summary>
    /// Opens a window, lets the program fill its scene, and runs it until the player closes the window or the scene quits.
    /// Then every object is told of its end, and the preferences are written.
    /// </summary>
    public static void Run(WindowOptions options, Action<Scene> fill)
    {
        SDL_SetAppMetadata(options.Title, (string?)null, options.Title);   // or task bars would say "dotnet"
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new PlatformNotSupportedException($"There is no screen: {SDL_GetError()}");
        Drawing.Sprite.PaintsBeside = true;
        Device.AddressOpener = static address => SDL_OpenURL(address);
        using (var screen = Screen.Open(options))
        {
            using (var scene = new Scene())
            {
                var window = new GameWindow(scene, screen);
                fill(scene);
                window.Loop();
                SDL_HideWindow(screen.Window);
                scene.Finish(longestEnd, RestWhileEnding);
            }
            Preferences.Current.Save();
        }
        SDL_Quit();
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
        sound?.Dispose();

        void Close(PosixSignalContext signal) => signal.Cancel = closes = true;
    }

    bool IsPictureDue(long now) => !scene.Clock.IsPaused
        && (Stopwatch.GetElapsedTime(lastTouch, now) < untilResting || Stopwatch.GetElapsedTime(lastPicture, now) >= restingPicture);

    /// <summary>Where showing a picture does not wait for the screen, frames would follow one another as fast as they can.</summary>
    static void Rest(TimeSpan frame, long since)
    {
        var left = frame - Stopwatch.GetElapsedTime(since);
        if (left > TimeSpan.Zero) SDL_DelayPrecise((ulong)left.TotalNanoseconds);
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
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN: scene.Pause(true); break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_SHOWN: scene.Pause(false); break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_RESIZED: Measure(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED: Measure(); break;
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
