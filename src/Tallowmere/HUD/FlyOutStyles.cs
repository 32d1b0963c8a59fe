using System.Numerics;
using Vessel;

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
