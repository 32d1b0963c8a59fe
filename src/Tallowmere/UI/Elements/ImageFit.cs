using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Scales an image so that it covers its initial rectangle and keeps its proportions.</summary>
public sealed class ImageFit : Component
{
    /// <summary>The image to scale; null for the one on the same object.</summary>
    [Cloned] internal Picture? _image;

    protected override void OnStarted()
    {
        var image = _image.OrNull() ?? Object.Get<Picture>();
        if (image?.Sprite?.Size is not { X: > 0, Y: > 0 } picture) return;
        var view = image.Transform.Size;
        image.Transform.Size = picture * Math.Max(view.X / picture.X, view.Y / picture.Y);
    }
}
