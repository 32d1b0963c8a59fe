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
/// Starts tutorials. It arms those in the player's configuration by subscribing to the events that can start them. Such an event puts a tutorial
/// into a queue, and the next one starts when no other is running.
/// </summary>
public class ScriptableActionManager : BaseManager
{
    /// <summary>How many completed tutorials are taken from the queue and skipped per frame.</summary>
    const int PER_FRAME = 20;

    /// <summary>Events that are ignored if they have no data.</summary>
    static readonly SystemEventType[] requireData =
    [
        SystemEventType.OnNarrativeCompleted, SystemEventType.OnLevelStarted, SystemEventType.OnLevelVictory, SystemEventType.OnLevelFailure,
        SystemEventType.OnLevelVictoryStars, SystemEventType.OnSpellbookPageViewed, SystemEventType.EventPageViewed,
    ];

    /// <summary>Events at which the tutorials are armed again, before the same event can start one of them.</summary>
    static readonly SystemEventType[] armingEvents =
    [
        SystemEventType.OnLevelStarted, SystemEventType.OnLevelCompleted, SystemEventType.OnEventStartSequenceInitiated, SystemEventType.OnChapterSelectionOpened,
    ];

    // If several triggers match an event, the one that was armed last counts.
    readonly List<(ScriptableSystemEvent Trigger, ScriptableActionData Script)> scriptableEventToScriptableActions = [];
    readonly HashSet<SystemEventType> awaited = [];
    readonly List<ScriptableActionData> inactive = [];   // their requirements are not met yet
    readonly List<string> inactiveRequirements = [];
    readonly Queue<ScriptableActionData> queue = [];

    /// <summary>Whether the board takes touches while a tutorial runs.</summary>
    public bool GridEnabled { get; set; }

    public ScriptableActionExecutor Executor { get; private set; } = null!;

    // ---- Lifetime ----

    public override void Initialize(AppManager appManager)
    {
        var isFirst = !IsInitialized;
        base.Initialize(appManager);
        appManager.ScriptableActions ??= new();
        queue.Clear();
        if (isFirst) Executor = Object.Add<ScriptableActionExecutor>();
        Executor.Init(appManager);

        appManager.SystemEventManager.Subscribe(SystemEventType.OnCounterSet, OnCounterSet);
        foreach (var type in armingEvents) appManager.SystemEventManager.Subscribe(type, PopulateScriptableActions);
    }

    protected override void OnShutdown()
    {
        base.OnShutdown();
        queue.Clear();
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
        if (queue.Count == 0 || IsCovered) return;
        for (var failures = 0; failures < PER_FRAME && queue.TryDequeue(out var script); failures++)
            if (TryStartScriptableAction(script)) return;
    }

    /// <summary>Whether popups are open that the player should close first, because tutorials are shown above everything else.</summary>
    bool IsCovered => _appManager.UIManager.CheckStack(UIStack.PriorityPopup) || _appManager.UIManager.OpenAutoPops > 0;

    // ---- Arming ----

    /// <summary>Arms all tutorials of the player again, and checks their requirements.</summary>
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
        // Also for a tutorial whose requirements are not met yet: the event that meets them may also start it.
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

    /// <summary>Parses the names of the events in a tutorial. Returns false if one is unknown.</summary>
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

    /// <summary>Arms the tutorials again if the counter belongs to a requirement that was not met.</summary>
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

    // ---- Starting tutorials ----

    void OnTrigger(SystemEvent systemEvent)
    {
        if (systemEvent.Data is null && requireData.Contains(systemEvent.EventType)) return;
        for (var i = scriptableEventToScriptableActions.Count - 1; i >= 0; i--)
        {
            var (trigger, script) = scriptableEventToScriptableActions[i];
            if (!Fits(trigger, systemEvent)) continue;
            if (!IsScriptComplete(script.ModelId)) queue.Enqueue(script);
            return;
        }
    }

    /// <summary>Whether an event would start a tutorial that the player has not completed.</summary>
    public bool WouldStartTutorial(SystemEvent systemEvent) =>
        scriptableEventToScriptableActions.FindLast(armed => Fits(armed.Trigger, systemEvent)) is { Script: { } script } && !IsScriptComplete(script.ModelId);

    static bool Fits(ScriptableSystemEvent trigger, SystemEvent systemEvent) => trigger.SystemEventValue == systemEvent.EventType
        && (systemEvent.Data is null ? trigger.EventData is null : TextOf(systemEvent.Data) is { } text && text == trigger.EventData);

    /// <summary>Converts the data of an event to the text that content uses for it; null for types without such a text.</summary>
    static string? TextOf(object data) => data switch
    {
        string text => text,
        int number => number.ToString(CultureInfo.InvariantCulture),
        Enum member => member.ToString(),
        _ => null,
    };

    /// <summary>Starts a tutorial and returns true, unless the player has completed it before.</summary>
    public bool TryStartScriptableAction(ScriptableActionData script)
    {
        if (IsScriptComplete(script.ModelId)) return false;
        Executor.StartScriptableAction(script);
        AppManager.data.countCall(StatsCommon.Ftue, "start", "", GetEventText(), script.ModelId);
        _appManager.SystemEventManager.RaiseEvent(SystemEventType.OnScriptableActionStarted, script);
        return true;
    }

    /// <summary>Called when the last step has ended: executes the grants, marks the tutorial as completed, and starts the next one.</summary>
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

    // ---- State, and interruption by others ----

    public bool IsScriptActive() => Executor.IsActive();

    public bool IsScriptComplete(string? id) => _appManager.ScriptableActions?.IsScriptComplete(id) == true;

    /// <summary>Whether the player has completed the introduction.</summary>
    public bool IsIntroFtueComplete() => Configured?.IntroFtueEtid is { } id && IsScriptComplete(id);

    /// <summary>Interrupts the running tutorial and clears the queue. Tutorials that are not completed can start again.</summary>
    public void InterruptAndCleanup()
    {
        InterruptTutorial();
        queue.Clear();
    }

    /// <summary>Interrupts the running tutorial, which would cover a screen that is about to open. Keeps the queue.</summary>
    public void InterruptTutorial() => Executor.CleanUp();

    /// <summary>The id of the current chapter for analytics, or "no_event".</summary>
    public string GetEventText() => _appManager.CurrentGameEvent?.eTID ?? "no_event";

    public void DebugSetAllScriptableActions(bool complete)
    {
        foreach (var id in _appManager.Context.Player?.ScriptableActionEtids ?? []) DebugSetScriptableAction(id, complete);
    }

    public void DebugSetScriptableAction(string id, bool complete) => _appManager.ScriptableActions?.DebugSetScriptableAction(id, complete);

    ScriptableActions? Configured => _appManager.Context.Player?.Config?.ScriptableActions;
}
