using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.UI.Tooltips;

/// <summary>What a tooltip shows, and where.</summary>
public class TooltipSettings : UIElementParams
{
    /// <summary>The tooltip stands at this object.</summary>
    public SceneObject? Anchor;

    /// <summary>Forgets what one opening has shown, so that the settings can be used for the next.</summary>
    public virtual void ResetRuntimeSettings() => (HeaderText, BodyText) = (null, null);
}

/// <summary>For the tooltips of the tutorial, which their script closes.</summary>
public class ScriptableTooltipSettings : TooltipSettings;
