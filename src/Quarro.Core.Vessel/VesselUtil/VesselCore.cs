using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Ties the core to the engine.</summary>
public static class VesselCore
{
    /// <summary>
    /// Registers the parts, and makes the calling thread the main thread for log lines, posted work and the ends of delays. To be
    /// called once there is a scene and before anything is logged. Whoever replaces the scene disposes the dispatcher first, or
    /// delays would go on waiting for it, and calls this again.
    /// </summary>
    public static VesselThreadDispatcher Start()
    {
        Register();
        if (Config.GetAppender(0) is null) _ = Config.Current;   // makes the console's appender
        else Config.RegisterAppender("console", new VesselConsoleAppender());   // the one before was another scene's
        var dispatcher = new VesselThreadDispatcher();
        TaskUtil.Delay(TimeSpan.Zero, dispatcher);   // the first dispatcher given is the one that all delays use
        return dispatcher;
    }

    /// <summary>
    /// Makes the engine's parts known to the core. To be called on the main thread, once there is a scene and before anything is
    /// logged: the first line settles where lines go.
    /// </summary>
    public static void Register()
    {
        ErrorSink.SetTarget(EngineLog.Error);
        TypeRegistry.Register<VesselConsoleAppender>();
        TypeRegistry.Register<VesselThreadDispatcher>();
        TypeRegistry.Register(typeof(VesselTaskUtil));
    }
}
