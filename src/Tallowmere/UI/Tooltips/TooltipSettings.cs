using System.Numerics;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.UI.Tooltips;

public enum TooltipType { Invalid, MasterTooltip, ItemTooltip, ScriptableTooltip, DooberTooltip }

/// <summary>Sides of a thing at which a tooltip can stand; the second word says towards which corner it leans.</summary>
public enum TooltipAlignment { Top, TopLeft, TopRight, Bottom, BottomLeft, BottomRight, Left, LeftTop, LeftBottom, Right, RightTop, RightBottom }

/// <summary>Distances from a thing, by the side at which the tooltip stands.</summary>
public record struct TooltipOffset(float Above, float Below, float Left, float Right);

/// <summary>What a tooltip shows, and at what. Its owner may keep it and use it again.</summary>
[Cloned]
public class TooltipSettings : UIElementParams
{
    /// <summary>The tooltip that showed these settings last, and its type.</summary>
    public BaseTooltipController? Tooltip;
    public TooltipType TooltipType;

    /// <summary>The picture beside the text, for tooltips that have one.</summary>
    public string? IconPath;

    /// <summary>The tooltip stands at this object. Without one it stands where it stood last.</summary>
    public SceneObject? Anchor;

    public bool ShowCaret = true;

    /// <summary>Of those that want it only the last one stays open.</summary>
    public bool CloseOnOtherTooltipOpened = true;

    // ---- Wishes about its place and its end. Tooltips that choose these for themselves don't ask. ----

    public Vector3? AnchorPosition;
    public TooltipOffset Offset;
    public List<TooltipAlignment> PreferredAlignments = [], ExcludedAlignments = [];
    public Action? CloseCallback;
    public bool IsWorldAnchor;
    public Transform? WorldAnchor;
    public bool LiveUpdatePosition, CloseOnAnchorMovement, KeepOnTapOutside;

    public void Setup(BaseTooltipController tooltip, TooltipType type) => (Tooltip, TooltipType) = (tooltip, type);

    /// <summary>Forgets what one opening has shown, so that the settings can be used for the next.</summary>
    public virtual void ResetRuntimeSettings()
    {
        (CloseCallback, Tooltip, TooltipType) = (null, null, TooltipType.Invalid);
        (HeaderText, BodyText) = (null, null);
    }
}

/// <summary>For the tooltips of things that can be owned.</summary>
public class ItemTooltipSettings : TooltipSettings
{
    public override void ResetRuntimeSettings()
    {
        base.ResetRuntimeSettings();
        (KeepOnTapOutside, ShowCaret) = (true, false);
    }
}

/// <summary>For the tooltips of the tutorial, which their script closes.</summary>
public class ScriptableTooltipSettings : TooltipSettings
{
    public override void ResetRuntimeSettings()
    {
        base.ResetRuntimeSettings();
        (KeepOnTapOutside, ShowCaret) = (true, false);
    }
}
