using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Widgets;

/// <summary>Gives a text another colour while its own object is on, as writing needs that lies on it.</summary>
public sealed class InkWhile : Component
{
    [Cloned] internal Text _text = null!;
    [Cloned] internal Color _ink, _usual;

    public static void On(SceneObject item, Text text, Color ink) => item.Add<InkWhile>(i => (i._text, i._ink, i._usual) = (text, ink, text.Tint));

    protected override void OnEnabled() => _text.Tint = _ink;

    protected override void OnDisabled() => _text.Tint = _usual;
}
