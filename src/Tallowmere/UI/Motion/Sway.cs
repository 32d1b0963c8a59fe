using System.Numerics;
using Vessel;

namespace Tallowmere.UI.Motion;

/// <summary>Moves, turns or stretches its object slowly around its resting position, for flames, sparks and hanging things.</summary>
public sealed class Sway : Component
{
    /// <summary>The largest distance from the resting position on each axis.</summary>
    public Vector2 Reach;

    /// <summary>The largest rotation to either side, in degrees.</summary>
    public float Turn;

    /// <summary>The largest change of the height, as a share of it. The width changes by half of that in the opposite direction.</summary>
    public float Stretch;

    /// <summary>The period of the movement.</summary>
    public float Seconds = 4;

    /// <summary>The part of the period at which the movement starts, from 0 to 1, so that similar objects do not move in step.</summary>
    public float Phase;

    Vector2 home;

    protected override void OnCreated() => home = Transform.AnchoredPosition;

    protected override void OnUpdate()
    {
        // Waves of different periods, so that the movement never visibly repeats.
        var angle = (float)(Scene.Clock.Time / Seconds + Phase) * MathF.Tau;
        if (Reach != Vector2.Zero) Transform.AnchoredPosition = home + Reach * new Vector2(MathF.Sin(angle), MathF.Sin(angle * 1.37f + 1));
        if (Turn != 0) Transform.LocalAngle = Turn * MathF.Sin(angle * 1.21f);
        if (Stretch == 0) return;
        var growth = Stretch * MathF.Sin(angle * 2.13f);
        Transform.LocalScale = new(1 - growth / 2, 1 + growth, 1);
    }
}
