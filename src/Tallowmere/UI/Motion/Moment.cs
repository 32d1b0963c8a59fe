using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>
/// A short animation that answers something the player did. What is seen follows from the time since it began, in milliseconds. It only
/// shows what has happened: no rule and no touch waits for it.
/// </summary>
public abstract class Moment
{
    float before = -1;

    protected MomentLayer Layer { get; private set; } = null!;

    /// <summary>Milliseconds since it began.</summary>
    protected float Now { get; private set; }

    /// <summary>Whether the layer may drop it.</summary>
    public bool IsOver { get; protected set; }

    /// <summary>Brings it to its end with everything that it leads to: numbers rise, and what it hides is shown.</summary>
    /// <param name="within">Milliseconds that are left for it; 0 when nobody sees it any more.</param>
    public abstract void Land(float within = 0);

    /// <summary>The area on which it draws now, in the layer's units; null for all of the layer. What lies in it is drawn anew for every picture.</summary>
    protected internal virtual SKRect? Covers => null;

    /// <summary>Draws above the screen, in units from the upper left corner of the layer. Nothing here may allocate.</summary>
    protected internal virtual void Draw(Painter painter) { }

    /// <summary>Draws behind the tiles of a level, in the same units.</summary>
    protected internal virtual void DrawBehind(Painter painter) { }

    /// <summary>Called in every frame, before it is drawn.</summary>
    protected abstract void Update();

    internal void Begin(MomentLayer layer) => Layer = layer;

    internal void Step(float milliseconds)
    {
        Now += milliseconds;
        Update();
        before = Now;
    }

    // ---- Time ----

    /// <summary>Whether a time was reached in this frame.</summary>
    protected bool Reaches(float time) => before < time && Now >= time;

    /// <summary>The share of a stretch of time that is over, from 0 to 1.</summary>
    protected float Share(float start, float length) => Math.Clamp((Now - start) / length, 0, 1);

    /// <summary>0 at both ends, 1 in the middle.</summary>
    public static float Hill(float share) => share is <= 0 or >= 1 ? 0 : MathF.Sin(share * MathF.PI);

    /// <summary>Quickly up to 1, then slowly down, like light that was struck.</summary>
    /// <param name="since">Milliseconds since it began; below 0 it has not.</param>
    public static float Struck(float since, float up, float down) => since <= 0 ? 0 : since < up ? since / up : 1 - Math.Clamp((since - up) / down, 0, 1);

    /// <summary>A place on an arc that leans towards a third point.</summary>
    public static Vector2 Arc(Vector2 from, Vector2 over, Vector2 to, float share) =>
        Vector2.Lerp(Vector2.Lerp(from, over, share), Vector2.Lerp(over, to, share), share);
}
