using Vessel;

namespace Quarro.Core.QLogger;

static class EngineConsole
{
    /// <summary>
    /// Appended to the stack trace of an exception, so that <see cref="VesselUtil.LogCallbackForwarder"/> recognises the entry as a
    /// logger's.
    /// </summary>
    static readonly string signature = $"\n   at {typeof(EngineConsole).FullName}";

    /// <summary>Writes the line to the engine's log at this level and, if there is an exception, a second entry for it.</summary>
    public static void Write(LogLevel level, string line, Exception? e)
    {
        if (level == LogLevel.Warn) EngineLog.Warning(line);
        else if (level == LogLevel.Error) EngineLog.Error(line);
        else EngineLog.Info(line);

        if (e is not null) EngineLog.Exception(e, signature);
    }
}
