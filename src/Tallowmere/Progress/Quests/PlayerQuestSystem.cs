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
    static readonly IReadOnlyList<Quest> none = [];

    [JsonProperty("quests", DefaultValueHandling = DefaultValueHandling.Include)] public List<Quest> Quests { get; private set; } = [];

    /// <summary>Of which today's were drawn.</summary>
    [JsonProperty("questSet")] public QuestSetData? QuestSet { get; private set; }

    /// <summary>When the player's day ends, in milliseconds of Unix time.</summary>
    [JsonProperty("refreshTime")] public long RefreshTime { get; private set; }

    /// <summary>A day lasts no longer than a day: if it seems to, the clock was ahead when it began.</summary>
    public bool IsDayOver => RefreshTime < AppManager.CurrentUnixTimeMs || RefreshTime > AppManager.CurrentUnixTimeMs + TimeStamp.MillisPerDay;

    static AppManager App => AppManager.singleton;

    /// <summary>A new player's first day begins like all others, and brings the first quests.</summary>
    protected override void OnPostInitialize(bool firstTime)
    {
        if (firstTime && ModelDatabase.GetAllOfType<QuestSetData>().Count == 0) Log<PlayerQuestSystem>.Error("Attempting to initialize our quest system without any valid quest set data");
    }

    // ---- Progress ----

    /// <summary>Looks how far each has come, and tells which have moved. Asked to refresh, there are new ones; so there are when the day is over.</summary>
    public IReadOnlyList<Quest> UpdateQuests(bool refresh)
    {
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
