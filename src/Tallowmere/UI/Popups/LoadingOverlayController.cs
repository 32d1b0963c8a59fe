using Tallowmere.UI.Elements;

namespace Tallowmere.UI.Popups;

/// <summary>Covers everything while the game is busy with something that the player asked for.</summary>
public class LoadingOverlayController : Popup
{
    protected override bool OnInit() => true;
}
