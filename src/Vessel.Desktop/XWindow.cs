using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>
/// Shows windows on an X server that are minimised or on another workspace. With some window managers, SDL_RestoreWindow moves the window by the
/// width of its frame and loses its maximised state, and SDL_RaiseWindow does nothing if the window is on another workspace.
/// </summary>
static unsafe partial class XWindow
{
    const int ClientMessage = 33;
    const nint ToWindowManager = 1 << 19 | 1 << 20;   // SubstructureNotifyMask and SubstructureRedirectMask

    /// <summary>Marks a request as made by the player. Window managers may refuse the focus to programs that request it by themselves.</summary>
    const nint FromPlayer = 2;

    /// <summary>The workspace of a window that is shown on all workspaces.</summary>
    const uint AllWorkspaces = uint.MaxValue;

    /// <summary>Shows a window on the current workspace, also if it was minimised, and gives it the focus. Returns false if it does not belong to an X server.</summary>
    public static bool Show(SDL_Window* window)
    {
        var properties = SDL_GetWindowProperties(window);
        var display = SDL_GetPointerProperty(properties, SDL_PROP_WINDOW_X11_DISPLAY_POINTER, 0);
        if (display == 0) return false;
        var id = (nuint)SDL_GetNumberProperty(properties, SDL_PROP_WINDOW_X11_WINDOW_NUMBER, 0);
        MoveToCurrentWorkspace(display, id);   // some window managers do not activate windows on other workspaces
        XMapWindow(display, id);   // enough for simple window managers; others keep the window marked as minimised until it is activated
        Request(display, id, "_NET_ACTIVE_WINDOW", FromPlayer);
        return true;
    }

    static void MoveToCurrentWorkspace(nint display, nuint window)
    {
        const string workspace = "_NET_WM_DESKTOP";
        if (ReadNumber(display, XDefaultRootWindow(display), "_NET_CURRENT_DESKTOP") is { } current
            && ReadNumber(display, window, workspace) is { } own && own != current && own != AllWorkspaces)
            Request(display, window, workspace, (nint)current, FromPlayer);
    }

    /// <summary>Sends a request about a window to the window manager.</summary>
    static void Request(nint display, nuint window, string name, params ReadOnlySpan<nint> values)
    {
        var message = new Message { Type = ClientMessage, Window = window, Name = XInternAtom(display, name, false), Format = 32 };
        values.CopyTo(message.Data);
        XSendEvent(display, XDefaultRootWindow(display), false, ToWindowManager, &message);
    }

    /// <summary>Returns the number in a window's property; null if the window manager has not set it.</summary>
    static uint? ReadNumber(nint display, nuint window, string property)
    {
        const int success = 0;
        const nuint cardinal = 6;   // XA_CARDINAL
        if (XGetWindowProperty(display, window, XInternAtom(display, property, false), 0, 1, false, cardinal, out _, out _, out var count, out _, out var value) != success) return null;
        uint? number = count == 1 ? (uint)*value : null;
        if (value is not null) XFree(value);
        return number;
    }

    [LibraryImport("libX11.so.6")]
    private static partial int XMapWindow(nint display, nuint window);

    [LibraryImport("libX11.so.6")]
    private static partial nuint XDefaultRootWindow(nint display);

    [LibraryImport("libX11.so.6", StringMarshalling = StringMarshalling.Utf8)]
    private static partial nuint XInternAtom(nint display, string name, [MarshalAs(UnmanagedType.Bool)] bool onlyIfExists);

    [LibraryImport("libX11.so.6")]
    private static partial int XSendEvent(nint display, nuint window, [MarshalAs(UnmanagedType.Bool)] bool propagate, nint mask, Message* message);

    [LibraryImport("libX11.so.6")]
    private static partial int XGetWindowProperty(nint display, nuint window, nuint name, nint offset, nint length, [MarshalAs(UnmanagedType.Bool)] bool deletes, nuint type,
        out nuint foundType, out int format, out nuint count, out nuint bytesLeft, out nuint* value);

    [LibraryImport("libX11.so.6")]
    private static partial int XFree(void* data);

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
