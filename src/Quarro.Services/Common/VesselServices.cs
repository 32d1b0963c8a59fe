using Quarro.Core.Net;
using Quarro.Core.Platform;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Qdk.Services.Common;

/// <summary>Connects the services to the engine.</summary>
public static class VesselServices
{
    /// <summary>Registers the classes that others look up by name. Call it before the first service package is built.</summary>
    public static void Register()
    {
        TypeRegistry.Register<VesselWebClient>();
        TypeRegistry.Register<DeviceInfoVesselAndroid>();
        Java.Activity = new DesktopDevice.Activity();
        Java.Register(DeviceInfoVesselAndroid.JavaClass, typeof(DesktopDevice));
        Java.Register(DeviceInfoVesselAndroid.GoogleJavaClass, typeof(DesktopDevice.Google));
    }
}
