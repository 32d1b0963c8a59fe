using Tallowmere.App;
using Tallowmere.Progress.Grants;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Levels;

/// <summary>What happens to a level or an event once in a player's life, such as its purchase: a counter of theirs remembers it.</summary>
static class Milestones
{
    public static bool IsSet(string flag) => GameState.GetGameState().getCounter(flag) == 1;

    public static void Set(string flag, bool value) => GameState.GetGameState().setCounter(flag, value ? 1 : 0);

    /// <summary>Tells whether there is somebody to pay.</summary>
    public static bool TryPay(IList<GrantData>? grants)
    {
        if (AppManager.singleton.GrantManager is not { } payer) return false;
        payer.Execute(grants, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
        return true;
    }
}
