using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>An element on the screen that a tutorial can highlight. It is registered under its id while it is open.</summary>
public class FocusElement : UIElement
{
    /// <summary>Stands for the default padding.</summary>
    public static readonly Vector2 INVALID_SPOTLIGHT_PADDING = new(float.NegativeInfinity);

    /// <summary>The id by which tutorials find the element. Several elements may share one.</summary>
    public string? ElementId;

    /// <summary>The area that is highlighted; null for the whole object.</summary>
    public Transform? RectTransform;

    /// <summary>Whether touches only affect the element. If false, a touch also ends the focus.</summary>
    public bool ForwardTouchEvents = true;

    /// <summary>How much larger the highlight is than the element, if that differs from the default.</summary>
    public Vector2 OverrideSpotlightPadding = INVALID_SPOTLIGHT_PADDING;

    /// <summary>The length of the element's pointed ends as a share of its height; 0 for round corners.</summary>
    public float PointedEnds;

    /// <summary>Whether a touch already counts when the finger is put down, not only when it is lifted.</summary>
    public bool RegisterOnPointerDown;

    FocusProxy? focusProxy;
    Vector3 lastPosition;
    Vector2 lastSize;

    /// <summary>Whether the player can end the focus by using the element.</summary>
    public virtual bool EndsByTouch => !ForwardTouchEvents;

    protected bool IsInFocus => focusProxy is not null;

    public Transform Area => RectTransform.OrNull() ?? Transform;

    FocusElementManager Manager => _appManager.FocusElementManager;

    public virtual void OnFocusStart(FocusProxy proxy) => (focusProxy, lastPosition, lastSize) = (proxy, Area.Position, Area.Size);

    public void OnFocusEnd() => focusProxy = null;

    protected void EndFocus() => focusProxy?.OnFocus();

    protected override bool OnInit() => true;

    protected override void OnAfterOpen()
    {
        if (HasId()) Manager.Register(ElementId!, this);
    }

    /// <summary>Moves the highlight when the element has moved or changed its size.</summary>
    protected override void OnShown()
    {
        if (focusProxy is not null && (Area.Position != lastPosition || Area.Size != lastSize)) focusProxy.SizeAndPosition();
    }

    protected override void OnBeforeClose()
    {
        if (HasId()) Manager.UnRegister(ElementId!, this);
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        if (!string.IsNullOrEmpty(ElementId)) Manager.UnRegister(ElementId, this);
    }

    bool HasId()
    {
        if (!string.IsNullOrEmpty(ElementId)) return true;
        Log<FocusElement>.Error("empty ElementId for focus element {0}", Object.Name);
        return false;
    }
}
