using Newtonsoft.Json;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.Progress;
using Tallowmere.Progress.Grants;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.Requirements;
using Tallowmere.Rules.Language;
using Tallowmere.Rules.Runtime;
using Tallowmere.Util;
using Vessel;
using static Tallowmere.Levels.Milestones;

namespace Tallowmere.Levels;

/// <summary>
/// One playable board: its tiles, the rules and words that hold on it, what there is to win, and the names under which
/// the player's successes on it are remembered.
/// </summary>
public class Level
{
    const DefaultValueHandling KeepWhenMissing = DefaultValueHandling.Ignore;

    /// <summary>The screen on which the level is played.</summary>
    public string? levelPrefab;

    /// <summary>The event through which the level was opened.</summary>
    public string? eventETID;

    /// <summary>One tile of the tileset for each [row, column]; "*" is a letter by chance.</summary>
    public string[,]? gridLayout;

    public string? ruleSet;
    public string? eTID;
    public string? levelName;
    public string? FTUEPrefab;
    public string? FTUECounter;

    /// <summary>The word list that decides what is a word, without its language.</summary>
    public string? dictionary;

    /// <summary>Rule ticks per second.</summary>
    public int tickFrequency = 50;

    /// <summary>The list of words that are never hints, without its language.</summary>
    [JsonProperty("noHintsDictionary", DefaultValueHandling = DefaultValueHandling.Include)]
    public string NoHintsDictionary { get; set; } = "dictionary_nohint";

    /// <summary>The level does not count as an attempt for advertising.</summary>
    public bool AdsIneligible { get; set; }

    [JsonProperty("leaderboardId")]
    public string? LeaderboardId { get; set; }

    [JsonProperty("leaderboardEnabled", DefaultValueHandling = DefaultValueHandling.Include)]
    public bool LeaderboardEnabled { get; set; } = true;

    [JsonProperty("requirements")]
    public RequirementSetData? Requirements { get; set; }

    /// <summary>Paid when the level is played for the first time.</summary>
    [JsonProperty("startGrants")]
    public List<GrantData>? StartGrants { get; set; }

    /// <summary>Paid whenever the level is played.</summary>
    [JsonProperty("startGrantsAlways")]
    public List<GrantData>? StartGrantsAlways { get; set; }

    /// <summary>Paid when the level is won for the first time.</summary>
    [JsonProperty("endGrants")]
    public List<GrantData>? EndGrants { get; set; }

    /// <summary>Paid whenever the level is won.</summary>
    [JsonProperty("unconditionalEndGrants")]
    public List<GrantData>? UnconditionalEndGrants { get; set; }

    [JsonProperty("generated_word_windows")]
    public List<List<string>>? WordWindows { get; set; }

    /// <summary>The counters with which the level begins.</summary>
    [JsonProperty("initialCounters", DefaultValueHandling = KeepWhenMissing)]
    public Dictionary<string, int> InitCounters { get; set; } = [];

    /// <summary>The counters that are set when it is won.</summary>
    [JsonProperty("completionCounters", DefaultValueHandling = KeepWhenMissing)]
    public Dictionary<string, int> CompletionCounters { get; set; } = [];

    [JsonProperty("starThresholds", DefaultValueHandling = KeepWhenMissing)]
    public List<StarThreshold> Stars { get; set; } = [];

    /// <summary>Things that stand on the board besides the tiles.</summary>
    [JsonProperty("entities", DefaultValueHandling = KeepWhenMissing)]
    public List<Entity> Entities { get; set; } = [];

    [JsonProperty("rewardThresholds", DefaultValueHandling = KeepWhenMissing)]
    public List<RewardThreshold> RewardThresholds { get; set; } = [];

    // ---- The counters that outlive the level ----

    public string GetSystemStarsKey() => $"system.stars_{eTID}";

    public string GetSystemScoreKey() => $"system.score_{eTID}";

    public string GetSystemStarThresholdKey(string? counter, int threshold) =>
        FormattableString.Invariant($"system.star_{WithoutDots(counter)}_{threshold}_{eTID}");

    public string GetSystemRewardThresholdKey(string? counter, int threshold) =>
        FormattableString.Invariant($"system.reward_{WithoutDots(counter)}{threshold}_{eTID}");

    /// <summary>A counter's name ends at its second dot: with one more, all levels would share what is stored.</summary>
    static string? WithoutDots(string? counter) => counter?.Replace('.', '_');

    // ---- Stars and rewards ----

    /// <summary>Each star is earned by itself: a later one may be there while an earlier one is not.</summary>
    public List<StarThreshold> GetEarnedStars(ICounterProvider counters) =>
        [.. Stars.Where(star => counters.HasReached(star.Counter, star.Threshold))];

    /// <summary>The number of stars that are lit now.</summary>
    public int GetStarCount() => GameState.GetGameState() is var state && MayLightStars(state) ? GetEarnedStars(state).Count : 0;

    /// <summary>Whether stars are lit as soon as their points are reached. Where an orb or treasures win the level, that waits for the win.</summary>
    public bool MayLightStars(ICounterProvider counters) =>
        !InitCounters.ContainsKey("allDepth") && !InitCounters.ContainsKey("allTreasures") || counters.getCounter("level.won") > 0;

    /// <summary>The most stars that the player ever won here.</summary>
    public int GetBestStars() => AppManager.singleton.Context.Player?.GetCounter($"stars_{eTID}") ?? 0;

    public bool GetAreAllStarsEarned(ICounterProvider counters) => counters.getCounter(GetSystemStarsKey()) >= Stars.Count;

    /// <summary>The experience for the stars earned now that have not paid it before.</summary>
    public int GetEarnedExperience(ICounterProvider counters) => GetEarnedStars(counters)
        .Where(star => counters.getCounter(GetSystemStarThresholdKey(star.Counter, star.Threshold)) < 1)
        .Sum(static star => star.XpEarned);

