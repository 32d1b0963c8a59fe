using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Ties the core to the engine.</summary>
public static class VesselCore
{
    /// <summary>
    /// Makes the engine's parts known to the core. To be called first of all, on the main thread: the first line that is logged
    /// settles where lines go.
    /// </summary>
    public static void Register() => ErrorSink.SetTarget(EngineLog.Error);
}
