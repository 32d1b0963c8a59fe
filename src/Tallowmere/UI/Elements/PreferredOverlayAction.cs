namespace Tallowmere.UI.Elements;

/// <summary>The change of the loading overlay that is requested for the next frame. The last request of a frame wins.</summary>
public enum PreferredOverlayAction { None, Show, Hide }
