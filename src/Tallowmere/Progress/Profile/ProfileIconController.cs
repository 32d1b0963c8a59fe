using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Profile;

/// <summary>Shows the picture of a player.</summary>
public sealed class ProfileIconController : Component
{
    [Cloned] internal Picture? _icon;

    /// <summary>Replaces pictures that the game does not contain, as other players' profiles can name any. Null to show nothing in that case.</summary>
    [Cloned] internal Sprite? _placeholder;

    public void Setup(PlayerProfile profile) => Setup(profile.PlayerIconPath);

    public void Setup(string? iconPath)
    {
        if (!_icon.Exists()) return;
        var face = (string.IsNullOrEmpty(iconPath) ? null : Content.Sprite(iconPath)) ?? _placeholder;
        _icon.Sprite = face;
        _icon.Object.SetActive(face is not null);
    }
}
