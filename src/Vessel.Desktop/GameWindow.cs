using System.Diagnostics;
using System.Numerics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using System.Text;
using SDL;
using Vessel.Drawing;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>The options with which a <see cref="GameWindow"/> is opened.</summary>
public sealed record WindowOptions(string Title)
{
    /// <summary>The window's width at the first start, before it is multiplied by the display's content scale.</summary>
    public int Width { get; init; } = 540;

    /// <summary>The window's height at the first start, likewise.</summary>
    public int Height { get; init; } = 960;

    /// <summary>The smallest width to which the player can shrink the window, before it is multiplied by the content scale.</summary>
    public int SmallestWidth { get; init; } = 270;

    /// <summary>The smallest height, likewise.</summary>
    public int SmallestHeight { get; init; } = 480;

    /// <summary>The window's icon, also shown in the task bar. It is painted in several sizes, the smallest 16 pixels wide.</summary>
    public Sprite? Icon { get; init; }

    /// <summary>Called once, after the first frame was shown, for work that would delay that frame. Null for none.</summary>
    public Action? FirstPictureShown { get; init; }

    /// <summary>
    /// Whether frames are drawn in memory (true) or with OpenGL (false). Null for OpenGL only with a graphics card: without one, drawing in memory is
    /// several times as fast. Where OpenGL does not work, frames are always drawn in memory.
    /// </summary>
    public bool? WithoutOpenGL { get; init; } = Environment.GetEnvironmentVariable("VESSEL_SOFTWARE") switch { "1" => true, "0" => false, _ => null };
}

/// <summary>Thrown when no window can be opened. The message says why.</summary>
public sealed class NoWindowException(string reason) : Exception(reason);

/// <summary>A native window that runs a scene: it passes input to the scene, steps it and shows its frames.</summary>
public sealed unsafe partial class GameWindow
{
    /// <summary>The most time that one frame adds to the scene's clocks, so that the game does not jump ahead after a long frame.</summary>
    static readonly TimeSpan longestFrame = TimeSpan.FromSeconds(1 / 3d);

    /// <summary>The time between two frames while the scene is paused.</summary>
    static readonly TimeSpan pausedFrame = TimeSpan.FromMilliseconds(50);

    /// <summary>How long the program may keep running after its window is closed, to finish an upload for example.</summary>
    static readonly TimeSpan longestEnd = TimeSpan.FromSeconds(2);

    /// <summary>After this time without input, fewer frames are drawn: for flickering candles and rising smoke, 30 per second are enough and save the battery.</summary>
    static readonly TimeSpan idleAfter = TimeSpan.FromSeconds(10);

    /// <summary>The shortest time between two drawn frames while there is no input.</summary>
    static readonly TimeSpan idleFrame = TimeSpan.FromSeconds(.9 / 30);

    /// <summary>How long <see cref="Raise"/> waits for the window.</summary>
    static readonly TimeSpan raiseTime = TimeSpan.FromSeconds(2);

    static volatile bool isClosing;
    static TaskCompletionSource<bool>? raising;   // the request of Raise() that the next frame completes; null when there is none

    readonly Scene scene;
    readonly Screen screen;
    readonly WindowOptions options;
    readonly PlaceTracker place;
    readonly SoundDevice sound;
    readonly EndRequests endRequests;
    readonly IdleCollector collector = new();
    Vector2 pixels;
    float contentScale;
    float density = 1;
    TimeSpan shortestFrame;
    // Timestamps of Stopwatch.
    long lastInput = Stopwatch.GetTimestamp();
    long lastFrame = Stopwatch.GetTimestamp();
    long lastDrawn;
    bool isPolling;   // whether SDL_PollEvent is running
    bool wasMaximised;
    bool isCloseRequested;

    GameWindow(Scene scene, Screen screen, WindowOptions options, WindowPlace? stored, Area area, EndRequests endRequests)
    {
        if (stored is not null) (chosenSize, openedSize) = ((stored.Width, stored.Height), (area.Width, area.Height));
        (this.scene, this.screen, this.options, this.endRequests) = (scene, screen, options, endRequests);
        screen.Waiting = () => collector.Collect(shortestFrame - Stopwatch.GetElapsedTime(lastFrame));
        isClosing = false;
        scene.Input.Clipboard = new SystemClipboard();
        sound = new(scene.Sound);
        contentScale = Display?.Scale ?? 1;
        SetSmallestSize();
        KeepOnDisplay();
        place = new(Has(SDL_WindowFlags.SDL_WINDOW_MAXIMIZED) ? area : Area);
        StoreState();
        Measure();
    }

