using SkiaSharp;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.UI.Pictures;

/// <summary>
/// Portraits of the characters, each with its own background. In a square area a portrait is round and framed; any other area is filled completely.
/// </summary>
public static partial class Townsfolk
{
    const float Hat = .3f;   // moves a face down, to make room for its hat

    static readonly Dictionary<string, (string Sky, string Ground, float Down, float Size, Action<SKCanvas, bool> Paint)> faces = new()
    {
        ["witch"] = ("#ffb974", "#b0506a", Hat, 190, Witch),
        ["owl"] = ("#7fd0c0", "#2f6f78", .12f, 150, Owl),
        ["apprentice"] = ("#ffd590", "#c77a4a", .12f, 150, Apprentice),
        ["chandler"] = ("#c3a8f0", "#6a4ab8", .2f, 160, Chandler),
        ["lamplighter"] = ("#ffc27a", "#a84a6a", .2f, 160, Lamplighter),
        ["baker"] = ("#9fdcc0", "#3f8f8a", Hat, 180, Baker),
        ["fox"] = ("#8fb8f0", "#3f5aa0", .2f, 165, Fox),
        ["ghost"] = ("#b79af0", "#4a2f8a", .25f, 185, Ghost),
    };

    static readonly Dictionary<string, Sprite> portraits = faces.ToDictionary(static face => face.Key, static face => Paint(face.Value.Sky, face.Value.Ground, face.Value.Down, face.Value.Size, face.Value.Paint));

    /// <summary>Returns the portrait of a character, or the sprite for missing pictures.</summary>
    public static Sprite Portrait(string who) => portraits.GetValueOrDefault(who, Sprite.Missing);

    /// <summary>The portrait of a player or character without one: a silhouette.</summary>
    public static readonly Sprite Stranger = Paint("#8f74cc", "#4a2f7d", 0, 100, static (canvas, _) =>
    {
        var shade = Brush.Fill(Color.Hex("#2c1a52"));
        canvas.DrawOval(0, 78, 62, 52, shade);
        canvas.DrawCircle(0, -14, 36, shade);
    });

    /// <summary>Registers all portraits as content under this folder, from which players choose one.</summary>
    public static void AddPictures(string folder)
    {
        foreach (var (who, portrait) in portraits) Content.Add(folder + who, portrait);
    }

    static Sprite Paint(string sky, string ground, float down, float size, Action<SKCanvas, bool> paint) => new(200, 200, (canvas, area) =>
    {
        if (area.Width == area.Height) Medallion(canvas, area.Width, Color.Hex(sky), Color.Hex(ground), down, size, paint);
        else Canvas(canvas, area, Color.Hex(sky), Color.Hex(ground), down, size, paint);
    }, overhang: 30);

    static void Medallion(SKCanvas canvas, float side, Color sky, Color ground, float down, float size, Action<SKCanvas, bool> paint)
    {
        canvas.Translate(side / 2, side / 2);
        canvas.Scale(side / 200);
        canvas.DrawCircle(0, 8, 100, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 10));
        canvas.DrawCircle(0, 6, 100, Brush.Fill(Color.Hex("#6b4320")));
        canvas.DrawCircle(0, 0, 100, Brush.Down(-100, 100, Theme.Cream, Color.Hex("#c99a5c")));

        const float inner = 87;
        using var round = new SKRoundRect(new(-inner, -inner, inner, inner), inner);
        canvas.Save();
        canvas.ClipRoundRect(round, antialias: true);
        canvas.DrawCircle(0, 0, inner, Brush.Down(-inner, inner, sky, ground));
        canvas.Save();
        canvas.Translate(0, 100 * down);
        canvas.Scale(100 / size);
        paint(canvas, false);
        canvas.Restore();
        canvas.Restore();
        canvas.Hollow(new(-inner, -inner, inner, inner), inner, Theme.Shadow.WithAlpha(.35f), 5, down: 4);
    }

    /// <summary>Draws a portrait that fills its area, from the hat to the shoulders, with a light around the head.</summary>
    static void Canvas(SKCanvas canvas, SKSize area, Color sky, Color ground, float down, float size, Action<SKCanvas, bool> paint)
    {
        canvas.ClipRect(SKRect.Create(area), antialias: true);
        canvas.DrawRect(SKRect.Create(area), Brush.Down(0, area.Height, sky, ground));
        canvas.DrawCircle(area.Width / 2, area.Height * .42f, area.Width * .4f, Brush.Blur(Color.Hex("#fff0b0").WithAlpha(.45f), area.Width * .12f));
        canvas.Translate(area.Width / 2, area.Height * (.54f + down / 3));
        canvas.Scale(area.Width / (size * 2.3f));
        paint(canvas, false);
    }
}
