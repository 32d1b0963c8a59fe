using Quarro.Core.QLogger;
using Tallowmere.Progress.Config;
using Tallowmere.UI.Tooltips;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Plays one script at a time, step by step. Some steps let the next ones begin beside them.</summary>
public sealed class ScriptableActionExecutor : Component
{
    const int POOL_SIZE = 10;

    readonly List<ScriptableAction> _activeActions = [];
    readonly Queue<ScriptableAction> _pool = [];
    AppManager _appManager = null!;
    ScriptableActionData? _activeScript;
    TooltipSettings? leftOpen;   // what a step has said, and still stands there
    int _activeScriptIndex = -1;   // of the next step

    public void Init(AppManager appManager) => _appManager = appManager;

    public bool IsActive() => _activeScript is not null;

    public string? GetActiveScriptId() => _activeScript?.ModelId;

    public bool HasUnstartedActions() => _activeScriptIndex < (_activeScript?.Actions?.Count ?? 0);

    /// <summary>The step that comes next, or null.</summary>
    public ScriptableActionConfig? GetConfig() => IsActive() && HasUnstartedActions() ? _activeScript!.Actions![_activeScriptIndex] : null;

    public void StartScriptableAction(ScriptableActionData script)
    {
        Log<ScriptableActionExecutor>.Info($"Starting scriptable action {script.ModelId}");
        CloseLeftOpen();
        (_activeScript, _activeScriptIndex) = (script, 0);
        GoOn();
    }

    /// <summary>Begins the next step, and with it those that need not wait for it.</summary>
    public void InitNextAction()
    {
        while (HasUnstartedActions())
        {
            var (script, next) = (_activeScript!, _activeScriptIndex + 1);
            var config = script.Actions![_activeScriptIndex++];
            var action = _pool.TryDequeue(out var used) ? used : new();
            _activeActions.Add(action);
            action.Init(_appManager, config);
            // If it has ended already, it has begun the next ones itself, or ended the script.
            if (!config.NonBlocking || _activeScript != script || _activeScriptIndex != next) return;
        }
    }

    public void OnActionComplete(ScriptableAction action)
    {
        if (!_activeActions.Remove(action)) return;
        Keep(action);
        GoOn();
    }

    /// <summary>Ends the script, and with it the steps that still run beside its last one.</summary>
    public void CompleteScript()
    {
        var script = _activeScript!;
        End();
        _appManager.ScriptableActionManager!.CompleteScriptableAction(script);
    }

    public void Update()
    {
        for (var i = 0; i < _activeActions.Count; i++) _activeActions[i].Update();
    }

    /// <summary>Ends the script where it is. If it or an earlier one has taken the player's buttons away, nobody else would give them back.</summary>
    public void CleanUp()
    {
        _appManager.UIManager?.ToggleUiInput(true);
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
        while (_activeActions.TryPopLast(out var action))
        {
            action!.InterruptAndCleanup();
            Keep(action);
        }
        (_activeScript, _activeScriptIndex) = (null, -1);
    }

    void Keep(ScriptableAction action)
    {
        if (_pool.Count < POOL_SIZE) _pool.Enqueue(action);
    }

    void CloseLeftOpen()
    {
        if (leftOpen is not null) _appManager.TooltipManager?.CloseFor(leftOpen);
        leftOpen = null;
    }
}
