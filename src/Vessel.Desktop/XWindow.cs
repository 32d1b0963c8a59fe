using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>
/// Restores minimised windows on an X server. With some window managers, SDL_RestoreWindow moves the window by the width of its frame and
/// loses its maximised state.
/// </summary>
static unsafe partial class XWindow
{
    const int ClientMessage = 33;
    const nint ToWindowManager = 1 << 19 | 1 << 20;   // SubstructureNotifyMask and SubstructureRedirectMask

    /// <summary>Marks a request as made by the player. Window managers may refuse the focus to programs that request it by themselves.</summary>
    const nint FromPlayer = 2;

    /// <summary>Shows a minimised window again and gives it the focus. Returns false if it does not belong to an X server.</summary>
    public static bool Restore(SDL_Window* window)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0) return false;
        var id = (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        XMapWindow(display, id);   // enough for simple window managers; others keep the window marked as minimised until it is activated
        var activate = new Message { Type = ClientMessage, Window = id, Name = XInternAtom(display, "_NET_ACTIVE_WINDOW", false), Format = 32 };
        activate.Data[0] = FromPlayer;
        XSendEvent(display, XDefaultRootWindow(display), false, ToWindowManager, &activate);
        return true;
    }

    [LibraryImport("libX11.so.6")]
    private static partial int XMapWindow(nint display, nuint window);

    [LibraryImport("libX11.so.6")]
    private static partial nuint XDefaultRootWindow(nint display);

    [LibraryImport("libX11.so.6", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nuint XInternAtom(nint display, string name, [MarshalAs(UnmanagedType.Bool)] bool onlyIfExists);

    [LibraryImport("libX11.so.6")]
    private static partial int XSendEvent(nint display, nuint window, [MarshalAs(UnmanagedType.Bool)] bool propagate, nint mask, Message* message);

    /// <summary>Xlib's XClientMessageEvent, padded to the size of an XEvent.</summary>
    [StructLayout(LayoutKind.Sequential)]
    struct Message
    {
        public int Type;
        readonly nuint serial;
        readonly int isSent;
        readonly nint display;
        public nuint Window, Name;
        public int Format;
        public Values Data;
    }

    /// <summary>The message's five values, and the padding.</summary>
    [InlineArray(17)]
    struct Values
    {
        nint first;
    }
}
