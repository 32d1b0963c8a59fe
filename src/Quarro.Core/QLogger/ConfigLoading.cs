namespace Quarro.Core.QLogger;

public enum QLoggerLoadError { None = 1, Unknown = -1, NotFound = -2, InvalidFormat = -3 }

public sealed class LoadConfigResult
{
    public LoadConfigResult(Config config) => (IsSuccessful, Error, Config) = (true, QLoggerLoadError.None, config);

    public LoadConfigResult(QLoggerLoadError error) => Error = error;

    public bool IsSuccessful { get; }
    public QLoggerLoadError Error { get; }
    public Config? Config { get; }
}

// A configuration as text has one rule per line. The first character of a line separates its fields, for example
//   |enable|Warn|.*|console
//   ;disable;Debug;^Quarro\.Core;console,remote;1001,1002
// The fields are the action, the level, the pattern, the appenders and, optionally, the players to whom the rule applies.
public sealed partial class Config
{
    Config(IEnumerable<string?>? configLines) => logConfigs = [.. (configLines ?? []).Select(Parse).OfType<LogConfig>()];

    /// <summary>Reads a configuration without making it the active one.</summary>
    public static LoadConfigResult LoadFromFile(string filename)
    {
        if (!File.Exists(filename)) return new(QLoggerLoadError.NotFound);

        string[] lines;
        try { lines = File.ReadAllLines(filename); }
        catch (Exception) { return new(QLoggerLoadError.Unknown); }
        return Load(lines);
    }

    /// <inheritdoc cref="LoadFromFile"/>
    public static LoadConfigResult Load(IEnumerable<string?>? configLines)
    {
        try { return new(new Config(configLines)); }
        catch (Exception) { return new(QLoggerLoadError.InvalidFormat); }
    }

    /// <summary>Parses a line. Returns null when it has too few fields, and throws when one is invalid.</summary>
    static LogConfig? Parse(string? line)
    {
        if (line is null or { Length: < 2 } || line[1..].Split(line[0]) is not [var action, var level, var pattern, var appenders, .. var rest])
            return null;

        return new(
            action.Equals("enable", StringComparison.OrdinalIgnoreCase),
            ParseLevel(level),
            pattern,
            [.. appenders.Split(',')],
            rest is [var players, ..] ? [.. players.Split(',').Select(static id => id.Trim())] : null,
            safeMode: false);
    }

    static LogLevel ParseLevel(string text) =>
        Enum.Parse<LogLevel>(text, ignoreCase: true) is var level && Enum.IsDefined(level) ? level : throw new FormatException("Unknown log level.");
}
