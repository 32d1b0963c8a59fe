using System.Globalization;
using Quarro.Core.QLogger;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.Progress;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// Decides when a script begins that leads the player by the hand. The scripts of the player's configuration are armed;
/// an event of the game that fires one puts it into a queue, from which one begins when no other runs.
/// </summary>
public class ScriptableActionManager : BaseManager
{
    /// <summary>How many scripts that have been played before are passed over in a frame.</summary>
    const int PER_FRAME = 20;

    /// <summary>Events that always tell something, and mean nothing without it.</summary>
    static readonly SystemEventType[] requireData =
    [
        SystemEventType.OnNarrativeCompleted, SystemEventType.OnLevelStarted, SystemEventType.OnLevelVictory, SystemEventType.OnLevelFailure,
        SystemEventType.OnLevelVictoryStars, SystemEventType.OnSpellbookPageViewed, SystemEventType.EventPageViewed,
    ];

    /// <summary>At these the scripts are armed anew, before any of them is fired by the same event.</summary>
    static readonly SystemEventType[] armingEvents =
    [
        SystemEventType.OnLevelStarted, SystemEventType.OnLevelCompleted, SystemEventType.OnEventStartSequenceInitiated, SystemEventType.OnChapterSelectionOpened,
    ];

    // Of several triggers that fit, the one armed last counts.
    readonly List<(ScriptableSystemEvent Trigger, ScriptableActionData Script)> scriptableEventToScriptableActions = [];
    readonly HashSet<SystemEventType> awaited = [];
    readonly List<ScriptableActionData> inactive = [];   // their requirements do not hold yet
    readonly List<string> inactiveRequirements = [];
    readonly Queue<ScriptableActionData> dirty = [];

    /// <summary>Whether the letter grid takes touches while a script runs.</summary>
    public bool GridEnabled { get; set; }

    public ScriptableActionExecutor Executor { get; private set; } = null!;

    // ---- Life ----

    public override void Initialize(AppManager appManager)
    {
        var isFirst = !IsInitialized;
        base.Initialize(appManager);
        appManager.ScriptableActions ??= new();
        dirty.Clear();
        if (isFirst) Executor = Object.Add<ScriptableActionExecutor>();
        Executor.Init(appManager);

        appManager.SystemEventManager.Subscribe(SystemEventType.OnCounterSet, OnCounterSet);
        foreach (var type in armingEvents) appManager.SystemEventManager.Subscribe(type, PopulateScriptableActions);
    }

    protected override void OnShutdown()
    {
        base.OnShutdown();
        dirty.Clear();
        Executor.CleanUp();
        Disarm();
    }

    protected override void OnFrameUpdate()
    {
        if (!IsInitialized) return;
        if (IsScriptActive())
        {
            Executor.Update();
            return;
        }
        if (dirty.Count == 0 || IsCovered) return;
        for (var failures = 0; failures < PER_FRAME && dirty.TryDequeue(out var script); failures++)
            if (TryStartScriptableAction(script)) return;
    }

    /// <summary>What a script shows lies above everything: it waits until the player has dealt with what has come up by itself.</summary>
    bool IsCovered => _appManager.UIManager.CheckStack(UIStack.PriorityPopup) || _appManager.UIManager.OpenAutoPops > 0;

    // ---- Arming ----

    /// <summary>Looks anew which scripts there are, and which of them may begin.</summary>
    public void PopulateScriptableActions(SystemEvent systemEvent)
    {
        Disarm();
        inactive.Clear();
        inactiveRequirements.Clear();
        foreach (var id in _appManager.Context.Player?.ScriptableActionEtids ?? []) Arm(id);
    }

    void Disarm()
    {
        foreach (var type in awaited) _appManager.SystemEventManager.Unsubscribe(type, OnTrigger);
        awaited.Clear();
        scriptableEventToScriptableActions.Clear();
    }

    void Arm(string id)
    {
        if (!ModelDatabase.TryGetModel<ScriptableActionData>(id, out var script))
        {
            Log<ScriptableActionManager>.Error("null et or scriptableActionComponent on etid {0}", id);
            return;
        }
        if (script.SystemEvents is not { Count: > 0 } triggers)
        {
            Log<ScriptableActionManager>.Error("scriptable action specified NO system events etid {0}", script.ModelId);
            return;
        }
        if (!ReadEventNames(script)) return;
        // Also for one that may not begin yet: the event that lets it in may be the one that fires it.
        foreach (var trigger in triggers)
            if (awaited.Add(trigger.SystemEventValue)) _appManager.SystemEventManager.Subscribe(trigger.SystemEventValue, OnTrigger);
        if (MeetsRequirements(script)) scriptableEventToScriptableActions.AddRange(triggers.Select(trigger => (trigger, script)));
        else
        {
            inactive.Add(script);
            inactiveRequirements.AddRange(from requirement in script.Requirements
                                           where requirement is { RequirementType: not RequirementType.Timed, CheckSubject: not null }
                                           select requirement.CheckSubject);
        }
    }

    bool MeetsRequirements(ScriptableActionData script) =>
        _appManager.RequirementManager.CheckRequirements(script.Requirements);

    /// <summary>Finds the events that a script names, and tells whether there are such.</summary>
    static bool ReadEventNames(ScriptableActionData script)
    {
        var isValid = true;
        foreach (var trigger in script.SystemEvents!) isValid &= ReadEventName(trigger);
        foreach (var step in script.Actions ?? [])
        {
            isValid &= ReadAdvancements(step.AdvancementParams);
            foreach (var page in step.TooltipParams?.Pages ?? []) isValid &= ReadAdvancements(page.AdvancementParams);
        }
        return isValid;
    }

