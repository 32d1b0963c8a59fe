using Newtonsoft.Json;
using Tallowmere.App;
using Tallowmere.App.Audio;
using Vessel;

namespace Tallowmere.Progress.Items;

/// <summary>Something that a player can own. There is one instance per id, in the <see cref="ModelDatabase"/>.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class Item : IModel, IComparable<Item>
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    public string? Name => ModelId;

    /// <summary>The path of the item's picture.</summary>
    [JsonProperty("icon")]
    public string? Icon { get; set; }

    [JsonProperty("itemCategory")]
    public ItemCategory ItemCategory { get; set; }

    [JsonProperty("itemInventory")]
    public ItemInventoryType ItemInventoryType { get; set; }

    /// <summary>The value of one item, from which the shop calculates prices.</summary>
    [JsonProperty("baseValue")]
    public int BaseValue { get; set; }

    /// <summary>Whether the item does not count towards the total amount of its <see cref="ItemInventoryType"/>.</summary>
    [JsonProperty("noInventoryAmount")]
    public bool NoInventoryAmount { get; set; }

    [JsonProperty("defaultColor")]
    public string? DefaultColor { get; set; }

    /// <summary>The sound that plays when the item flies to its counter.</summary>
    [JsonProperty("dooberSoundData")]
    public SoundEffectData? DooberSoundData { get; set; }

    public Color GetDefaultColor() => GetDefaultColor(Color.White);

    public Color GetDefaultColor(Color defaultValue) => Color.TryParse(DefaultColor, out var color) ? color : defaultValue;

    public string GetFriendlyName() => Localize("_friendly_name");

    public string GetFriendlyNamePlural() => Localize("_friendly_name_plural");

    public string GetFriendlyDescription() => Localize("_friendly_desc");

    string Localize(string what) => AppManager.singleton.LocalizationManager.Localize(ModelId + what);

    public int CompareTo(Item? other) => Compare(this, other);

    /// <summary>Compares two items by id; null comes first.</summary>
    public static int Compare(Item? x, Item? y) => string.CompareOrdinal(x?.ModelId, y?.ModelId);

    public override int GetHashCode() => ModelId?.GetHashCode() ?? 0;

    public override string ToString() => $"[Name:{ModelId}, Type:{GetType().Name}]";
}

/// <summary>An in-game currency.</summary>
public class CurrencyItem : Item;
