using Tallowmere.App;
using Tallowmere.Progress.Grants;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Levels;

/// <summary>A chapter of the game: an ordered list of levels, and what its end is worth.</summary>
public class GameEvent
{
    public string? eTID;
    public List<string>? levelList;
    public List<GrantData>? endGrants;

    string EndGrantsKey => $"system.{eTID}_end_grants_executed";

    /// <summary>The counter of how many of the levels were won, each counted once.</summary>
    public string GetEventLevelCounter() => $"system.{eTID}_level_index";

    public int GetIndexOfLevel(string? levelId) => levelId is null ? -1 : levelList?.IndexOf(levelId) ?? -1;

    public bool IsLastLevel(string? levelId) => GetIndexOfLevel(levelId) + 1 == (levelList?.Count ?? 0);

    /// <summary>Pays the grants for the event's end, once in a player's life.</summary>
    public void TryExecuteEndGrants()
    {
        var counters = GameState.GetGameState();
        if (counters.getCounter(EndGrantsKey) == 1 || AppManager.singleton?.GrantManager is not { } payer) return;
        payer.Execute(endGrants, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
        counters.setCounter(EndGrantsKey, 1);
    }
}
