namespace Vessel.Drawing;

/// <summary>Below its object, world z decides what is drawn on top, whatever the parents: the smallest z.</summary>
public sealed class DepthSorted : Component;
