/*
 * Reads and writes each completion flag through the current GameState, where 1 means complete and
 * 0 not.
 */
using Tallowmere.App.Kit;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.App.Tutorial;

/// <summary>Stores which tutorials the player has completed, as counters of the player.</summary>
public sealed class ScriptableActionManagerState
{
    public bool IsScriptComplete(string? id) => GameState.GetGameState().getCounter(CounterOf(id)) == 1;

    public void CompleteScriptableAction(string? id, string eventEtid)
    {
        // Counted on each call, even if the tutorial is already complete.
        AppManager.data.countCall(StatsCommon.Ftue, "complete", "", eventEtid, id);
        DebugSetScriptableAction(id, complete: true);
    }

    public void DebugSetScriptableAction(string? id, bool complete) => GameState.GetGameState().setCounter(CounterOf(id), complete ? 1 : 0);

    /// <summary>
    /// A null id yields "system.", the same counter as an empty id.
    /// </summary>
    static string CounterOf(string? id) => $"system.{id}";
}