    static bool ReadAdvancements(List<ScriptableActionAdvancementParams>? ways)
    {
        var isValid = true;
        foreach (var way in ways ?? [])
            if (way.Type == ScriptableActionAdvancementType.Event) isValid &= way.SystemEvents?.TrueForAll(ReadEventName) != false;
        return isValid;
    }

    static bool ReadEventName(ScriptableSystemEvent named)
    {
        if (named.SystemEvent is { } name && Enum.IsDefined(typeof(SystemEventType), name))
        {
            named.SystemEventValue = Enum.Parse<SystemEventType>(name);
            return true;
        }
        EngineLog.Warning($"System event {named.SystemEvent} not a valid system event type");
        return false;
    }

    /// <summary>A counter that a requirement is about may have let a script in.</summary>
    void OnCounterSet(SystemEvent systemEvent)
    {
        if (inactive.Count == 0 || systemEvent.Data is not CounterChangedEvent { path.Class: { } name }) return;
        foreach (var subject in inactiveRequirements)
        {
            if (!subject.Contains(name, StringComparison.Ordinal) && !name.Contains(subject, StringComparison.Ordinal)) continue;
            PopulateScriptableActions(systemEvent);
            return;
        }
    }

    // ---- From an event to a script ----

    void OnTrigger(SystemEvent systemEvent)
    {
        if (systemEvent.Data is null && requireData.Contains(systemEvent.EventType)) return;
        for (var i = scriptableEventToScriptableActions.Count - 1; i >= 0; i--)
        {
            var (trigger, script) = scriptableEventToScriptableActions[i];
            if (!Fits(trigger, systemEvent)) continue;
            if (!IsScriptComplete(script.ModelId)) dirty.Enqueue(script);
            return;
        }
    }

    /// <summary>Whether an event would begin a script that the player has not been through.</summary>
    public bool IsAwaited(SystemEvent systemEvent) =>
        scriptableEventToScriptableActions.FindLast(armed => Fits(armed.Trigger, systemEvent)) is { Script: { } script } && !IsScriptComplete(script.ModelId);

    static bool Fits(ScriptableSystemEvent trigger, SystemEvent systemEvent) => trigger.SystemEventValue == systemEvent.EventType
        && (systemEvent.Data is null ? trigger.EventData is null : TextOf(systemEvent.Data) is { } text && text == trigger.EventData);

    /// <summary>What an event tells, as content writes it. Of whole objects it cannot.</summary>
    static string? TextOf(object data) => data switch
    {
        string text => text,
        int number => number.ToString(CultureInfo.InvariantCulture),
        Enum member => member.ToString(),
        _ => null,
    };

    /// <summary>Begins a script, unless the player has been through it.</summary>
    public bool TryStartScriptableAction(ScriptableActionData script)
    {
        if (IsScriptComplete(script.ModelId)) return false;
        Executor.StartScriptableAction(script);
        AppManager.data.countCall(StatsCommon.Ftue, "start", "", GetEventText(), script.ModelId);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnScriptableActionStarted, script);
        return true;
    }

    /// <summary>The last step of a script has ended.</summary>
    public void CompleteScriptableAction(ScriptableActionData script)
    {
        if (!IsScriptComplete(script.ModelId))
        {
            _appManager.GrantManager.Execute(script.CompletionGrants, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
            _appManager.ScriptableActions?.CompleteScriptableAction(script.ModelId, GetEventText());
        }
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnScriptableActionCompleted, script);
        if (IsIntroFtueComplete())
        {
            GameState.GetGameState().setCounter("system.FTUECompleted", 1);
            _appManager.UATracker?.OnFTUECompleted();
        }
        foreach (var id in script.NextScriptableActionId ?? [])
            if (ModelDatabase.TryGetModel<ScriptableActionData>(id, out var next) && TryStartScriptableAction(next)) return;
    }

    // ---- For others ----

    public bool IsScriptActive() => Executor.IsActive();

    public bool IsScriptComplete(string? id) => _appManager.ScriptableActions?.IsScriptComplete(id) == true;

    /// <summary>Whether the player has been through the introduction.</summary>
    public bool IsIntroFtueComplete() => Configured?.IntroFtueEtid is { } id && IsScriptComplete(id);

    /// <summary>Ends a script on the way, and whatever an earlier one has left. What is not complete may begin again.</summary>
    public void InterruptAndCleanup()
    {
        MakeWay();
        dirty.Clear();
    }

    /// <summary>The same for something that lies below what scripts show. Those that wait for their turn go on waiting.</summary>
    public void MakeWay() => Executor.CleanUp();

    /// <summary>The event in whose course a script is played, for the statistics.</summary>
    public string GetEventText() => _appManager.CurrentGameEvent?.eTID ?? "no_event";

    public void DebugSetAllScriptableActions(bool complete)
    {
        foreach (var id in _appManager.Context.Player?.ScriptableActionEtids ?? []) DebugSetScriptableAction(id, complete);
    }

    public void DebugSetScriptableAction(string id, bool complete) => _appManager.ScriptableActions?.DebugSetScriptableAction(id, complete);

    ScriptableActions? Configured => _appManager.Context.Player?.Config?.ScriptableActions;
}
