using Tallowmere.UI.Elements;

namespace Tallowmere.UI.Popups;

/// <summary>The title. It shows how far loading is, then offers to play.</summary>
public class LoadingController : Dialog
{
    protected override bool OnInit() => true;
}
