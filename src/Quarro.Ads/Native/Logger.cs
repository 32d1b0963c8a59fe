using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>The ad engine's own warnings, apart from the kit's log. They are silent unless somebody wants them.</summary>
public static class Logger
{
    static bool enabled;

    /// <summary>The native library's log follows it.</summary>
    public static bool Enabled
    {
        get => enabled;
        set => NativeInterface.LoggingEnabled = enabled = value;
    }

    public static bool MemoryLogEnabled { set => NativeInterface.MemoryLoggingEnabled = value; }

    public static void LogWarning(string message)
    {
        if (enabled) EngineLog.Warning(message);
    }
}
