using Tallowmere.UI.Elements;

namespace Tallowmere.UI.Popups;

/// <summary>Covers the screen while the player has to wait for something, and blocks all input.</summary>
public class LoadingOverlayController : Popup
{
    protected override bool OnInit() => true;
}
