using Newtonsoft.Json;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>The colours of a chapter's map.</summary>
public class NodeMapData
{
    /// <summary>The tints of the map's tiles, by their <see cref="NodeMapBaseNodeController.colorSetId"/>.</summary>
    [JsonProperty("colors")] public Dictionary<string, NodeMapColorData>? Colors { get; set; }
}

/// <summary>The tints of one kind of tile: an entry for each brightness of the map, from the darkest (far ahead of the player) to the brightest (reached).</summary>
public class NodeMapColorData
{
    [JsonProperty("shades")] public List<NodeMapColorVariationData>? Shades { get; set; }
}

/// <summary>The tints for one brightness. They are similar: each tile picks one at random, so that neighbouring tiles differ slightly.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class NodeMapColorVariationData
{
    List<Color>? parsedVariations;

    [JsonProperty("variations")] public List<string>? Variations { get; set; }

    /// <summary>The parsed <see cref="Variations"/>, cached. Texts that are not colours are left out.</summary>
    public List<Color> ParsedVariations => parsedVariations ??= Parse();

    List<Color> Parse()
    {
        var colors = new List<Color>();
        foreach (var text in Variations ?? [])
            if (Color.TryParse(text, out var color)) colors.Add(color);
        return colors;
    }
}
