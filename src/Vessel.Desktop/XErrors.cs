using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using static SDL.SDL3;

namespace Vessel.Desktop;

/// <summary>
/// Handles errors that the X server reports. Xlib's own handler ends the process, for example if OpenGL is installed but cannot create a context.
/// </summary>
static unsafe partial class XErrors
{
    static (byte Error, byte Request, byte Minor) last;

    /// <summary>
    /// From now on, logs X errors and continues. Does nothing where SDL does not use an X server. Call it after SDL has chosen its video driver.
    /// </summary>
    public static void Survive()
    {
        if (SDL_GetCurrentVideoDriver() == "x11") XSetErrorHandler(&Log);
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    static int Log(nint display, ErrorEvent* e)
    {
        if (last == (e->Error, e->Request, e->Minor)) return 0;   // the same error may be reported in every frame
        last = (e->Error, e->Request, e->Minor);
        EngineLog.Warning($"The X server reports error {e->Error} for request {e->Request}.{e->Minor}.");
        return 0;
    }

    [LibraryImport("libX11.so.6")]
    private static partial nint XSetErrorHandler(delegate* unmanaged[Cdecl]<nint, ErrorEvent*, int> handler);

    /// <summary>Xlib's XErrorEvent.</summary>
    [StructLayout(LayoutKind.Sequential)]
    readonly struct ErrorEvent
    {
        readonly int type;
        readonly nint display;
        readonly nuint resource, serial;
        public readonly byte Error, Request, Minor;
    }
}