    /// <summary>
    /// Opens a window at its stored position, calls <paramref name="fill"/> to build the scene, and runs that until the player closes the window or
    /// the scene quits. Then destroys the scene's objects and saves the preferences; if that fails, the player can try again. The preferences must be
    /// loaded before the call.
    /// </summary>
    /// <exception cref="NoWindowException">There is no display, or no window can be opened on it.</exception>
    public static void Run(WindowOptions options, Action<Scene> fill)
    {
        SDL_SetAppMetadata(options.Title, (string?)null, options.Title);   // or task bars would say "dotnet"
        SDL_SetHint(SDL_HINT_VIDEO_X11_NET_WM_BYPASS_COMPOSITOR, "0");   // or some desktops switch off their effects
        SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");   // the click that activates the window also reaches the game
        if (!SDL_Init(SDL_InitFlags.SDL_INIT_VIDEO)) throw new NoWindowException($"There is no screen: {SDL_GetError()}");
        XErrors.Survive();
        SDL_EnableScreenSaver();   // SDL switches it off by default; players move the mouse, so it does not start while they play
        Sprite.PaintsOnOtherThreads = Font.UsesSystem = true;
        Device.AddressOpener = AddressOpener.Open;
        var place = WindowPlace.Parse(Preferences.Current.GetString(PlaceKey));
        var area = Screen.Find(options, place);
        using (var screen = Screen.Open(options, area, place is { IsMaximised: true }))
        using (var endRequests = new EndRequests())
        {
            using (var scene = new Scene())
            {
                var window = new GameWindow(scene, screen, options, place, area, endRequests);
                fill(scene);
                window.Loop();
                window.SavePlace();
                SDL_HideWindow(screen.Window);
                scene.Finish(longestEnd, RestWhileEnding);
            }
            SavePreferences(options.Title, endRequests);
        }
        SDL_Quit();
    }

    /// <summary>
    /// Saves the preferences. If that fails, shows the reason and lets the player try again. If the system has requested the end, only logs the reason:
    /// perhaps nobody sees a message box, and the data folder stays reserved until that is closed.
    /// </summary>
    static void SavePreferences(string title, EndRequests endRequests)
    {
        while (!Preferences.Current.Save() && Preferences.Current.SaveFailure is { } reason)
        {
            var text = $"{title} could not save your latest progress.\n\n{reason}";
            EngineLog.Error(text);
            if (endRequests.IsRaised) return;
            endRequests.Dispose();   // the message box blocks this thread, and could not be closed by a signal
            if (!AsksToRetry(title, text)) return;
        }
    }

    /// <summary>Shows a text in a message box. Returns whether the player wants to try again; false without a display.</summary>
    static bool AsksToRetry(string title, string text)
    {
        const int retry = 1;
        fixed (byte* titleText = Encoding.UTF8.GetBytes(title + '\0'), message = Encoding.UTF8.GetBytes(text + '\0'), retryText = "Try again\0"u8, leaveText = "Close without saving\0"u8)
        {
            var buttons = stackalloc SDL_MessageBoxButtonData[]
            {
                new() { buttonID = 0, text = leaveText },
                new() { buttonID = retry, text = retryText, flags = SDL_MessageBoxButtonFlags.SDL_MESSAGEBOX_BUTTON_RETURNKEY_DEFAULT },
            };
            var box = new SDL_MessageBoxData { flags = SDL_MessageBoxFlags.SDL_MESSAGEBOX_WARNING, title = titleText, message = message, numbuttons = 2, buttons = buttons };
            int pressed;
            return SDL_ShowMessageBox(&box, &pressed) && pressed == retry;
        }
    }

