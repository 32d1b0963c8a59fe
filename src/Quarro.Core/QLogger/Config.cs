using System.Diagnostics.CodeAnalysis;
using System.Text.RegularExpressions;
using Quarro.Core.Util;

namespace Quarro.Core.QLogger;

/// <summary>
/// Decides which appenders receive a logger's lines: an ordered list of lines, each of which switches appenders on or off for
/// the loggers whose names match. Later lines override earlier ones. The appenders themselves are registered once for the
/// whole program.
/// </summary>
public sealed partial class Config
{
    /// <summary>One bit each in a logger's masks; the last bit marks a mask that is not computed yet.</summary>
    public const int MaxAppenders = 31;

    const string ConsoleKey = "console";

    /// <summary>Guards everything here. The thread that holds it may enter again: loggers ask back while they are notified.</summary>
    internal static readonly Lock lockObj = new();

    static readonly Dictionary<string, IAppender> allAppenders = [];
    static string?[] appenderIndexMap = new string?[MaxAppenders];
    static Config? currentConfig;
    static string? playerId;

    readonly List<LogConfig> logConfigs;

    public Config(IEnumerable<LogConfig> logConfigs) => this.logConfigs = [.. logConfigs];

    /// <summary>Raised after every change that can alter who receives what.</summary>
    public static event Action? OnConfigChanged;

    /// <summary>The configuration in force. Without one, everything from <see cref="LogLevel.Info"/> up goes to the console.</summary>
    [AllowNull]
    public static Config Current
    {
        get
        {
            lock (lockObj)
            {
                if (currentConfig is null)
                {
                    currentConfig = new([new LogConfig(true, LogLevel.Info, ".*", [ConsoleKey], [], safeMode: true)]);
                    RegisterDefaultAppender();
                }
                return currentConfig;
            }
        }
        set
        {
            lock (lockObj)
            {
                currentConfig = value;
                if (allAppenders.Count == 0) RegisterDefaultAppender();
            }
            RaiseConfigChanged();
        }
    }

    /// <summary>The player to whom lines for single players apply.</summary>
    public static string? PlayerId
    {
        get => playerId;
        set => SetPlayerId(value);
    }

    public static void SetPlayerId(string? newPlayerId)
    {
        lock (lockObj) playerId = newPlayerId;
        RaiseConfigChanged();
    }

    /// <summary>Makes an appender known under a key, in place of the one that had it. False when there is no room.</summary>
    public static bool RegisterAppender(string? key, IAppender? appender)
    {
        if (key is null || appender is null) return false;

        if (appender is ConsoleAppender && CreateVesselConsoleAppenderIfAvailable() is { } engineConsole)
        {
            engineConsole.WriteMessage(LogLevel.Warn, "Quarro.Core.QLogger.Config",
                "NO LONGER SUPPORTED: RegisterAppender() called with ConsoleAppender inside of Vessel.  ConsoleAppender is now "
                + "stdout-only; VesselConsoleAppender must be used in Vessel.  The given appender has been swapped with "
                + "VesselConsoleAppender instead.  Please change all RegisterAppender() calls made within Vessel to use "
                + "VesselConsoleAppender rather than ConsoleAppender.", null);
            appender = engineConsole;
        }

        lock (lockObj)
        {
            if (allAppenders.Count == MaxAppenders) return false;

            key = Normalize(key);
            var isNew = !allAppenders.ContainsKey(key);
            allAppenders[key] = appender;
            if (isNew)
            {
                appenderIndexMap[allAppenders.Count - 1] = key;
                RaiseConfigChanged();
            }
            return true;
        }
    }

    /// <summary>Forgets all appenders. Loggers keep their masks until the next change; their lines go nowhere.</summary>
    public static void ClearAppenders()
    {
        lock (lockObj)
        {
            allAppenders.Clear();
            appenderIndexMap = new string?[MaxAppenders];
        }
    }

    public static IAppender? GetAppender(int index)
    {
        lock (lockObj)
            return (uint)index < MaxAppenders && appenderIndexMap[index] is { } key ? allAppenders.GetValueOrDefault(key) : null;
    }

    /// <summary>Adds every registered appender to the list.</summary>
    public static void CompileAppenders(List<IAppender> appenderList)
    {
        lock (lockObj) appenderList.AddRange(allAppenders.Values);
    }

