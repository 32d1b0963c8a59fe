namespace Vessel.Drawing;

/// <summary>Hides what is below its object where it reaches out of the object's rectangle.</summary>
public sealed class Mask : Component
{
    /// <summary>Radius of the rounded corners.</summary>
    public float Radius;
}
