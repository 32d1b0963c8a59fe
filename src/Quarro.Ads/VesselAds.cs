using Quarro.Ads.Engine.Desktop;
using Quarro.Qdk.Services.Common;
using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>Ties the ad engine to the engine.</summary>
public static class VesselAds
{
    /// <summary>Makes known what stands in for the native library. To be called before there is a <see cref="Integration.QADEManager"/>.</summary>
    public static void Register()
    {
        VesselServices.Register();   // ads ask for the program itself, too
        Java.Register(NativeInterface.HelperClass, typeof(DesktopAdLibrary));
        Java.Register(NativeInterface.AuthorizationClass, typeof(DesktopAdLibrary.Authorization));
        Java.Register(NativeInterface.TargetingContextClass, typeof(DesktopAdLibrary.TargetingContext));
        Java.Register(NativeInterface.OptionsClass, typeof(DesktopAdLibrary.Options));
    }
}
