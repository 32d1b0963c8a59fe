using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Progress.Quests;

/// <summary>The player's quests of the day, with their progress.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerQuestSystem : PlayerSystem
{
    /// <summary>
    /// The maximum time until the end of the day, in milliseconds. It exceeds one day, because the clock may be set back
    /// a little during a day.
    /// </summary>
    const long LongestDay = 2 * TimeStamp.MillisPerDay;

    static readonly IReadOnlyList<Quest> none = [];

    /// <summary>The end of the day before the clock was set back; 0 if it was not. See <see cref="CorrectRefreshTime"/>.</summary>
    [JsonProperty("refreshTimeAhead")] long refreshTimeAhead;

    [JsonProperty("quests", DefaultValueHandling = DefaultValueHandling.Include)] public List<Quest> Quests { get; private set; } = [];

    /// <summary>The set from which the quests of the day were drawn; null if none was available.</summary>
    [JsonProperty("questSet")] public QuestSetData? QuestSet { get; private set; }

    /// <summary>When the player's day ends, in milliseconds of Unix time.</summary>
    [JsonProperty("refreshTime")] public long RefreshTime { get; private set; }

    public bool IsDayOver => RefreshTime < AppManager.CurrentUnixTimeMs;

    static AppManager App => AppManager.singleton;

    /// <summary>Only checks that there is quest data. A new player gets the first quests when the first day begins, like on all other days.</summary>
    protected override void OnPostInitialize(bool firstTime)
    {
        if (firstTime && ModelDatabase.GetAllOfType<QuestSetData>().Count == 0) Log<PlayerQuestSystem>.Error("Attempting to initialize our quest system without any valid quest set data");
    }

    public override void Update() => CorrectRefreshTime();

    /// <summary>
    /// If the clock was set back by days, ends the day at its next regular end, and keeps the quests' progress. If the
    /// clock then returns close to the old end, restores that: an empty battery may have reset the clock for a moment.
    /// </summary>
    internal void CorrectRefreshTime()
    {
        var now = AppManager.CurrentUnixTimeMs;
        if (RefreshTime > now + LongestDay) (RefreshTime, refreshTimeAhead) = (App.GetResetTime(), RefreshTime);
        else if (refreshTimeAhead != 0 && Math.Abs(refreshTimeAhead - now) <= LongestDay) (RefreshTime, refreshTimeAhead) = (refreshTimeAhead, 0);
        else return;
        Player.MarkRenewed();
    }

    // ---- Progress ----

    /// <summary>
    /// Updates the progress of all quests, and returns those whose progress has changed. Draws new quests first if
    /// <paramref name="refresh"/> is set or the day is over.
    /// </summary>
    public IReadOnlyList<Quest> UpdateQuests(bool refresh)
    {
        CorrectRefreshTime();
        if (refresh) ResetQuestState();
        else if (IsDayOver) App.NewDay();   // which calls this method again, with refresh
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

    /// <summary>Whether a completed quest has a reward that was not collected yet.</summary>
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
        Player.MarkRenewed();
    }

    /// <summary>
    /// Draws the quests of the day by weight, each at most once. Returns fewer than
    /// <see cref="QuestSetData.QuestsPerDay"/> if there are not enough.
    /// </summary>
    public List<QuestConfig> RollForQuests(List<QuestConfig> configs)
    {
        var bag = new WeightedRandomBag<QuestConfig>();
        foreach (var config in configs) bag.AddEntry(config, config.Weight);
        var drawn = new List<QuestConfig>();
        while (drawn.Count < QuestSet?.QuestsPerDay && bag.TakeRandom() is { } next) drawn.Add(next);
        return drawn;
    }

    static bool Holds(List<Requirements.RequirementData>? requirements) => App.RequirementManager.CheckRequirements(requirements);

    /// <summary>Logs the targets of all quests, for developers.</summary>
    public void PrintQuests()
    {
        foreach (var quest in Quests) EngineLog.Error($"{quest.Target}");
    }
}
