/*
 * Collects engine log entries in a bounded list and lets a developer step through those that pass
 * the kind toggles and the text filter. OnInitialize subscribes to EngineLog.Written, so entries
 * arrive while the page is closed too, until OnShutdown unsubscribes and empties the list.
 * DrawView reads the controls first and then decides which entry to show. The position is an index
 * into the whole list, not into the visible entries, and searches skip the hidden ones.
 */
using System.Numerics;
using Vessel;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Stores the latest entries of the engine's log, and shows one at a time.</summary>
public sealed class DebugLogView : BaseDebugView
{
    const int MAX_LOGS = 100;

    /// <summary>The largest number of repetitions that an entry shows.</summary>
    const int MostCounted = 999;

    static readonly Color red = new(1, .45f, .4f), yellow = new(1, .85f, .4f);

    readonly List<LogData> logs = [];
    bool log, warn, error = true;
    /// <summary>
    /// -1 means that no entry is chosen. The value can lie outside the list, so DrawView clamps it
    /// before use.
    /// </summary>
    int index = -1;
    Vector2 logScrollPos;
    GUIUtils.GUIId leftGuiId, rightGuiId;
    string? filterString, filterStringLower;
    /// <summary>
    /// Starts at 1 because a new entry's LastFilterId is 0, which marks it as not yet checked.
    /// </summary>
    int filterId = 1;
    bool justOpened;

    /// <summary>A log entry, which may have been repeated several times in a row.</summary>
    public sealed class LogData
    {
        public string? Condition, StackTrace;
        public LogKind LogType;
        public int Count = 1;

        /// <summary>The id of the filter for which the entry was last checked.</summary>
        public int LastFilterId;
        /// <summary>Whether the entry passed that filter.</summary>
        public bool LastFilterCheck;
    }

    /// <summary>The stored entries, from the oldest to the latest.</summary>
    public IReadOnlyList<LogData> Logs => logs;

    protected override void OnInitialize()
    {
        (leftGuiId, rightGuiId) = (GUIUtils.GetUniqueGUIId(), GUIUtils.GetUniqueGUIId());
        EngineLog.Written += HandleLog;
    }

    protected override void OnShutdown()
    {
        // The event would otherwise keep this page referenced and go on filling its list.
        EngineLog.Written -= HandleLog;
        logs.Clear();
    }

    /// <summary>
    /// Jumps to the latest entry. The flag makes the next draw look for a visible neighbour if that
    /// entry is hidden.
    /// </summary>
    protected override void OnOpen() => (index, justOpened) = (logs.Count - 1, true);

    void HandleLog(LogEntry entry) => HandleLog(entry.Text, entry.Stack, entry.Kind);

    public void HandleLog(string? condition, string? stacktrace, LogKind type)
    {
        // Merges an entry only with the one directly before it: A, A, B, A is stored as A twice, B
        // and A. Text and stack must both match.
        if (logs is [.., var last] && last.Condition == condition && last.StackTrace == stacktrace)
        {
            last.Count++;
            return;
        }
        logs.Add(new() { Condition = condition, StackTrace = stacktrace, LogType = type });
        // The 101st entry pushes out the oldest, so the list stays at 100.
        if (logs.Count > MAX_LOGS) logs.RemoveAt(0);
    }

    // ---- Filter ----

    bool LogMatches(LogData ld) => TypeMatches(ld.LogType) && FilterMatches(ld);

    bool TypeMatches(LogKind logType) => logType switch
    {
        LogKind.Warning => warn,
        LogKind.Log => log,
        LogKind.Error or LogKind.Assert or LogKind.Exception => error,
        _ => false,
    };

    /// <summary>
    /// Remembers the result per entry, so the text is searched once for each filter instead of on
    /// each draw. The kind toggles are not part of the result, so they need no new filter id.
    /// </summary>
    bool FilterMatches(LogData ld)
    {
        if (ld.LastFilterId == filterId) return ld.LastFilterCheck;
        ld.LastFilterId = filterId;
        // Plain log entries are matched by their text alone, since their stack is not displayed
        // either.
        return ld.LastFilterCheck = string.IsNullOrEmpty(filterStringLower) || Has(ld.Condition) || (GetIsStacktraceImportant(ld) && Has(ld.StackTrace));

        bool Has(string? text) => text?.ToLowerInvariant().Contains(filterStringLower, StringComparison.Ordinal) == true;
    }

