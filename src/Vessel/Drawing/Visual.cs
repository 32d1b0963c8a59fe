using SkiaSharp;

namespace Vessel.Drawing;

/// <summary>
/// Something that is seen. It draws into its object's rectangle, in the object's units, with (0, 0) at the top left
/// corner and y downwards, as drawing code is usually written; everywhere else y grows upwards.
/// </summary>
public abstract class Visual : Component
{
    /// <summary>Colour and opacity with which everything it draws is multiplied. Above 1 it brightens pictures.</summary>
    public Color Tint = Color.White;

    /// <summary>What a control lays over the tint to say what is done to it.</summary>
    public Color Shade { get; internal set; } = Color.White;

    /// <summary>How much of its colour a control takes from it, from 0 to 1.</summary>
    public float Paleness { get; internal set; }

    /// <summary>Whether the pointer finds it, or looks through it.</summary>
    public bool CatchesPointer = true;

    /// <summary>What it draws on, in its own units. Outside the picture it is not asked to draw.</summary>
    protected internal virtual SKRect Bounds
    {
        get { var size = Transform.Size; return new(0, 0, size.X, size.Y); }
    }

    /// <summary>Where its upper left corner was in the last picture, and how its upper edge was turned and scaled; null if it was in none.</summary>
    internal (float X, float Y, float EdgeX, float EdgeY)? LastPlace { get; set; }

    /// <summary>The number of pictures since it was last drawn in another place.</summary>
    internal int PicturesAtRest { get; set; }

    /// <summary>Whether the last picture showed it in a way that a picture at rest replaces: between two pixels, or painted coarsely.</summary>
    internal bool IsRough { get; set; }

    /// <summary>
    /// Whether it would draw something else, in the same place and tint, than when this was asked last. Visuals that do not know say yes, and
    /// are drawn for every picture.
    /// </summary>
    protected internal virtual bool LooksNew() => true;

    protected internal abstract void Draw(Painter painter);
}
