using System.Numerics;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Determines the directions in which several icons hop from one point.</summary>
public interface IItemFlyOutStyle
{
    /// <summary>Returns the direction of an icon. Its length is a share of the largest distance.</summary>
    Vector2 CalculatePosition(int index, int total);

    /// <summary>Whether icons hop along the ground instead of flying straight.</summary>
    bool GetHasBounce();
}

public abstract class BaseFlyOutStyle(bool hasBounce) : IItemFlyOutStyle
{
    protected readonly bool _hasBounce = hasBounce;

    public abstract Vector2 CalculatePosition(int index, int total);

    public virtual bool GetHasBounce() => _hasBounce;

    /// <summary>The settings of the icons' movement; null for those of their template.</summary>
    internal virtual CollectableItemSettings? Motion => null;

    /// <summary>Called for each icon when it is launched.</summary>
    internal virtual void OnLaunched(CollectibleItem icon) { }
}

/// <summary>All icons hop on the spot.</summary>
public sealed class CollectableItemNoStyle() : BaseFlyOutStyle(hasBounce: true)
{
    public static readonly CollectableItemNoStyle DefaultStyle = new();

    public override Vector2 CalculatePosition(int index, int total) => Vector2.Zero;
}

/// <summary>Icons hop in random directions, but not upwards.</summary>
public sealed class CollectableItemRandomStyle() : BaseFlyOutStyle(hasBounce: true)
{
    public static readonly CollectableItemRandomStyle DefaultStyle = new();

    /// <summary>Lets icons land at the lower edge of the sheet at the end of a level, so that they do not cover the score.</summary>
    internal static readonly CollectableItemRandomStyle BelowScore = new() { motion = FlyOutTemplates.Deep(5.25f) };

    CollectableItemSettings? motion;

    internal override CollectableItemSettings? Motion => motion;

    public override Vector2 CalculatePosition(int index, int total) => new(SharedRandom.Generator.NextSingle() * 2 - 1, -SharedRandom.Generator.NextSingle());
}

/// <summary>Icons spread like a fan, from the left over the top to the upper right.</summary>
public sealed class CollectableItemFanStyle(bool hasBounce = true) : BaseFlyOutStyle(hasBounce)
{
    const float First = 180;     // the direction of the first icon, in degrees, anticlockwise from the right
    const float Opening = 145;   // the angle between the first and the last icon, in degrees

    public static readonly CollectableItemFanStyle DefaultStyle = new(), NoBounceStyle = new(hasBounce: false);

    public override Vector2 CalculatePosition(int index, int total)
    {
        var (sin, cos) = MathF.SinCos((First - Opening * index / Math.Max(total - 1, 1)) * MathF.PI / 180);
        return new(cos, sin);
    }
}

/// <summary>Icons jump up, grow, and fly to their counter without resting on the ground.</summary>
/// <param name="launched">Called for each icon when it is launched.</param>
sealed class JumpStyle(Action<CollectibleItem> launched) : BaseFlyOutStyle(hasBounce: true)
{
    public const float Seconds = .22f;

    static readonly CollectableItemSettings motion = new()
    {
        FlyOutTime = .001f,
        PickupDuration = Seconds,
        MaxHeight = 1.5f,
        BounceCurveGroundY = new(new(0, 0), new(1, 1, Ease.OutQuad)),
        ScaleXCurve = new(new(0, 0), new(1, .6f, Ease.OutQuad)),
        ScaleYCurve = new(new(0, 0), new(1, .6f, Ease.OutQuad)),
        ShrinksTo = .5f,
    };

    internal override CollectableItemSettings Motion => motion;

    public override Vector2 CalculatePosition(int index, int total) => Vector2.Zero;

    internal override void OnLaunched(CollectibleItem icon) => launched(icon);
}