    /// <summary>
    /// Starts beside the given entry, not at it: from 4 with direction -1 it tries 3, 2, 1, 0. If
    /// nothing matches, the index is -1 and must not be used.
    /// </summary>
    bool FindInDirection(int from, int direction, out LogData? data, out int index)
    {
        for (index = from + direction; index >= 0 && index < logs.Count; index += direction)
        {
            data = logs[index];
            if (LogMatches(data)) return true;
        }
        (data, index) = (null, -1);
        return false;
    }

    int CountVisible() => CountVisibleBefore(logs.Count);

    /// <summary>
    /// Leaves out the entry at the index itself; an index of -1 gives 0.
    /// </summary>
    int CountVisibleBefore(int index)
    {
        var count = 0;
        for (var i = 0; i < index && i < logs.Count; i++)
            if (LogMatches(logs[i])) count++;
        return count;
    }

    static bool GetIsStacktraceImportant(LogData ld) => ld.LogType != LogKind.Log;

    static Color GetColorForLogType(LogKind type) => type switch
    {
        LogKind.Error or LogKind.Assert or LogKind.Exception => red,
        LogKind.Warning => yellow,
        _ => Color.White,
    };

    // ---- Display ----

    public override void DrawView()
    {
        var hasChanged = justOpened;
        justOpened = false;
        using (Gui.Horizontal())
        {
            log = InternalToggle(log, "Log", ref hasChanged);
            warn = InternalToggle(warn, "Warn", ref hasChanged);
            error = InternalToggle(error, "Error", ref hasChanged);
            if (GUIUtils.GUILayoutRepeatButton(leftGuiId, "<", FirstDelay, RepeatDelay)) Go(-1);
            // Shows the position among visible entries: with three visible ones before the current
            // entry it is 4, as in "4/7". The minimum keeps it from passing the total, so that
            // nothing visible gives "0/0".
            Gui.Label($"{Math.Min(CountVisibleBefore(this.index) + 1, CountVisible())}/{CountVisible()}");
            if (GUIUtils.GUILayoutRepeatButton(rightGuiId, ">", FirstDelay, RepeatDelay)) Go(1);
        }
        var filter = DrawFilterBar(filterString);
        if (filter != filterString)
        {
            // A new id makes all remembered results stale. The filter texts are updated before the
            // next match, so no result of the old text is stored under the new id.
            filterId++;
            hasChanged = true;
        }
        (filterString, filterStringLower) = (filter, filter?.ToLowerInvariant());

        using var view = Gui.ScrollView(ref logScrollPos);
        if (logs.Count == 0) return;
        var shown = logs[Math.Clamp(this.index, 0, logs.Count - 1)];
        // Only a change of filter, toggles or page moves the position by itself. Later entries are
        // tried before earlier ones, and if none match, the position stays.
        if (hasChanged && !LogMatches(shown) && (FindInDirection(this.index, 1, out var near, out var index) || FindInDirection(this.index, -1, out near, out index))) (shown, this.index) = (near!, index);
        // A hidden entry is replaced by three empty text areas, as many as Draw uses, so the page
        // keeps the same controls.
        if (LogMatches(shown)) Draw(shown);
        else for (var i = 0; i < 3; i++) Gui.TextArea("");
    }

    static void Draw(LogData shown)
    {
        // The color belongs to the whole interface, so it is put back after the heading; otherwise
        // the following controls would be tinted too.
        var before = Gui.Color;
        Gui.Color = GetColorForLogType(shown.LogType);
        Gui.TextArea($"{shown.LogType}: {(shown.Count < 2 ? "" : $"(x{Math.Min(shown.Count, MostCounted)})")}");
        Gui.Color = before;
        Gui.TextArea(shown.Condition);
        Gui.TextArea(GetIsStacktraceImportant(shown) ? shown.StackTrace : "", Small);
    }

    void Go(int direction)
    {
        // At the last match in a direction the position stays, so holding the button does no harm.
        if (FindInDirection(this.index, direction, out _, out var index)) this.index = index;
    }

    static bool InternalToggle(bool value, string text, ref bool didChange)
    {
        var now = Gui.Toggle(value, text);
        // Adds to the flag instead of replacing it, so a change in an earlier toggle is not lost.
        didChange |= now != value;
        return now;
    }
}
