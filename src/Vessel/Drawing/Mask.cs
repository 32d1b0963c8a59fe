namespace Vessel.Drawing;

/// <summary>Clips everything below its object to the object's rectangle.</summary>
public sealed class Mask : Component
{
    /// <summary>The radius of the rectangle's rounded corners.</summary>
    public float Radius;
}
