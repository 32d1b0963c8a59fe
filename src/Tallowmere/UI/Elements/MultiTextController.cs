using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Elements;

/// <summary>Several labels that always show the same text, such as a word and its shadow.</summary>
public sealed class MultiTextController : Component
{
    public Text[] labels = [];

    public string Text { set => SetText(value); }

    public void SetText(string text)
    {
        foreach (var label in labels) UIUtils.SafeSetText(label, text);
    }
}
