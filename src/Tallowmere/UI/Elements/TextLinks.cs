using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace Tallowmere.UI.Elements;

/// <summary>Raises an event with the id of a link when it is pressed in a text.</summary>
public sealed class TextLinks : Component, IPointerClick
{
    public ChangeEvent<string> Tapped = new();

    [Cloned] internal Text? _text;

    public void OnPointerClick(PointerEvent e)
    {
        if (_text.Exists() && _text.LinkAt(e.PlaceIn(_text.Transform)) is { } link) Tapped.Raise(link);
    }
}
