namespace Vessel.Drawing;

/// <summary>Sorts all descendants of its object by depth: those with a smaller z in the world are drawn on top, regardless of their parents.</summary>
public sealed class DepthSorted : Component;
