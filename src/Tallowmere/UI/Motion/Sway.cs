using System.Numerics;
using Vessel;

namespace Tallowmere.UI.Motion;

/// <summary>Keeps its object in slow motion about its place: a flame, a spark, whatever hangs or flies.</summary>
public sealed class Sway : Component
{
    /// <summary>How far it strays to either side.</summary>
    public Vector2 Reach;

    /// <summary>Degrees to either side.</summary>
    public float Turn;

    /// <summary>How much it grows, as a share of its height. It becomes slimmer by half of that.</summary>
    public float Stretch;

    /// <summary>How long it takes to come back.</summary>
    public float Seconds = 4;

    /// <summary>Where in its way it begins, so that two of a kind do not move as one.</summary>
    public float Phase;

    Vector2 home;

    protected override void OnCreated() => home = Transform.AnchoredPosition;

    protected override void OnUpdate()
    {
        // Several waves of different lengths: it never quite repeats itself.
        var way = (float)(Scene.Clock.Time / Seconds + Phase) * MathF.Tau;
        if (Reach != Vector2.Zero) Transform.AnchoredPosition = home + Reach * new Vector2(MathF.Sin(way), MathF.Sin(way * 1.37f + 1));
        if (Turn != 0) Transform.LocalAngle = Turn * MathF.Sin(way * 1.21f);
        if (Stretch == 0) return;
        var growth = Stretch * MathF.Sin(way * 2.13f);
        Transform.LocalScale = new(1 - growth / 2, 1 + growth, 1);
    }
}
