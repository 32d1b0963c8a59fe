using System.Numerics;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>How a reward moves until it flies home: it hops out of its place, then lies on the ground for a while and fidgets.</summary>
/// <remarks>All curves run over a share from 0 to 1 of the time that the movement takes.</remarks>
public sealed record CollectableItemSettings
{
    static readonly Curve still = new();

    /// <summary>Seconds until it has landed.</summary>
    public float FlyOutTime { get; init; } = 5;

    /// <summary>How far it goes, and how high it hops, in the world.</summary>
    public float MaxDistance { get; init; } = 6;
    public float MaxHeight { get; init; } = 2;

    /// <summary>Seconds for which it then lies there.</summary>
    public float PickupDuration { get; init; } = 5;

    /// <summary>Its height on the way, and how much of the way lies behind it.</summary>
    public Curve BounceCurve { get; init; } = still;
    public Curve DistanceCurve { get; init; } = still;

    // ---- Wiggle ----

    public Curve BounceCurveGroundX { get; init; } = still;
    public Curve BounceCurveGroundY { get; init; } = still;

    /// <summary>These are multiplied with <see cref="RotationMultiplier"/>, which is in degrees.</summary>
    public Curve RotateXCurve { get; init; } = still;
    public Curve RotateYCurve { get; init; } = still;
    public Curve RotateZCurve { get; init; } = still;
    public Vector3 RotationMultiplier { get; init; }

    /// <summary>These are added to its size.</summary>
    public Curve ScaleXCurve { get; init; } = still;
    public Curve ScaleYCurve { get; init; } = still;

    public int WiggleRepeat { get; init; }

    /// <summary>Its size when it comes home, as a share of that with which it flies off.</summary>
    public float ShrinksTo { get; init; } = 1;

    public Vector3 RotationAt(float share) => new Vector3(RotateXCurve.At(share), RotateYCurve.At(share), RotateZCurve.At(share)) * RotationMultiplier;
}
