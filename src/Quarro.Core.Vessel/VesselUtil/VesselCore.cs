using Quarro.Core.QLogger;
using Quarro.Core.Tasks;
using Quarro.Core.Util;
using Vessel;

namespace Quarro.Core.VesselUtil;

/// <summary>Connects the kit's core with the engine.</summary>
public static class VesselCore
{
    /// <summary>
    /// Registers the engine's parts, and makes the calling thread the main thread, which writes the log messages and runs posted actions and
    /// timers. Call this when there is a scene, and before anything is logged. Another call has an effect only in a new scene.
    /// </summary>
    /// <returns>The default dispatcher.</returns>
    public static VesselThreadDispatcher Start()
    {
        Register();
        _ = Config.Current;   // creates the console's appender on first use
        if (!HasConsole()) Config.RegisterAppender("console", new VesselConsoleAppender());

        if (TaskUtil.DefaultDispatcher is VesselThreadDispatcher started && started.Script.IsInCurrentScene) return started;
        var dispatcher = new VesselThreadDispatcher();
        TaskUtil.DefaultDispatcher = dispatcher;
        return dispatcher;
    }

    /// <summary>
    /// Registers the engine's parts with the core. Call this on the main thread when there is a scene, and before anything is logged,
    /// because the first message determines the appenders.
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
