using System.Diagnostics;
using System.Globalization;
using System.Text;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Tallowmere.Util;

/// <summary>
/// Measures how long the steps of loading take. Steps can be nested, and the time of an inner step is included in the outer one. The totals of
/// the categories are never reset. Not thread-safe.
/// </summary>
public static class StopwatchStack
{
    static readonly Stack<Entry> stack = [];
    static readonly List<string> logs = [];
    static readonly OrderedDictionary<string, TimeSpan> categoryDurations = [];

    public static void Start(string? label, string? category) => stack.Push(new(Stopwatch.StartNew(), label, category));

    /// <summary>Runs a step and measures it, even if it throws.</summary>
    public static void Time(string? label, string? category, Action step)
    {
        Start(label, category);
        try { step(); }
        finally { StopPopAndLog(false); }
    }

    /// <summary>Stops the innermost stopwatch and stores its time. Returns null if none is running. The argument is ignored.</summary>
    public static Stopwatch? StopPopAndLog(bool printLog)
    {
        if (!stack.TryPop(out var entry))
        {
            Logger.Warn("tried to pop empty stopwatch stack");
            return null;
        }
        entry.Stopwatch.Stop();
        var elapsed = entry.Stopwatch.Elapsed;
        if (entry.Category.IsNotNullOrEmpty())
            categoryDurations[entry.Category] = categoryDurations.GetValueOrDefault(entry.Category) + elapsed;
        if (entry.Label.IsNotNullOrEmpty())
            logs.Add($"Stopwatch: {entry.Label} took {Seconds(elapsed)} seconds ({entry.Stopwatch.ElapsedMilliseconds}ms)");
        return entry.Stopwatch;
    }

    /// <summary>Writes all stored times to the log as one entry.</summary>
    public static void PrintAll()
    {
        var text = new StringBuilder().AppendLine("Stopwatch Logs:");
        foreach (var line in logs) text.AppendLine(line);
        text.AppendLine("Categories:");
        foreach (var (category, duration) in categoryDurations)
            text.AppendLine(CultureInfo.InvariantCulture, $"{category} took {Seconds(duration)} seconds ({NumberText.Of(duration.TotalMilliseconds)}ms");
        Logger.Info(text.ToString());
    }

    public static void PrintAllAndClear()
    {
        PrintAll();
        ClearAllLogs();
    }

    public static void ClearAllLogs() => logs.Clear();

    public static void StopAndClearAll()
    {
        ClearAllLogs();
        while (stack.TryPop(out var entry)) entry.Stopwatch.Stop();
    }

    static Logger Logger => LoggerFactory.Instance.ForType(typeof(StopwatchStack));

    static string Seconds(TimeSpan duration) => duration.TotalSeconds.ToString("F2", CultureInfo.InvariantCulture);

    readonly record struct Entry(Stopwatch Stopwatch, string? Label, string? Category);
}
