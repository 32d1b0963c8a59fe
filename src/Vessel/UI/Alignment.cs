namespace Vessel.UI;

/// <summary>The position of content in the available space: 0 is left or bottom, 1 is right or top.</summary>
public readonly record struct Alignment(float X, float Y)
{
    public static readonly Alignment Center = new(.5f, .5f);
    public static readonly Alignment Top = new(.5f, 1);
    public static readonly Alignment TopLeft = new(0, 1);
    public static readonly Alignment TopRight = new(1, 1);
    public static readonly Alignment Left = new(0, .5f);
    public static readonly Alignment Right = new(1, .5f);
    public static readonly Alignment Bottom = new(.5f, 0);
    public static readonly Alignment BottomLeft = new(0, 0);
    public static readonly Alignment BottomRight = new(1, 0);
}
