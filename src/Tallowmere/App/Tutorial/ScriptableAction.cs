using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Localization;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// A running step of a tutorial: it shows a tooltip, highlights an element, plays a story or only waits. It is completed when one of its
/// conditions is met. Each page of a tooltip has its own conditions.
/// </summary>
public sealed class ScriptableAction
{
    readonly List<SystemEventType> systemEvents = [];
    ScriptableTooltipSettings tooltipSettings = new();   // also refers to the open tooltip
    AppManager appManager = null!;
    ScriptableActionConfig config = null!;

    // Unix times. They are negative when the clock is set to a year before 1970, so that only null can mean that a time is not set.
    long? startTimeMs;   // when the delay before the step is over
    long? endTimeMs;     // when the step ends by itself

    long seenTimeMs;
    (long Time, ScriptableActionTooltip Page)? tooltipStartTime;
    int tooltipIndex;   // of the next page
    bool hasAdvancementCriteria;
    bool waitsForTap;

    public ScriptableActionConfig Config => config;

    ScriptableActionManager Manager => appManager.ScriptableActionManager;

    /// <summary>Whether the step only waits for a tap, but nothing can be tapped. The board would stay locked for ever.</summary>
    bool IsStuck => waitsForTap && endTimeMs is null && systemEvents.Count == 0 && !appManager.FocusElementManager.CanBeCompleted;

    // ---- Lifetime ----

    public void Init(AppManager appManager, ScriptableActionConfig config)
    {
        (this.appManager, this.config) = (appManager, config);
        ResetFields();
        if (config.DelayMs > 0) startTimeMs = AppManager.CurrentUnixTimeMs + (long)config.DelayMs;
        else Start();
    }

    public void Start()
    {
        if (config.Type == ScriptableActionType.Narrative) SetupAdvancementCriteria();
        else SetupAdvancementCriteria(config.AdvancementParams, config.FocusParams);
        ExecuteAction();
    }

    public void Update()
    {
        FollowClock();
        if (startTimeMs is not null)
        {
            if (AppManager.CurrentUnixTimeMs < startTimeMs) return;
            startTimeMs = null;
            Start();
        }
        else if (IsStuck)
        {
            Log<ScriptableAction>.Error("a step of {0} waits for a tap, and there is nothing to tap: it ends", Manager.Executor.GetActiveScriptId());
            SetCompleted();
        }
        else if (endTimeMs is not null)
        {
            if (AppManager.CurrentUnixTimeMs >= endTimeMs) SetCompleted();
        }
        else if (config.Type == ScriptableActionType.Tooltip) UpdateTooltip();
    }

    /// <summary>Shifts all waiting times when the system clock was set back, so that the wait does not become longer.</summary>
    void FollowClock()
    {
        var (now, before) = (AppManager.CurrentUnixTimeMs, seenTimeMs);
        seenTimeMs = now;
        if (now >= before) return;
        startTimeMs += now - before;
        endTimeMs += now - before;
        if (tooltipStartTime is var (time, page)) tooltipStartTime = (time + now - before, page);
    }

    /// <summary>Ends the current wait, then shows the tooltip's next page or, if there is none, completes the step.</summary>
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

    /// <summary>Removes all conditions of the current page, so that they cannot end the next one.</summary>
    void EndWait()
    {
        UnsubscribeSystemEvents();
        appManager.FocusElementManager.CleanUpFocus();
        Manager.GridEnabled = false;
        (endTimeMs, tooltipStartTime, waitsForTap) = (null, null, false);
    }

    public void Cleanup()
    {
        UnsubscribeSystemEvents();
        if (config.TooltipParams?.LeaveOpen == true) LeaveTooltip();
        else CleanupTooltip();
        ResetFields();
    }

    public void ResetFields()
    {
        (startTimeMs, endTimeMs, tooltipStartTime, tooltipIndex) = (null, null, null, 0);
        hasAdvancementCriteria = waitsForTap = false;
        seenTimeMs = AppManager.CurrentUnixTimeMs;
        tooltipSettings.ResetRuntimeSettings();
    }

    // ---- Execution ----

