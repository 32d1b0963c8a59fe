using System.Diagnostics;
using System.Numerics;
using System.Text;
using Quarro.Core.Util;

namespace Quarro.Core.QLogger;

/// <summary>
/// Writes the messages of one name, usually a class, to the appenders that the configuration selects for it. Any thread may log; exceptions
/// while a message is written are ignored.
/// </summary>
public sealed partial class Logger : IDisposable
{
    /// <summary>The value of a mask that is not computed yet. Not zero, so that the first message computes it.</summary>
    const uint UndefinedAppenders = uint.MaxValue;

    /// <summary>Whether this thread is writing a message. What appenders log meanwhile is dropped, which prevents an endless recursion.</summary>
    [ThreadStatic] static bool reentrancyGuard;

    readonly string name;

    // The appenders for the messages of each level. Bit i stands for the appender with index i. Testing for a zero mask is all that a
    // disabled message costs.
    uint traceAppenders = UndefinedAppenders;
    uint debugAppenders;
    uint infoAppenders;
    uint warnAppenders;
    uint errorAppenders;

    bool traceAppendersUseStackTrace;
    bool debugAppendersUseStackTrace;
    bool infoAppendersUseStackTrace;
    bool warnAppendersUseStackTrace;
    bool errorAppendersUseStackTrace;

    public Logger(Type type) : this(NameOf(type)) { }

    public Logger(string logName)
    {
        name = logName;
        Config.OnConfigChanged += HandleOnConfigChanged;   // before the masks are computed, so that no change is missed
        ConfigureAppenders();
    }

    /// <summary>Stops updating the logger when the configuration changes. It can still log, to the same appenders.</summary>
    public void Dispose() => Config.OnConfigChanged -= HandleOnConfigChanged;

    /// <summary>Whether any appender receives this logger's messages of the level.</summary>
    public bool IsEnabled(LogLevel logLevel) => MaskOf(logLevel) != 0;

    public void Log(LogLevel level, string? message, params object?[]? substitutions) => Log(level, null, message, substitutions);

    public void Log(LogLevel level, string? message, Exception? e, params object?[]? substitutions) => Log(level, e, message, substitutions);

    public void Log(LogLevel level, Exception? e, string? message, params object?[]? substitutions)
    {
        if (MaskOf(level) != 0) DoLog(level, e, message, substitutions);
    }

    /// <summary>Makes all appenders write the messages that they have buffered.</summary>
    public static void ProcessLoggedMessages()
    {
        var appenders = new List<IAppender>();
        Config.CompileAppenders(appenders);
        foreach (var appender in appenders.OfType<AppenderBase>()) appender.ProcessLoggedMessages();
    }

    internal static string NameOf(Type type) => type.FullName ?? type.Name;

    void DoLog(LogLevel level, Exception? e, string? message, object?[]? substitutions)
    {
        if (reentrancyGuard || GetAppenders(level) == 0 || string.IsNullOrEmpty(message)) return;

        reentrancyGuard = true;
        try
        {
            if (substitutions is { Length: > 0 } && message.Contains('{')) message = Fill(message, substitutions, ref e);
            var stackTrace = ShouldGenerateStackTrace(level) ? new StackTrace(skipFrames: 2, fNeedFileInfo: true).ToString() : null;
            WriteMessageToAppenders(level, name, message, e, stackTrace, DateTime.UtcNow);
        }
        finally { reentrancyGuard = false; }
    }

    internal void WriteMessageToAppenders(LogLevel level, string name, string logMessage, Exception? e, string? stackTrace, DateTime timeOccurred)
    {
        for (var left = GetAppenders(level); left != 0; left &= left - 1)
        {
            try
            {
                var appender = Config.GetAppender(BitOperations.TrailingZeroCount(left));
                if (appender is AppenderBase full) full.WriteMessage(level, name, logMessage, e, stackTrace, timeOccurred);
                else appender?.WriteMessage(level, name, logMessage, e);
            }
            catch (Exception)
            {
                // A failing appender affects neither the caller nor the other appenders.
            }
        }
    }

    /// <summary>
    /// Inserts the substitutions into the message. An exception without a placeholder becomes the exception of the line or, when there is
    /// one already, is written below the message.
    /// </summary>
    static string Fill(string message, object?[] substitutions, ref Exception? e)
    {
        StringBuilder? strayExceptions = null;
        var texts = new object?[substitutions.Length];   // a copy, because the caller's array must not change
        for (var i = 0; i < texts.Length; i++)
        {
            texts[i] = TextOf(substitutions[i]);
            if (substitutions[i] is not Exception stray || message.Contains($"{{{i}}}", StringComparison.Ordinal)) continue;

            if (e is null) e = stray;
            else (strayExceptions ??= new()).Append("Detected exception in incorrectly formatted log:\n").Append(texts[i]).Append('\n');
        }

        message = StringUtil.FormatInvariant(message, texts);
        return strayExceptions is null ? message : $"{message}\n{strayExceptions}";
    }

    static string TextOf(object? substitution)
    {
        try { return PrintUtil.ConvertToString(substitution is Func<string?> deferred ? deferred() : substitution); }
        catch (Exception) { return PrintUtil.Exception; }
    }

    uint GetAppenders(LogLevel level)
    {
        if (traceAppenders == UndefinedAppenders) ConfigureAppenders();
        return MaskOf(level);
    }

    uint MaskOf(LogLevel level) => level switch
    {
        LogLevel.Trace => traceAppenders,
        LogLevel.Debug => debugAppenders,
        LogLevel.Info => infoAppenders,
        LogLevel.Warn => warnAppenders,
        LogLevel.Error => errorAppenders,
        _ => 0,
    };

    bool ShouldGenerateStackTrace(LogLevel level) => level switch
    {
        LogLevel.Trace => traceAppendersUseStackTrace,
        LogLevel.Debug => debugAppendersUseStackTrace,
        LogLevel.Info => infoAppendersUseStackTrace,
        LogLevel.Warn => warnAppendersUseStackTrace,
        LogLevel.Error => errorAppendersUseStackTrace,
        _ => false,
    };

    void HandleOnConfigChanged() => ConfigureAppenders();

    /// <summary>Gets the appenders of each level from the configuration. Locked, so that after two changes the later one applies.</summary>
    void ConfigureAppenders()
    {
        lock (Config.lockObj)
        {
            var config = Config.Current;
            traceAppenders = config.GetAppenders(name, LogLevel.Trace);
            debugAppenders = config.GetAppenders(name, LogLevel.Debug);
            infoAppenders = config.GetAppenders(name, LogLevel.Info);
            warnAppenders = config.GetAppenders(name, LogLevel.Warn);
            errorAppenders = config.GetAppenders(name, LogLevel.Error);

            traceAppendersUseStackTrace = WantsStackTrace(LogLevel.Trace);
            debugAppendersUseStackTrace = WantsStackTrace(LogLevel.Debug);
            infoAppendersUseStackTrace = WantsStackTrace(LogLevel.Info);
            warnAppendersUseStackTrace = WantsStackTrace(LogLevel.Warn);
            errorAppendersUseStackTrace = WantsStackTrace(LogLevel.Error);
        }
    }

    bool WantsStackTrace(LogLevel level)
    {
        for (var left = MaskOf(level); left != 0; left &= left - 1)
            if (Config.GetAppender(BitOperations.TrailingZeroCount(left)) is AppenderBase { UsesStackTrace: true } appender
                && appender.UsesStackTraceForLevel(level))
                return true;
        return false;
    }
}
