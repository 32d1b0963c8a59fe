using Quarro.Ads.Engine.Desktop;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>Connects the ad engine to the game engine.</summary>
public static class VesselAds
{
    /// <summary>
    /// Registers the desktop versions of the native library's Java classes. Call it before a <see cref="Integration.QADEManager"/> is created.
    /// </summary>
    public static void Register()
    {
        VesselServices.Register();   // also registers the Java activity, which ads need
        Java.Register(NativeInterface.HelperClass, typeof(DesktopAdLibrary));
        Java.Register(NativeInterface.AuthorizationClass, typeof(DesktopAdLibrary.Authorization));
        Java.Register(NativeInterface.TargetingContextClass, typeof(DesktopAdLibrary.TargetingContext));
        Java.Register(NativeInterface.OptionsClass, typeof(DesktopAdLibrary.Options));
    }
}
