namespace Quarro.Core.QLogger;

/// <summary>How much a line matters; a greater value is more severe.</summary>
public enum LogLevel { Trace = 0, Debug = 1, Info = 2, Warn = 3, Error = 4 }

public static class LogLevelExtensions
{
    static readonly string[] levelIndicators = ["TRACE", "DEBUG", "INFO", "WARN", "ERROR"];

    /// <summary>The level as it stands in a written line.</summary>
    public static string Indicator(this LogLevel level) =>
        (uint)level < levelIndicators.Length ? levelIndicators[(int)level] : level.ToString();
}
