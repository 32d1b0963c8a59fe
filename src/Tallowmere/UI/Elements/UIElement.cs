using System.Numerics;
using Quarro.Core.QLogger;
using Tallowmere.App;
using Tallowmere.App.Events;
using Tallowmere.App.Kit;
using Tallowmere.App.Tutorial;
using Vessel;
using Vessel.Drawing;
using Vessel.Motion;

namespace Tallowmere.UI.Elements;

public enum OpenTransition { NONE, FADE_IN, SLIDE_FROM_BOTTOM, POP_IN }

public enum CloseTransition { NONE, FADE_OUT, SLIDE_TO_BOTTOM }

/// <summary>The parts of the head-up display that a screen allows beside it. Left and right share one flag.</summary>
[Flags]
public enum HudVisibilityOptions { Top = 1, Left = 2, Right = 2, Bottom = 4 }

/// <summary>The arguments that are passed to an element when it is opened.</summary>
public class UIElementParams
{
    public string? ContextId;
    public CloseTransition CloseTransitionType;
    public OpenTransition OpenTransitionType;
    public string? HeaderText;
    public string? BodyText;
    /// <summary>The depth (z) of a screen on its layer.</summary>
    public float PreferredZ;
}

/// <summary>
/// A screen, a popup or a part of one: initialised once, then opened and closed any number of times. It counts as open from the start
/// of its opening animation to the end of its closing animation.
/// </summary>
public abstract class UIElement : Component
{
    public enum OpenState { Closed, Opening, Open, Closing }

    internal const HudVisibilityOptions WholeHud = HudVisibilityOptions.Top | HudVisibilityOptions.Left | HudVisibilityOptions.Bottom;

    /// <summary>The names of objects that need no canvas group although they have no parent element.</summary>
    static readonly HashSet<string> ignoreCanvasGroupCheckList = ["DefaultDooberRecipient"];

    /// <summary>The object that <see cref="OpenTransition.POP_IN"/> animates.</summary>
    public Transform? DialogContainer;
    public CanvasGroup? CanvasGroup;
    public UIScrim? Scrim;
    public bool DestroyOnClose;
    public CloseTransition CloseType;
    public OpenTransition OpenType;

    /// <summary>The duration of <see cref="OpenTransition.FADE_IN"/>.</summary>
    public float FadeInSeconds = 1;

    /// <summary>Whether the head-up display stays as it is while the element is open.</summary>
    public bool IgnoreHudVisibility;

    /// <summary>Whether the element opens together with its parent element.</summary>
    public bool ChildAutoOpen = true;
    /// <summary>Whether the game opens the element without a request of the player. Tutorials and stories close for it.</summary>
    public bool IsAutoPop;
    public HudVisibilityOptions HudVisibility = WholeHud;
    /// <summary>Elements that tutorials can highlight. They open together with this one.</summary>
    public List<FocusElement> FocusElements = [];

    readonly List<UIElement> childElements = new(4);
    protected AppManager _appManager = AppManager.singleton;   // set here because callbacks such as OnEnabled run before Init
    protected UIElement? _parent;
    protected UIElementParams? _uiElementParams;
    OpenState openState;
    Action? onCloseCallback, onOpenCallback;
    UIStack stack;
    Vector2? restingPosition;   // the position to restore after a slide; null when none is running
    bool canUpdate;

    public bool IsInitialized { get; private set; }
    public bool IsValid => IsInitialized && _appManager.IsValid;
    public bool IsOpen => openState == OpenState.Open;

    /// <summary>Whether closing has begun since the element was last opened. <see cref="IsOpen"/> stays true until the closing animation has ended.</summary>
    public bool IsClosing { get; private set; }

    public UIManager UI => _appManager.UIManager;

    /// <summary>The opening or closing animation that is running; null when there is none.</summary>
    public Tween? CurrentElementTweener { get; private set; }

    public virtual bool CanOpen => openState is OpenState.Closed or OpenState.Closing;
    public virtual bool CanClose => openState is OpenState.Opening or OpenState.Open;

    // ---- Overridden by each kind of element ----

    /// <summary>Initialises the element. Returns false if that failed.</summary>
    protected abstract bool OnInit();
    /// <summary>Called at each opening, to subscribe to events. <see cref="OnUnsubscribe"/> is called first, and again when the element closes.</summary>
    protected virtual void OnSubscribe() { }
    protected virtual void OnUnsubscribe() { }
    /// <summary>Called at each opening, when the object is active but <see cref="IsOpen"/> is still false.</summary>
    protected virtual void OnBeforeOpen() { }
    /// <summary>Called when the element is open. Its opening animation may still be running.</summary>
    protected virtual void OnAfterOpen() { }

