namespace Quarro.Core.QLogger;

/// <summary>The severity of a message; a greater value is more severe.</summary>
public enum LogLevel { Trace = 0, Debug = 1, Info = 2, Warn = 3, Error = 4 }

public static class LogLevelExtensions
{
    static readonly string[] levelIndicators = ["TRACE", "DEBUG", "INFO", "WARN", "ERROR"];

    /// <summary>Returns the level's name as it appears in log lines.</summary>
    public static string Indicator(this LogLevel level) =>
        (uint)level < levelIndicators.Length ? levelIndicators[(int)level] : level.ToString();
}
