using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Profile;

/// <summary>Shows the face that a player has chosen.</summary>
public sealed class ProfileIconController : Component
{
    [Cloned] internal Picture? _icon;

    public void Setup(PlayerProfile profile) => Setup(profile.PlayerIconPath);

    /// <summary>Nothing is shown for a picture that the game does not have: others may name any.</summary>
    public void Setup(string? iconPath)
    {
        if (!_icon.Exists()) return;
        var face = string.IsNullOrEmpty(iconPath) ? null : Content.Sprite(iconPath);
        _icon.Sprite = face;
        _icon.Object.SetActive(face is not null);
    }
}
