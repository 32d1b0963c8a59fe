using Vessel;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>Raises an event for each movement of a finger that drags its object.</summary>
public sealed class DragHandler : Component, IDragMove
{
    public ChangeEvent<PointerEvent> OnDragEvent = new();

    public void OnDragMove(PointerEvent e) => OnDragEvent.Raise(e);
}