    /// <summary>
    /// Brings the window to the front and waits until that is done. Callable from any thread except the window's own. Returns false if the window is
    /// closing or does not respond.
    /// </summary>
    public static bool Raise()
    {
        var asked = new TaskCompletionSource<bool>(TaskCreationOptions.RunContinuationsAsynchronously);
        asked = Interlocked.CompareExchange(ref raising, asked, null) ?? asked;
        return !isClosing && asked.Task.Wait(raiseTime) && asked.Task.Result;
    }

    /// <summary>Brings the window to the front if <see cref="Raise"/> was called, and completes that call.</summary>
    void AnswerRaise()
    {
        if (raising is null) return;
        if (!isClosing)
        {
            if (!XWindow.Show(screen.Window) && Has(SDL_WindowFlags.SDL_WINDOW_MINIMIZED)) SDL_RestoreWindow(screen.Window);
            SDL_RaiseWindow(screen.Window);
        }
        Interlocked.Exchange(ref raising, null).SetResult(!isClosing);
    }

    /// <summary>
    /// Shows a text in a message box, and writes it to standard error. For messages before the game's window is open, or when it cannot be opened.
    /// </summary>
    public static void Tell(string title, string text)
    {
        Console.Error.WriteLine(text);
        SDL_ShowSimpleMessageBox(SDL_MessageBoxFlags.SDL_MESSAGEBOX_INFORMATION, title, text, null);   // does nothing without a display
    }

    void Loop()
    {
        var self = GCHandle.Alloc(this);
        SDL_AddEventWatch(&Watch, GCHandle.ToIntPtr(self));
        var isFirst = true;
        while (!isCloseRequested && !endRequests.IsRaised && !scene.IsOver)
        {
            HandleEvents();
            AnswerRaise();
            var elapsed = Step();
            if (IsDrawingDue(lastFrame)) Show();
            Rest(scene.Clock.IsPaused ? pausedFrame : shortestFrame, since: lastFrame);   // a paused scene still handles posted work and web requests

            if (isFirst) AfterFirstFrame();
            isFirst = false;
            sound.Update(scene.Clock.IsPaused, elapsed);
        }
        isClosing = true;
        AnswerRaise();
        sound.Dispose();
        SDL_RemoveEventWatch(&Watch, GCHandle.ToIntPtr(self));
        self.Free();
    }

    /// <summary>Does the work that would have delayed the first frame.</summary>
    void AfterFirstFrame()
    {
        EngineLog.Info($"First picture after {(DateTime.Now - Process.GetCurrentProcess().StartTime).TotalMilliseconds:0} ms");
        KeepOnDisplay();   // again, because some window managers add the frame late
        options.FirstPictureShown?.Invoke();
        if (options.Icon is { } icon) Task.Run(() => WindowIcon.Paint(icon)).ContinueWith(painted => scene.Post(() => WindowIcon.Set(screen.Window, painted.Result)));
    }

    /// <summary>Advances the scene by the time since its last step, but at most by <see cref="longestFrame"/>. Returns the whole time.</summary>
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
        lastDrawn = lastFrame;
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
        catch (Exception failure) { EngineLog.Exception(failure); }   // an exception must not pass through native code
        finally { isPolling = true; }
    }

    /// <summary>Whether the current frame is drawn: not while the scene is paused, and less often while there is no input.</summary>
    bool IsDrawingDue(long now) => !scene.Clock.IsPaused
        && (Stopwatch.GetElapsedTime(lastInput, now) < idleAfter || Stopwatch.GetElapsedTime(lastDrawn, now) >= idleFrame);

    /// <summary>
    /// Sleeps until the frame has lasted for its minimum time. Otherwise frames would follow one another without a pause where showing them does not
    /// wait for the display.
    /// </summary>
    void Rest(TimeSpan frame, long since)
    {
        collector.Collect(frame - Stopwatch.GetElapsedTime(since));
        var left = frame - Stopwatch.GetElapsedTime(since);
        if (left > TimeSpan.Zero) SDL_DelayNS((ulong)left.TotalNanoseconds);   // SDL_DelayPrecise wakes up every millisecond
    }

    /// <summary>Sleeps for 10 ms while the scene ends, and returns the time that has passed.</summary>
    static TimeSpan RestWhileEnding()
    {
        var begin = Stopwatch.GetTimestamp();
        SDL_DelayNS(10_000_000);
        SDL_PumpEvents();
        return Stopwatch.GetElapsedTime(begin);
    }
}
