using System.Numerics;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.UI.Tooltips;

public enum TooltipType { Invalid, MasterTooltip, ItemTooltip, ScriptableTooltip, DooberTooltip }

/// <summary>The side of an object at which a tooltip is shown. The second word, if any, is the corner towards which it is shifted.</summary>
public enum TooltipAlignment { Top, TopLeft, TopRight, Bottom, BottomLeft, BottomRight, Left, LeftTop, LeftBottom, Right, RightTop, RightBottom }

/// <summary>The distance between a tooltip and its object, for each side at which it can be shown.</summary>
public record struct TooltipOffset(float Above, float Below, float Left, float Right);

/// <summary>The content and the anchor of a tooltip. Callers may keep the settings and use them again.</summary>
[Cloned]
public class TooltipSettings : UIElementParams
{
    /// <summary>The tooltip that was opened with these settings, and its type. Null after the tooltip was closed.</summary>
    public BaseTooltipController? Tooltip;
    public TooltipType TooltipType;

    /// <summary>The content path of the icon, for tooltips that have one.</summary>
    public string? IconPath;

    /// <summary>The object at which the tooltip is shown; null for the position at which the tooltip was last.</summary>
    public SceneObject? Anchor;

    public bool ShowCaret = true;

    /// <summary>Whether to close the tooltip that was opened before this one.</summary>
    public bool CloseOnOtherTooltipOpened = true;

    // ---- Preferences for position and closing. Tooltips that decide these themselves ignore them. ----

    public Vector3? AnchorPosition;
    public TooltipOffset Offset;
    public List<TooltipAlignment> PreferredAlignments = [], ExcludedAlignments = [];
    public Action? CloseCallback;
    public bool IsWorldAnchor;
    public Transform? WorldAnchor;
    public bool LiveUpdatePosition;
    public bool CloseOnAnchorMovement;
    public bool KeepOnTapOutside;

    public void Setup(BaseTooltipController tooltip, TooltipType type) => (Tooltip, TooltipType) = (tooltip, type);

    /// <summary>Resets the values of the last use, so that the settings can be used again.</summary>
    public virtual void ResetRuntimeSettings()
    {
        (CloseCallback, Tooltip, TooltipType) = (null, null, TooltipType.Invalid);
        (HeaderText, BodyText) = (null, null);
    }
}

/// <summary>The settings of tooltips that explain items.</summary>
public class ItemTooltipSettings : TooltipSettings
{
    public override void ResetRuntimeSettings()
    {
        base.ResetRuntimeSettings();
        (KeepOnTapOutside, ShowCaret) = (true, false);
    }
}

/// <summary>The settings of tooltips of the tutorial, which its script closes.</summary>
public class ScriptableTooltipSettings : TooltipSettings
{
    public override void ResetRuntimeSettings()
    {
        base.ResetRuntimeSettings();
        (KeepOnTapOutside, ShowCaret) = (true, false);
    }
}
