using Newtonsoft.Json;
using Vessel;

namespace Tallowmere.Levels.Map;

/// <summary>The colours of a chapter's map.</summary>
public class NodeMapData
{
    /// <summary>What the tiles of the map take their tint from, by the names that they ask for.</summary>
    [JsonProperty("colors")] public Dictionary<string, NodeMapColorData>? Colors { get; set; }
}

/// <summary>A colour as it changes with the light, from asleep to reached.</summary>
public class NodeMapColorData
{
    [JsonProperty("shades")] public List<NodeMapColorVariationData>? Shades { get; set; }
}

/// <summary>The same shade, a little different each time, so that no two tiles look stamped.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class NodeMapColorVariationData
{
    List<Color>? parsedVariations;

    [JsonProperty("variations")] public List<string>? Variations { get; set; }

    /// <summary>Those that are colours, read once.</summary>
    public List<Color> ParsedVariations => parsedVariations ??= Parse();

    List<Color> Parse()
    {
        var colors = new List<Color>();
        foreach (var text in Variations ?? [])
            if (Color.TryParse(text, out var color)) colors.Add(color);
        return colors;
    }
}
