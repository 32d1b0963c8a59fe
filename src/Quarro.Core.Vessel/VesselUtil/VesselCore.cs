using Quarro.Core.QLogger;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Ties the core to the engine.</summary>
public static class VesselCore
{
    /// <summary>
    /// Makes the engine's parts known to the core. To be called on the main thread, once there is a scene and before anything is
    /// logged: the first line settles where lines go.
    /// </summary>
    public static void Register()
    {
        ErrorSink.SetTarget(EngineLog.Error);
        TypeRegistry.Register<VesselConsoleAppender>();
    }
}