    /// <summary>Called in every frame while the element is open.</summary>
    protected virtual void OnShown() { }
    /// <summary>Called when closing begins, before the closing animation.</summary>
    protected virtual void OnPreClose() { }
    /// <summary>Called after the closing animation.</summary>
    protected virtual void OnBeforeClose() { }
    /// <summary>Called when the element counts as closed, before its object is deactivated.</summary>
    protected virtual void OnAfterClose() { }
    public virtual void OnScrimClicked() => Close();
    public virtual void OnBackClicked() => Close();
    public virtual void OnCloseClicked() => Close();
    public virtual HudVisibilityOptions GetHudVisibilityOptions() => HudVisibility;

    // ---- Set-up ----

    public bool Init(AppManager appManager, UIElement? parent = null)
    {
        (_appManager, _parent) = (appManager, parent);
        Scrim?.Init(appManager, OnScrimClicked, isPersistent: !DestroyOnClose);
        CanvasGroup ??= Object.Get<CanvasGroup>();
        if (CanvasGroup is null && parent is null && !ignoreCanvasGroupCheckList.Contains(Object.Name))
        {
            Log<UIElement>.Error($"{Object.Name} does not have a CanvasGroup defined!");
            return false;
        }
        childElements.Clear();
        foreach (var child in Object.GetAllBelow<UIElement>())
        {
            if (child.Object == Object) continue;
            if (!child.Init(appManager, this))
            {
                Log<UIElement>.Error($"Failed to initialize child uiElements {child.Object.Name} on uiElement {Object.Name}");
                return false;
            }
            childElements.Add(child);
        }
        Object.SetActive(false);
        return IsInitialized = OnInit();
    }

    public void ToggleInteractable(bool interactable)
    {
        if (CanvasGroup.Exists()) CanvasGroup.Interactable = interactable;
    }

    // ---- Opening ----

    /// <param name="parent">The new parent of the element; null to keep the current one.</param>
    /// <param name="uiElementParams">The arguments for the element.</param>
    /// <param name="onCloseCallback">Called once, when the element has closed.</param>
    /// <param name="onOpenCallback">Called once, when the element is open, before its opening animation has ended.</param>
    /// <param name="openChildren">Whether child elements with <see cref="ChildAutoOpen"/> open, too.</param>
    /// <param name="stack">The stack in which the element is listed while it is open.</param>
    public bool Open(Transform? parent = null, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action? onOpenCallback = null,
        bool openChildren = true, UIStack stack = UIStack.Default)
    {
        _uiElementParams = uiElementParams;
        if (!CanOpen) return false;
        UI.PushToStack(this.stack = stack, this);
        (this.onCloseCallback, this.onOpenCallback) = (onCloseCallback, onOpenCallback);
        if (parent is not null) Transform.SetParent(parent, keepPlace: false);

        // Undo what an earlier closing animation has changed, before the object becomes visible.
        if (CanvasGroup.Exists()) (CanvasGroup.Alpha, CanvasGroup.Interactable) = (1, true);
        Object.SetActive(true);
        Scrim?.Show();
        PlayOpenTransition();
        (canUpdate, IsClosing, openState) = (true, false, OpenState.Opening);

        if (openChildren)
            foreach (var child in childElements)
                if (child.ChildAutoOpen) child.OpenWithParent();
        foreach (var element in FocusElements)
            if (!element.IsOpen || element.IsClosing) element.OpenWithParent();
        OnBeforeOpen();
        Raise(SystemEventType.OnUiElementOpen);
        OnUnsubscribe();
        OnSubscribe();

        openState = OpenState.Open;
        ToggleInteractable(true);
        OnAfterOpen();
        CallOnce(ref this.onOpenCallback);
        Raise(SystemEventType.OnUiElementOpened);
        return true;
    }

    /// <summary>Opens a child element together with its parent. Ends a closing animation that is still running, because it would hide the child afterwards.</summary>
    void OpenWithParent()
    {
        if (IsClosing && !IsDestroyed) FinishClose();
        if (!IsDestroyed && !Object.IsDoomed) Open();
    }

    void PlayOpenTransition()
    {
        switch (OpenType)
        {
            case OpenTransition.FADE_IN when CanvasGroup.Exists():
                CanvasGroup.Alpha = 0;
                Play(CanvasGroup.FadeTo(1, FadeInSeconds));
                break;
            case OpenTransition.SLIDE_FROM_BOTTOM:
                var place = SlidingPart.AnchoredPosition;
                restingPosition = place;
                SlidingPart.AnchoredPosition = Below(place);
                Play(SlideTo(place)).Ease(Ease.InOutCubic).OnComplete(() => restingPosition = null);
                break;
            case OpenTransition.POP_IN when DialogContainer is null:
                Log<UIElement>.Error($"{Object.Name} does not have a DialogContainer defined!");
                break;
            case OpenTransition.POP_IN:
                Play(DialogContainer.PunchScale(new(.2f), 1));
                break;
        }
    }

    // ---- Closing ----

    public void Close() => CloseInternal(CloseType);

    public void CloseImmediate() => CloseInternal(CloseTransition.NONE);

