using System.Numerics;
using Vessel.Drawing;

namespace Vessel.Input;

/// <summary>The data of a pointer event. One object is reused for all events, so copy what you want to keep.</summary>
public sealed class PointerEvent
{
    /// <summary>The pointer's position on the screen, in pixels with y upwards.</summary>
    public Vector2 Position { get; internal set; }

    /// <summary>How far the pointer has moved since the last event, in pixels.</summary>
    public Vector2 Delta { get; internal set; }

    /// <summary>Where the current or last press began.</summary>
    public Vector2 PressPosition { get; internal set; }

    /// <summary>How many notches the wheel was turned; positive is up and to the right.</summary>
    public Vector2 Scroll { get; internal set; }

    /// <summary>The topmost object under the pointer, or null.</summary>
    public SceneObject? Over { get; internal set; }

    /// <summary>Returns the pointer's position in an object's local coordinates, on the plane of its rectangle; (0, 0) if no camera shows it.</summary>
    public Vector2 PlaceIn(Transform item) =>
        Camera.Showing(item.Object) is { } camera && camera.TryScreenToLocal(Position, item, out var local) ? local : default;

    /// <summary>Calls all active components of an object that handle this kind of event. Ancestors and children are not called.</summary>
    public void PassTo<T>(SceneObject? target, Action<T, PointerEvent> call) where T : class
    {
        if (!target.Exists()) return;
        for (var i = 0; i < target.Components.Count; i++)
        {
            var component = target.Components[i];
            if (!component.IsOn || component is not T taker) continue;
            Guard.Run((call, taker, e: this), static c => c.call(c.taker, c.e));
            if (component.IsDestroyed) i--;   // the following ones have moved up
        }
    }
}

// Components implement these interfaces to receive the pointer's events while they are on. An event is passed to the topmost object under the
// pointer or, if that does not handle it, to its nearest ancestor that does. All components there that handle the event receive it.
public interface IPointerDown { void OnPointerDown(PointerEvent e); }
public interface IPointerUp { void OnPointerUp(PointerEvent e); }
public interface IPointerClick { void OnPointerClick(PointerEvent e); }
public interface IPointerEnter { void OnPointerEnter(PointerEvent e); }
public interface IPointerExit { void OnPointerExit(PointerEvent e); }
public interface IDragBegin { void OnDragBegin(PointerEvent e); }
public interface IDragMove { void OnDragMove(PointerEvent e); }
public interface IDragEnd { void OnDragEnd(PointerEvent e); }
public interface IPointerScroll { void OnScroll(PointerEvent e); }

/// <summary>Implemented by components that keep moving after a drag. A press on such a component stops the movement and has no other effect.</summary>
public interface IGliding { bool IsGliding { get; } }

/// <summary>Implemented by components that cannot be dragged in all directions. A press that moves in another direction is still a click.</summary>
public interface IDragDirections
{
    /// <summary>1 for each direction in which the component can be dragged, 0 for the other.</summary>
    Vector2 DragDirections { get; }
}
