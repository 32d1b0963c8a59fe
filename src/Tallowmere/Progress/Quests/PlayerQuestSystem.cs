using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Progress.Quests;

/// <summary>The day's quests, and how far the player has come with them.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerQuestSystem : PlayerSystem
{
    /// <summary>How far the end of the day may lie ahead, in milliseconds: the player's clock may be set back a little in the middle of a day.</summary>
    const long LongestDay = 2 * TimeStamp.MillisPerDay;

    static readonly IReadOnlyList<Quest> none = [];

    /// <summary>The end of the day before the clock was set back; 0 if it was not. See <see cref="KeepInReach"/>.</summary>
    [JsonProperty("refreshTimeAhead")] long refreshTimeAhead;

    [JsonProperty("quests", DefaultValueHandling = DefaultValueHandling.Include)] public List<Quest> Quests { get; private set; } = [];

    /// <summary>Of which today's were drawn.</summary>
    [JsonProperty("questSet")] public QuestSetData? QuestSet { get; private set; }

    /// <summary>When the player's day ends, in milliseconds of Unix time.</summary>
    [JsonProperty("refreshTime")] public long RefreshTime { get; private set; }

    public bool IsDayOver => RefreshTime < AppManager.CurrentUnixTimeMs;

    static AppManager App => AppManager.singleton;

    /// <summary>A new player's first day begins like all others, and brings the first quests.</summary>
    protected override void OnPostInitialize(bool firstTime)
    {
        if (firstTime && ModelDatabase.GetAllOfType<QuestSetData>().Count == 0) Log<PlayerQuestSystem>.Error("Attempting to initialize our quest system without any valid quest set data");
    }

    public override void Update() => KeepInReach();

    /// <summary>
    /// When the clock was set back by years, lets the day end at its next reset, with all that was earned. Once the clock is near the old end
    /// again, that one holds: an empty battery may have reset the clock for a moment.
    /// </summary>
    internal void KeepInReach()
    {
        var now = AppManager.CurrentUnixTimeMs;
        if (RefreshTime > now + LongestDay) (RefreshTime, refreshTimeAhead) = (App.GetResetTime(), RefreshTime);
        else if (refreshTimeAhead != 0 && Math.Abs(refreshTimeAhead - now) <= LongestDay) (RefreshTime, refreshTimeAhead) = (refreshTimeAhead, 0);
        else return;
        Player.MarkChanged();
    }

    // ---- Progress ----

    /// <summary>Looks how far each has come, and tells which have moved. Asked to refresh, there are new ones; so there are when the day is over.</summary>
    public IReadOnlyList<Quest> UpdateQuests(bool refresh)
    {
        KeepInReach();
        if (refresh) ResetQuestState();
        else if (IsDayOver) App.NewDay();   // it comes back here, and asks to refresh
        return CalculateQuestProgress();
    }

    public IReadOnlyList<Quest> CalculateQuestProgress()
    {
        List<Quest>? moved = null;
        foreach (var quest in Quests)
        {
            var before = quest.Progress;
            quest.Progress = quest.CheckProgress();
            quest.UpdateQuestState();
            if (quest.Progress != before) (moved ??= []).Add(quest);
        }
        return moved ?? none;
    }

    /// <summary>Whether something waits to be collected.</summary>
    public bool CheckForUncollectedRewards()
    {
        foreach (var quest in Quests)
            if (quest.QuestState is QuestState.QuestCompleted) return true;
        return false;
    }

    // ---- A new day ----

    public void ResetQuestState()
    {
        if (ModelDatabase.GetAllOfType<QuestSetData>().Count == 0) Log<PlayerQuestSystem>.Error("Attempting to set up quests without any valid quest set data");
        RefreshTime = App.GetResetTime();
        ResetQuestSet();
        ResetQuests();
    }

    public void ResetQuestSet()
    {
        var sets = ModelDatabase.GetAllOfType<QuestSetData>().FindAll(static set => Holds(set.Requirements?.Active));
        QuestSet = sets.Count == 0 ? null : sets[Player.Profile!.GetPersonalRandom().Next(sets.Count)];
    }

    public void ResetQuests()
    {
        var candidates = QuestSet?.Quests?.FindAll(static quest => Holds(quest.Requirements?.Unlock)) ?? [];
        if (Quests.Count > 0) Quests = [];
        foreach (var config in RollForQuests(candidates))
        {
            var quest = new Quest();
            quest.Setup(config);
            Quests.Add(quest);
        }
        Player.MarkChanged();
    }

    /// <summary>Draws the day's quests, none of them twice. There may be fewer than a day should have.</summary>
    public List<QuestConfig> RollForQuests(List<QuestConfig> configs)
    {
        var bag = new WeightedRandomBag<QuestConfig>();
        foreach (var config in configs) bag.AddEntry(config, config.Weight);
        var drawn = new List<QuestConfig>();
        while (drawn.Count < QuestSet?.QuestsPerDay && bag.TakeRandom() is { } next) drawn.Add(next);
        return drawn;
    }

    static bool Holds(List<Requirements.RequirementData>? requirements) => App.RequirementManager.CheckRequirements(requirements);

    /// <summary>For developers.</summary>
    public void PrintQuests()
    {
        foreach (var quest in Quests) EngineLog.Error($"{quest.Target}");
    }
}
