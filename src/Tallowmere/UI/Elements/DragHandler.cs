using Vessel;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>Tells others how a finger is dragged over its object.</summary>
public sealed class DragHandler : Component, IDragMove
{
    public ChangeEvent<PointerEvent> OnDragEvent = new();

    public void OnDragMove(PointerEvent e) => OnDragEvent.Raise(e);
}