    public void ExecuteAction()
    {
        switch (config.Type)
        {
            case ScriptableActionType.Tooltip:
                TryStartTooltip();
                break;
            case ScriptableActionType.Narrative when appManager.UIManager.NarrativeController is not null:
                appManager.UIManager.OpenNarrativeDialog(config.NarrativeId!, Manager.GetEventText());
                break;
            case ScriptableActionType.Narrative:
                Log<ScriptableAction>.Error("the story {0} cannot be shown, so its step ends", config.NarrativeId);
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
        appManager.UIManager.ToggleUiInput(enabled);
        if (!hasAdvancementCriteria) SetCompleted();
    }

    void Count(string what, params ReadOnlySpan<string?> more) =>
        AppManager.data.countCall(StatsCommon.Ftue, "load", [what, Manager.GetEventText(), Manager.Executor.GetActiveScriptId(), .. more]);

    // ---- Conditions ----

    /// <summary>Makes the step wait for the end of its story, which then completes it.</summary>
    void SetupAdvancementCriteria()
    {
        SubscribeOnce(SystemEventType.OnNarrativeCompleted);
        hasAdvancementCriteria = true;
    }

    void SetupAdvancementCriteria(List<ScriptableActionAdvancementParams>? ways, FocusParams? focusParams)
    {
        if (ways is null) return;
        var focus = appManager.FocusElementManager;
        var (isDecoration, anywhere) = (focusParams is not null, ways.Exists(static way => way.Type == ScriptableActionAdvancementType.TapAnywhere));
        foreach (var way in ways)
        {
            switch (way.Type)
            {
                case ScriptableActionAdvancementType.TapFocusElement when focusParams is not null:
                    focus.FocusOnElement(focusParams, SetCompleted);
                    (isDecoration, waitsForTap) = (false, true);
                    break;
                case ScriptableActionAdvancementType.TapFocusElement or ScriptableActionAdvancementType.TapAnywhere:
                    focus.FocusOnElement(way.FocusElementId, SetCompleted, allowTapAnywhere: way.Type == ScriptableActionAdvancementType.TapAnywhere);
                    waitsForTap = true;
                    break;
                case ScriptableActionAdvancementType.Timed when endTimeMs is null:
                    endTimeMs = AppManager.CurrentUnixTimeMs + way.TimedMs;
                    break;
                case ScriptableActionAdvancementType.Event:
                    foreach (var awaited in way.SystemEvents ?? []) SubscribeOnce(awaited.SystemEventValue);
                    break;
            }
            hasAdvancementCriteria |= way.Type != ScriptableActionAdvancementType.Narrative;
        }
        if (isDecoration) focus.FocusOnElement(focusParams, null, anywhere);
    }

    /// <summary>Subscribes to an event type, unless already subscribed: a second call would also end the next page.</summary>
    void SubscribeOnce(SystemEventType type)
    {
        if (systemEvents.AddUnique(type)) appManager.SystemEventManager.Subscribe(type, OnSystemEvent);
    }

    void UnsubscribeSystemEvents()
    {
        foreach (var type in systemEvents) appManager.SystemEventManager.Unsubscribe(type, OnSystemEvent);
        systemEvents.Clear();
    }

    /// <summary>
    /// Completes the step when an event arrives for which it waits. Events are delivered late, so the step may have ended already, or the player may
    /// have deselected the word.
    /// </summary>
    void OnSystemEvent(SystemEvent systemEvent)
    {
        if (!systemEvents.Contains(systemEvent.EventType)) return;
        if (systemEvent.EventType != SystemEventType.OnValidWordFormed || GameState.GetGameState().getValid()) SetCompleted();
    }

    // ---- Pages ----

    /// <summary>Shows the tooltip's next page, after its delay. Returns false if there is none.</summary>
    public bool TryStartTooltip()
    {
        if (config.Type != ScriptableActionType.Tooltip || config.TooltipParams?.Pages is not { } pages || tooltipIndex >= pages.Count) return false;
        var page = pages[tooltipIndex++];
        if (page.GridInputEnabled) Manager.GridEnabled = true;
        if (page.DelayMs > 0) tooltipStartTime = (AppManager.CurrentUnixTimeMs + (long)page.DelayMs, page);
        else
        {
            Count("tooltip", page.BodyLocKey);
            StartTooltip(page);
        }
        return true;
    }

    public void UpdateTooltip()
    {
        if (tooltipStartTime is not var (time, page) || AppManager.CurrentUnixTimeMs < time) return;
        tooltipStartTime = null;
        StartTooltip(page);
    }

    public void StartTooltip(ScriptableActionTooltip? page)
    {
        if (page is null)
        {
            Log<ScriptableAction>.Error("cannot pass null tooltip");
            return;
        }
        var text = page.BodyLocKey is { } body ? appManager.LocalizationManager.Localize(body, LocPackage.FTUE) : null;
        var isShown = text is not null && tooltipSettings.Tooltip.Exists() && (text, page.TitleLocKey) == (tooltipSettings.BodyText, tooltipSettings.HeaderText);
        if (!isShown) CleanupTooltip();
        SetupAdvancementCriteria(page.AdvancementParams, page.FocusParams);
        if (page.TitleLocKey is { } title) tooltipSettings.HeaderText = title;
        if (text is null || isShown) return;
        tooltipSettings.BodyText = text;
        tooltipSettings.Anchor = appManager.TooltipManager.GetFtueAnchor(page.Location);
        if (appManager.TooltipManager.OpenTooltip(TooltipType.ScriptableTooltip, tooltipSettings) is null) Log<ScriptableAction>.Error("failed to open ftue tooltip!");
    }

    void CleanupTooltip() => appManager.TooltipManager.CloseFor(tooltipSettings);

    /// <summary>Passes the open tooltip to the executor, which closes it later.</summary>
    void LeaveTooltip()
    {
        if (!tooltipSettings.Tooltip.Exists()) return;
        Manager.Executor.LeaveOpen(tooltipSettings);
        tooltipSettings = new();
    }
}
