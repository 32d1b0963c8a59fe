using System.Collections.Concurrent;
using Quarro.Core.QLogger;

namespace Quarro.Core.Tests;

/// <summary>Collects the log lines that a test causes, on its own thread and on those that it starts.</summary>
sealed class CapturedLog : IDisposable
{
    static readonly AsyncLocal<CapturedLog?> current = new();
    readonly ConcurrentQueue<Line> lines = new();

    static CapturedLog() => Route();

    public CapturedLog() => current.Value = this;

    public IReadOnlyCollection<Line> Lines => lines;

    public IEnumerable<string> Messages => lines.Select(static line => line.Message);

    public void Dispose() => current.Value = null;

    /// <summary>Configures the kit's loggers so that all lines are captured. Must be called again after a test has changed the configuration.</summary>
    public static void Route()
    {
        Config.RegisterAppender("captured", new Appender());
        Config.Current = new([new(true, LogLevel.Trace, ".*", ["captured"], null, safeMode: false)]);
    }

    public sealed record Line(LogLevel Level, string Name, string Message, Exception? Exception);

    sealed class Appender : IAppender
    {
        public void WriteMessage(LogLevel level, string name, string message, Exception? e) =>
            current.Value?.lines.Enqueue(new(level, name, message, e));
    }
}
