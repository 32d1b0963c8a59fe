/*
 * Holds one table of texts, which LocalizationManager.Setup fetches from the model database by one
 * of the constant ids.
 */
using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.UI.Localization;

/// <summary>A table of localised texts by their keys.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class LocData : IModel
{
    public const string DefaultLocModelKey = "e_loc_default";
    public const string FTUELocModelKey = "e_loc_ftue";
    public const string NarrativeLocModelKey = "e_loc_narrative";
    public const string SpellbookLocModelKey = "e_loc_spellbook";
    public const string RequirementsLocModelKey = "e_loc_requirements";

    [JsonProperty("eTID")] public string? ModelId { get; set; }

    /// <summary>
    /// If this is null, Localize logs an error and returns the key, while Find just returns null.
    /// </summary>
    [JsonProperty("loc")] public Dictionary<string, string>? Loc { get; set; }
}
