using System.Numerics;
using Newtonsoft.Json;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>How an element is highlighted: with light alone, or also with a finger or an arrow.</summary>
public enum FocusStyle { Spotlight, FingerTap, FingerDrag, ArrowDown, ArrowUp, ArrowLeft, ArrowRight }

/// <summary>On which side of an element an arrow is, or in which direction a finger moves.</summary>
public enum FocusOrientation { Up, DownAndToTheLeft, DownAndToTheRight, UpAndToTheLeft, UpAndToTheRight, Down, Left, Right }

/// <summary>Which element a tutorial highlights, and how.</summary>
public class FocusParams
{
    [JsonProperty("elementId")] public string? ElementId { get; set; }

    [JsonProperty("style")] public FocusStyle Style { get; set; }

    [JsonProperty("orientation")] public FocusOrientation Orientation { get; set; }

    /// <summary>The distance from the element to the pointer, in units of the canvas.</summary>
    [JsonProperty("offset")] public Vector2 Offset { get; set; }

    /// <summary>Whether a tap anywhere ends the focus, not only one on the element.</summary>
    [JsonProperty("tapAnywhere")] public bool TapAnywhere { get; set; }

    /// <summary>Whether touches pass through the highlight to the objects behind it.</summary>
    [JsonProperty("ignoreRaycast")] public bool IgnoreRaycast { get; set; }

    /// <summary>Whether a touch already counts when the finger is put down, not only when it is lifted.</summary>
    [JsonProperty("registerOnPointerDown")] public bool RegisterOnPointerDown { get; set; }

    /// <summary>The colour of the dark area, with components from 0 to 255; all 0 for the default.</summary>
    [JsonProperty("scrimColor")] public Color ScrimColor { get; set; }

    /// <summary>Seconds for one movement of a dragging finger.</summary>
    [JsonProperty("dragTime")] public float DragTime { get; set; }

    [JsonProperty("dragDistance")] public float DragDistance { get; set; }

    /// <summary>An additional first movement of a dragging finger. It ends at the pointer's position, where the finger turns.</summary>
    [JsonProperty("dragBefore")] public Vector2 DragBefore { get; set; }

    /// <summary>The ids of other elements that are visible through the dark area, with their brightness from 0 to 1. They take no touches.</summary>
    [JsonProperty("alsoLit")] public Dictionary<string, float>? AlsoLit { get; set; }
}
