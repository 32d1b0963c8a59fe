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

/// <summary>Parts of the head-up display that a screen wants to see. Left and right go together.</summary>
[Flags]
public enum HudVisibilityOptions { Top = 1, Left = 2, Right = 2, Bottom = 4 }

/// <summary>What whoever opens an element tells it.</summary>
public class UIElementParams
{
    public string? ContextId;
    public CloseTransition CloseTransitionType;
    public OpenTransition OpenTransitionType;
    public string? HeaderText;
    public string? BodyText;
    public float PreferredZ;
}

/// <summary>
/// A screen, a popup or a part of one: set up once, then opened and closed any number of times. An open element is open
/// at once, while it still comes in; a closing one stays open until it has gone, and closes exactly once.
/// </summary>
public abstract class UIElement : Component
{
    public enum OpenState { Closed, Opening, Open, Closing }

    internal const HudVisibilityOptions WholeHud = HudVisibilityOptions.Top | HudVisibilityOptions.Left | HudVisibilityOptions.Bottom;

    /// <summary>Scene objects that may do without a canvas group, though nothing is above them.</summary>
    static readonly HashSet<string> ignoreCanvasGroupCheckList = ["DefaultDooberRecipient"];

    /// <summary>What pops when the element comes in that way.</summary>
    public Transform? DialogContainer;
    public CanvasGroup? CanvasGroup;
    public UIScrim? Scrim;
    public bool DestroyOnClose;
    public CloseTransition CloseType;
    public OpenTransition OpenType;

    /// <summary>How long it takes to fade in, if it comes that way.</summary>
    public float FadeInSeconds = 1;

    public bool IgnoreHudVisibility;

    /// <summary>Whether it opens together with the element that it is a part of.</summary>
    public bool ChildAutoOpen = true;
    public bool IsAutoPop;
    public HudVisibilityOptions HudVisibility = WholeHud;
    public List<FocusElement> FocusElements = [];

    readonly List<UIElement> childElements = new(4);
    protected AppManager _appManager = AppManager.singleton;   // callbacks such as OnEnabled come before Init
    protected UIElement? _parent;
    protected UIElementParams? _uiElementParams;
    OpenState openState;
    Action? onCloseCallback, onOpenCallback;
    UIStack stack;
    Vector2? home;   // its own place, while it slides
    bool canUpdate;

    public bool IsInitialized { get; private set; }
    public bool IsValid => IsInitialized && _appManager.IsValid;
    public bool IsOpen => openState == OpenState.Open;

    /// <summary>Whether it is on its way out, and open until it has gone.</summary>
    public bool IsLeaving { get; private set; }

    public UIManager UI => _appManager.UIManager;

    /// <summary>What moves it just now, in or out.</summary>
    public Tween? CurrentElementTweener { get; private set; }

    public virtual bool CanOpen => openState is OpenState.Closed or OpenState.Closing;
    public virtual bool CanClose => openState is OpenState.Opening or OpenState.Open;

    // ---- For each kind of element ----

    /// <summary>Sets the element up, and tells whether that went well.</summary>
    protected abstract bool OnInit();
    protected virtual void OnSubscribe() { }
    protected virtual void OnUnsubscribe() { }
    protected virtual void OnBeforeOpen() { }
    protected virtual void OnAfterOpen() { }

    /// <summary>Every frame while it is open.</summary>
    protected virtual void OnShown() { }
    protected virtual void OnPreClose() { }
    protected virtual void OnBeforeClose() { }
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

