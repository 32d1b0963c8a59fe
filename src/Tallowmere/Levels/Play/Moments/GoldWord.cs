using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Play.Moments;

/// <summary>The pictures of a word that will burn in the sky: pale, lit, and what it is worth.</summary>
sealed class GoldWord : IDisposable
{
    const float Widest = 720, MostInTallWindow = 860;

    readonly WaxPicture pale, lit, sum;

    /// <param name="letters">The word.</param>
    /// <param name="worth">Its points.</param>
    /// <param name="growth">How much larger it is than in a window of 9:16.</param>
    public GoldWord(string letters, int worth, float growth)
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

    /// <summary>The type sizes in the sky.</summary>
    public float Size { get; }

    public float SumSize { get; }

    public void PaintAhead(SceneObject near)
    {
        foreach (var picture in new[] { pale, lit, sum }) picture.PaintAhead(near);
    }

    /// <param name="painter">What draws.</param>
    /// <param name="x">The middle of the word.</param>
    /// <param name="foot">The line on which it stands.</param>
    /// <param name="size">The type size.</param>
    /// <param name="share">How much of it burns already, from its first letter on.</param>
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
