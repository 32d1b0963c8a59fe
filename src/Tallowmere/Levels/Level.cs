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

/// <summary>A level: its tiles, ruleset and word lists, its stars and rewards, and the names of the counters that store the player's results.</summary>
public class Level
{
    const DefaultValueHandling KeepWhenMissing = DefaultValueHandling.Ignore;

    /// <summary>The path of the template for the screen on which the level is played.</summary>
    public string? levelPrefab;

    /// <summary>The id of the chapter on whose map the level is shown; null until the map has been shown.</summary>
    public string? eventETID;

    /// <summary>The name of a tile in the tileset for each [row, column]; "*" is a random letter.</summary>
    public string[,]? gridLayout;

    public string? ruleSet;
    public string? eTID;
    public string? levelName;
    /// <summary>The template of a dialog that explains something before the level. Not used.</summary>
    public string? FTUEPrefab;
    /// <summary>The counter that is set when the player has read the dialog. Not used.</summary>
    public string? FTUECounter;

    /// <summary>The name of the list of valid words, without its language.</summary>
    public string? dictionary;

    /// <summary>How many times per second the engine rules run.</summary>
    public int tickFrequency = 50;

    /// <summary>The name of the list of words that are never given as hints, without its language.</summary>
    [JsonProperty("noHintsDictionary", DefaultValueHandling = DefaultValueHandling.Include)]
    public string NoHintsDictionary { get; set; } = "dictionary_nohint";

    /// <summary>Whether the level is left out when started levels are counted for ads.</summary>
    public bool AdsIneligible { get; set; }

    [JsonProperty("leaderboardId")]
    public string? LeaderboardId { get; set; }

    [JsonProperty("leaderboardEnabled", DefaultValueHandling = DefaultValueHandling.Include)]
    public bool LeaderboardEnabled { get; set; } = true;

    [JsonProperty("requirements")]
    public RequirementSetData? Requirements { get; set; }

    /// <summary>Given to the player when they play the level for the first time.</summary>
    [JsonProperty("startGrants")]
    public List<GrantData>? StartGrants { get; set; }

    /// <summary>Given to the player whenever they play the level.</summary>
    [JsonProperty("startGrantsAlways")]
    public List<GrantData>? StartGrantsAlways { get; set; }

    /// <summary>Given to the player when they win the level for the first time.</summary>
    [JsonProperty("endGrants")]
    public List<GrantData>? EndGrants { get; set; }

    /// <summary>Given to the player whenever they win the level.</summary>
    [JsonProperty("unconditionalEndGrants")]
    public List<GrantData>? UnconditionalEndGrants { get; set; }

    [JsonProperty("generated_word_windows")]
    public List<List<string>>? WordWindows { get; set; }

    /// <summary>The initial values of the level's counters, by name.</summary>
    [JsonProperty("initialCounters", DefaultValueHandling = KeepWhenMissing)]
    public Dictionary<string, int> InitCounters { get; set; } = [];

    /// <summary>The values to which counters are set when the level is won, by name.</summary>
    [JsonProperty("completionCounters", DefaultValueHandling = KeepWhenMissing)]
    public Dictionary<string, int> CompletionCounters { get; set; } = [];

    [JsonProperty("starThresholds", DefaultValueHandling = KeepWhenMissing)]
    public List<StarThreshold> Stars { get; set; } = [];

    /// <summary>Objects on the board other than tiles.</summary>
    [JsonProperty("entities", DefaultValueHandling = KeepWhenMissing)]
    public List<Entity> Entities { get; set; } = [];

    [JsonProperty("rewardThresholds", DefaultValueHandling = KeepWhenMissing)]
    public List<RewardThreshold> RewardThresholds { get; set; } = [];

    // ---- The names of the player's permanent counters ----

    public string GetSystemStarsKey() => $"system.stars_{eTID}";

    public string GetSystemScoreKey() => $"system.score_{eTID}";

    public string GetSystemStarThresholdKey(string? counter, int threshold) =>
        FormattableString.Invariant($"system.star_{WithoutDots(counter)}_{threshold}_{eTID}");

