using System.Globalization;
using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Rules.Runtime;
using Tallowmere.UI.Localization;
using Tallowmere.Util;
using Vessel;

namespace Tallowmere.Progress.Quests;

public enum QuestState { QuestInProgress, QuestCompleted, QuestRewardsCollected }

/// <summary>The goal of a quest: a counter, and the value that it must reach.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class QuestTarget
{
    /// <summary>The counter's name.</summary>
    [JsonProperty("subject")] public string? Subject { get; set; }

    /// <summary>The item id or other text that was drawn for the quest; null if it has none.</summary>
    [JsonProperty("target")] public string? Target { get; set; }

    [JsonProperty("amount")] public int Amount { get; set; }

    public override bool Equals(object? obj) => obj is QuestTarget other && (Subject, Target, Amount) == (other.Subject, other.Target, other.Amount);

    public override int GetHashCode() => HashCode.Combine(Subject, Target, Amount);

    public override string ToString() => FormattableString.Invariant($"Subject={Subject}\nTarget={Target}\nAmount={Amount}");
}

/// <summary>One of the day's quests.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class Quest : IModel
{
    int? counted;   // the counter's value in ProgressText

    public string? ModelId { get; set; }

    [JsonProperty("config")] public QuestConfig? Config { get; private set; }

    [JsonProperty("target")] public QuestTarget Target { get; private set; } = new();

    /// <summary>The progress from 0 to 1.</summary>
    [JsonProperty("progress")] public float Progress { get; set; }

    [JsonProperty("progressText")] public string ProgressText { get; private set; } = "";

    [JsonProperty("state")] public QuestState QuestState { get; private set; }

    [JsonProperty("reward")] public GrantData? Reward { get; private set; }

    // ---- Start of the day ----

    public void Setup(QuestConfig questConfig)
    {
        Config = questConfig;
        Progress = 0;
        ProgressText = "";
        QuestState = QuestState.QuestInProgress;
        counted = null;
        SetupTarget(questConfig);
        Reward = Draw(questConfig.Rewards, static reward => reward.Weight)?.Reward;
    }

    void SetupTarget(QuestConfig config)
    {
        var drawn = Draw(config.Targets, static target => target.Weight);
        if (string.IsNullOrEmpty(config.Counter)) Log<Quest>.Error("Error: attempting to set up a quest with an empty counter field");
        Target = new()
        {
            Target = drawn?.Target,
            Amount = drawn is null ? 0
                : drawn.Amounts is { Length: > 0 } amounts ? amounts[SharedRandom.Generator.Next(amounts.Length)]
                : SharedRandom.Generator.Next(drawn.Min, Math.Max(drawn.Min, drawn.Max)),
            Subject = CheckCounter(string.IsNullOrEmpty(drawn?.Target) ? config.Counter : LocalizationManager.BuildStringWithParameters(config.Counter ?? "", [drawn.Target])),
        };
    }

    /// <summary>
    /// Returns the counter's name. If there is no such counter, logs an error and returns null: the quest then makes no
    /// progress, but the game starts.
    /// </summary>
    static string? CheckCounter(string? name)
    {
        if (string.IsNullOrEmpty(name)) return null;
        try
        {
            GameState.GetGameState().getCounter(name);
            return name;
        }
        catch (Exception failure)
        {
            Log<Quest>.Error("The counter of a quest cannot be read: {0}", failure.Message);
            return null;
        }
    }

    static T? Draw<T>(List<T>? from, Func<T, float> weight) where T : class
    {
        var bag = new WeightedRandomBag<T>();
        foreach (var entry in from ?? []) bag.AddEntry(entry, weight(entry));
        return bag.GetRandom();
    }

    // ---- Progress ----

    public float CheckProgress()
    {
        var value = Target.Subject is { } counter ? GameState.GetGameState().getCounter(counter) : 0;
        var counted = Math.Min(Math.Max(value, 0), Target.Amount);
        if (counted != this.counted) ProgressText = FormattableString.Invariant($"{counted} / {Target.Amount}");
        this.counted = counted;
        return Target.Amount < 1 ? 0 : Math.Min(1, (float)counted / Target.Amount);
    }

    /// <summary>Marks the quest as completed once its progress has reached 1. It stays completed even if the counter falls later.</summary>
    public void UpdateQuestState()
    {
        if (QuestState is not QuestState.QuestInProgress || Progress < 1) return;
        QuestState = QuestState.QuestCompleted;
        AppManager.data.countCall(StatsCommon.DailyQuests, "quest_completed", Target.Subject);
    }

    public void ExecuteRewards()
    {
        if (Reward is { } reward) AppManager.singleton.GrantManager.Execute(reward, null, toDoobers: true, clearResults: true, doGrant: true, isIAP: false);
        QuestState = QuestState.QuestRewardsCollected;
        AppManager.singleton.Context.Player?.MarkChanged();
        AppManager.data.countCall(StatsCommon.DailyQuests, "rewards_collected", Reward?.Amount ?? 0, LocalizeQuestString(), Target.Subject, Reward?.Data);
    }

    public ItemArray GetRewardsArray()
    {
        var rewards = new ItemArray();
        if (Reward is { } reward && ItemExtensions.TryParse(reward.Data, out var item)) rewards.Add(new ItemAmount(item, reward.Amount));
        return rewards;
    }

    // ---- Texts ----

    /// <summary>Returns the task as text for the player, with target and amount filled in.</summary>
    public string LocalizeQuestString()
    {
        var item = ModelDatabase.Find<Item>(Target.Target);   // null if the target is a letter or a number
        var (one, many) = (item?.GetFriendlyName(), item?.GetFriendlyNamePlural());
        return (Config?.LocKey ?? "")
            .Replace("{target}", item is null ? Target.Target : Target.Amount < 2 ? one : many)
            .Replace("{target_force_singular}", one)
            .Replace("{target_force_plural}", many)
            .Replace("{numTargets}", Target.Amount.ToString(CultureInfo.InvariantCulture));
    }

    /// <summary>Completes the quest by setting its counter, for developers.</summary>
    public void DebugCompleteQuest()
    {
        GameState.GetGameState().setCounter(Target.Subject!, Target.Amount);
        AppManager.singleton.Context.Player?.Quests.UpdateQuests(false);
        UpdateQuestState();
    }

    public override bool Equals(object? obj) => obj is Quest other && Target.Equals(other.Target);

    public override int GetHashCode() => Target.GetHashCode();

    public override string ToString() => FormattableString.Invariant($"Progress={Progress}\nState={QuestState}\n{Target}");
}
