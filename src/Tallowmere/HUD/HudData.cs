using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.HUD;

/// <summary>The elements of the head-up display.</summary>
public class HudData : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    [JsonProperty("itemCounters", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<HudCounterData> ItemCounters { get; set; } = [];

    [JsonProperty("buttons", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<HudButtonData> Buttons { get; set; } = [];
}

/// <summary>The anchors of the elements at the edges of the window.</summary>
public enum HudPosition { TopLeft, TopRight, LeftMiddle, RightMiddle, BottomMiddle }

/// <summary>An element of the head-up display and its position.</summary>
[JsonObject(MemberSerialization.OptIn)]
public abstract class PositionedHudData
{
    /// <summary>The id of the entity whose template is used.</summary>
    [JsonProperty("hudElement")]
    public string? HudElement { get; set; }

    [JsonProperty("hudPosition")]
    public HudPosition HudPosition { get; set; }

    /// <summary>The record as JSON, from which the created element reads its settings. Serialised once, on first use.</summary>
    public string Json => field ??= JsonUtils.SerializeAsString(this);
}

/// <summary>A counter for the player's amount of an item.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class HudCounterData : PositionedHudData
{
    [JsonProperty("item")]
    public string? Item { get; set; }
}

[JsonObject(MemberSerialization.OptIn)]
public class HudButtonData : PositionedHudData;
