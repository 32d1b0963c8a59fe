using System.Collections;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Rules.Language;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Rules.Runtime;

/// <summary>
/// What sets rules off: touches submit "UserAction" rules; each that succeeds is followed by passes over the
/// "EngineAction" rules, one a frame, until none fires; and rules deferred by others run from a queue, once a tick.
/// </summary>
public partial class IngameManager
{
    const int LongestQueue = 10_000;

    // Passes and queue runs go on over frames, several times a second, all through a level: they are kept and used again.
    readonly List<PassRun> passes = [];
    readonly Stack<PassRun> idlePasses = new();
    readonly QueueRun queueRun = new();

    readonly List<DeferredRule> deferredQueue = [];
    GameState.ForEachRowDelegate? dropCollectible;
    TimeStamp lastTileIteration = TimeStamp.Zero;
    int tickCounter, frequency;
    float timer;
    bool isTrayStale;
    Routine? passLoop;

    /// <summary>A rule that waits for its turn in the queue.</summary>
    public sealed class DeferredRule(string rulename, int delayAmount, object? caller)
    {
        public object? Caller => caller;
        public string GetRuleName() => rulename;
        public void tickDown() => delayAmount--;
        public bool IsReady => delayAmount < 1;

        /// <summary>It ran or was dropped, and leaves the queue with the end of the run.</summary>
        public bool IsDone { get; set; }
    }

    /// <summary>One evaluation of the engine rules, until they have settled.</summary>
    sealed class PassRun { public bool Fired, HasEnded; }

    /// <summary>One run over the deferred queue. It waits for the passes that its rules start.</summary>
    sealed class QueueRun
    {
        public PassRun? Awaited;
        public bool IsRunning, IsSettling;
        public int Next, LengthAtStart;
    }

    // ---- Touches ----

    /// <summary>Runs a user action for the object that the player used.</summary>
    public void submitAction(string action, SceneObject caller)
    {
        if (!Playing) return;
        var rule = currentRules!.getRuleByName(action);
        var isUserAction = rule is { type: "UserAction" };
        if (!isUserAction) EngineLog.Error($"Failed trying to execute {action} - not a UserAction.");
        if (!isUserAction || !executeAction(rule!, caller, checkPreconditionOnly: false))
        {
            caller.Broadcast("actionFailed");
            return;
        }
        caller.Broadcast("actionSuccess");
        CountSuccess(action, rule!, caller);
        EvaluateState();
    }

    static void CountSuccess(string action, Rule rule, SceneObject caller)
    {
        if (!AppManager.IsDataServiceAvailable) return;
        var parameters = caller.OrNull()?.Get<BaseActionController>()?.GetActionSuccessStatsCountParams(rule);
        if (parameters is { Length: > 0 }) parameters[0] = action;
        AppManager.data.countCall(StatsCommon.Game, "player_action_succeeded", parameters is { Length: > 0 } ? parameters : [action]);
    }

    public void OnGridDown(int x, int y, float ix, float iy)
    {
        if (!GameState.TryGetTile(x, y, out var tile) || !tile.IsLettertile) return;
        GameState.StartDragOrContinue(GameState.isSelected(x, y));
        Submit("tap", tile, tile.GetDefaultAction());
    }

    public void OnGridDragOver(int x, int y, float ix, float iy)
    {
        if (GameState.DragState is not { } drag || !GameState.TryGetTile(x, y, out var tile) || !tile.IsLettertile) return;
        var wasSelected = GameState.isSelected(x, y);
        if (wasSelected == drag.Selecting)
        {
            // Over a tile it has handled: only a step back means something, and takes back the tile before.
            if (GameState.selected is not [.., var beforeLast, var last] || !beforeLast.Equals(tile)) return;
            tile = last;
        }
        GameState.StartDragOrContinue(wasSelected);
        Submit("drag", tile, tile.GetDragAction());
    }

