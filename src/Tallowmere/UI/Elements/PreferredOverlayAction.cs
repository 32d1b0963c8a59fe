namespace Tallowmere.UI.Elements;

/// <summary>What is to become of the overlay that asks the player to wait, in the next frame. The last wish of a frame counts.</summary>
public enum PreferredOverlayAction { None, Show, Hide }
