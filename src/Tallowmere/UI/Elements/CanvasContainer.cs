using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>A layer of the screen whose presses can be switched off as a whole.</summary>
public sealed record CanvasContainer(Canvas Canvas)
{
    /// <summary>Whether anything on it can be pressed.</summary>
    public bool GraphicRaycaster
    {
        get => Canvas.AcceptsInput;
        set => Canvas.AcceptsInput = value;
    }

    public Transform RectTransform => Canvas.Transform;
}
