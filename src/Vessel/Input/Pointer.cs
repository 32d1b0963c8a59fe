using System.Numerics;
using Vessel.Drawing;

namespace Vessel.Input;

/// <summary>Turns the pointer's input into events for the objects under it.</summary>
sealed class Pointer(Scene scene)
{
    /// <summary>A press that moves less than this, in canvas units, is still a click.</summary>
    const float DragThreshold = 14;

    /// <summary>The smallest drag threshold, in pixels of a screen with 96 pixels per inch: in a small window, a canvas unit is less than half a pixel.</summary>
    const float LeastDragThreshold = 10;

    /// <summary>A press within this time after a click, at the same place, is the second half of a double click.</summary>
    const double DoubleClickSeconds = .3;

    readonly PointerEvent e = new();
    SceneObject? hovered, pressed, clicked, dragged;
    bool isDown, isDragging;
    (SceneObject? On, Vector2 Place, double Time) lastClick;

    public void MoveTo(Vector2 screen)
    {
        e.Delta = screen - e.Position;
        e.Position = screen;
        if (!isDown || e.Delta == Vector2.Zero) return;
        Look();
        if (!isDragging && dragged.Exists() && DragDistance > Threshold)
        {
            isDragging = true;
            // A drag cancels the press of a button that lies on the dragged object.
            if (clicked != dragged) LetGo();
            e.PassTo<IDragBegin>(dragged, static (target, e) => target.OnDragBegin(e));
        }
        if (isDragging) e.PassTo<IDragMove>(dragged, static (target, e) => target.OnDragMove(e));
    }

    public void Press()
    {
        (isDown, isDragging, e.PressPosition) = (true, false, e.Position);
        Look();
        if (IsMeantForOther(Taker<IPointerClick>(e.Over)))
        {
            dragged = null;
            return;
        }
        // A press outside the text field that has the keyboard focus ends the input.
        if (scene.Input.Keyboard is Component writer && Taker<IKeyboardTarget>(e.Over) != writer.Object) scene.Input.Keyboard = null;
        dragged = Taker<IDragMove>(e.Over);
        if (dragged?.Get<IGliding>() is { IsGliding: true }) return;
        pressed = Taker<IPointerUp>(e.Over);
        clicked = Taker<IPointerClick>(e.Over);
        e.PassTo<IPointerDown>(Taker<IPointerDown>(e.Over), static (target, e) => target.OnPointerDown(e));
    }

    public void Release()
    {
        if (!isDown) return;
        isDown = false;
        Look();
        // An object that is destroyed at the end of this frame gets no second click.
        var click = clicked.Exists() && !clicked.IsDoomed && clicked == Taker<IPointerClick>(e.Over) ? clicked : null;
        LetGo();
        if (click is not null)
        {
            lastClick = (click, e.Position, scene.Clock.RealTime);
            e.PassTo<IPointerClick>(click, static (target, e) => target.OnPointerClick(e));
        }
        EndDrag();
    }

    /// <summary>Ends a press without a click.</summary>
    public void Cancel()
    {
        isDown = false;
        LetGo();
        EndDrag();
    }

    /// <summary>
    /// Whether a press is the second half of a double click whose first half hit another object. What that has opened must not receive the second
    /// half, which could buy or close something.
    /// </summary>
    bool IsMeantForOther(SceneObject? found) => lastClick.On is { } first && found != first && Vector2.Distance(e.Position, lastClick.Place) <= Threshold;

    public void Scroll(Vector2 notches)
    {
        Look();
        e.Scroll = notches;
        e.PassTo<IPointerScroll>(Taker<IPointerScroll>(e.Over), static (target, e) => target.OnScroll(e));
    }