    public void OnGridDragEnd(int x, int y) => GameState.EndAnyDrag();

    /// <summary>What a kind of touch submits in the current game mode; null for nothing.</summary>
    public string? GetGameModeActionForInputType(string inputType, string? defaultAction) =>
        currentRules!.TileSettings.GameModes.TryGetValue(GameState.CurrentGameMode, out var mode)
            ? mode.Actions.Find(action => action.ActionType == inputType)?.ActionName
            : defaultAction;

    void Submit(string inputType, TileObject tile, string? defaultAction)
    {
        if (GetGameModeActionForInputType(inputType, defaultAction) is { Length: > 0 } action && tile.GetSceneObject() is { } shown)
            submitAction(action, shown);
    }

    // ---- Frames ----

    /// <summary>The tray of selected letters is drawn again, once in this frame however many rules ran.</summary>
    public void updateRenderState() => isTrayStale = true;

    protected override void OnFrameUpdate()
    {
        base.OnFrameUpdate();
        if (GameState.GetLevel() is null) return;
        GameState.FrameUpdate();
        if (!isTrayStale) return;
        isTrayStale = false;
        Screen?.RenderSelectedTileTray(GameState.selected);
    }

    protected override void OnEnabled()
    {
        passLoop?.Stop();   // it outlives a component that is switched off, but not an object
        passLoop = StartRoutine(AtEndOfFrames());
    }

    IEnumerator AtEndOfFrames()
    {
        while (true)
        {
            yield return Wait.EndOfFrame;
            for (int i = 0, count = passes.Count; i < count; i++)
                if (!passes[i].HasEnded) Continue(passes[i]);
            for (var i = passes.Count - 1; i >= 0; i--)
            {
                if (!passes[i].HasEnded) continue;
                idlePasses.Push(passes[i]);
                passes.RemoveAt(i);
            }
        }
    }

    // ---- Passes over the engine rules ----

    /// <summary>One pass: the first engine rule that fires ends it.</summary>
    public bool checkAllRules(object caller)
    {
        foreach (var rule in currentRules!.Rules)
            if (rule.type == "EngineAction" && executeAction(rule, caller, checkPreconditionOnly: false)) return true;
        return false;
    }

    /// <summary>Starts an evaluation, with its first pass now. Gives null when it ended at once.</summary>
    PassRun? EvaluateState()
    {
        var pass = idlePasses.TryPop(out var idle) ? idle : new();
        pass.HasEnded = false;
        passes.Add(pass);
        Advance(pass);
        return pass.HasEnded ? null : pass;
    }

    void Advance(PassRun pass)
    {
        if (!Playing) { End(pass); return; }
        try { pass.Fired = checkAllRules(GameState); }
        catch (Exception failure)
        {
            Log<IngameManager>.Error(failure, "The engine's rules stop at this pass.");
            End(pass);
        }
    }

    void Continue(PassRun pass)
    {
        if (pass.Fired) { Advance(pass); return; }
        var sinceLast = TimeStamp.Now - lastTileIteration;
        if (sinceLast < TimeSpan.Zero || sinceLast > TimeSpan.FromSeconds(.5))   // below zero when the clock was set back
        {
            lastTileIteration = TimeStamp.Now;
            try { UpdateCollectibles(); }
            catch (Exception failure) { Log<IngameManager>.Error(failure, "The tiles do not fall."); }
        }
        End(pass);
    }

    void End(PassRun pass)
    {
        pass.HasEnded = true;
        // The counters of a tick belong to all evaluations that are under way.
        if (passes.TrueForAll(static p => p.HasEnded)) GameState.wipeTickCounters();
        if (queueRun.Awaited == pass) ContinueQueue();
    }

    /// <summary>Lets the tiles that have weight fall, as the ruleset says.</summary>
    public void UpdateCollectibles()
    {
        if (!Playing) return;
        var top = GameState.getCounter("level.windowMin");
        GameState.ForEachRowReverse(Math.Max(0, top - 2), top + 5, dropCollectible ??= DropCollectible);
    }