    public string GetSystemRewardThresholdKey(string? counter, int threshold) =>
        FormattableString.Invariant($"system.reward_{WithoutDots(counter)}{threshold}_{eTID}");

    /// <summary>
    /// Replaces the dots in a counter's name. What follows the second dot of a name is ignored, so with another dot all levels would share one counter.
    /// </summary>
    static string? WithoutDots(string? counter) => counter?.Replace('.', '_');

    // ---- Stars and rewards ----

    /// <summary>Returns the stars whose thresholds are reached. They are independent: a later one may be earned while an earlier one is not.</summary>
    public List<StarThreshold> GetEarnedStars(ICounterProvider counters) =>
        [.. Stars.Where(star => counters.HasReached(star.Counter, star.Threshold))];

    /// <summary>Returns how many stars the current level shows as earned.</summary>
    public int GetStarCount() => GameState.GetGameState() is var state && MayLightStars(state) ? GetEarnedStars(state).Count : 0;

    /// <summary>Whether stars are shown as soon as they are earned. A level that is won by an orb or by treasures shows them only after the win.</summary>
    public bool MayLightStars(ICounterProvider counters) =>
        !InitCounters.ContainsKey("allDepth") && !InitCounters.ContainsKey("allTreasures") || counters.getCounter("level.won") > 0;

    /// <summary>Returns the most stars that the player has ever earned in this level.</summary>
    public int GetBestStars() => AppManager.singleton.Context.Player?.GetCounter($"stars_{eTID}") ?? 0;

    public bool GetAreAllStarsEarned(ICounterProvider counters) => counters.getCounter(GetSystemStarsKey()) >= Stars.Count;

    /// <summary>Returns the experience for the stars that are earned now and have not been rewarded before.</summary>
    public int GetEarnedExperience(ICounterProvider counters) => GetEarnedStars(counters)
        .Where(star => counters.getCounter(GetSystemStarThresholdKey(star.Counter, star.Threshold)) < 1)
        .Sum(static star => star.XpEarned);

    public int GetXPForMaxStars() => Stars.Sum(static star => star.XpEarned);

    public int GetPointsForMaxStars() => GetPointsForStarThreshold(Stars.Count);

    /// <summary>Returns the threshold of a star, counted from 1, or 0 if there is no such star.</summary>
    public int GetPointsForStarThreshold(int star) => star < 1 || star > Stars.Count ? 0 : Stars[star - 1].Threshold;

    /// <summary>Returns the rewards that are due now, as amounts by item id; null if there are none.</summary>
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

    /// <summary>Returns the items that lie on the board, for the popup that opens before the level.</summary>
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

    /// <summary>Gives the player the end grants of the chapter, if this is its last level.</summary>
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

    /// <summary>A star, which is earned when a counter reaches a threshold.</summary>
    public class StarThreshold
    {
        [JsonProperty("counter")] public string Counter { get; set; } = "";

        [JsonProperty("threshold")] public int Threshold { get; set; }

        /// <summary>The experience that the player receives for the star, once.</summary>
        [JsonProperty("xpEarned")] public int XpEarned { get; set; }

        public void Deconstruct(out string counter, out int threshold) => (counter, threshold) = (Counter, Threshold);
    }

    /// <summary>Items that the player receives when a counter reaches a threshold.</summary>
    public class RewardThreshold
    {
        [JsonProperty("counter")] public string Counter { get; set; } = "";

        [JsonProperty("threshold")] public int Threshold { get; set; }

        /// <summary>How often a player can receive the reward; 0 for any number of times.</summary>
        [JsonProperty("maxOccurrences")] public int MaxOccurrences { get; set; }

        /// <summary>Amounts by item id.</summary>
        [JsonProperty("rewards")] public Dictionary<string, int>? Rewards { get; set; }
    }

    /// <summary>An object on the board: the path of its template, and the settings that it receives as JSON.</summary>
    public class Entity
    {
        public string? name;
        public string? prefab;
        public Dictionary<string, object?>? settings;
        string? settingsString;

        public string SettingsString() => settingsString ??= JsonUtils.SerializeAsString(settings ?? []);
    }
}
