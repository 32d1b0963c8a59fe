using System.Numerics;
using Newtonsoft.Json;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>How something on the screen is highlighted.</summary>
public enum FocusStyle { Spotlight, FingerTap, FingerDrag, ArrowDown, ArrowUp, ArrowLeft, ArrowRight }

/// <summary>Where a pointer points.</summary>
public enum FocusOrientation { Up, DownAndToTheLeft, DownAndToTheRight, UpAndToTheLeft, UpAndToTheRight, Down, Left, Right }

/// <summary>What on the screen the player is pointed at, and how.</summary>
public class FocusParams
{
    [JsonProperty("elementId")] public string? ElementId { get; set; }

    [JsonProperty("style")] public FocusStyle Style { get; set; }

    [JsonProperty("orientation")] public FocusOrientation Orientation { get; set; }

    /// <summary>From the element to the pointer.</summary>
    [JsonProperty("offset")] public Vector2 Offset { get; set; }

    /// <summary>A tap anywhere is as good as one on the element.</summary>
    [JsonProperty("tapAnywhere")] public bool TapAnywhere { get; set; }

    /// <summary>Touches pass through the highlight.</summary>
    [JsonProperty("ignoreRaycast")] public bool IgnoreRaycast { get; set; }

    /// <summary>A touch counts when it begins, not when it ends.</summary>
    [JsonProperty("registerOnPointerDown")] public bool RegisterOnPointerDown { get; set; }

    /// <summary>What lies around the highlight. Its parts go from 0 to 255 here; all 0 is the usual colour.</summary>
    [JsonProperty("scrimColor")] public Color ScrimColor { get; set; }

    /// <summary>Seconds in which a dragging finger goes its way.</summary>
    [JsonProperty("dragTime")] public float DragTime { get; set; }

    [JsonProperty("dragDistance")] public float DragDistance { get; set; }

    /// <summary>What a dragging finger does first: it comes this way to the pointer's place, and turns there.</summary>
    [JsonProperty("dragBefore")] public Vector2 DragBefore { get; set; }

    /// <summary>Other elements that are seen through the dark, and how well: 1 is as by day. They take no touches.</summary>
    [JsonProperty("alsoLit")] public Dictionary<string, float>? AlsoLit { get; set; }
}