    void DropCollectible(TileObject tile)
    {
        if (!Playing) return;   // a tile that landed has ended the level
        if (GameState.Tileset?.TryGetTileSetting(tile.GetCharacter(), "gravity", out bool falls) != true || !falls) return;
        tile.GetSceneObject().OrNull()?.SetActive(true);
        if (currentRules!.getRuleByName("gridItemGravity") is { } rule) executeAction(rule, tile, checkPreconditionOnly: false);
    }

    // ---- Ticks and the deferred queue ----

    protected override void OnFixedStep()
    {
        if (!Playing) return;
        if (tickCounter >= frequency)
        {
            tickCounter = 0;
            var seconds = (int)MathF.Round(timer);
            GameState.setCounter("system_time", seconds);
            GameState.setCounter("time_remaining", GameState.getCounter("maxTime") - seconds);
            if (!queueRun.IsRunning) CheckQueue();
        }
        timer += Clock.FixedStep;
        tickCounter++;
    }

    /// <summary>Seconds left in a level with a clock.</summary>
    public float GetTimer() => GameState.getCounter("maxTime") - MathF.Round(timer);

    public void ClearDeferredQueue() => deferredQueue.Clear();

    /// <summary>Runs the rules whose time has come, and drops those that would no longer pass.</summary>
    void CheckQueue()
    {
        if (deferredQueue.Count > LongestQueue)
        {
            LogOverflow();
            return;
        }
        (queueRun.IsRunning, queueRun.IsSettling, queueRun.Next, queueRun.LengthAtStart) = (true, false, 0, deferredQueue.Count);
        ContinueQueue();
    }

    void ContinueQueue()
    {
        queueRun.Awaited = null;
        while (!queueRun.IsSettling && queueRun.Next < deferredQueue.Count && Playing)
        {
            if (queueRun.Next >= LongestQueue)
            {
                LogOverflow();
                break;
            }
            var entry = deferredQueue[queueRun.Next];
            var isOld = queueRun.Next++ < queueRun.LengthAtStart;
            if (isOld) entry.tickDown();
            if (entry.IsReady)
            {
                entry.IsDone = true;
                if (RunDeferred(entry, checkPreconditionOnly: false) && (queueRun.Awaited = EvaluateState()) is not null) return;
            }
            else if (isOld && !RunDeferred(entry, checkPreconditionOnly: true))
            {
                EngineLog.Warning($"Dequeueing {entry.GetRuleName()} as preconditions violated");
                entry.IsDone = true;
            }
        }
        if (!queueRun.IsSettling)
        {
            deferredQueue.RemoveAll(static entry => entry.IsDone);
            queueRun.IsSettling = true;
            if ((queueRun.Awaited = EvaluateState()) is not null) return;
        }
        queueRun.IsRunning = false;
    }

    /// <summary>A failing rule is reported and counts as one that did not pass, so that the queue goes on.</summary>
    bool RunDeferred(DeferredRule entry, bool checkPreconditionOnly)
    {
        if (currentRules!.getRuleByName(entry.GetRuleName()) is not { } rule) return false;
        try { return executeAction(rule, entry.Caller ?? GameState, checkPreconditionOnly); }
        catch (Exception failure)
        {
            Log<IngameManager>.Error(failure, "The deferred rule {0} counts as one that did not pass.", rule.name);
            return false;
        }
    }

    /// <summary>Ends whatever an earlier level has still under way.</summary>
    void StopEvaluations()
    {
        foreach (var pass in passes) pass.HasEnded = true;
        queueRun.Awaited = null;
        queueRun.IsRunning = false;
    }

    void LogOverflow() => Log<IngameManager>.Error($"Deferred queue overflow ({deferredQueue.Count})");
}