    public int GetXPForMaxStars() => Stars.Sum(static star => star.XpEarned);

    public int GetPointsForMaxStars() => GetPointsForStarThreshold(Stars.Count);

    /// <summary>What star number <paramref name="star"/>, counted from 1, asks for; 0 when there is no such star.</summary>
    public int GetPointsForStarThreshold(int star) => star < 1 || star > Stars.Count ? 0 : Stars[star - 1].Threshold;

    /// <summary>The items due now, by id; null when there are none.</summary>
    public Dictionary<string, int>? GetThresholdRewards(ICounterProvider counters)
    {
        Dictionary<string, int>? due = null;
        foreach (var rule in RewardThresholds)
        {
            if (rule.Rewards is null || !counters.HasReached(rule.Counter, rule.Threshold)) continue;
            if (rule.MaxOccurrences > 0 && counters.getCounter(GetSystemRewardThresholdKey(rule.Counter, rule.Threshold)) >= rule.MaxOccurrences) continue;
            due ??= [];
            foreach (var (item, amount) in rule.Rewards) due.IncrementOrAdd(item, amount);
        }
        return due;
    }

    /// <summary>The items that stand on the board, to be shown before the level.</summary>
    public ItemArray GetCollectableDrops()
    {
        var drops = new ItemArray();
        if (gridLayout is null || FindTileset() is not { } tileset) return drops;
        foreach (var tile in gridLayout)   // row by row
        {
            if (!tileset.TryGetTileSetting(tile, "itemId", out string? id) || !tileset.TryGetTileSetting(tile, "value", out long value)) continue;
            if (tileset.TryGetTileSetting(tile, "skipLevelInfo", out bool skipped) && skipped) continue;
            if (ItemExtensions.TryParse(id, out var item)) drops.Merge(item, unchecked((int)value));
        }
        return drops;
    }

    ITileset? FindTileset() => ruleSet is not null && Ruleset.GetRulesetByETID(ruleSet)?.TileSettings.Tileset is { } name
        ? Scene.Current.FindByName(name)?.Get<ITileset>()
        : null;

    /// <summary>Does nothing: a level is ready for use when its record has been read.</summary>
    public void initialize() { }

    public bool HasItemUnlock() => InitCounters.Keys.Any(static name => name.Contains("system.unlock_"));

    // ---- Grants and purchase ----

    public void TryExecuteStartGrants() => Pay(StartGrantsAlways, StartGrants, StartGrantsFlag);

    public bool CheckStartGrantsExecuted() => StartGrants.IsNullOrEmpty() || IsSet(StartGrantsFlag);

    public void SetStartGrantsExecuted(bool executed) => Set(StartGrantsFlag, executed);

    public void TryExecuteEndGrants() => Pay(UnconditionalEndGrants, EndGrants, EndGrantsFlag);

    public bool CheckEndGrantsExecuted() => EndGrants.IsNullOrEmpty() || IsSet(EndGrantsFlag);

    public void SetEndGrantsExecuted(bool executed) => Set(EndGrantsFlag, executed);

    /// <summary>Lets the event pay for its end, when this is its last level.</summary>
    public void TryExecuteEventEndGrants()
    {
        if (GetEvent() is not { } gameEvent)
        {
            Log<Level>.Error($"Cannot execute TryExecuteEventEndGrants, event is null for level {eTID}");
            return;
        }
        if (gameEvent.IsLastLevel(eTID) && gameEvent.endGrants is not null) gameEvent.TryExecuteEndGrants();
    }

    public GameEvent? GetEvent() => GameEventManager.GetEventByETID(eventETID);

    public void SetLevelPurchased(bool purchased) => Set(PurchaseFlag, purchased);

    public bool CheckLevelPurchased() => IsSet(PurchaseFlag);

    string StartGrantsFlag => $"system.{eTID}_start_grants_executed";
    string EndGrantsFlag => $"system.{eTID}_end_grants_executed";
    string PurchaseFlag => $"system.{eTID}_purchased";

    static void Pay(List<GrantData>? always, List<GrantData>? once, string flag)
    {
        if (always.IsNotNullOrEmpty()) Grant(always);
        if (!once.IsNotNullOrEmpty() || IsSet(flag)) return;
        Grant(once);
        Set(flag, true);
    }

    // ---- Records ----

    /// <summary>A star is earned when a counter reaches a threshold.</summary>
    public class StarThreshold
    {
        [JsonProperty("counter")] public string Counter { get; set; } = "";

        [JsonProperty("threshold")] public int Threshold { get; set; }

        /// <summary>Experience, paid once for this star.</summary>
        [JsonProperty("xpEarned")] public int XpEarned { get; set; }

        public void Deconstruct(out string counter, out int threshold) => (counter, threshold) = (Counter, Threshold);
    }

    /// <summary>Items for reaching a threshold.</summary>
    public class RewardThreshold
    {
        [JsonProperty("counter")] public string Counter { get; set; } = "";

        [JsonProperty("threshold")] public int Threshold { get; set; }

        /// <summary>How often it pays in a player's life; 0 is without limit.</summary>
        [JsonProperty("maxOccurrences")] public int MaxOccurrences { get; set; }

        /// <summary>Amounts by item id.</summary>
        [JsonProperty("rewards")] public Dictionary<string, int>? Rewards { get; set; }
    }

    /// <summary>Something placed on the board: a template, and what it is told.</summary>
    public class Entity
    {
        public string? name;
        public string? prefab;
        public Dictionary<string, object?>? settings;
        string? settingsString;

        public string SettingsString() => settingsString ??= JsonUtils.SerializeAsString(settings ?? []);
    }
}
