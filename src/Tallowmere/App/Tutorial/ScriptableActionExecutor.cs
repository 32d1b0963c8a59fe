using Quarro.Core.QLogger;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Plays one script at a time, step by step. Some steps let the next ones begin beside them.</summary>
public sealed class ScriptableActionExecutor : Component
{
    const int POOL_SIZE = 10;

    readonly List<ScriptableAction> activeActions = [];
    readonly Queue<ScriptableAction> pool = [];
    AppManager appManager = null!;
    ScriptableActionData? activeScript;
    TooltipSettings? leftOpen;   // what a step has said, and still stands there
    int activeScriptIndex = -1;   // of the next step

    public void Init(AppManager appManager) => this.appManager = appManager;

    public bool IsActive() => activeScript is not null;

    public string? GetActiveScriptId() => activeScript?.ModelId;

    public bool HasUnstartedActions() => activeScriptIndex < (activeScript?.Actions?.Count ?? 0);

    /// <summary>The step that comes next, or null.</summary>
    public ScriptableActionConfig? GetConfig() => IsActive() && HasUnstartedActions() ? activeScript!.Actions![activeScriptIndex] : null;

    public void StartScriptableAction(ScriptableActionData script)
    {
        Log<ScriptableActionExecutor>.Info($"Starting scriptable action {script.ModelId}");
        CloseLeftOpen();
        (activeScript, activeScriptIndex) = (script, 0);
        GoOn();
    }

    /// <summary>Begins the next step, and with it those that need not wait for it.</summary>
    public void InitNextAction()
    {
        while (HasUnstartedActions())
        {
            var (script, next) = (activeScript!, activeScriptIndex + 1);
            var config = script.Actions![activeScriptIndex++];
            var action = pool.TryDequeue(out var used) ? used : new();
            activeActions.Add(action);
            action.Init(appManager, config);
            // If it has ended already, it has begun the next ones itself, or ended the script.
            if (!config.NonBlocking || activeScript != script || activeScriptIndex != next) return;
        }
    }

    public void OnActionComplete(ScriptableAction action)
    {
        if (!activeActions.Remove(action)) return;
        Keep(action);
        GoOn();
    }

    /// <summary>Ends the script, and with it the steps that still run beside its last one.</summary>
    public void CompleteScript()
    {
        var script = activeScript!;
        End();
        appManager.ScriptableActionManager.CompleteScriptableAction(script);
    }

    public void Update()
    {
        for (var i = 0; i < activeActions.Count; i++) activeActions[i].Update();
    }

    /// <summary>Ends the script where it is. If it or an earlier one has taken the player's buttons away, nobody else would give them back.</summary>
    public void CleanUp()
    {
        appManager.UIManager.ToggleUiInput(true);
        End();
        CloseLeftOpen();
    }

    /// <summary>Takes over a tooltip that outlives its step. It stays until another script begins or this one is interrupted.</summary>
    public void LeaveOpen(TooltipSettings shown)
    {
        CloseLeftOpen();
        leftOpen = shown;
    }

    void GoOn()
    {
        if (HasUnstartedActions()) InitNextAction();
        else CompleteScript();
    }

    void End()
    {
        while (activeActions.TryPopLast(out var action))
        {
            action!.InterruptAndCleanup();
            Keep(action);
        }
        (activeScript, activeScriptIndex) = (null, -1);
    }

    void Keep(ScriptableAction action)
    {
        if (pool.Count < POOL_SIZE) pool.Enqueue(action);
    }

    void CloseLeftOpen()
    {
        if (leftOpen is not null) appManager.TooltipManager.CloseFor(leftOpen);
        leftOpen = null;
    }
}
