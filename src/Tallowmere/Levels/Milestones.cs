using Tallowmere.App;
using Tallowmere.Progress.Grants;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Levels;

/// <summary>Stores in the player's counters what happens only once to a level or a chapter, such as its purchase.</summary>
static class Milestones
{
    public static bool IsSet(string flag) => GameState.GetGameState().getCounter(flag) == 1;

    public static void Set(string flag, bool value) => GameState.GetGameState().setCounter(flag, value ? 1 : 0);

    public static void Grant(IList<GrantData>? grants) =>
        AppManager.singleton.GrantManager.Execute(grants, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
}
