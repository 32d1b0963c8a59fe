using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// A component that draws something in its object's rectangle. It draws in the object's units, with (0, 0) at the top left corner and y downwards, as
/// is usual in drawing code; everywhere else y grows upwards.
/// </summary>
public abstract class Visual : Component
{
    /// <summary>The colour and opacity by which everything that the visual draws is multiplied. Values above 1 brighten sprites.</summary>
    public Color Tint = Color.White;

    /// <summary>A second tint, with which a control shows its state.</summary>
    public Color Shade { get; internal set; } = Color.White;

    /// <summary>How much a control desaturates the visual, from 0 (not at all) to 1 (grey).</summary>
    public float Paleness { get; internal set; }

    /// <summary>Whether the visual can be pressed. If not, the pointer reaches what is behind it.</summary>
    public bool CatchesPointer = true;

    /// <summary>The area that the visual covers, in drawing coordinates. A visual whose area is outside the window is not drawn.</summary>
    protected internal virtual SKRect Bounds
    {
        get { var size = Transform.Size; return new(0, 0, size.X, size.Y); }
    }

    /// <summary>
    /// Where the visual was drawn last: the position of its upper left corner in pixels, and the direction and scale of its upper edge. Null if it was
    /// not drawn yet.
    /// </summary>
    internal (float X, float Y, float EdgeX, float EdgeY)? LastPlace { get; set; }

    /// <summary>How many times the visual was drawn since its position, angle or scale last changed.</summary>
    internal int FramesAtRest { get; set; }

    /// <summary>Whether the visual was last drawn in lower quality, because it moved or a raster was not ready yet. If so, the next frame draws it again.</summary>
    internal bool IsRough { get; set; }

    /// <summary>
    /// Returns whether the visual would draw something different than at the last call, apart from its position and tint. Visuals without their own
    /// implementation return true, and are drawn again in every frame.
    /// </summary>
    protected internal virtual bool LooksNew() => true;

    protected internal abstract void Draw(Painter painter);
}
