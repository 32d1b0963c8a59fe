using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>The size of the screen, in pixels; 0 while there is none.</summary>
public static class ScreenInfo
{
    public static int Width => Device.ScreenWidth;
    public static int Height => Device.ScreenHeight;
    public static float Dpi => Device.ScreenDpi;
}
