using Tallowmere.UI.Elements;

namespace Tallowmere.UI.Popups;

public class SimpleMessageModalController : Popup
{
    protected override bool OnInit() => true;
}
