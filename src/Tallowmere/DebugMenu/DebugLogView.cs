using System.Numerics;
using Vessel;
using Vessel.Immediate;

namespace Tallowmere.DebugMenu;

/// <summary>Takes down what the engine's log says, and shows it one entry at a time.</summary>
public sealed class DebugLogView : BaseDebugView
{
    const int MAX_LOGS = 100, MostCounted = 999;

    static readonly Color red = new(1, .45f, .4f), yellow = new(1, .85f, .4f);

    readonly List<LogData> _logs = [];
    bool _log, _warn, _error = true;
    int _index = -1;
    Vector2 _logScrollPos;
    GUIUtils.GUIId _leftGuiId, _rightGuiId;
    string? _filterString, _filterStringLower;
    int _filterId = 1;
    bool _justOpened;

    /// <summary>What was logged, once or several times in a row.</summary>
    public sealed class LogData
    {
        public string? Condition, StackTrace;
        public LogKind LogType;
        public int Count = 1;

        /// <summary>Whether it passed the filter, and which one that was.</summary>
        public int LastFilterId;
        public bool LastFilterCheck;
    }

    /// <summary>The oldest first.</summary>
    public IReadOnlyList<LogData> Logs => _logs;

    protected override void OnInitialize()
    {
        (_leftGuiId, _rightGuiId) = (GUIUtils.GetUniqueGUIId(), GUIUtils.GetUniqueGUIId());
        EngineLog.Written += HandleLog;
    }

    protected override void OnShutdown()
    {
        EngineLog.Written -= HandleLog;
        _logs.Clear();
    }

    protected override void OnOpen() => (_index, _justOpened) = (_logs.Count - 1, true);

    void HandleLog(LogEntry entry) => HandleLog(entry.Text, entry.Stack, entry.Kind);

    public void HandleLog(string? condition, string? stacktrace, LogKind type)
    {
        if (_logs is [.., var last] && last.Condition == condition && last.StackTrace == stacktrace)
        {
            last.Count++;
            return;
        }
        _logs.Add(new() { Condition = condition, StackTrace = stacktrace, LogType = type });
        if (_logs.Count > MAX_LOGS) _logs.RemoveAt(0);
    }

    // ---- What is looked for ----

    bool LogMatches(LogData ld) => TypeMatches(ld.LogType) && FilterMatches(ld);

    bool TypeMatches(LogKind logType) => logType switch
    {
        LogKind.Warning => _warn,
        LogKind.Log => _log,
        LogKind.Error or LogKind.Assert or LogKind.Exception => _error,
        _ => false,
    };

    bool FilterMatches(LogData ld)
    {
        if (ld.LastFilterId == _filterId) return ld.LastFilterCheck;
        ld.LastFilterId = _filterId;
        return ld.LastFilterCheck = string.IsNullOrEmpty(_filterStringLower) || Has(ld.Condition) || (GetIsStacktraceImportant(ld) && Has(ld.StackTrace));

        bool Has(string? text) => text?.ToLowerInvariant().Contains(_filterStringLower, StringComparison.Ordinal) == true;
    }

    bool FindInDirection(int from, int direction, out LogData? data, out int index)
    {
        for (index = from + direction; index >= 0 && index < _logs.Count; index += direction)
        {
            data = _logs[index];
            if (LogMatches(data)) return true;
        }
        (data, index) = (null, -1);
        return false;
    }

    int CountVisible() => CountVisibleBefore(_logs.Count);

    int CountVisibleBefore(int index)
    {
        var count = 0;
        for (var i = 0; i < index && i < _logs.Count; i++)
            if (LogMatches(_logs[i])) count++;
        return count;
    }

    static bool GetIsStacktraceImportant(LogData ld) => ld.LogType != LogKind.Log;

    static Color GetColorForLogType(LogKind type) => type switch
    {
        LogKind.Error or LogKind.Assert or LogKind.Exception => red,
        LogKind.Warning => yellow,
        _ => Color.White,
    };

    // ---- What is seen ----

    public override void DrawView()
    {
        var isNews = _justOpened;
        _justOpened = false;
        using (Gui.Horizontal())
        {
            _log = InternalToggle(_log, "Log", ref isNews);
            _warn = InternalToggle(_warn, "Warn", ref isNews);
            _error = InternalToggle(_error, "Error", ref isNews);
            if (GUIUtils.GUILayoutRepeatButton(_leftGuiId, "<", FirstDelay, RepeatDelay)) Go(-1);
            Gui.Label($"{Math.Min(CountVisibleBefore(_index) + 1, CountVisible())}/{CountVisible()}");
            if (GUIUtils.GUILayoutRepeatButton(_rightGuiId, ">", FirstDelay, RepeatDelay)) Go(1);
        }
        var filter = DrawFilterBar(_filterString);
        if (filter != _filterString)
        {
            _filterId++;
            isNews = true;
        }
        (_filterString, _filterStringLower) = (filter, filter?.ToLowerInvariant());

        using var view = Gui.ScrollView(ref _logScrollPos);
        if (_logs.Count == 0) return;
        var shown = _logs[Math.Clamp(_index, 0, _logs.Count - 1)];
        if (isNews && !LogMatches(shown) && (FindInDirection(_index, 1, out var near, out var index) || FindInDirection(_index, -1, out near, out index))) (shown, _index) = (near!, index);
        if (LogMatches(shown)) Draw(shown);
        else for (var i = 0; i < 3; i++) Gui.TextArea("");
    }

    static void Draw(LogData shown)
    {
        var before = Gui.Color;
        Gui.Color = GetColorForLogType(shown.LogType);
        Gui.TextArea($"{shown.LogType}: {(shown.Count < 2 ? "" : $"(x{Math.Min(shown.Count, MostCounted)})")}");
        Gui.Color = before;
        Gui.TextArea(shown.Condition);
        Gui.TextArea(GetIsStacktraceImportant(shown) ? shown.StackTrace : "", Small);
    }

    void Go(int direction)
    {
        if (FindInDirection(_index, direction, out _, out var index)) _index = index;
    }

    static bool InternalToggle(bool value, string text, ref bool didChange)
    {
        var now = Gui.Toggle(value, text);
        didChange |= now != value;
        return now;
    }
}
