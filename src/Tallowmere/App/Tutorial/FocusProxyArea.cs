using Vessel;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.App.Tutorial;

/// <summary>
/// Covers the highlighted element and forwards all touches to it, so that it behaves as if it were not covered. Then raises its own events for
/// the focus.
/// </summary>
public sealed class FocusProxyArea : Component,
    IDragBegin, IDragMove, IDragEnd, IPointerClick, IPointerDown, IPointerUp, IPointerEnter, IPointerExit
{
    public ClickEvent Clicked = new();
    public ClickEvent Pressed = new();

    FocusElement? focusElement;   // the highlighted element
    FocusElement? held;           // the element that was pressed; it is also released, even if another one is highlighted by then
    FocusElement? hovered;        // the element that the pointer has entered

    public void SetupFocusElement(FocusElement element, bool registerOnPointerDown)
    {
        Object.SetActive(true);
        element.RegisterOnPointerDown = registerOnPointerDown;
        focusElement = element;
    }

    public void OnPointerDown(PointerEvent e)
    {
        held = focusElement;
        Forward<IPointerDown>(held, e, static (target, e) => target.OnPointerDown(e));
        Pressed.Raise();
    }

    public void OnPointerClick(PointerEvent e)
    {
        Forward<IPointerClick>(held, e, static (target, e) => target.OnPointerClick(e));
        if (held == focusElement) Clicked.Raise();   // a touch that began on the previous element does not count
    }

    public void OnPointerUp(PointerEvent e) => Forward<IPointerUp>(held, e, static (target, e) => target.OnPointerUp(e));

    public void OnDragBegin(PointerEvent e) => Forward<IDragBegin>(held, e, static (target, e) => target.OnDragBegin(e));

    public void OnDragMove(PointerEvent e) => Forward<IDragMove>(held, e, static (target, e) => target.OnDragMove(e));

    public void OnDragEnd(PointerEvent e) => Forward<IDragEnd>(held, e, static (target, e) => target.OnDragEnd(e));

    public void OnPointerEnter(PointerEvent e)
    {
        hovered = focusElement;
        Forward<IPointerEnter>(hovered, e, static (target, e) => target.OnPointerEnter(e));
    }

    public void OnPointerExit(PointerEvent e) => Forward<IPointerExit>(hovered, e, static (target, e) => target.OnPointerExit(e));

    static void Forward<T>(FocusElement? element, PointerEvent e, Action<T, PointerEvent> call) where T : class
    {
        if (!element.Exists()) return;
        var components = element.Object.Components;
        for (var i = 0; i < components.Count; i++)
            if (components[i] is T target) call(target, e);
    }
}
