using Tallowmere.App;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;

namespace Tallowmere.Levels;

/// <summary>A chapter of the game: an ordered list of levels, how it is shown among the others, and what its start and end are worth.</summary>
public class GameEvent : IComparable<GameEvent>
{
    public string? eTID;

    /// <summary>The ids of the levels, in the order in which they are played.</summary>
    public List<string>? levelList;

    /// <summary>What unlocks each level.</summary>
    public Dictionary<string, List<CounterCheck>>? checks;

    public string? levelButtonPrefab;
    public string? eventPagePrefab;
    public string? eventButtonPrefab;

    /// <summary>The path of its picture.</summary>
    public string? background;

    public string? eventName;
    public string? startDate = "2019-01-01 00:00:00";
    public string? endDate = "3019-09-26 00:00:00";

    /// <summary>Lays out its map.</summary>
    public int randomSeed;

    /// <summary>Its place among the events.</summary>
    public int sortIndex;

    public RequirementSetData? requirements;
    public List<GrantData>? startGrants;
    public List<GrantData>? endGrants;

    string EndGrantsKey => $"system.{eTID}_end_grants_executed";

    // ---- Levels ----

    public void addLevel(string levelId)
    {
        (checks ??= []).Add(levelId, []);
        (levelList ??= []).Add(levelId);
    }

    public void addRequirement(string levelId, CounterCheck check)
    {
        if (GetIndexOfLevel(levelId) < 0) addLevel(levelId);
        checks![levelId].Add(check);
    }

    /// <summary>The counter of how many of the levels were won, each counted once.</summary>
    public string GetEventLevelCounter() => $"system.{eTID}_level_index";

    public string? GetLevelAtIndex(int index) => index < 0 || index >= (levelList?.Count ?? 0) ? null : levelList![index];

    public int GetIndexOfLevel(string? levelId) => levelId is null ? -1 : levelList?.IndexOf(levelId) ?? -1;

    public bool IsLastLevel(string? levelId) => GetIndexOfLevel(levelId) + 1 == (levelList?.Count ?? 0);

    // ---- Grants ----

    /// <summary>Pays the grants for the event's end, once in a player's life.</summary>
    public void TryExecuteEndGrants()
    {
        var counters = GameState.GetGameState();
        if (counters.getCounter(EndGrantsKey) == 1 || AppManager.singleton?.GrantManager is not { } payer) return;
        payer.Execute(endGrants, null, toDoobers: false, clearResults: true, doGrant: true, isIAP: false);
        counters.setCounter(EndGrantsKey, 1);
    }

    public virtual int CompareTo(GameEvent? other) => sortIndex.CompareTo(other?.sortIndex);
}
