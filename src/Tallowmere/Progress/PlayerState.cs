using System.Collections;
using System.Globalization;
using Newtonsoft.Json;
using Tallowmere.App;
using Tallowmere.App.Kit;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Progress.Profile;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Save;
using Tallowmere.Progress.Shop;
using Tallowmere.Util;
using Tallowmere.Util.Json;

namespace Tallowmere.Progress;

/// <summary>The saved state of a player.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerState : IEnumerable<IPlayerSystem>
{
    PlayerData? config;
    IPlayerSystem[] systems = [];
    long? timeOffset;   // the offset in a loaded record, until its player starts to play

    /// <summary>The index of the player's experience level in the table of levels.</summary>
    [JsonProperty("levelIndex", Order = -2)] int levelIndex;

    /// <summary>
    /// The number of seconds by which the game's clock is ahead of the computer's. It applies to the whole program, and
    /// is saved with the player.
    /// </summary>
    public static long TimeOffsetInS { get; set; }

    [JsonProperty("timeOffsetInS", Order = -2)] long TimeOffset { get => timeOffset ?? TimeOffsetInS; set => timeOffset = value; }

    /// <summary>A version number that increases with each change, so that the copy with the larger number is the newer one.</summary>
    [JsonProperty("sid")] public long Sid { get; set; }

    /// <summary>
    /// The <see cref="Sid"/> of the last change that the player has made on each computer, under the random id of its data folder. Empty in records
    /// that only earlier versions of the game have saved.
    /// </summary>
    [JsonProperty("lastChanges")] public Dictionary<string, long> LastChanges { get; } = [];

    /// <summary>
    /// The status of the player's request about personal data, such as "delete". It is part of the saved state; any value
    /// locks the player out of the game.
    /// </summary>
    [JsonProperty("complianceState")] public string? ComplianceStatus { get; private set; }

    /// <summary>The player's name and picture.</summary>
    [JsonProperty("profile")] public PlayerProfile? Profile { get; private set; }

    [JsonProperty("dateCreated")] public TimeStamp DateCreated { get; private set; }

    [JsonProperty("lastLogin")] public TimeStamp LastLogin { get; private set; }

    /// <summary>Whole days from the creation to the last login.</summary>
    [JsonProperty("daysSinceCreated")] public long DaysSinceCreated { get; private set; }

    [JsonProperty("itemInventory")] public PlayerInventorySystem Inventory { get; private set; } = new();

    [JsonProperty("loginReward")] public PlayerLoginRewardSystem LoginReward { get; private set; } = new();

    [JsonProperty("questSystem")] public PlayerQuestSystem Quests { get; private set; } = new();

    [JsonProperty("shop")] public PlayerShopSystem Shop { get; private set; } = new();

    [JsonProperty("counters"), JsonConverter(typeof(CountersJsonConverter))] public Dictionary<string, int> Counters { get; } = [];

    /// <summary>The counters that are reset each day.</summary>
    [JsonProperty("dayCounters"), JsonConverter(typeof(CountersJsonConverter))] public Dictionary<string, int> DayCounters { get; } = [];

    /// <summary>Whether the operating system has asked for permission to track the player.</summary>
    [JsonProperty("didShowNativeATTDialog")] public bool DidShowNativeATTDialog { get; set; }

    /// <summary>When the game last showed its explanation before that question.</summary>
    [JsonProperty("lastTimeShownATTPreface")] public TimeStamp LastTimeShownATTPreface { get; set; }

    public ContextManager? PlayerContext { get; private set; }

    /// <summary>The number of days that have passed since the last login.</summary>
    public long NumNewDays { get; private set; }

    public bool IsNewDay => NumNewDays > 0;

    public PlayerData? Config => config ??= ModelDatabase.TryGetModel<PlayerData>(PlayerData.ModelKey, out var found) ? found : null;

    /// <summary>The item that counts the player's experience.</summary>
    public Item? ExperienceItem => ModelDatabase.TryGetModel<Item>(Config?.ExperienceItemId?.eTID, out var item) ? item : null;

    /// <summary>The ids of the tutorials and stories that this player can see.</summary>
    public List<string> ScriptableActionEtids => [.. from script in Config?.ScriptableActions?.ScriptableActionEtids ?? [] where script.eTID is not null select script.eTID];

    public List<string> GetScriptableActionEtids() => ScriptableActionEtids;

    // ---- Two copies ----

    /// <summary>Whether this copy contains all changes that the player has made in another copy.</summary>
    internal bool Includes(PlayerState other) => other.LastChanges.All(change => LastChanges.GetValueOrDefault(change.Key) >= change.Value);

    /// <summary>Records that the player has rejected another copy, so that this one <see cref="Includes"/> it from now on.</summary>
    internal void Supersede(PlayerState other)
    {
        foreach (var (folder, sid) in other.LastChanges) LastChanges[folder] = Math.Max(LastChanges.GetValueOrDefault(folder), sid);
    }

    // ---- Experience ----

    /// <summary>Raised with the previous and the new experience level.</summary>
    public event Action<ExperienceLevelData?, ExperienceLevelData?>? LevelChanged;

    public int CurrentExperience => ExperienceItem is { } item ? Inventory.GetAmount(item) : 0;

    public ExperienceLevelData? CurrentLevel => GetLevelDataSafe(levelIndex);

    List<ExperienceLevelData>? Levels => ModelDatabase.TryGetModel<PlayerExperienceLevelData>(Config?.ExperienceTableId?.eTID, out var table) ? table.Levels : null;

    public ExperienceLevelData? GetNextLevelData() => GetLevelData(levelIndex + 1);

    public ExperienceLevelData? GetLevelData(int index) => Levels is { } levels && index >= 0 && index < levels.Count ? levels[index] : null;

    /// <summary>Returns the level with an index, or the nearest one that exists; null without a table of levels.</summary>
    public ExperienceLevelData? GetLevelDataSafe(int index) => Levels is { Count: > 0 } levels ? levels[Math.Clamp(index, 0, levels.Count - 1)] : null;

    /// <summary>Raises the player's level as far as the experience allows, and grants the rewards of each level.</summary>
    void UpdateLevel()
    {
        while (GetNextLevelData() is { } next && CurrentExperience >= next.RequiredExperience)
        {
            var old = CurrentLevel;
            levelIndex++;
            if (next.HasRewards) Inventory.AddItems(ItemArray.FromDictionarySafe(next.Rewards!.Where(static reward => reward.Value > 0).ToDictionary()), "levelups", next.Number.ToString(CultureInfo.InvariantCulture));
            LevelChanged?.Invoke(old, next);
            MarkChanged();
        }
    }

    // ---- Profile ----

    ProfileConfigData? Names => ModelDatabase.TryGetModel<ProfileConfigData>(Config?.ProfileDataIdDefault, out var names) ? names : null;

    /// <summary>Gives the player a new random name.</summary>
    public void RandomizeName()
    {
        if (Profile is not { } profile || Names is not { } names) return;
        var old = profile.PlayerName;
        profile.PlayerName = profile.GetRandomName(names, null);
        AppManager.data.countCall(StatsCommon.Profile, "profile_refresh", old, profile.PlayerName);
        profile.MarkChanged();
        MarkChanged();
        AppManager.singleton.Leaderboards.UploadName();
    }

    // ---- Lifecycle ----

    /// <summary>Prepares a new or loaded player. Must be called before <see cref="SetupNew"/> or <see cref="Deserialized"/>.</summary>
    public void PreInitialize(ContextManager context)
    {
        PlayerContext = context;
        if (Config is null) throw new InvalidOperationException($"PlayerState.PreInitialize(): No player config in model database for key {PlayerData.ModelKey}");

        Inventory ??= new();   // older saves may lack them
        LoginReward ??= new();
        Shop ??= new();
        Quests ??= new();
        systems = [Inventory, LoginReward, Shop, Quests];
    }

    /// <summary>
    /// Applies the saved offset of this player to the game's clock. Only for the player who plays, because other players'
    /// records are loaded, too.
    /// </summary>
    internal void ApplyClockOffset()
    {
        (TimeOffsetInS, timeOffset) = (TimeOffset, null);
        AppManager.InvalidateCachedTime();
    }

    public void SetupNew()
    {
        (DateCreated, LastLogin, DaysSinceCreated) = (TimeStamp.Now, TimeStamp.Zero, 0);
        PostInitialize(firstTime: true);
    }

    public void Deserialized() => PostInitialize(firstTime: false);

    public void PostInitialize(bool firstTime)
    {
        var now = TimeStamp.Now;
        var days = (long)(now - DateCreated).TotalDays;
        if (days > DaysSinceCreated) (NumNewDays, DaysSinceCreated) = (days - DaysSinceCreated, days);
        Profile ??= new(Names);
        Profile.IsLocalPlayer = true;
        foreach (var system in systems) system.PostInitialize(this, firstTime);
        LastLogin = now;
    }

    /// <summary>Called in every frame.</summary>
    public void UpdateState()
    {
        foreach (var system in systems) system.Update();
        UpdateLevel();
    }

    public void Dispose()
    {
        foreach (var system in systems) system.Dispose();
    }

    public IEnumerator<IPlayerSystem> GetEnumerator() => systems.AsEnumerable().GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    // ---- Counters ----

    public int GetCounter(string? key, int defaultValue = 0) => Get(Counters, key, defaultValue);

    public int GetDayCounter(string? key, int defaultValue = 0) => Get(DayCounters, key, defaultValue);

    public void SetCounter(string key, int value) => Set(Counters, key, value);

    public void SetDayCounter(string key, int value) => Set(DayCounters, key, value);

    public void DeleteCounter(string key) => Delete(Counters, key);

    public void DeleteDayCounter(string key) => Delete(DayCounters, key);

    public void ResetDayCounters()
    {
        if (DayCounters.Count == 0) return;

        DayCounters.Clear();
        MarkRenewed();
    }

    /// <summary>Must be called after each change that results from what the player does.</summary>
    internal void MarkChanged()
    {
        if (PlayerContext is not null) PlayerContext.ShouldSave = true;
    }

    /// <summary>Must be called instead of <see cref="MarkChanged"/> after changes that also happen while nobody plays, such as a new day.</summary>
    internal void MarkRenewed() => PlayerContext?.MarkRenewed();

    static int Get(Dictionary<string, int> counters, string? key, int defaultValue) =>
        !string.IsNullOrEmpty(key) && counters.TryGetValue(key, out var value) ? value : defaultValue;

    void Set(Dictionary<string, int> counters, string key, int value)
    {
        var changes = counters.GetValueOrDefault(key) != value;
        counters[key] = value;
        if (changes) MarkChanged();
    }

    void Delete(Dictionary<string, int> counters, string key)
    {
        if (counters.Remove(key)) MarkChanged();
    }

    // ---- For developers ----

    /// <summary>Describes the offers on each shelf of the shop.</summary>
    public string GetListOfAllShopItems() => Join(Shop.Shelves.Select(static shelf => $" {{ {shelf.GetReadableItemList()} }}"));

    /// <summary>Describes the seconds until each shelf of the shop gets new offers.</summary>
    public string GetListOfCurrentShelfTimers() =>
        $"{{ {Join(Shop.Shelves.Select(static shelf => FormattableString.Invariant($"{shelf.ShelfId}: {shelf.GetTimeUntilRefreshInSeconds()}")))}}}";

    static string Join(IEnumerable<string> parts) => parts.ToList() is { Count: > 0 } all ? string.Join(", ", all) + " " : "";
}
