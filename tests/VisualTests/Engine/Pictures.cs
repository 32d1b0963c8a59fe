/*
 * Shows what a picture can do with a sprite: tint, partial fill, stretching, kept proportions,
 * rotation, scale and shared transparency. Build lays out rows from top to bottom and keeps the
 * stars and tiles that the steps change later. Most sprites come from the game's art, while the
 * stamp is recorded here as vector drawing, which shows that such a sprite can be stretched like
 * the others.
 */
using System.Numerics;
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Vessel;
using Vessel.Drawing;

namespace VisualTests.Engine;

/// <summary>Sprites: tinted, filled, faded, and sharp at every size.</summary>
public sealed class Pictures : VisualScene
{
    protected override Sprite? Backdrop => Town.Low;

    protected override void Build()
    {
        Heading("Pictures");

        var colors = new[] { Theme.Gold, Theme.Ember, Theme.Sage, Theme.Lagoon, Theme.Violet };
        for (var i = 0; i < colors.Length; i++) Star(-380 + i * 190, 700, 60 + i * 30, colors[i]);

        var fills = new List<Picture>();
        foreach (var direction in Enum.GetValues<FillDirection>())
        {
            // The position comes from the enum's numeric value, so each direction gets its own
            // column, 160 units apart.
            var x = -400 + (int)direction * 160;
            // This dim star stays whole behind the golden one and shows the part that the fill
            // leaves out. Only the golden star is kept for the fill step.
            Star(x, 480, 130, Theme.DimLow);
            var star = Star(x, 480, 130, Theme.Gold);
            star.FillDirection = direction;
            fills.Add(star);
        }

        Picture(Art.Sheet, 0, 120, 900, 420);
        var frame = Sprite.At("Icons/scroll");
        var (whole, stretched, kept) = (Picture(frame, -300, 130, 200, 200), Picture(frame, 0, 130, 260, 120), Picture(frame, 300, 130, 260, 120));
        whole.Tint = stretched.Tint = kept.Tint = Theme.FaintBrown;
        // Has the same box as the stretched picture, 260 × 120, but keeps the sprite's
        // proportions: a square sprite would cover 120 × 120 of it.
        kept.KeepsAspect = true;
        Label("whole", whole, Theme.InkBrown);
        Label("stretched", stretched, Theme.InkBrown);
        Label("in proportion", kept, Theme.InkBrown);

        Label("as drawn", Picture(stamp, -380, -250, 120, 120), Theme.Cream);
        // The stamp is 120 wide, so it is stretched 2.5 times across and not at all in height; its
        // round corners become flat ellipses.
        Label("stretched", Picture(stamp, -110, -250, 300, 120), Theme.Cream);

        var group = Box("Group", 0, -580, 900, 200);
        // ToList runs the query once. Without it, each later pass over the tiles would create new
        // pictures.
        var tiles = Enumerable.Range(0, 6).Select(i => Picture(i % 2 == 0 ? Art.Tile : Art.LitTile, -375 + i * 150, 0, 129, 137, group)).ToList();
        Picture(Sprite.Missing, 0, -800, 110, 110);

        Step("fill a third", () => fills.ForEach(f => f.FillAmount = 1 / 3f));
        Step("turn and grow", () =>
        {
            // Angles go from 0 to 60 degrees and scales from .5 to 1.3, to compare the edges at
            // several sizes.
            for (var i = 0; i < tiles.Count; i++)
                (tiles[i].Transform.LocalAngle, tiles[i].Transform.LocalScale) = (i * 12, new Vector3(.5f + i * .16f));
        });
        // One group on the parent fades all six tiles, which keep their own tints.
        Step("fade the row", () => group.Add<CanvasGroup>(g => g.Alpha = .4f));
    }

    /// <summary>A frame with round corners, recorded as a designer's vector art would be.</summary>
    static readonly Sprite stamp = Sprite.From(Record(), new(120, 120));

    /// <summary>
    /// Returns a picture that outlives the recorder and paint, which are disposed here.
    /// </summary>
    static SKPicture Record()
    {
        using var recorder = new SKPictureRecorder();
        var canvas = recorder.BeginRecording(new(0, 0, 120, 120));
        using var paint = new SKPaint { IsAntialias = true, Color = Theme.Rim };
        canvas.DrawRoundRect(0, 0, 120, 120, 40, 40, paint);
        paint.Color = Theme.GlassLow;
        // The inner shape is inset by 8 and its radius is 8 smaller, 32 instead of 40, so the rim
        // is equally wide around the corners.
        canvas.DrawRoundRect(8, 8, 104, 104, 32, 32, paint);
        return recorder.EndRecording();
    }

    Picture Star(float x, float y, float size, Color tint)
    {
        var star = Picture(Sprite.At("Icons/star"), x, y, size, size);
        star.Tint = tint;
        return star;
    }

    void Label(string text, Picture below, Color color)
    {
        // The position counts from the picture's parent, so this suits pictures placed directly on
        // the screen, not those inside a group.
        var place = below.Transform.AnchoredPosition;
        Text(text, place.X, place.Y - 125, 300, 50, Theme.Small).Tint = color;
    }
}
