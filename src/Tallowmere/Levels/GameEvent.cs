using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Levels.Map;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Runtime;
using static Tallowmere.Levels.Milestones;

namespace Tallowmere.Levels;

/// <summary>A chapter of the game: its levels in order, its page in the chapter selection, and what the player receives at its start and its end.</summary>
public class GameEvent : IComparable<GameEvent>
{
    public string? eTID;

    /// <summary>The ids of the levels, in the order in which they are played.</summary>
    public List<string>? levelList;

    /// <summary>The conditions that unlock each level, by level id.</summary>
    public Dictionary<string, List<CounterCheck>>? checks;

    public string? levelButtonPrefab;
    public string? eventPagePrefab;
    public string? eventButtonPrefab;

    /// <summary>The path of the chapter's picture.</summary>
    public string? background;

    public string? eventName;

    /// <summary>The text that is shown with the reward when the last level has been won; null to show neither.</summary>
    public string? endLine;

    /// <summary>Not used: <see cref="requirements"/> determine when the chapter can be played.</summary>
    public string? startDate = "2019-01-01 00:00:00";
    /// <summary>Not used, like <see cref="startDate"/>.</summary>
    public string? endDate = "3019-09-26 00:00:00";

    /// <summary>The seed from which the chapter's map is generated.</summary>
    public int randomSeed;

    /// <summary>Determines the order of the chapters, in which lower numbers come first.</summary>
    public int sortIndex;

    public RequirementSetData? requirements;
    public List<GrantData>? startGrants;
    public List<GrantData>? endGrants;

    /// <summary>The colours of the chapter's map.</summary>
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

    /// <summary>Returns the name of the counter of won levels, in which each level counts once.</summary>
    public string GetEventLevelCounter() => $"system.{eTID}_level_index";

    public string? GetLevelAtIndex(int index) => index < 0 || index >= (levelList?.Count ?? 0) ? null : levelList![index];

    public int GetIndexOfLevel(string? levelId) => levelId is null ? -1 : levelList?.IndexOf(levelId) ?? -1;

    public bool IsLastLevel(string? levelId) => GetIndexOfLevel(levelId) + 1 == (levelList?.Count ?? 0);

    /// <summary>Whether a level is unlocked. Once it is, it stays unlocked even if the counters change.</summary>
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

    // ---- What the player has seen, bought and received ----

    /// <summary>Whether the map has shown the animation that follows the win of a level.</summary>
    public bool GetLevelSeen(string levelId) => IsSet(SeenFlag(levelId));

    public void SetLevelSeen(string levelId) => Set(SeenFlag(levelId), true);

    public bool CheckEventPurchased() => IsSet(PurchaseFlag);

    public void SetEventPurchased(bool purchased) => Set(PurchaseFlag, purchased);

    /// <summary>How many stars the player can still earn in the chapter's levels.</summary>
    public int StarsLeft => levelList?.Sum(static id => Levelset.GetLevelByName(id) is { } level ? Math.Max(0, level.Stars.Count - level.GetBestStars()) : 0) ?? 0;

    /// <summary>Whether the chapter is completed, and the map has shown the player its end.</summary>
    public bool IsFinished => GameState.GetGameState().getCounter(FinishedFlag) != 0;

    public void SetFinished() => Set(FinishedFlag, true);

    /// <summary>Gives the player the start grants, once.</summary>
    public void TryExecuteStartGrants() => PayOnce(startGrants, StartGrantsFlag);

    /// <summary>
    /// If the player has begun the chapter, unlocks the pages and buttons that newer versions of the game have added to its start. Items are not given
    /// again.
    /// </summary>
    internal void RepeatStartUnlocks()
    {
        if (startGrants is null || !CheckStartGrantsExecuted()) return;
        var counters = GameState.GetGameState();
        Grant([.. startGrants.Where(grant => grant.Type == GrantType.Page || grant is { Type: GrantType.CounterSet, Data: { } counter } && counters.getCounter(counter) == 0)]);
    }

    public bool CheckStartGrantsExecuted() => IsSet(StartGrantsFlag);

    public void SetStartGrantsExecuted(bool executed) => Set(StartGrantsFlag, executed);

    /// <summary>Gives the player the end grants, once. The items are shown only when the map shows the chapter's end.</summary>
    public void TryExecuteEndGrants()
    {
        if (PayOnce(endGrants, EndGrantsFlag)) AppManager.singleton.Celebrations.HoldPrize(Prize);
    }

    /// <summary>The items among the end grants.</summary>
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
    string FinishedFlag => $"system.{eTID}_completed_event";
    string PurchaseFlag => $"system.{eTID}_purchased";
    string StartGrantsFlag => $"system.{eTID}_start_grants_executed";
    string EndGrantsFlag => $"system.{eTID}_end_grants_executed";

    /// <summary>Gives grants to the player and sets the flag. Does nothing and returns false if the flag is set already.</summary>
    static bool PayOnce(List<GrantData>? grants, string flag)
    {
        if (IsSet(flag)) return false;
        Grant(grants);
        Set(flag, true);
        return true;
    }

    public virtual int CompareTo(GameEvent? other) => sortIndex.CompareTo(other?.sortIndex);
}
