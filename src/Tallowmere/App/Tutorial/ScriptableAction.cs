using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.Progress.Config;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// A step of a script while it runs: it says something, points at something, or only waits, until one of the things
/// happens that it waits for. A tooltip waits on each of its pages.
/// </summary>
public sealed class ScriptableAction
{
    const long Never = -1;

    readonly List<SystemEventType> _systemEvents = [];
    ScriptableTooltipSettings _tooltipSettings = new();   // they know the tooltip, too
    AppManager _appManager = null!;
    ScriptableActionConfig _config = null!;
    long _startTimeMs, _endTimeMs, seenTimeMs;
    (long Time, ScriptableActionTooltip? Page) _tooltipStartTime;
    int _tooltipIndex;   // of the next page
    bool _hasAdvancementCriteria, waitsForTap;

    public ScriptableActionConfig Config => _config;

    ScriptableActionManager Manager => _appManager.ScriptableActionManager!;

    /// <summary>Whether it waits for a tap and nothing else, and there is nothing to tap. The board would be locked for good.</summary>
    bool IsStuck => waitsForTap && _endTimeMs == Never && _systemEvents.Count == 0 && _appManager.FocusElementManager?.CanBeCompleted != true;

    // ---- Life ----

    public void Init(AppManager appManager, ScriptableActionConfig config)
    {
        (_appManager, _config) = (appManager, config);
        ResetFields();
        if (config.DelayMs > 0) _startTimeMs = AppManager.CurrentUnixTimeMs + (long)config.DelayMs;
        else Start();
    }

    public void Start()
    {
        if (_config.Type == ScriptableActionType.Narrative) SetupAdvancementCriteria();
        else SetupAdvancementCriteria(_config.AdvancementParams, _config.FocusParams);
        ExecuteAction();
    }

    public void Update()
    {
        FollowClock();
        if (_startTimeMs > 0)
        {
            if (AppManager.CurrentUnixTimeMs < _startTimeMs) return;
            _startTimeMs = Never;
            Start();
        }
        else if (IsStuck)
        {
            Log<ScriptableAction>.Error("a step of {0} waits for a tap, and there is nothing to tap: it ends", Manager.Executor.GetActiveScriptId());
            SetCompleted();
        }
        else if (_endTimeMs > 0)
        {
            if (AppManager.CurrentUnixTimeMs >= _endTimeMs) SetCompleted();
        }
        else if (_config.Type == ScriptableActionType.Tooltip) UpdateTooltip();
    }

    /// <summary>When somebody sets the clock back, nobody waits until it has caught up.</summary>
    void FollowClock()
    {
        var (now, before) = (AppManager.CurrentUnixTimeMs, seenTimeMs);
        seenTimeMs = now;
        if (now >= before) return;
        if (_startTimeMs > 0) _startTimeMs += now - before;
        if (_endTimeMs > 0) _endTimeMs += now - before;
        _tooltipStartTime.Time += now - before;
    }

    /// <summary>Something has happened that this waited for: the next page comes, or else the next step.</summary>
    public void SetCompleted()
    {
        EndWait();
        if (TryStartTooltip()) return;
        Cleanup();
        Manager.Executor.OnActionComplete(this);
    }

    public void InterruptAndCleanup()
    {
        EndWait();
        CleanupTooltip();
        Cleanup();
    }

    /// <summary>Whatever could have ended this page, and has not, must not end the next one.</summary>
    void EndWait()
    {
        UnsubscribeSystemEvents();
        _appManager.FocusElementManager?.CleanUpFocus();
        Manager.GridEnabled = false;
        (_endTimeMs, _tooltipStartTime, waitsForTap) = (Never, (Never, null), false);
    }

    public void Cleanup()
    {
        UnsubscribeSystemEvents();
        if (_config.TooltipParams?.LeaveOpen == true) LeaveTooltip();
        else CleanupTooltip();
        ResetFields();
    }

    public void ResetFields()
    {
        (_startTimeMs, _endTimeMs, _tooltipStartTime, _tooltipIndex) = (Never, Never, (Never, null), 0);
        _hasAdvancementCriteria = waitsForTap = false;
        seenTimeMs = AppManager.CurrentUnixTimeMs;
        _tooltipSettings.ResetRuntimeSettings();
    }

    // ---- What it does ----

    public void ExecuteAction()
    {
        switch (_config.Type)
        {
            case ScriptableActionType.Tooltip:
                TryStartTooltip();
                break;
            case ScriptableActionType.Narrative when _appManager.UIManager is { NarrativeController: not null } ui:
                ui.OpenNarrativeDialog(_config.NarrativeId!, Manager.GetEventText());
                break;
            case ScriptableActionType.Narrative:
                Log<ScriptableAction>.Error("nobody can tell the story {0}, its step ends", _config.NarrativeId);
                SetCompleted();
                break;
            case ScriptableActionType.DisableUiInput:
                Count("disableUIInput");
                ToggleUiInput(false);
                break;
            case ScriptableActionType.EnableUiInput:
                Count("enableUIInput");
                ToggleUiInput(true);
                break;
        }
    }

