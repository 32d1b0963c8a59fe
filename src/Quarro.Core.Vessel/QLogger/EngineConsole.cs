using Vessel;

namespace Quarro.Core.QLogger;

static class EngineConsole
{
    /// <summary>Stands below an exception's own stack, by which <see cref="VesselUtil.LogCallbackForwarder"/> knows whose entry it is.</summary>
    static readonly string signature = $"\n   at {typeof(EngineConsole).FullName}";

    /// <summary>Writes the line as an entry of its kind and, below it, the exception as one of its own.</summary>
    public static void Write(LogLevel level, string line, Exception? e)
    {
        if (level == LogLevel.Warn) EngineLog.Warning(line);
        else if (level == LogLevel.Error) EngineLog.Error(line);
        else EngineLog.Info(line);

        if (e is not null) EngineLog.Exception(e, signature);
    }
}
