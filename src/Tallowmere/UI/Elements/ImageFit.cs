using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Lets an image cover the rectangle that it was given, in its own proportions.</summary>
public sealed class ImageFit : Component
{
    /// <summary>The one on the same object if none is set.</summary>
    [Cloned] internal Picture? _image;

    protected override void OnStarted()
    {
        var image = _image.OrNull() ?? Object.Get<Picture>();
        if (image?.Sprite?.Size is not { X: > 0, Y: > 0 } picture) return;
        var view = image.Transform.Size;
        image.Transform.Size = picture * Math.Max(view.X / picture.X, view.Y / picture.Y);
    }
}
