/*
 * Makes round portraits on demand and keeps them by name. Portrait looks in the store first, then
 * builds a sprite with Frame from the entry in faces, whose Paint method draws the figure inside
 * the frame's circular clip.
 */
using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI;

/// <summary>Their faces in round frames, each before a sky of its own.</summary>
public static partial class Townsfolk
{
    /// <summary>
    /// Down moves the figure's origin below the middle in hundredths of 100 units, and a larger
    /// Size makes the figure smaller: 190 scales it by about .53, 150 by about .67.
    /// </summary>
    static readonly Dictionary<string, (string Sky, string Ground, float Down, float Size, Action<SKCanvas, bool> Paint)> faces = new()
    {
        ["witch"] = ("#ffb974", "#b0506a", .3f, 190, Witch),   // a hat needs more room above
        ["owl"] = ("#7fd0c0", "#2f6f78", .12f, 150, Owl),
        ["apprentice"] = ("#ffd590", "#c77a4a", .12f, 150, Apprentice),
    };

    static readonly Dictionary<string, Sprite> portraits = [];

    /// <summary>Somebody's portrait. Who has none looks like a missing picture.</summary>
    public static Sprite Portrait(string who)
    {
        if (portraits.TryGetValue(who, out var known)) return known;
        // The assignment also stores the new sprite. The missing picture is not stored, so an
        // unknown name is looked up in both tables each time.
        return faces.TryGetValue(who, out var face) ? portraits[who] = Frame(face.Sky, face.Ground, face.Down, face.Size, face.Paint) : Sprite.Missing;
    }

    static Sprite Frame(string sky, string ground, float down, float size, Action<SKCanvas, bool> paint) => new(200, 200, (canvas, area) =>
    {
        canvas.Translate(area.Width / 2, area.Height / 2);
        canvas.Scale(area.Width / 200, area.Height / 200);
        canvas.DrawCircle(0, 8, 100, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 10));
        canvas.DrawCircle(0, 6, 100, Brush.Fill(Color.Hex("#6b4320")));
        canvas.DrawCircle(0, 0, 100, Brush.Down(-100, 100, Theme.Cream, Color.Hex("#c99a5c")));

        const float inner = 87;
        using var round = new SKRoundRect(new(-inner, -inner, inner, inner), inner);
        canvas.Save();
        canvas.ClipRoundRect(round, antialias: true);
        canvas.DrawCircle(0, 0, inner, Brush.Down(-inner, inner, Color.Hex(sky), Color.Hex(ground)));
        // The inner Save confines the figure's shift and scale; the outer one confines the clip.
        // Both must be undone before Hollow, which shades the rim over the figure in frame units.
        canvas.Save();
        canvas.Translate(0, 100 * down);
        canvas.Scale(100 / size);
        paint(canvas, false);
        canvas.Restore();
        canvas.Restore();
        canvas.Hollow(new(-inner, -inner, inner, inner), inner, Theme.Shadow.WithAlpha(.35f), 5, down: 4);
    }, overhang: 30);
}
