using Vessel;

namespace Quarro.Ads.Engine;

/// <summary>Logs the warnings of the ad engine, but only while <see cref="Enabled"/> is set.</summary>
public static class Logger
{
    static bool enabled;

    /// <summary>Whether warnings are logged, by the native library as well.</summary>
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
