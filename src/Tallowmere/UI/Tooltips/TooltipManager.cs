using Tallowmere.App;
using Vessel;

namespace Tallowmere.UI.Tooltips;

public enum TooltipType { Invalid, MasterTooltip, ItemTooltip, ScriptableTooltip, DooberTooltip }

/// <summary>Where a tooltip of the tutorial stands.</summary>
public enum TooltipLocation { Center, BottomCenter, TopCenter }

/// <summary>Opens small boxes that explain things, and uses them again.</summary>
public class TooltipManager : BaseManager
{
    public BaseTooltipController? OpenTooltip(TooltipType type, TooltipSettings settings) => throw new NotImplementedException();

    public void Close(BaseTooltipController? tooltip) => throw new NotImplementedException();

    public SceneObject? GetFtueAnchor(TooltipLocation location) => throw new NotImplementedException();
}
