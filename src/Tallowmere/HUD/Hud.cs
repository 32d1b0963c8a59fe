using Tallowmere.UI.Elements;

namespace Tallowmere.HUD;

/// <summary>What lies around the screens: purse, portrait, and the buttons that lead elsewhere.</summary>
public abstract class Hud : UIElement
{
    /// <summary>Shows the parts that the open screens want to see, and hides the others.</summary>
    public abstract void SetHudVisibility(HudVisibilityOptions options);
}
