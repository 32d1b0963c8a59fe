using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Widgets;

/// <summary>Changes the colour of a text while this component's object is enabled, for example because the object is the text's background.</summary>
public sealed class TextColorWhileEnabled : Component
{
    [Cloned] internal Text _text = null!;
    [Cloned] internal Color _ink, _usual;

    public static void On(SceneObject item, Text text, Color ink) => item.Add<TextColorWhileEnabled>(i => (i._text, i._ink, i._usual) = (text, ink, text.Tint));

    protected override void OnEnabled() => _text.Tint = _ink;

    protected override void OnDisabled() => _text.Tint = _usual;
}
