using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Drawing;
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

    /// <summary>The window's icon, also shown in the task bar. Painted in several sizes, from 16 pixels on.</summary>
    public Sprite? Icon { get; init; }

    /// <summary>Called once, after the first picture: for work that would delay it.</summary>
    public Action? FirstPictureShown { get; init; }

    /// <summary>Draws in memory even where there is OpenGL.</summary>
    public bool WithoutOpenGL { get; init; } = Environment.GetEnvironmentVariable("VESSEL_SOFTWARE") == "1";
}

/// <summary>Thrown when there is no window to play in. The message says why.</summary>
public sealed class NoWindowException(string reason) : Exception(reason);

/// <summary>A native window that runs a scene: it passes on what the player does, lets time go by and shows each frame.</summary>
public sealed unsafe partial class GameWindow
{
    // After a long frame the game goes on where it was instead of leaping ahead.
    static readonly TimeSpan longestFrame = TimeSpan.FromSeconds(1 / 3d), restWhilePaused = TimeSpan.FromMilliseconds(50);

    /// <summary>How long the program may go on without its window, to finish an upload for example.</summary>
    static readonly TimeSpan longestEnd = TimeSpan.FromSeconds(2);

    // While the player only looks on, candles flicker and smoke rises. Thirty pictures a second do for that, and spare the battery.
    static readonly TimeSpan untilResting = TimeSpan.FromSeconds(10), restingPicture = TimeSpan.FromSeconds(.9 / 30);

    /// <summary>How long the window may take to answer <see cref="Raise"/>.</summary>
    static readonly TimeSpan raiseTime = TimeSpan.FromSeconds(2);

    static volatile bool isClosing;
    static TaskCompletionSource<bool>? raising;   // answered by the next frame

    readonly Scene scene;
    readonly Screen screen;
    readonly WindowOptions options;
    readonly PlaceTracker place;
    readonly SoundDevice sound;
    Vector2 pixels;
    float contentScale;
    float density = 1;
    TimeSpan shortestFrame;
    long lastTouch = Stopwatch.GetTimestamp(), lastFrame = Stopwatch.GetTimestamp(), lastPicture;
    bool isPolling, wasMaximised;
    volatile bool closes;

    GameWindow(Scene scene, Screen screen, WindowOptions options, Area area)
    {
        (this.scene, this.screen, this.options) = (scene, screen, options);
        isClosing = false;
        scene.Input.Clipboard = new SystemClipboard();
        sound = new(scene.Sound);
        contentScale = Display?.Scale ?? 1;
        SetSmallestSize();
        place = new(Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) ? area : Area);
        NoteState();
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
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");   // or the first word drawn after a visit to another window would be lost
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new NoWindowException($"There is no screen: {SDL_GetError()}");
        XErrors.Survive();
        SDL_EnableScreenSaver();   // who plays moves the mouse
        Sprite.PaintsBeside = Font.UsesSystem = true;
        Device.AddressOpener = AddressOpener.Open;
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
            if (Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED) && !XWindow.Restore(screen.Window)) SDL_RestoreWindow(screen.Window);
            SDL_RaiseWindow(screen.Window);
        }
        Interlocked.Exchange(ref raising, null).SetResult(!isClosing);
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
        var self = GCHandle.Alloc(this);
        SDL_AddEventWatch(&Watch, GCHandle.ToIntPtr(self));
        var isFirst = true;
        while (!closes && !scene.IsOver)
        {
            TakeEvents();
            AnswerRaise();
            var elapsed = Step();
            if (IsPictureDue(lastFrame)) Show();
            Rest(scene.Clock.IsPaused ? restWhilePaused : shortestFrame, since: lastFrame);   // paused, posted work and web requests go on

            if (isFirst) AfterFirstPicture();
            isFirst = false;
            sound.Follow(scene.Clock.IsPaused, elapsed);
        }
        isClosing = true;
        AnswerRaise();
        sound.Dispose();
        SDL_RemoveEventWatch(&Watch, GCHandle.ToIntPtr(self));
        self.Free();

        void Close(PosixSignalContext signal) => signal.Cancel = closes = true;
    }

    /// <summary>Does what the first picture need not wait for.</summary>
    void AfterFirstPicture()
    {
        EngineLog.Info($"First picture after {(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds:0} ms");
        options.FirstPictureShown?.Invoke();
        if (options.Icon is { } icon) Task.Run(() => WindowIcon.Paint(icon)).ContinueWith(painted => scene.Post(() => WindowIcon.Set(screen.Window, painted.Result)));
    }

    /// <summary>Lets the time pass in the scene that has passed since the last step.</summary>
    TimeSpan Step()
    {
        var now = Stopwatch.GetTimestamp();
        var elapsed = Stopwatch.GetElapsedTime(lastFrame, now);
        lastFrame = now;
        scene.Step(elapsed < longestFrame ? elapsed : longestFrame);
        return elapsed;
    }

    void Show()
    {
        screen.Show(scene, (int)pixels.X, (int)pixels.Y);
        lastPicture = lastFrame;
    }

    /// <summary>
    /// Shows a frame while the player resizes or moves the window: some systems do not return from SDL_PollEvent until the button is released.
    /// </summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static SDLBool Watch(nint window, SDL_Event* e)
    {
        const int duringResize = 1;
        if (e->Type == SDL_EventType.SDL_EVENT_WINDOW_EXPOSED && e->window.data1 == duringResize) ((GameWindow)GCHandle.FromIntPtr(window).Target!).ShowDuringResize();
        return true;
    }

    void ShowDuringResize()
    {
        if (!isPolling) return;   // the scene may be in the middle of a step
        isPolling = false;
        try
        {
            Measure();
            screen.Expose();
            Step();
            Show();
        }
        catch (Exception failure) { EngineLog.Exception(failure); }   // it must not pass through the system's code
        finally { isPolling = true; }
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
}
