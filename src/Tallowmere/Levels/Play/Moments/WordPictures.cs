using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>The pictures with which <see cref="AcceptedWord"/> draws a word: the pale word, the lit word, and its points.</summary>
sealed class WordPictures : IDisposable
{
    /// <summary>The greatest width of a word in a window of 9:16, in units.</summary>
    const float Widest = 720;
    /// <summary>The greatest width of a word in any taller window, in units.</summary>
    const float MostInTallWindow = 860;

    readonly WaxPicture pale, lit, sum;

    /// <param name="letters">The word.</param>
    /// <param name="worth">The points for the word.</param>
    /// <param name="growth">The size of the word relative to that in a window of 9:16.</param>
    public WordPictures(string letters, int worth, float growth)
    {
        (Letters, Worth) = (letters, worth);
        var usual = growth * letters.Length switch { < 5 => 76, < 7 => 104, _ => 132 };
        using var font = Theme.Serif!.At(usual, 800);
        Size = Math.Min(usual, usual * Math.Min(Widest * growth, MostInTallWindow) / font.MeasureText(letters));
        SumSize = usual * .9f;
        pale = new(letters, Size, Color.Hex("#fff3dc"), Color.Hex("#d3b3c9"));
        lit = new(letters, Size, Color.Hex("#fff6cf"), Color.Hex("#ffb844"));
        sum = new(FormattableString.Invariant($"+{worth}"), SumSize, Color.Hex("#d9ffe9"), Color.Hex("#6fd6a2"));
    }

    public string Letters { get; }

    public int Worth { get; }

    /// <summary>The font size of the word after it has risen above the ribbon. <see cref="SumSize"/> is that of its points.</summary>
    public float Size { get; }

    public float SumSize { get; }

    public void PaintAhead(SceneObject near)
    {
        foreach (var picture in new[] { pale, lit, sum }) picture.PaintAhead(near);
    }

    /// <summary>Draws the word, which may be lit in part.</summary>
    /// <param name="painter">The painter that draws the word.</param>
    /// <param name="x">The horizontal centre of the word.</param>
    /// <param name="foot">The baseline of the word.</param>
    /// <param name="size">The font size.</param>
    /// <param name="share">How much of the word is lit, from its first letter on, as a share from 0 to 1.</param>
    public void Draw(Painter painter, float x, float foot, float size, float share)
    {
        if (share < 1) pale.Draw(painter, x, foot, size);
        if (share <= 0) return;
        if (share >= 1)
        {
            lit.Draw(painter, x, foot, size);
            return;
        }
        var width = (lit.Width / Size + .2f) * size;
        painter.Canvas.Save();
        painter.Canvas.ClipRect(new(x - width / 2, foot - 1.2f * size, x - width / 2 + width * share, foot + .5f * size));
        lit.Draw(painter, x, foot, size);
        painter.Canvas.Restore();
    }

    public void DrawSum(Painter painter, float x, float foot, float size) => sum.Draw(painter, x, foot, size);

    public void Dispose()
    {
        pale.Dispose();
        lit.Dispose();
        sum.Dispose();
    }
}
