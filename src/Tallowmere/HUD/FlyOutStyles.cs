using System.Numerics;
using Vessel;
using Vessel.Motion;

namespace Tallowmere.HUD;

/// <summary>Spreads what pops out of one place.</summary>
public interface IItemFlyOutStyle
{
    /// <summary>Where an icon goes, as a share of the way that it can go at most.</summary>
    Vector2 CalculatePosition(int index, int total);

    /// <summary>Whether it hops there along the ground, instead of flying straight.</summary>
    bool GetHasBounce();
}

public abstract class BaseFlyOutStyle(bool hasBounce) : IItemFlyOutStyle
{
    protected readonly bool _hasBounce = hasBounce;

    public abstract Vector2 CalculatePosition(int index, int total);

    public virtual bool GetHasBounce() => _hasBounce;

    /// <summary>How icons move; null for the way of their template.</summary>
    internal virtual CollectableItemSettings? Motion => null;

    /// <summary>Called for each icon when it sets off.</summary>
    internal virtual void OnLaunched(CollectibleItem icon) { }
}

/// <summary>Everything hops in its place.</summary>
public sealed class CollectableItemNoStyle() : BaseFlyOutStyle(hasBounce: true)
{
    public static readonly CollectableItemNoStyle DefaultStyle = new();

    public override Vector2 CalculatePosition(int index, int total) => Vector2.Zero;
}

/// <summary>To any side but up.</summary>
public sealed class CollectableItemRandomStyle() : BaseFlyOutStyle(hasBounce: true)
{
    public static readonly CollectableItemRandomStyle DefaultStyle = new();

    /// <summary>They come to lie on the lower edge of the sheet that ends a level, so that the score can be read.</summary>
    internal static readonly CollectableItemRandomStyle BelowScore = new() { motion = FlyOutTemplates.Deep(5.25f) };

    CollectableItemSettings? motion;

    internal override CollectableItemSettings? Motion => motion;

    public override Vector2 CalculatePosition(int index, int total) => new(Chance.Generator.NextSingle() * 2 - 1, -Chance.Generator.NextSingle());
}

/// <summary>Like an open hand: from the left over the top to the upper right.</summary>
public sealed class CollectableItemFanStyle(bool hasBounce = true) : BaseFlyOutStyle(hasBounce)
{
    const float First = 180, Opening = 145;   // degrees, anticlockwise from the right

    public static readonly CollectableItemFanStyle DefaultStyle = new(), NoBounceStyle = new(hasBounce: false);

    public override Vector2 CalculatePosition(int index, int total)
    {
        var (sin, cos) = MathF.SinCos((First - Opening * index / Math.Max(total - 1, 1)) * MathF.PI / 180);
        return new(cos, sin);
    }
}

/// <summary>Everything jumps up, grows, and flies home at once.</summary>
/// <param name="launched">Called for each icon when it sets off.</param>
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
