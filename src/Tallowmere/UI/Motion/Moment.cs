using System.Numerics;
using SkiaSharp;
using Vessel.Drawing;

namespace Tallowmere.UI.Motion;

/// <summary>
/// A short animation that shows the result of a player's action. Everything it draws depends only on the milliseconds since its start.
/// The game's rules and its input never wait for it.
/// </summary>
public abstract class Moment
{
    float previous = -1;

    protected MomentLayer Layer { get; private set; } = null!;

    /// <summary>The time since the animation started, in milliseconds.</summary>
    protected float Now { get; private set; }

    /// <summary>Whether the animation has ended. The layer then removes it.</summary>
    public bool IsOver { get; protected set; }

    /// <summary>Ends the animation early, with all its effects: counters reach their new values, and hidden objects are shown again.</summary>
    /// <param name="within">The time in which the animation has to end, in milliseconds; 0 to end it at once, when it is no longer visible.</param>
    public abstract void Complete(float within = 0);

    /// <summary>The area in which the animation currently draws, in the layer's units; null for the whole layer. This area is redrawn in every frame.</summary>
    protected internal virtual SKRect? DrawnArea => null;

    /// <summary>Draws above the screen, in units from the upper left corner of the layer. Must not allocate memory, because it runs in every frame.</summary>
    protected internal virtual void Draw(Painter painter) { }

    /// <summary>Draws behind the tiles of a level, in the same units as <see cref="Draw"/>.</summary>
    protected internal virtual void DrawBehind(Painter painter) { }

    /// <summary>Called in every frame, before the animation is drawn.</summary>
    protected abstract void Update();

    internal void Begin(MomentLayer layer) => Layer = layer;

    internal void Step(float milliseconds)
    {
        Now += milliseconds;
        Update();
        previous = Now;
    }

    // ---- Time ----

    /// <summary>Whether a time, in milliseconds since the start, was reached in this frame.</summary>
    protected bool Reaches(float time) => previous < time && Now >= time;

    /// <summary>The progress of a phase of the animation, from 0 to 1. Both arguments are in milliseconds.</summary>
    protected float Share(float start, float length) => Math.Clamp((Now - start) / length, 0, 1);

    /// <summary>An easing curve that rises from 0 to 1 and falls back to 0: the first half of a sine wave.</summary>
    public static float Hill(float share) => share is <= 0 or >= 1 ? 0 : MathF.Sin(share * MathF.PI);

    /// <summary>The strength of a flash, from 0 to 1: rises within <paramref name="up"/> milliseconds, then falls within <paramref name="down"/>.</summary>
    /// <param name="since">The milliseconds since the flash started; negative before that.</param>
    public static float FlashStrength(float since, float up, float down) => since <= 0 ? 0 : since < up ? since / up : 1 - Math.Clamp((since - up) / down, 0, 1);

    /// <summary>A point on the quadratic Bézier curve between two points, with <paramref name="over"/> as the control point.</summary>
    public static Vector2 Arc(Vector2 from, Vector2 over, Vector2 to, float share) =>
        Vector2.Lerp(Vector2.Lerp(from, over, share), Vector2.Lerp(over, to, share), share);
}
