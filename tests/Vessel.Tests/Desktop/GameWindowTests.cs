using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Desktop;
using Vessel.Drawing;
using static SDL.SDL3;

namespace Vessel.Tests.Desktop;

/// <summary>Runs real windows with SDL's driver for machines without a screen, and sends them the events of a desktop.</summary>
[Collection(nameof(SceneCollection))]
public sealed unsafe class GameWindowTests : IDisposable
{
    readonly Preferences usual = Preferences.Current;
    readonly bool paintsOnOtherThreads = Sprite.PaintsOnOtherThreads;

    public GameWindowTests() => Preferences.Current = new();

    public void Dispose()
    {
        Preferences.Current = usual;
        (Sprite.PaintsOnOtherThreads, Font.UsesSystem, Device.AddressOpener) = (paintsOnOtherThreads, false, null);
    }

    /// <summary>Work on another thread, for which the next frame's action waits.</summary>
    static Task pending = Task.CompletedTask;

    static readonly WindowOptions options = new("Test") { Width = 300, Height = 500, SmallestWidth = 100, SmallestHeight = 100, WithoutOpenGL = true };

    static void Run(params Action<Scene>[] frames) => Run(options, frames);

    /// <summary>Opens a window, runs one of the actions in each frame, and closes it after the last one.</summary>
    static void Run(WindowOptions options, params Action<Scene>[] frames)
    {
        using var log = new CapturedEngineLog();
        SDL_SetHint(SDL_HINT_VIDEO_DRIVER, "dummy");   // until the window is closed
        SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy");
        GameWindow.Run(options, scene =>
        {
            scene.Create("Camera").Add<Camera>();
            scene.Create("Script").Add<Script>(script => script.Frames = new(frames));
        });
        Assert.Empty(log.Errors);
    }

    sealed class Script : Component
    {
        public Queue<Action<Scene>> Frames = [];

        protected override void OnUpdate()
        {
            if (!pending.IsCompleted) return;
            if (Frames.TryDequeue(out var act)) act(Scene);
            else Scene.Quit();
        }
    }

    static SDL_Window* Window
    {
        get
        {
            using var all = SDL_GetWindows();
            return all![0];
        }
    }

    static void Send(SDL_EventType type, int data = 0)
    {
        var e = new SDL_Event { window = new() { type = type, windowID = SDL_GetWindowID(Window), data1 = data } };
        SDL_PushEvent(&e);
    }

    [Fact]
    public void The_next_window_opens_with_the_size_of_the_last()
    {
        Run(static _ => SDL_SetWindowSize(Window, 420, 640), static _ => { });
        var size = default(System.Numerics.Vector2);
        Run(scene => size = scene.ScreenSize);
        Assert.Equal(new(420, 640), size);
    }

    [Fact]
    public void A_window_opens_on_the_display_as_a_whole_and_its_smallest_size_fits_there()
    {
        Preferences.Current.SetString("window_place", "900 700 420 9000");   // of a larger display
        Run(options with { SmallestHeight = 5000 }, static _ =>
        {
            SDL_Rect display, window;
            int width, height;
            SDL_GetDisplayUsableBounds(SDL_GetPrimaryDisplay(), &display);
            SDL_GetWindowPosition(Window, &window.x, &window.y);
            SDL_GetWindowSize(Window, &window.w, &window.h);
            SDL_GetWindowMinimumSize(Window, &width, &height);
            Assert.Equal((display.w - 420, display.y, 420, display.h), (window.x, window.y, window.w, window.h));
            Assert.InRange(height, 100, display.h);
        });
        Assert.EndsWith(" 420 9000", Preferences.Current.GetString("window_place"));   // for the larger display
    }

    [Fact]
    public void The_scene_is_paused_while_its_window_is_minimised_and_follows_its_focus()
    {
        Run(
            static _ => { Send(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST); Send(SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED); },
            static scene =>
            {
                Assert.Equal((false, true), (scene.HasFocus, scene.Clock.IsPaused));
                Send(SDL_EventType.SDL_EVENT_WINDOW_RESTORED);
                Send(SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED);
            },
            static scene => Assert.Equal((true, false), (scene.HasFocus, scene.Clock.IsPaused)));
    }

    [Fact]
    public void Sound_starts_when_a_device_is_added()
    {
        SDL_InitFlags Sound() => SDL_WasInit(SDL_InitFlags.SDL_INIT_AUDIO);
        Run(
            static _ => SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "none that exists"),
            _ => Assert.Equal(default, Sound()),
            static _ =>
            {
                SDL_SetHint(SDL_HINT_AUDIO_DRIVER, "dummy");
                Send(SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED);
            },
            static _ => { },
            _ => Assert.NotEqual(default, Sound()));
    }

    static int stepsDuringResize;

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static void Resize(nint _) => Resize();

    static void Resize()
    {
        var before = Scene.Current.Clock.Frame;
        Send(SDL_EventType.SDL_EVENT_WINDOW_EXPOSED, data: 1);
        stepsDuringResize = Scene.Current.Clock.Frame - before;
    }

    [Fact]
    public void The_scene_continues_while_the_system_delays_all_events_during_a_resize()
    {
        Run(
            static _ =>
            {
                Resize();
                Assert.Equal(0, stepsDuringResize);   // no step runs within another
                pending = Task.Run(static () => { SDL_RunOnMainThread(&Resize, 0, true); });   // runs while the window asks for events
            },
            static _ => Assert.Equal(1, stepsDuringResize));
    }
}
