using Tallowmere.UI.Elements;

namespace Tallowmere.UI.Tooltips;

/// <summary>What a tooltip shows, and where.</summary>
public class TooltipSettings : UIElementParams;
