using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Profile;

/// <summary>Shows the face that a player has chosen.</summary>
public sealed class ProfileIconController : Component
{
    [Cloned] internal Picture? _icon;

    /// <summary>Stands in for a face that the game does not have: others may name any. Without it nothing is shown.</summary>
    [Cloned] internal Sprite? _stranger;

    public void Setup(PlayerProfile profile) => Setup(profile.PlayerIconPath);

    public void Setup(string? iconPath)
    {
        if (!_icon.Exists()) return;
        var face = (string.IsNullOrEmpty(iconPath) ? null : Content.Sprite(iconPath)) ?? _stranger;
        _icon.Sprite = face;
        _icon.Object.SetActive(face is not null);
    }
}
