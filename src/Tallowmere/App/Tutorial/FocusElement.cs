using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.UI.Elements;
using Vessel;

namespace Tallowmere.App.Tutorial;

/// <summary>Something on the screen that the player can be pointed at. It is known by its id while it is open.</summary>
public class FocusElement : UIElement
{
    /// <summary>No padding of its own.</summary>
    public static readonly Vector2 INVALID_SPOTLIGHT_PADDING = new(float.NegativeInfinity);

    /// <summary>Several elements may share one.</summary>
    public string? ElementId;

    /// <summary>What the light falls on; the whole object unless set.</summary>
    public Transform? RectTransform;

    /// <summary>A touch is this element's alone. If not, it also ends the focus.</summary>
    public bool ForwardTouchEvents = true;

    /// <summary>How much larger the light is than the element, if not as usual.</summary>
    public Vector2 OverrideSpotlightPadding = INVALID_SPOTLIGHT_PADDING;

    /// <summary>How far its pointed ends reach, as a share of its height; 0 when its corners are round.</summary>
    public float PointedEnds;

    /// <summary>A touch counts when it begins.</summary>
    public bool RegisterOnPointerDown;

    FocusProxy? focusProxy;
    Vector3 lastPosition;
    Vector2 lastSize;

    /// <summary>Whether what the player does with it ends the focus.</summary>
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

    /// <summary>The light follows.</summary>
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
