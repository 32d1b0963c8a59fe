using System.Numerics;
using Vessel.Drawing;

namespace Vessel.Input;

/// <summary>What the pointer does. The same object serves all events: take from it what you want to keep.</summary>
public sealed class PointerEvent
{
    /// <summary>The place on the screen.</summary>
    public Vector2 Position { get; internal set; }

    /// <summary>How far it has moved since the last event.</summary>
    public Vector2 Delta { get; internal set; }

    public Vector2 PressPosition { get; internal set; }

    /// <summary>Notches of the wheel.</summary>
    public Vector2 Scroll { get; internal set; }

    /// <summary>The topmost object under the pointer, or null.</summary>
    public SceneObject? Over { get; internal set; }

    /// <summary>Where the pointer is in an object's own space, on the plane of its rectangle.</summary>
    public Vector2 PlaceIn(Transform item) =>
        Camera.Showing(item.Object) is { } camera && camera.TryScreenToLocal(Position, item, out var local) ? local : default;

    /// <summary>Hands the event to everything that takes such events on exactly this object.</summary>
    public void PassTo<T>(SceneObject? target, Action<T, PointerEvent> call) where T : class
    {
        if (!target.Exists()) return;
        for (var i = 0; i < target.Components.Count; i++)
        {
            var component = target.Components[i];
            if (!component.IsOn || component is not T taker) continue;
            Guard.Run((call, taker, e: this), static c => c.call(c.taker, c.e));
            if (component.IsDestroyed) i--;   // the next one took its place
        }
    }
}

// A component takes part in the pointer's events by these, while it is on. An event goes to the topmost thing under the
// pointer, or to the nearest object above that takes it, and there to all who do.
public interface IPointerDown { void OnPointerDown(PointerEvent e); }
public interface IPointerUp { void OnPointerUp(PointerEvent e); }
public interface IPointerClick { void OnPointerClick(PointerEvent e); }
public interface IPointerEnter { void OnPointerEnter(PointerEvent e); }
public interface IPointerExit { void OnPointerExit(PointerEvent e); }
public interface IDragBegin { void OnDragBegin(PointerEvent e); }
public interface IDragMove { void OnDragMove(PointerEvent e); }
public interface IDragEnd { void OnDragEnd(PointerEvent e); }
public interface IPointerScroll { void OnScroll(PointerEvent e); }

/// <summary>Moves on by itself after a drag. A press on it stops that, and does nothing else.</summary>
public interface IGliding { bool IsGliding { get; } }
