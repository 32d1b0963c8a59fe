using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Levels.Map;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using static Tallowmere.Levels.Milestones;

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

    /// <summary>What is said when its last level has been won; null for nothing.</summary>
    public string? endLine;

    public string? startDate = "2019-01-01 00:00:00";
    public string? endDate = "3019-09-26 00:00:00";

    /// <summary>Lays out its map.</summary>
    public int randomSeed;

    /// <summary>Its place among the events.</summary>
    public int sortIndex;

    public RequirementSetData? requirements;
    public List<GrantData>? startGrants;
    public List<GrantData>? endGrants;

    /// <summary>The colours of its map.</summary>
    public NodeMapData? nodeMap;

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

    /// <summary>Whether a level is unlocked. One that ever was stays so, whatever the counters do later.</summary>
    public bool passChecks(Level level)
    {
        var counters = GameState.GetGameState();
        var unlocked = $"system.level_unlock_{eTID}_{level.eTID}";
        if (counters.getCounter(unlocked) >= 1) return true;
        if (checks?.GetValueOrDefault(level.eTID!) is not { } conditions) return true;
        foreach (var condition in conditions)
            if (!condition.evaluate(counters)) return false;

        counters.setCounter(unlocked, 1);
        AppManager.data.countCall(StatsCommon.UI, "level_unlock", eTID, level.eTID);
        return true;
    }

    // ---- What the player has seen, bought and been paid ----

    /// <summary>Whether the way to a level was shown on the map.</summary>
    public bool GetLevelSeen(string levelId) => IsSet(SeenFlag(levelId));

    public void SetLevelSeen(string levelId) => Set(SeenFlag(levelId), true);

    public bool CheckEventPurchased() => IsSet(PurchaseFlag);

    public void SetEventPurchased(bool purchased) => Set(PurchaseFlag, purchased);

    /// <summary>How many stars the player can still earn in its levels.</summary>
    public int StarsLeft => levelList?.Sum(static id => Levelset.GetLevelByName(id) is { } level ? Math.Max(0, level.Stars.Count - level.GetBestStars()) : 0) ?? 0;

    /// <summary>Whether the player was told of its end.</summary>
    public bool IsFinished => GameState.GetGameState().getCounter($"system.{eTID}_completed_event") != 0;

    /// <summary>Pays the grants for the event's beginning, once in a player's life.</summary>
    public void TryExecuteStartGrants() => PayOnce(startGrants, StartGrantsFlag);

    /// <summary>Opens, for whoever has begun the event already, the pages and buttons that its start has come to open since. Items are paid once.</summary>
    internal void OpenWhatItsStartOpens()
    {
        if (startGrants is null || !CheckStartGrantsExecuted()) return;
        var counters = GameState.GetGameState();
        Grant([.. startGrants.Where(grant => grant.Type == GrantType.Page || grant is { Type: GrantType.CounterSet, Data: { } counter } && counters.getCounter(counter) == 0)]);
    }

    public bool CheckStartGrantsExecuted() => IsSet(StartGrantsFlag);

    public void SetStartGrantsExecuted(bool executed) => Set(StartGrantsFlag, executed);

    /// <summary>The same for its end. The player sees the items only when the map shows that end.</summary>
    public void TryExecuteEndGrants()
    {
        if (PayOnce(endGrants, EndGrantsFlag)) AppManager.singleton.Celebrations.HoldPrize(Prize);
    }

    /// <summary>The items among what its end brings.</summary>
    internal ItemArray Prize
    {
        get
        {
            var prize = new ItemArray();
            foreach (var grant in endGrants ?? [])
                if (grant is { Type: GrantType.Item, Amount: > 0 } && ItemExtensions.TryParse(grant.Data, out var item)) prize.Add(item, grant.Amount);
            return prize;
        }
    }

    public bool CheckEndGrantsExecuted() => IsSet(EndGrantsFlag);

    public void SetEndGrantsExecuted(bool executed) => Set(EndGrantsFlag, executed);

    string SeenFlag(string levelId) => $"system.{eTID}_{levelId}_seen";
    string PurchaseFlag => $"system.{eTID}_purchased";
    string StartGrantsFlag => $"system.{eTID}_start_grants_executed";
    string EndGrantsFlag => $"system.{eTID}_end_grants_executed";

    /// <summary>Returns false if they had been paid before.</summary>
    static bool PayOnce(List<GrantData>? grants, string flag)
    {
        if (IsSet(flag)) return false;
        Grant(grants);
        Set(flag, true);
        return true;
    }

    public virtual int CompareTo(GameEvent? other) => sortIndex.CompareTo(other?.sortIndex);
}
