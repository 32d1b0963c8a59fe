using Quarro.Core.QLogger;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Runs the steps of one tutorial at a time. A non-blocking step runs together with the next one.</summary>
public sealed class ScriptableActionExecutor : Component
{
    const int POOL_SIZE = 10;

    readonly List<ScriptableAction> activeActions = [];
    readonly Queue<ScriptableAction> pool = [];
    AppManager appManager = null!;
    ScriptableActionData? activeScript;
    TooltipSettings? leftOpen;   // a tooltip that stays open after its step
    int activeScriptIndex = -1;   // of the next step

    public void Init(AppManager appManager) => this.appManager = appManager;

    public bool IsActive() => activeScript is not null;

    public string? GetActiveScriptId() => activeScript?.ModelId;

    public bool HasUnstartedActions() => activeScriptIndex < (activeScript?.Actions?.Count ?? 0);

    /// <summary>The next step; null if there is none.</summary>
    public ScriptableActionConfig? GetConfig() => IsActive() && HasUnstartedActions() ? activeScript!.Actions![activeScriptIndex] : null;

    public void StartScriptableAction(ScriptableActionData script)
    {
        Log<ScriptableActionExecutor>.Info($"Starting scriptable action {script.ModelId}");
        CloseLeftOpen();
        (activeScript, activeScriptIndex) = (script, 0);
        Continue();
    }

    /// <summary>Starts the next step. If it is non-blocking, starts the one after it as well, and so on.</summary>
    public void InitNextAction()
    {
        while (HasUnstartedActions())
        {
            var (script, next) = (activeScript!, activeScriptIndex + 1);
            var config = script.Actions![activeScriptIndex++];
            var action = pool.TryDequeue(out var used) ? used : new();
            activeActions.Add(action);
            action.Init(appManager, config);
            // A step that has already ended has itself started the next one, or completed the tutorial.
            if (!config.NonBlocking || activeScript != script || activeScriptIndex != next) return;
        }
    }

    public void OnActionComplete(ScriptableAction action)
    {
        if (!activeActions.Remove(action)) return;
        ReturnToPool(action);
        Continue();
    }

    /// <summary>Completes the tutorial, and interrupts steps that are still running.</summary>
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

    /// <summary>Interrupts the tutorial, and enables the buttons in case that it or an earlier one has disabled them.</summary>
    public void CleanUp()
    {
        appManager.UIManager.ToggleUiInput(true);
        End();
        CloseLeftOpen();
    }

    /// <summary>Keeps a step's tooltip open until another tutorial starts, or this one is interrupted.</summary>
    public void LeaveOpen(TooltipSettings shown)
    {
        CloseLeftOpen();
        leftOpen = shown;
    }

    void Continue()
    {
        if (HasUnstartedActions()) InitNextAction();
        else CompleteScript();
    }

    void End()
    {
        while (activeActions.TryPopLast(out var action))
        {
            action!.InterruptAndCleanup();
            ReturnToPool(action);
        }
        (activeScript, activeScriptIndex) = (null, -1);
    }

    void ReturnToPool(ScriptableAction action)
    {
        if (pool.Count < POOL_SIZE) pool.Enqueue(action);
    }

    void CloseLeftOpen()
    {
        if (leftOpen is not null) appManager.TooltipManager.CloseFor(leftOpen);
        leftOpen = null;
    }
}
