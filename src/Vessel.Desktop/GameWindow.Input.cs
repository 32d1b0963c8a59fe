/*
 * Drains the SDL event queue once per frame and turns each event into a call on the scene, the
 * sound, the screen or the stored window place. Loop calls HandleEvents before it steps the scene,
 * so a step sees the input that arrived before it. Pointer positions are converted with the
 * density and pixel size that Measure last stored, and keys go through a lookup table. Poll shares
 * the isPolling flag with the event watch that draws frames during a resize.
 */
using System.Diagnostics;
using System.Numerics;
using System.Runtime.InteropServices;
using SDL;
using Vessel.Input;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>Handles the events of the window, the pointer and the keyboard.</summary>
public sealed unsafe partial class GameWindow
{
    readonly ClickFilter clicks = new();
    long lastEvents;
    /// <summary>
    /// Time between the starts of the last two HandleEvents calls, so it includes a long frame. The
    /// click filter gets it with each left press.
    /// </summary>
    TimeSpan sinceLastEvents;

    void HandleEvents()
    {
        ShowKeyboard(scene.Input.Keyboard is not null);
        sinceLastEvents = Stopwatch.GetElapsedTime(lastEvents);
        lastEvents = Stopwatch.GetTimestamp();
        SDL_Event e;
        while (Poll(&e))
        {
            // Any event counts here, also one of the window, and keeps the full frame rate for the
            // next idleAfter.
            lastInput = Stopwatch.GetTimestamp();
            Handle(e);
        }
    }

    /// <summary>
    /// ShowDuringResize draws only while isPolling is true, because SDL calls the watch from inside
    /// SDL_PollEvent; at other times the scene may be in the middle of a step.
    /// </summary>
    bool Poll(SDL_Event* e)
    {
        isPolling = true;
        var isEvent = SDL_PollEvent(e);
        isPolling = false;
        return isEvent;
    }

    void Handle(in SDL_Event e)
    {
        var input = scene.Input;
        switch (e.Type)
        {
            // Only sets a flag: the remaining events and the current frame are still handled
            // before Loop ends.
            case SDL_EventType.SDL_EVENT_QUIT or SDL_EventType.SDL_EVENT_WINDOW_CLOSE_REQUESTED: isCloseRequested = true; break;
            case SDL_EventType.SDL_EVENT_WINDOW_MINIMIZED or SDL_EventType.SDL_EVENT_WINDOW_HIDDEN:
                place.Leave(Now);
                // StoreState is not called here, so wasMaximised keeps its value from before the
                // window was minimised.
                scene.Pause(true);
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_MAXIMIZED or SDL_EventType.SDL_EVENT_WINDOW_ENTER_FULLSCREEN:
                place.Leave(Now);
                StoreState();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_RESTORED or SDL_EventType.SDL_EVENT_WINDOW_SHOWN:
                scene.Pause(false);
                StoreState();
                // Catches up with a change of display or scale that FollowDisplay skipped while
                // the window was not free.
                FollowDisplay();
                // True only for a window that was not free when it opened, such as a maximised
                // one; later restores leave it where it is.
                if (!isPlaced) KeepOnDisplay();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_GAINED: scene.HasFocus = true; break;
            case SDL_EventType.SDL_EVENT_WINDOW_FOCUS_LOST: scene.HasFocus = false; break;
            case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_ADDED: sound.OnDeviceAdded(); break;
            case SDL_EventType.SDL_EVENT_AUDIO_DEVICE_REMOVED: sound.OnDeviceRemoved(e.adevice.which); break;
            case SDL_EventType.SDL_EVENT_WINDOW_EXPOSED: screen.Expose(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_MOVED: StorePlace(); break;
            case SDL_EventType.SDL_EVENT_WINDOW_PIXEL_SIZE_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_RESIZED:
                // Comes first so that pointer events later in the queue are converted with the new
                // size.
                Measure();
                StorePlace();
                screen.Expose();
                break;
            case SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_CHANGED or SDL_EventType.SDL_EVENT_WINDOW_DISPLAY_SCALE_CHANGED or SDL_EventType.SDL_EVENT_DISPLAY_CONTENT_SCALE_CHANGED
                or SDL_EventType.SDL_EVENT_DISPLAY_USABLE_BOUNDS_CHANGED:
                FollowDisplay();
                Measure();
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_MOTION: input.MovePointer(At(e.motion.x, e.motion.y)); break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_DOWN when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                // The filter compares raw window coordinates, while the scene gets pixels from the
                // lower left corner: with density 2 and pixels.Y 1920, (50, 100) becomes (100,
                // 1720).
                if (!clicks.IsRepeated(TimeOf(e), new(e.button.x, e.button.y), sinceLastEvents)) input.PressPointer(At(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_BUTTON_UP when e.button.Button == SDLButton.SDL_BUTTON_LEFT:
                clicks.Release(TimeOf(e), new(e.button.x, e.button.y));
                // Passed on even if the filter dropped the press.
                input.ReleasePointer(At(e.button.x, e.button.y));
                break;
            case SDL_EventType.SDL_EVENT_MOUSE_WHEEL: input.Scroll(new(e.wheel.x, e.wheel.y)); break;
            case SDL_EventType.SDL_EVENT_TEXT_INPUT: input.EnterText(Marshal.PtrToStringUTF8((nint)e.text.text) ?? ""); break;
            // Keys missing from the table are ignored; typed characters arrive as text input
            // instead.
            case SDL_EventType.SDL_EVENT_KEY_DOWN when keys.TryGetValue(e.key.key, out var key):
                input.PressKey(key, IsCommand(e.key.mod), (e.key.mod & SDL_Keymod.SDL_KMOD_SHIFT) != 0);
                break;
            case SDL_EventType.SDL_EVENT_KEY_UP when keys.TryGetValue(e.key.key, out var key): input.ReleaseKey(key); break;
        }
    }

    /// <summary>
    /// SDL counts in nanoseconds: 2,500,000 becomes 2,500 microseconds, or 2.5 ms. Its zero point
    /// differs from that of Stopwatch, so the two must not be mixed.
    /// </summary>
    static TimeSpan TimeOf(in SDL_Event e) => TimeSpan.FromMicroseconds(e.common.timestamp / 1000d);

    /// <summary>Whether the held modifier keys make a shortcut of another key. Control together with Alt does not: some keyboards write @ that way.</summary>
    static bool IsCommand(SDL_Keymod held) =>
        (held & (OperatingSystem.IsMacOS() ? SDL_Keymod.SDL_KMOD_GUI : SDL_Keymod.SDL_KMOD_CTRL)) != 0 && (held & SDL_Keymod.SDL_KMOD_ALT) == 0;

    /// <summary>Converts window coordinates, whose origin is the upper left corner, to pixels from the lower left corner.</summary>
    Vector2 At(float x, float y) => new(x * density, pixels.Y - y * density);

    bool keyboardShown;

    void ShowKeyboard(bool show)
    {
        // HandleEvents calls this every frame, but SDL is told only about changes.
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
