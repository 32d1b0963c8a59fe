using Tallowmere.UI.Elements;

namespace Tallowmere.App.Tutorial;

/// <summary>Something on the screen that the player can be pointed at.</summary>
public class FocusElement : UIElement
{
    /// <summary>Several elements may share one.</summary>
    public string? ElementId;

    protected override bool OnInit() => true;
}
