using Tallowmere.App;
using Tallowmere.Progress.Grants;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Levels;

/// <summary>What happens to a level or an event once in a player's life, such as its purchase: a counter of theirs remembers it.</summary>
static class Milestones
{
    public static bool IsSet(string flag) => GameState.GetGameState().getCounter(flag) == 1;

    public static void Set(string flag, bool value) => GameState.GetGameState().setCounter(flag, value ? 1 : 0);

    public static void Grant(IList<GrantData>? grants) =>
        AppManager.singleton.GrantManager.Execute(grants, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
}
