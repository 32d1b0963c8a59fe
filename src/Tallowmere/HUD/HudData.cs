using Newtonsoft.Json;
using Tallowmere.Progress;

namespace Tallowmere.HUD;

/// <summary>What the head-up display consists of.</summary>
public class HudData : IModel
{
    [JsonProperty("eTID")]
    public string? ModelId { get; set; }

    [JsonProperty("itemCounters", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<HudCounterData> ItemCounters { get; set; } = [];

    [JsonProperty("buttons", DefaultValueHandling = DefaultValueHandling.Ignore)]
    public List<HudButtonData> Buttons { get; set; } = [];
}

/// <summary>The places around the screen where its parts hang.</summary>
public enum HudPosition { TopLeft, TopRight, LeftMiddle, RightMiddle, BottomMiddle }

/// <summary>A part of the head-up display.</summary>
[JsonObject(MemberSerialization.OptIn)]
public abstract class PositionedHudData
{
    /// <summary>The id of its template.</summary>
    [JsonProperty("hudElement")]
    public string? HudElement { get; set; }

    [JsonProperty("hudPosition")]
    public HudPosition HudPosition { get; set; }

    /// <summary>The record as it was when somebody first asked, for the part that is made from it.</summary>
    public string Json => field ??= JsonUtils.SerializeAsString(this);
}

/// <summary>Shows how much of an item the player has.</summary>
[JsonObject(MemberSerialization.OptIn)]
public class HudCounterData : PositionedHudData
{
    [JsonProperty("item")]
    public string? Item { get; set; }
}

[JsonObject(MemberSerialization.OptIn)]
public class HudButtonData : PositionedHudData;
