using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Profile;

/// <summary>Shows the face that a player has chosen.</summary>
public sealed class ProfileIconController : Component
{
    [Cloned] internal Picture? _image;

    public void Setup(PlayerProfile profile) => Setup(profile.PlayerIconPath);

    /// <param name="iconPath">Of the picture; without one there is none.</param>
    public void Setup(string? iconPath)
    {
        if (!_image.Exists()) return;
        _image.Sprite = string.IsNullOrEmpty(iconPath) ? null : Content.Sprite(iconPath);
        _image.Enabled = _image.Sprite is not null;
    }
}
