using Vessel;

namespace Tallowmere.UI.Tooltips;

/// <summary>A small box that explains something.</summary>
public abstract class BaseTooltipController : Component;