    public LogConfig[] LogConfigs
    {
        get { lock (lockObj) return [.. logConfigs]; }
    }

    /// <summary>Adds a line at the end, unless this very line is in the list.</summary>
    public bool AddLogConfig(LogConfig? logConfig)
    {
        if (logConfig is null) return false;
        lock (lockObj)
        {
            if (logConfigs.Contains(logConfig)) return false;
            logConfigs.Add(logConfig);
        }
        RaiseConfigChanged();
        return true;
    }

    public bool RemoveLogConfig(LogConfig? logConfig)
    {
        if (logConfig is null) return false;
        lock (lockObj)
            if (!logConfigs.Remove(logConfig)) return false;
        RaiseConfigChanged();
        return true;
    }

    /// <summary>Who receives the lines of a logger at a level: bit i stands for the appender with index i.</summary>
    public uint GetAppenders(string? name, LogLevel level)
    {
        if (string.IsNullOrEmpty(name)) return 0;

        lock (lockObj)
        {
            var mask = 0u;
            foreach (var line in logConfigs)
            {
                if (!line.AppliesTo(name, level, playerId)) continue;
                for (var i = 0; i < allAppenders.Count; i++)
                    if (line.Names(appenderIndexMap[i])) mask = line.Enable ? mask | 1u << i : mask & ~(1u << i);
            }
            return mask;
        }
    }

    static string Normalize(string key) => key.ToLowerInvariant().Trim();

    static void RegisterDefaultAppender() =>
        RegisterAppender(ConsoleKey, CreateVesselConsoleAppenderIfAvailable() ?? new ConsoleAppender());

    static AppenderBase? CreateVesselConsoleAppenderIfAvailable() =>
        QLoggerReflectionHelper.TryResolve<AppenderBase>("Quarro.Core.QLogger.VesselConsoleAppender", out var appender) ? appender : null;

    static void RaiseConfigChanged()
    {
        try { OnConfigChanged?.Invoke(); }
        catch (Exception)
        {
            // Changing the configuration succeeded, whatever its followers make of it.
        }
    }

    /// <summary>One line: switches appenders on from a level upwards, or off from a level downwards.</summary>
    public sealed class LogConfig
    {
        HashSet<string> appenders = [];

        /// <param name="enable">Whether the line switches on or off.</param>
        /// <param name="level">The lowest level that is switched on, or the highest that is switched off.</param>
        /// <param name="pattern">A regular expression; the line applies where it finds a match in the logger's name.</param>
        /// <param name="appenders">The keys of the appenders.</param>
        /// <param name="playerIds">The only players to whom the line applies; none means all.</param>
        /// <param name="safeMode">Makes of faulty arguments a line that matches nothing, where it would throw otherwise.</param>
        public LogConfig(bool enable, LogLevel level, string pattern, HashSet<string> appenders, HashSet<string>? playerIds, bool safeMode)
        {
            try { Create(enable, level, pattern, appenders, playerIds); }
            catch (Exception e) when (safeMode)
            {
                CreateDefault();
                LogException(e);
            }
        }

        public bool Enable { get; private set; }
        public LogLevel Level { get; private set; }
        public Regex? Pattern { get; private set; }
        public HashSet<string>? PlayerIds { get; private set; }
        public HashSet<string> Appenders => Sanitize(appenders);

        internal bool AppliesTo(string name, LogLevel level, string? playerId) =>
            (PlayerIds is null or { Count: 0 } || playerId is not null && PlayerIds.Contains(playerId))
            && (Enable ? level >= Level : level <= Level)
            && Pattern is not null && Pattern.IsMatch(name);

        internal bool Names(string? key) => key is not null && appenders.Contains(key);

        void Create(bool enable, LogLevel level, string pattern, HashSet<string> appenders, HashSet<string>? playerIds) =>
            (Enable, Level, Pattern, this.appenders, PlayerIds) = (enable, level, new Regex(pattern), Sanitize(appenders), playerIds);

        void CreateDefault() => Create(false, LogLevel.Trace, @"[^\s\S]", [], []);

        static HashSet<string> Sanitize(HashSet<string> appenders) => [.. appenders.Select(Normalize)];

        static void LogException(Exception e) =>
            ErrorSink.Write($"Error while creating LogConfig instance: {e.Message} Default empty log config was created.");
    }
}
