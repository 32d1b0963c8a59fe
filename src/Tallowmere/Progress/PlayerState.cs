using Newtonsoft.Json;
using Tallowmere.Progress.Items;

namespace Tallowmere.Progress;

/// <summary>Everything that is remembered of the player.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class PlayerState
{
    [JsonProperty("counters")] public Dictionary<string, int>? Counters { get; private set; } = [];

    /// <summary>Counters that begin anew each day.</summary>
    [JsonProperty("dayCounters")] public Dictionary<string, int>? DayCounters { get; private set; } = [];

    [JsonProperty("itemInventory")] public PlayerInventorySystem Inventory { get; private set; }

    public ContextManager? PlayerContext { get; set; }

    /// <summary>The item that counts the player's experience.</summary>
    public Item? ExperienceItem { get; set; }

    public PlayerState() => Inventory = new(this);

    public void SetCounter(string key, int value) => Set(Counters ??= [], key, value);

    public void SetDayCounter(string key, int value) => Set(DayCounters ??= [], key, value);

    public void DeleteCounter(string key) => Delete(Counters, key);

    public void DeleteDayCounter(string key) => Delete(DayCounters, key);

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

    void Delete(Dictionary<string, int>? counters, string key)
    {
        if (counters?.Remove(key) == true) MarkChanged();
    }
}