    /// <summary>Updates which object is under the pointer. Called in every frame, since objects also move while the pointer rests.</summary>
    public void Look()
    {
        if (scene.Clock.RealTime - lastClick.Time > DoubleClickSeconds) lastClick = default;
        e.Over = Picker.Find(scene, e.Position);
        var now = Taker<IPointerEnter>(e.Over) ?? Taker<IPointerExit>(e.Over);
        if (now == hovered) return;
        e.PassTo<IPointerExit>(hovered, static (target, e) => target.OnPointerExit(e));
        hovered = now;
        e.PassTo<IPointerEnter>(now, static (target, e) => target.OnPointerEnter(e));
    }

    /// <summary>Ends the press of a control.</summary>
    void LetGo()
    {
        e.PassTo<IPointerUp>(pressed, static (target, e) => target.OnPointerUp(e));
        pressed = clicked = null;
    }

    void EndDrag()
    {
        if (isDragging) e.PassTo<IDragEnd>(dragged, static (target, e) => target.OnDragEnd(e));
        (isDragging, dragged) = (false, null);
    }

    /// <summary>How far the pointer has moved since the press, in pixels. Only directions in which the object can be dragged count.</summary>
    float DragDistance => ((e.Position - e.PressPosition) * (dragged?.Get<IDragDirections>()?.DragDirections ?? Vector2.One)).Length();

    /// <summary>The drag threshold in pixels.</summary>
    float Threshold => Math.Max(
        DragThreshold * (scene.MainCamera?.PixelsPerUnit ?? Camera.CanvasUnits) / Camera.CanvasUnits,
        LeastDragThreshold * (Device.ScreenDpi > 0 ? Device.ScreenDpi / 96 : 1));

    /// <summary>Returns the nearest object, from this one upwards, with an active component of a type; null if there is none.</summary>
    static SceneObject? Taker<T>(SceneObject? from) where T : class
    {
        for (var at = from.OrNull(); at is not null; at = at.Parent)
            for (var i = 0; i < at.Components.Count; i++)
                if (at.Components[i] is { IsOn: true } and T) return at;
        return null;
    }
}

/// <summary>Finds the topmost object at a point of the screen. Searches in the order in which objects are drawn.</summary>
static class Picker
{
    readonly record struct Hit(SceneObject Object, float Depth);

    readonly record struct View(Vector2 Screen, Camera Camera, bool SortsByDepth);

    public static SceneObject? Find(Scene scene, Vector2 screen)
    {
        if (scene.MainCamera is not { } camera) return null;
        Hit? top = null;
        for (var i = 0; i < scene.Roots.Count; i++) Search(scene.Roots[i], new(screen, camera, false), ref top);
        return top?.Object;
    }

    static void Search(SceneObject at, View view, ref Hit? top)
    {
        if (!at.IsActive) return;
        var (components, sorts) = (at.Components, false);
        for (var i = 0; i < components.Count; i++)
        {
            if (components[i] is CanvasGroup { IsOn: true, CatchesPointer: false } or Canvas { IsOn: true, AcceptsInput: false }) return;
            sorts |= components[i] is DepthSorted { IsOn: true };
        }
        if (sorts && !view.SortsByDepth)
        {
            // The descendants of this object are sorted by depth, and all of them are drawn over the objects before it.
            Hit? nearest = null;
            Search(at, view with { SortsByDepth = true }, ref nearest);
            top = nearest ?? top;
            return;
        }

        for (var i = 0; i < components.Count; i++)
        {
            if (!components[i].IsOn) continue;
            switch (components[i])
            {
                case Mask mask when !view.Camera.IsOver(view.Screen, mask.Transform): return;
                case Canvas { Camera: { } other } when other.IsOn: view = view with { Camera = other }; break;
                case Visual { CatchesPointer: true } visual when view.Camera.IsOver(view.Screen, visual.Transform):
                    var hit = new Hit(at, visual.Transform.Position.Z);
                    if (top is null || !view.SortsByDepth || hit.Depth <= top.Value.Depth) top = hit;
                    break;
            }
        }
        for (var i = 0; i < at.Transform.ChildCount; i++) Search(at.Transform.Child(i).Object, view, ref top);
    }
}
