using System.Runtime.CompilerServices;
using Quarro.Core.QLogger;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>The size of the screen in pixels, and its density in dots per inch. Without a screen, all are 0; width and height then log an error.</summary>
public static class ScreenInfo
{
    public static int Width => Read(static () => (int)Scene.Current.ScreenSize.X);
    public static int Height => Read(static () => (int)Scene.Current.ScreenSize.Y);
    public static float Dpi => Device.ScreenDpi;

    static int Read(Func<int> read, [CallerMemberName] string property = "")
    {
        try { return read(); }
        catch (Exception e)
        {
            Log<ScreenInfoLog>.Error(e, $"ScreenInfo.{property} threw an exception.");
            return 0;
        }
    }
}

/// <summary>The type under whose name <see cref="ScreenInfo"/> logs.</summary>
public sealed class ScreenInfoLog;