    /// <param name="parent">What it is put under; null to stay where it is.</param>
    /// <param name="uiElementParams">What it is told.</param>
    /// <param name="onCloseCallback">Called once, when it has closed.</param>
    /// <param name="onOpenCallback">Called once, when it is open.</param>
    /// <param name="openChildren">Whether its parts open with it.</param>
    /// <param name="stack">The stack that it joins while it is open.</param>
    public bool Open(Transform? parent = null, UIElementParams? uiElementParams = null, Action? onCloseCallback = null, Action? onOpenCallback = null,
        bool openChildren = true, UIStack stack = UIStack.Default)
    {
        _uiElementParams = uiElementParams;
        if (!CanOpen) return false;
        UI.PushToStack(this.stack = stack, this);
        (this.onCloseCallback, this.onOpenCallback) = (onCloseCallback, onOpenCallback);
        if (parent is not null) Transform.SetParent(parent, keepPlace: false);

        // Whatever an earlier way out has left, before anything of it is seen.
        if (CanvasGroup.Exists()) (CanvasGroup.Alpha, CanvasGroup.Interactable) = (1, true);
        Object.SetActive(true);
        Scrim?.Show();
        ComeIn();
        (canUpdate, IsLeaving, openState) = (true, false, OpenState.Opening);

        if (openChildren)
            foreach (var child in childElements)
                if (child.ChildAutoOpen) child.OpenWithWhole();
        foreach (var element in FocusElements)
            if (!element.IsOpen || element.IsLeaving) element.OpenWithWhole();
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

    /// <summary>A part that is still on its way out has to be gone first, or it would be missing when it has left.</summary>
    void OpenWithWhole()
    {
        if (IsLeaving && !IsDestroyed) FinishClose();
        if (!IsDestroyed && !Object.IsDoomed) Open();
    }

    void ComeIn()
    {
        switch (OpenType)
        {
            case OpenTransition.FADE_IN when CanvasGroup.Exists():
                CanvasGroup.Alpha = 0;
                Play(CanvasGroup.FadeTo(1, FadeInSeconds));
                break;
            case OpenTransition.SLIDE_FROM_BOTTOM:
                var place = Slider.AnchoredPosition;
                home = place;
                Slider.AnchoredPosition = Below(place);
                Play(SlideTo(place)).Ease(Ease.InOutCubic).OnComplete(() => home = null);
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
        if (IsLeaving)
        {
            if (closeType == CloseTransition.NONE) FinishClose();
            return;
        }
        IsLeaving = true;
        OnPreClose();
        if (this is Popup && AppManager.IsDataServiceAvailable) AppManager.data.countCall(StatsCommon.Journey, "close_popup", Object.Name);
        UI.PopFromStack(stack, this);
        if (closeType != CloseTransition.NONE) Scrim?.Hide();
        switch (closeType)
        {
            case CloseTransition.SLIDE_TO_BOTTOM:
                home ??= Slider.AnchoredPosition;
                Play(SlideTo(Below(home.Value))).OnComplete(FinishClose);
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
        StopMoving();
        if (home is { } place) (Slider.AnchoredPosition, home) = (place, null);
        // The transitions of parts that go with this object would never end.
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

    /// <summary>What goes without being closed must not be told of anything any more.</summary>
    protected override void OnDestroyed()
    {
        if (openState != OpenState.Closed) OnUnsubscribe();
    }

    protected sealed override void OnUpdate()
    {
        if (canUpdate) OnShown();
    }

    Transform Slider => CanvasGroup.OrNull()?.Transform ?? Transform;

    Tween SlideTo(Vector2 place)
    {
        var from = Slider.AnchoredPosition;
        return Tweens.Number(Slider, 0, 1, .75f, t => Slider.AnchoredPosition = place + InWholePixels(Vector2.Lerp(from, place, t) - place));

        Vector2 InWholePixels(Vector2 units) => Camera.Showing(Object) is { } camera ? camera.InWholePixels(units / Camera.CanvasUnits) * Camera.CanvasUnits : units;
    }

    Vector2 Below(Vector2 place) => place - new Vector2(0, Slider.Size.Y);

    /// <summary>Of two ways in or out the later one holds.</summary>
    Tween Play(Tween tween)
    {
        StopMoving();
        return CurrentElementTweener = tween.OnComplete(() => CurrentElementTweener = null);
    }

    void StopMoving()
    {
        var tween = CurrentElementTweener;
        CurrentElementTweener = null;
        // After half a pop the box would keep the size of that moment.
        if (tween?.Target is Transform box && box == DialogContainer) tween.Complete();
        else tween?.Kill();
    }

    /// <summary>Forgets the callback first: it may open the element again, with another one.</summary>
    internal static void CallOnce(ref Action? callback)
    {
        var call = callback;
        callback = null;
        call?.Invoke();
    }

    void Raise(SystemEventType what) => _appManager.SystemEventManager.RaiseEvent(what, this);
}

/// <summary>A screen.</summary>
public abstract class Dialog : UIElement
{
    public bool Open(UIElementParams? elementParams = null, Action? onCloseCallback = null, bool openChildren = true, UIStack stack = UIStack.Dialog) =>
        Open(UI.ScreenViewport, elementParams, onCloseCallback, null, openChildren, stack);
}

/// <summary>Something that lies over a screen and wants an answer.</summary>
public abstract class Popup : UIElement
{
    double restsUntil;

    /// <summary>Whether a press may still be meant for what was here a moment ago.</summary>
    protected bool Rests => Scene.Clock.RealTime < restsUntil;

    /// <summary>Begins such a moment: the second of two quick presses must not hit what has just come.</summary>
    protected void Rest() => restsUntil = Scene.Clock.RealTime + Theme.Slow;

    public bool Open(UIElementParams? elementParams = null, Action? onCloseCallback = null, Action? onOpenCallback = null, bool openChildren = true, UIStack stack = UIStack.Popup) =>
        Open(UI.ModalViewport, elementParams, onCloseCallback, onOpenCallback, openChildren, stack);
}
