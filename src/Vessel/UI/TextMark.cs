using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.UI;

/// <summary>Highlights a part of a text that has the same rectangle, such as the selection in an input field.</summary>
public sealed class TextMark : Visual
{
    public Text? Text;

    /// <summary>The index of the first highlighted character.</summary>
    public int From;

    /// <summary>The index after the last highlighted character.</summary>
    public int To;

    readonly List<SKRect> areas = [];

    protected internal override void Draw(Painter painter)
    {
        if (From >= To || !Text.Exists()) return;
        areas.Clear();
        Text.AddAreas(From, To, areas);
        foreach (var area in areas) painter.Canvas.DrawRect(area, painter.Fill(Color.White));
    }
}
