using Vessel;
using Vessel.Drawing;
using Vessel.Input;

namespace Tallowmere.UI.Elements;

/// <summary>Opens a link in a text when it is pressed. Only http and https are allowed, because texts come from downloaded content.</summary>
public sealed class OpenHyperlink : Component, IPointerClick
{
    [Cloned] internal Text? _text;

    public void OnPointerClick(PointerEvent e)
    {
        if (!_text.Exists() || _text.LinkAt(e.PlaceIn(_text.Transform)) is not { } link) return;
        if (Uri.TryCreate(link, UriKind.Absolute, out var address) && address.Scheme is "http" or "https") Device.OpenAddress(link);
        else EngineLog.Warning($"The link '{link}' is not a web address.");
    }
}
