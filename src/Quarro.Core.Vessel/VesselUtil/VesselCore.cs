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
    /// called once there is a scene and before anything is logged. Called again, it changes nothing but for a new scene.
    /// </summary>
    /// <returns>The default dispatcher.</returns>
    public static VesselThreadDispatcher Start()
    {
        Register();
        _ = Config.Current;   // makes the console's appender when it is asked for the first time
        if (!HasConsole()) Config.RegisterAppender("console", new VesselConsoleAppender());

        if (TaskUtil.DefaultDispatcher is VesselThreadDispatcher started && started.Script.IsInCurrentScene) return started;
        var dispatcher = new VesselThreadDispatcher();
        TaskUtil.DefaultDispatcher = dispatcher;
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

    static bool HasConsole()
    {
        var appenders = new List<IAppender>();
        Config.CompileAppenders(appenders);
        return appenders.Exists(static appender => appender is VesselConsoleAppender { IsInCurrentScene: true });
    }
}
