using System.Numerics;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>How the icon of a reward moves before it flies to its counter: it hops away from its origin, then lies on the ground for a while and wiggles.</summary>
/// <remarks>All curves are evaluated from 0 to 1, the progress of the hop or of the time on the ground.</remarks>
public sealed record CollectableItemSettings
{
    static readonly Curve still = new();

    /// <summary>The duration of the hop, in seconds.</summary>
    public float FlyOutTime { get; init; } = 5;

    /// <summary>The largest distance and height of the hop, in units of the world.</summary>
    public float MaxDistance { get; init; } = 6;
    public float MaxHeight { get; init; } = 2;

    /// <summary>The seconds for which the icon lies on the ground before it flies to its counter.</summary>
    public float PickupDuration { get; init; } = 5;

    /// <summary>The height and the distance during the hop, as shares of <see cref="MaxHeight"/> and <see cref="MaxDistance"/>.</summary>
    public Curve BounceCurve { get; init; } = still;
    public Curve DistanceCurve { get; init; } = still;

    // ---- Wiggling on the ground ----

    public Curve BounceCurveGroundX { get; init; } = still;
    public Curve BounceCurveGroundY { get; init; } = still;

    /// <summary>The rotation about each axis, as a factor of <see cref="RotationMultiplier"/>, which is in degrees.</summary>
    public Curve RotateXCurve { get; init; } = still;
    public Curve RotateYCurve { get; init; } = still;
    public Curve RotateZCurve { get; init; } = still;
    public Vector3 RotationMultiplier { get; init; }

    /// <summary>The values that are added to the icon's scale.</summary>
    public Curve ScaleXCurve { get; init; } = still;
    public Curve ScaleYCurve { get; init; } = still;

    public int WiggleRepeat { get; init; }

    /// <summary>The scale at the end of the flight to the counter, as a share of that at its start.</summary>
    public float ShrinksTo { get; init; } = 1;

    public Vector3 RotationAt(float share) => new Vector3(RotateXCurve.At(share), RotateYCurve.At(share), RotateZCurve.At(share)) * RotationMultiplier;
}
