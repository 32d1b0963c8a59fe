using System.Diagnostics;
using System.Globalization;
using System.Text;
using Quarro.Core.QLogger;
using Quarro.Core.Util;

namespace Tallowmere.Util;

/// <summary>
/// Times the steps of loading, one inside the other. Nested time counts for both, the totals of the categories go on
/// for the whole run. For the main thread.
/// </summary>
public static class StopwatchStack
{
    static readonly Stack<Entry> stack = [];
    static readonly List<string> logs = [];
    static readonly OrderedDictionary<string, TimeSpan> categoryDurations = [];

    public static void Start(string? label, string? category) => stack.Push(new(Stopwatch.StartNew(), label, category));

    /// <summary>Times one step, also when it fails.</summary>
    public static void Time(string? label, string? category, Action step)
    {
        Start(label, category);
        try { step(); }
        finally { StopPopAndLog(false); }
    }

    /// <summary>Stops the innermost stopwatch and notes what it says. The flag has no meaning.</summary>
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

    /// <summary>Writes everything noted as one entry of the log.</summary>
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
