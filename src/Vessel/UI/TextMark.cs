using SkiaSharp;
using Vessel.Drawing;

namespace Vessel.UI;

/// <summary>Marks a stretch of a text that fills the same rectangle, like what is selected in an input field.</summary>
public sealed class TextMark : Visual
{
    public Text? Text;

    /// <summary>The index of the first character, and that behind the last.</summary>
    public int From, To;

    readonly List<SKRect> areas = [];

    protected internal override void Draw(Painter painter)
    {
        if (From >= To || !Text.Exists()) return;
        areas.Clear();
        Text.AddAreas(From, To, areas);
        foreach (var area in areas) painter.Canvas.DrawRect(area, painter.Fill(Color.White));
    }
}
