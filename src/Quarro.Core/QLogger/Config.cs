using System.Diagnostics.CodeAnalysis;
using System.Text.RegularExpressions;
using Quarro.Core.Util;

namespace Quarro.Core.QLogger;

/// <summary>
/// Determines which appenders receive the messages of a logger. An ordered list of rules enables or disables appenders for the loggers
/// whose names match; later rules override earlier ones. The appenders are registered once for the whole program.
/// </summary>
public sealed partial class Config
{
    /// <summary>The appenders of a logger are stored as 32 bits, of which the last one marks a value that is not computed yet.</summary>
    public const int MaxAppenders = 31;

    const string ConsoleKey = "console";

    /// <summary>Guards all state of this class. It is reentrant: loggers that are notified of a change call this class again on the same thread.</summary>
    internal static readonly Lock lockObj = new();

    static readonly Dictionary<string, IAppender> allAppenders = [];
    static string?[] appenderIndexMap = new string?[MaxAppenders];
    static Config? currentConfig;
    static string? playerId;

    readonly List<LogConfig> logConfigs;

    public Config(IEnumerable<LogConfig> logConfigs) => this.logConfigs = [.. logConfigs];

    /// <summary>Raised when loggers have to look up their appenders again.</summary>
    public static event Action? OnConfigChanged;

    /// <summary>The active configuration. By default, everything from <see cref="LogLevel.Info"/> up goes to the console.</summary>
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

    /// <summary>The id of the current player, for rules that apply only to certain players.</summary>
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

    /// <summary>
    /// Registers an appender under a key, in place of the one that had it. Returns false when <see cref="MaxAppenders"/> are registered, or
    /// an argument is null.
    /// </summary>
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

    /// <summary>Removes all appenders. What loggers write is dropped until others are registered.</summary>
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

    /// <summary>Adds a rule at the end. Returns false when the same object is in the list already.</summary>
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

    /// <summary>Returns the appenders that receive a logger's messages of a level: bit i stands for the appender with index i.</summary>
    public uint GetAppenders(string? name, LogLevel level)
    {
        if (string.IsNullOrEmpty(name)) return 0;

        lock (lockObj)
        {
            var mask = 0u;
            foreach (var rule in logConfigs)
            {
                if (!rule.AppliesTo(name, level, playerId)) continue;
                for (var i = 0; i < allAppenders.Count; i++)
                    if (rule.Names(appenderIndexMap[i])) mask = rule.Enable ? mask | 1u << i : mask & ~(1u << i);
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
            // The configuration is changed, even when a handler fails.
        }
    }

    /// <summary>A rule that enables appenders from a level upwards, or disables them from a level downwards.</summary>
    public sealed class LogConfig
    {
        HashSet<string> appenders = [];

        /// <param name="enable">Whether the rule enables or disables the appenders.</param>
        /// <param name="level">The lowest level that is enabled, or the highest that is disabled.</param>
        /// <param name="pattern">A regular expression. The rule applies to loggers in whose names it finds a match.</param>
        /// <param name="appenders">The keys of the appenders.</param>
        /// <param name="playerIds">The ids of the players to whom the rule applies; null or empty for all.</param>
        /// <param name="safeMode">Whether invalid arguments result in a rule that matches nothing; otherwise they throw.</param>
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

        void Create(bool enable, LogLevel level, string pattern, HashSet<string> appenders, HashSet<string>? playerIds)
        {
            Enable = enable;
            Level = level;
            Pattern = new Regex(pattern);
            this.appenders = Sanitize(appenders);
            PlayerIds = playerIds;
        }

        void CreateDefault() => Create(false, LogLevel.Trace, @"[^\s\S]", [], []);

        static HashSet<string> Sanitize(HashSet<string> appenders) => [.. appenders.Select(Normalize)];

        static void LogException(Exception e) =>
            ErrorSink.Write($"Error while creating LogConfig instance: {e.Message} Default empty log config was created.");
    }
}
