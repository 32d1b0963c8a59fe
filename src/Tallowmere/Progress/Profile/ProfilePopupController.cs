using Tallowmere.UI.Elements;

namespace Tallowmere.Progress.Profile;

/// <summary>Shows a player's name and face.</summary>
public abstract class ProfilePopupController : Popup
{
    public abstract void Open(PlayerProfile profile);
}
