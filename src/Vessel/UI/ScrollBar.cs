using System.Numerics;
using Vessel.Drawing;
using Vessel.Input;

namespace Vessel.UI;

/// <summary>Shows which part of a <see cref="ScrollView"/> is visible, and scrolls it when dragged. It runs along the longer side of its rectangle.</summary>
public sealed class ScrollBar : LayoutPart, IPointerDown, IDragMove
{
    const float ShortestHandle = 70;

    public ScrollView? View;

    /// <summary>The part that slides, within the rectangle of its parent.</summary>
    public Transform? Handle;

    float grip;   // the distance of the pointer from the handle's middle during a drag

    public void OnPointerDown(PointerEvent e)
    {
        if (Handle is null) return;
        var at = Along(e.PlaceIn(Groove));
        var middle = Along(Middle(Handle));
        grip = Math.Abs(at - middle) <= Along(Handle.Size) / 2 ? at - middle : 0;   // a press beside the handle moves it to the pointer
        OnDragMove(e);
    }

    public void OnDragMove(PointerEvent e)
    {
        if (Handle is null || !View.Exists()) return;
        var room = Along(Groove.Size) - Along(Handle.Size);
        if (room <= 0) return;
        var share = (Along(e.PlaceIn(Groove)) - grip - Along(Groove.Rect.Min) - Along(Handle.Size) / 2) / room;
        if (IsUpright) View.Position = share;
        else View.HorizontalPosition = share;
    }

    internal override void Arrange()
    {
        if (Handle is null || !View.Exists()) return;
        var (share, groove) = (Along(View.VisibleShare), Groove.Rect);
        var isNeeded = share < 1;
        if (Object.Get<Visual>() is { } ground) ground.Enabled = isNeeded;
        Handle.Object.SetActive(isNeeded);

        var length = Math.Min(Math.Max(Along(groove.Size) * share, ShortestHandle), Along(groove.Size));
        var start = (Along(groove.Size) - length) * (IsUpright ? View.Position : View.HorizontalPosition);
        var (corner, size) = IsUpright ? (new Vector2(0, start), new Vector2(groove.Width, length)) : (new(start, 0), new(length, groove.Height));
        if (Handle.Size != size) Handle.Size = size;
        Handle.LocalPosition = new(groove.Min + corner + size * Handle.Pivot, Handle.LocalPosition.Z);
    }

    Transform Groove => Handle?.Parent ?? Transform;

    bool IsUpright => Groove.Size.Y >= Groove.Size.X;

    float Along(Vector2 v) => IsUpright ? v.Y : v.X;

    static Vector2 Middle(Transform item) => new Vector2(item.LocalPosition.X, item.LocalPosition.Y) + item.Rect.Center;
}