    protected void CloseInternal(CloseTransition closeType)
    {
        if (!CanClose) return;
        if (IsClosing)
        {
            if (closeType == CloseTransition.NONE) FinishClose();
            return;
        }
        IsClosing = true;
        OnPreClose();
        if (this is Popup && AppManager.IsDataServiceAvailable) AppManager.data.countCall(StatsCommon.Journey, "close_popup", Object.Name);
        UI.PopFromStack(stack, this);
        if (closeType != CloseTransition.NONE) Scrim?.Hide();
        switch (closeType)
        {
            case CloseTransition.SLIDE_TO_BOTTOM:
                restingPosition ??= SlidingPart.AnchoredPosition;
                Play(SlideTo(Below(restingPosition.Value))).OnComplete(FinishClose);
                break;
            case CloseTransition.FADE_OUT when CanvasGroup.Exists():
                Play(CanvasGroup.FadeTo(0, .5f)).OnComplete(FinishClose);
                break;
            default: FinishClose(); break;
        }
    }

    void FinishClose()
    {
        if (openState is OpenState.Closing or OpenState.Closed) return;
        openState = OpenState.Closing;
        ToggleInteractable(false);
        canUpdate = false;
        OnUnsubscribe();
        StopTransition();
        if (restingPosition is { } place) (SlidingPart.AnchoredPosition, restingPosition) = (place, null);
        // Children that are destroyed with this object close without an animation, which would never end.
        foreach (var child in childElements) child.CloseInternal(DestroyOnClose ? CloseTransition.NONE : child.CloseType);
        OnBeforeClose();
        Raise(SystemEventType.OnUiElementClose);
        openState = OpenState.Closed;
        OnAfterClose();
        Object.SetActive(false);
        _uiElementParams = null;
        CallOnce(ref onCloseCallback);
        if (DestroyOnClose) Object.Destroy();
        Raise(SystemEventType.OnUiElementClosed);
    }

    /// <summary>Unsubscribes an element that was destroyed while it was open, so that it receives no more events.</summary>
    protected override void OnDestroyed()
    {
        if (openState != OpenState.Closed) OnUnsubscribe();
    }

    protected sealed override void OnUpdate()
    {
        if (canUpdate) OnShown();
    }

    Transform SlidingPart => CanvasGroup.OrNull()?.Transform ?? Transform;

    Tween SlideTo(Vector2 place)
    {
        var from = SlidingPart.AnchoredPosition;
        return Tweens.Number(SlidingPart, 0, 1, .75f, t => SlidingPart.AnchoredPosition = place + InWholePixels(Vector2.Lerp(from, place, t) - place));

        Vector2 InWholePixels(Vector2 units) => Camera.Showing(Object) is { } camera ? camera.InWholePixels(units / Camera.CanvasUnits) * Camera.CanvasUnits : units;
    }

    Vector2 Below(Vector2 place) => place - new Vector2(0, SlidingPart.Size.Y);

    /// <summary>Starts an opening or closing animation, and stops the one that is running.</summary>
    Tween Play(Tween tween)
    {
        StopTransition();
        return CurrentElementTweener = tween.OnComplete(() => CurrentElementTweener = null);
    }

    void StopTransition()
    {
        var tween = CurrentElementTweener;
        CurrentElementTweener = null;
        // If killed, POP_IN would leave the container at its current scale.
        if (tween?.Target is Transform box && box == DialogContainer) tween.Complete();
        else tween?.Kill();
    }

    /// <summary>Calls a callback once. The field is cleared first, because the callback may open the element again and set a new one.</summary>
    internal static void CallOnce(ref Action? callback)
    {
        var call = callback;
        callback = null;
        call?.Invoke();
    }

    void Raise(SystemEventType what) => _appManager.SystemEventManager.RaiseEvent(what, this);
}

/// <summary>A screen, which is opened on the layer below popups.</summary>
public abstract class Dialog : UIElement
{
    public bool Open(UIElementParams? elementParams = null, Action? onCloseCallback = null, bool openChildren = true, UIStack stack = UIStack.Dialog) =>
        Open(UI.ScreenViewport, elementParams, onCloseCallback, null, openChildren, stack);
}

/// <summary>An element above a screen, usually one that the player has to answer.</summary>
public abstract class Popup : UIElement
{
    double ignoresPressesUntil;

    /// <summary>Whether presses are to be ignored for a moment, because they may be meant for what was shown before.</summary>
    protected bool IgnoresPresses => Scene.Clock.RealTime < ignoresPressesUntil;

    /// <summary>Makes <see cref="IgnoresPresses"/> true for half a second, so that the second of two quick presses does not hit a button that has just appeared.</summary>
    protected void IgnorePressesBriefly() => ignoresPressesUntil = Scene.Clock.RealTime + Theme.Slow;

    public bool Open(UIElementParams? elementParams = null, Action? onCloseCallback = null, Action? onOpenCallback = null, bool openChildren = true, UIStack stack = UIStack.Popup) =>
        Open(UI.ModalViewport, elementParams, onCloseCallback, onOpenCallback, openChildren, stack);
}
