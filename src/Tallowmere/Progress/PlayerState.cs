using System.Collections;
using Newtonsoft.Json;
using Tallowmere.Progress.Config;
using Tallowmere.Progress.Items;
using Tallowmere.Progress.LoginReward;
using Tallowmere.Progress.Quests;
using Tallowmere.Progress.Shop;
using Tallowmere.Util;

namespace Tallowmere.Progress;

/// <summary>Everything that is remembered of the player.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerState : IEnumerable<IPlayerSystem>
{
    PlayerData? _config;
    IPlayerSystem[] _systems = [];

    /// <summary>Grows with every change: of two copies the one with the larger number is the newer.</summary>
    [JsonProperty("sid")] public long Sid { get; set; }

    /// <summary>Seconds by which the game's clock is ahead; the same for the whole program, and kept with the player.</summary>
    [JsonProperty("timeOffsetInS")] public static long TimeOffsetInS { get; set; }

    /// <summary>What became of a request about the player's data. It comes with the saved player, and closes the game to them.</summary>
    [JsonProperty("complianceState")] public string? ComplianceStatus { get; private set; }

    /// <summary>Whether the device itself has asked if the game may follow the player.</summary>
    [JsonProperty("didShowNativeATTDialog")] public bool DidShowNativeATTDialog { get; set; }

    /// <summary>When the game has last prepared the player for that question.</summary>
    [JsonProperty("lastTimeShownATTPreface")] public TimeStamp LastTimeShownATTPreface { get; set; }

    [JsonProperty("dateCreated")] public TimeStamp DateCreated { get; private set; }

    [JsonProperty("lastLogin")] public TimeStamp LastLogin { get; private set; }

    /// <summary>Whole days from the creation to the last login.</summary>
    [JsonProperty("daysSinceCreated")] public long DaysSinceCreated { get; private set; }

    [JsonProperty("itemInventory")] public PlayerInventorySystem Inventory { get; private set; } = new();

    [JsonProperty("loginReward")] public PlayerLoginRewardSystem LoginReward { get; private set; } = new();

    /// <summary>Null until there are quests.</summary>
    [JsonProperty("questSystem")] public PlayerQuestSystem? Quests { get; set; }

    [JsonProperty("shop")] public PlayerShopSystem Shop { get; private set; } = new();

    [JsonProperty("counters")] public Dictionary<string, int> Counters { get; } = [];

    /// <summary>Counters that begin anew each day.</summary>
    [JsonProperty("dayCounters")] public Dictionary<string, int> DayCounters { get; } = [];

    public ContextManager? PlayerContext { get; private set; }

    /// <summary>The days that have passed since the player was last here.</summary>
    public long NumNewDays { get; private set; }

    public bool IsNewDay => NumNewDays > 0;

    public PlayerData? Config => _config ??= ModelDatabase.TryGetModel<PlayerData>(PlayerData.ModelKey, out var found) ? found : null;

    /// <summary>The item that counts the player's experience.</summary>
    public Item? ExperienceItem => ModelDatabase.TryGetModel<Item>(Config?.ExperienceItemId?.eTID, out var item) ? item : null;

    /// <summary>The ids of the scripts that may lead this player by the hand.</summary>
    public List<string> ScriptableActionEtids => [.. from script in Config?.ScriptableActions?.ScriptableActionEtids ?? [] where script.eTID is not null select script.eTID];

    public int CurrentExperience => ExperienceItem is { } item ? Inventory.GetAmount(item) : 0;

    /// <summary>Told of the player's old level of experience and the new one.</summary>
    public event Action<ExperienceLevelData?, ExperienceLevelData?>? LevelChanged;

    internal void OnLevelChanged(ExperienceLevelData? prev, ExperienceLevelData? next) => LevelChanged?.Invoke(prev, next);

    // ---- Life ----

    /// <summary>Comes first, for a new player and for a loaded one.</summary>
    public void PreInitialize(ContextManager context)
    {
        PlayerContext = context;
        if (Config is null) throw new InvalidOperationException($"PlayerState.PreInitialize(): No player config in model database for key {PlayerData.ModelKey}");

        Inventory ??= new();   // a saved player may lack them
        LoginReward ??= new();
        Shop ??= new();
        _systems = Quests is null ? [Inventory, LoginReward, Shop] : [Inventory, LoginReward, Shop, Quests];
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
        foreach (var system in _systems) system.PostInitialize(this, firstTime);
        LastLogin = now;
    }

    /// <summary>Runs in every frame.</summary>
    public void UpdateState()
    {
        foreach (var system in _systems) system.Update();
    }

    public void Dispose()
    {
        foreach (var system in _systems) system.Dispose();
    }

    public IEnumerator<IPlayerSystem> GetEnumerator() => _systems.AsEnumerable().GetEnumerator();

    IEnumerator IEnumerable.GetEnumerator() => GetEnumerator();

    // ---- Counters ----

    public void SetCounter(string key, int value) => Set(Counters, key, value);

    public void SetDayCounter(string key, int value) => Set(DayCounters, key, value);

    public void DeleteCounter(string key) => Delete(Counters, key);

    public void DeleteDayCounter(string key) => Delete(DayCounters, key);

    public void ResetDayCounters()
    {
        if (DayCounters.Count == 0) return;

        DayCounters.Clear();
        MarkChanged();
    }

    internal void MarkChanged()
    {
        if (PlayerContext is not null) PlayerContext.ShouldSave = true;
    }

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
}
