using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>A layer of the interface whose input can be switched off as a whole.</summary>
public sealed record CanvasContainer(Canvas Canvas)
{
    /// <summary>Whether the controls on the layer receive input.</summary>
    public bool GraphicRaycaster
    {
        get => Canvas.AcceptsInput;
        set => Canvas.AcceptsInput = value;
    }

    public Transform RectTransform => Canvas.Transform;
}