    public void ToggleUiInput(bool enabled)
    {
        _appManager.UIManager?.ToggleUiInput(enabled);
        if (!_hasAdvancementCriteria) SetCompleted();
    }

    void Count(string what, params ReadOnlySpan<string?> more) =>
        AppManager.data?.countCall(StatsCommon.Ftue, "load", [what, Manager.GetEventText(), Manager.Executor.GetActiveScriptId(), .. more]);

    // ---- What it waits for ----

    /// <summary>A story ends its step itself.</summary>
    void SetupAdvancementCriteria()
    {
        Await(SystemEventType.OnNarrativeCompleted);
        _hasAdvancementCriteria = true;
    }

    void SetupAdvancementCriteria(List<ScriptableActionAdvancementParams>? ways, FocusParams? focusParams)
    {
        if (ways is null) return;
        var focus = _appManager.FocusElementManager;
        var (isDecoration, anywhere) = (focusParams is not null, ways.Exists(static way => way.Type == ScriptableActionAdvancementType.TapAnywhere));
        foreach (var way in ways)
        {
            switch (way.Type)
            {
                case ScriptableActionAdvancementType.TapFocusElement when focusParams is not null:
                    focus?.FocusOnElement(focusParams, SetCompleted);
                    (isDecoration, waitsForTap) = (false, true);
                    break;
                case ScriptableActionAdvancementType.TapFocusElement or ScriptableActionAdvancementType.TapAnywhere:
                    focus?.FocusOnElement(way.FocusElementId, SetCompleted, allowTapAnywhere: way.Type == ScriptableActionAdvancementType.TapAnywhere);
                    waitsForTap = true;
                    break;
                case ScriptableActionAdvancementType.Timed when _endTimeMs == Never:
                    _endTimeMs = AppManager.CurrentUnixTimeMs + way.TimedMs;
                    break;
                case ScriptableActionAdvancementType.Event:
                    foreach (var awaited in way.SystemEvents ?? []) Await(awaited.SystemEventValue);
                    break;
            }
            _hasAdvancementCriteria |= way.Type != ScriptableActionAdvancementType.Narrative;
        }
        if (isDecoration) focus?.FocusOnElement(focusParams, null, anywhere);
    }

    /// <summary>Listens once to each kind of event: a second call would end the next page, too.</summary>
    void Await(SystemEventType type)
    {
        if (_systemEvents.AddUnique(type)) _appManager.SystemEventManager?.Subscribe(type, OnSystemEvent);
    }

    void UnsubscribeSystemEvents()
    {
        foreach (var type in _systemEvents) _appManager.SystemEventManager?.Unsubscribe(type, OnSystemEvent);
        _systemEvents.Clear();
    }

    /// <summary>The bus tells late: the event may have ended this together with another step, and the finger may have gone back from the word.</summary>
    void OnSystemEvent(SystemEvent systemEvent)
    {
        if (!_systemEvents.Contains(systemEvent.EventType)) return;
        if (systemEvent.EventType != SystemEventType.OnValidWordFormed || GameState.GetGameState().getValid()) SetCompleted();
    }

    // ---- Pages ----

    /// <summary>Shows the next page now or soon, if there is one.</summary>
    public bool TryStartTooltip()
    {
        if (_config.Type != ScriptableActionType.Tooltip || _config.TooltipParams?.Pages is not { } pages || _tooltipIndex >= pages.Count) return false;
        var page = pages[_tooltipIndex++];
        if (page.GridInputEnabled) Manager.GridEnabled = true;
        if (page.DelayMs > 0) _tooltipStartTime = (AppManager.CurrentUnixTimeMs + (long)page.DelayMs, page);
        else
        {
            Count("tooltip", page.BodyLocKey);
            StartTooltip(page);
        }
        return true;
    }

    public void UpdateTooltip()
    {
        if (_tooltipStartTime.Page is not { } page || AppManager.CurrentUnixTimeMs < _tooltipStartTime.Time) return;
        _tooltipStartTime = (Never, null);
        StartTooltip(page);
    }

    public void StartTooltip(ScriptableActionTooltip? page)
    {
        if (page is null)
        {
            Log<ScriptableAction>.Error("cannot pass null tooltip");
            return;
        }
        CleanupTooltip();
        SetupAdvancementCriteria(page.AdvancementParams, page.FocusParams);
        if (page.TitleLocKey is { } title) _tooltipSettings.HeaderText = title;
        if (page.BodyLocKey is not { } body) return;
        _tooltipSettings.BodyText = _appManager.LocalizationManager?.Localize(body, LocPackage.FTUE) ?? body;
        _tooltipSettings.Anchor = _appManager.TooltipManager?.GetFtueAnchor(page.Location);
        if (_appManager.TooltipManager?.OpenTooltip(TooltipType.ScriptableTooltip, _tooltipSettings) is null) Log<ScriptableAction>.Error("failed to open ftue tooltip!");
    }

    void CleanupTooltip() => _appManager.TooltipManager?.CloseFor(_tooltipSettings);

    void LeaveTooltip()
    {
        if (!_tooltipSettings.Tooltip.Exists()) return;
        Manager.Executor.LeaveOpen(_tooltipSettings);
        _tooltipSettings = new();
    }
}
