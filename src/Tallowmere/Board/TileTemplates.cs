/*
 * Builds the object trees from which tiles are cloned, and registers the tile pictures that
 * tilesets name by path. Each template starts with the same body and face, adds its own parts, and
 * ends by handing them to a TileController, which finds its parts through those fields and not by
 * name. Poses act on the body, falls on the face inside it, so the two movements add up without
 * overwriting each other. The digits and badges are drawn here in code, at sizes that match the
 * layout.
 */
using SkiaSharp;
using Tallowmere.App.Audio;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Board;

/// <summary>Builds the templates of tiles. Their pictures leave a margin on all sides, because tiles overlap a little.</summary>
static class TileTemplates
{
    /// <summary>
    /// Templates have the default size, so their RelativeSize is 1 until Fit resizes the clones.
    /// </summary>
    const float Natural = TileController.DefaultSize, Margin = 7;

    /// <summary>Registers the pictures to which tilesets refer by path.</summary>
    public static void AddPictures()
    {
        // Tilesets look these paths up while their JSON is read, so the pictures must be
        // registered before that.
        Content.Add("Tiles/Parchment", Art.Tile);
        Content.Add("Tiles/Lit", Art.LitTile);
        Content.Add("Tiles/Warm", Art.LetterTile(Color.Hex("#fdeec6"), Color.Hex("#f3cf8b"), Color.Hex("#b98140"), Theme.Candle.WithAlpha(.3f)));
        Content.Add("Tiles/Gem", Art.Gem);
        Content.Add("Tiles/Orb", OrbFace.Portrait);
        Content.Add("Tiles/Charmed", Art.LetterTile(Color.Hex("#efe4ff"), Color.Hex("#c3a9ee"), Color.Hex("#7a58b8")));
    }

    [Template("Prefabs/Tiles/Letter")]
    static SceneObject Letter()
    {
        var tile = Base(out var face);
        var body = face.Object.Parent!;
        // As a child of the face it covers the same area. It stays disabled until a pose has a
        // LastLook above 0.
        var lastLook = face.Object.Fill("Last look").Add<LastLook>(static look => (look.Enabled, look.CatchesPointer) = (false, false));
        var points = body.Box("Points", 0, 0, 60, 30).At(1, 0);
        (points.Transform.Pivot, points.Transform.AnchoredPosition) = (new(1, 0), new(-17, 20));
        // Digits overlap by one unit: four of them take 4 * 15 - 3 = 57 of the 60 units.
        points.Add<HorizontalLayout>(l => (l.Alignment, l.Spacing) = (Alignment.BottomRight, new(-1, 0)));
        var digit = new SceneObject("Digit");
        // The height equals TileController.DigitHeight, the distance over which lowered points
        // fade out.
        digit.Transform.Size = new(15, 26);
        digit.Add<Picture>(p => p.CatchesPointer = false);

        // A child of the tile, not of the body, because ReparentLetter moves it to the letter
        // layer, where Pose shifts it separately.
        var letter = tile.Fill("Letter");
        (letter.Transform.OffsetMin, letter.Transform.OffsetMax) = (new(0, 12), new(-6, 8));
        var text = letter.ShowText("", 86, Theme.InkBrown, Theme.Serif);
        text.SmallestSize = 0;

        // The place has no size and carries the scale that Fit and Pose set. The badge inside is
        // switched on and off on its own, and recolor picks the multiplied look by whether it is
        // active.
        var badgePlace = tile.Box("Badge's place", 27, -21, 0, 0).At(0, 1);
        var badge = badgePlace.Box("Badge", 0, 0, 58, 58);
        badge.Add<Picture>(p => p.CatchesPointer = false);
        badge.SetActive(false);
        var wildcard = tile.Fill("Wildcard", Margin).Show(Art.Glow, Theme.Lagoon);
        wildcard.SetActive(false);

        var chosen = tile.Fill("Chosen");
        var sound = chosen.Add<SoundEffect>(static s => (s._soundETID, s._frameDelayBeforeNext) = ("e_sfx_letter", 1));   // letters that are selected at the same time play one sound
        chosen.SetActive(false);

        tile.Add<TileController>(view =>
        {
            view._isLetter = true;
            view._image = face;
            view._text = text;
            view.WildcardHighlight = wildcard;
            view._chosen = chosen;
            view._chosenSound = sound;
            (view._body, view._lastLook, view._badgePlace) = (body, lastLook, badgePlace);
            (view._multiplierContainer, view._multiplier) = (badge, badge.Get<Picture>());
            // The index is the factor minus 2, so the order matters.
            view._multiplierSprites = [Times(2, Color.Hex("#8ff0dd"), Color.Hex("#2f8f88")), Times(3, Color.Hex("#ff9a76"), Color.Hex("#cf4630"))];
            // Plain tiles take their digits from the first dictionary, valid and invalid ones from
            // the second; recolor switches between them.
            view._normalDictionary = Digits(tile, Theme.FaintBrown);
            view._highlightedDictionary = Digits(tile, Color.Hex("#8a4512"));
            view._pointImageListController = points.Add<PrefabListController>(l => l._prefab = digit);
        });
        return tile;
    }

    /// <summary>The template of a treasure, which falls when the letters below it are removed.</summary>
    [Template("Prefabs/Tiles/Treasure")]
    static SceneObject Treasure()
    {
        var tile = Base(out var face);
        (face.Sprite, face.CatchesPointer) = (Art.CharmTile, true);
        var icon = face.Object.Icon("gems", 0, 3, 94, Theme.Lagoon).Get<Picture>();
        // The face is what falls, and the icon is its child, so it falls along.
        tile.Add<TileController>(view => (view._image, view._body, view._gravityAnimationContainer, view.gravity) = (face, face.Object.Parent, face.Object, true));
        tile.Add<ItemTile>(item => item._icon = icon);
        return tile;
    }

    /// <summary>The template of the stone on which the orb stands.</summary>
    [Template("Prefabs/Tiles/Pedestal")]
    static SceneObject Pedestal()
    {
        var tile = Base(out var face);
        face.Sprite = Art.LetterTile(Color.Hex("#6f5a94"), Color.Hex("#433163"), Color.Hex("#241740"));
        tile.Add<TileController>(view => (view._image, view._body, view._gravityAnimationContainer, view.gravity) = (face, face.Object.Parent, face.Object, true));
        return tile;
    }

    static SceneObject Base(out Picture face)
    {
        var tile = new SceneObject("Tile");
        tile.Transform.Size = new(Natural);
        // With the margins the face measures 143 - 2 * 7 = 129 by 143 - 1 - 5 = 137 units.
        var shape = tile.Fill("Body").Fill("Face");
        (shape.Transform.OffsetMin, shape.Transform.OffsetMax) = (new(Margin, 1), new(-Margin, -5));
        face = shape.Show(Art.Tile).Get<Picture>()!;
        return tile;
    }

    /// <summary>
    /// The position in the array is the digit shown, so it must run from 0 to 9.
    /// </summary>
    static LetterImageDictionary Digits(SceneObject tile, Color color) => tile.Add<LetterImageDictionary>(d =>
        d.numbers = [.. Enumerable.Range(0, 10).Select(digit => Glyph($"{digit}", 27, color))]);

    static Sprite Glyph(string sign, float size, Color color) => new(15, 26, (canvas, room) =>
    {
        // Without the font the digit stays blank.
        if (Theme.Sans is not { } sans) return;
        // The font grows with the drawing area: at a height of 52 instead of 26, size 27 becomes
        // 54.
        using var font = sans.At(size * room.Height / 26, 800);
        using var paint = new SKPaint { IsAntialias = true, Color = color };
        canvas.DrawText(sign, room.Width / 2, room.Height * .8f, SKTextAlign.Center, font, paint);
    }, overhang: 3);

    static Sprite Times(int factor, Color top, Color low) => new(58, 58, (canvas, room) =>
    {
        var r = room.Width / 2;
        // At 58 units r is 29, so the shadow reaches down to 33 + 27 = 60 even before blurring,
        // past the edge and into the overhang.
        canvas.DrawCircle(r, r + 4, r - 2, Brush.Blur(Theme.Shadow.WithAlpha(.6f), 4));
        canvas.DrawCircle(r, r, r - 2, Brush.Down(0, 2 * r, top, low));
        // The ring covers radii 23.5 to 26.5 and so stays within the disc's 27.
        canvas.DrawCircle(r, r, r - 4, Brush.Line(Color.White.WithAlpha(.5f), 3));
        if (Theme.Sans is not { } sans) return;
        using var font = sans.At(room.Height * .5f, 900);
        canvas.DrawText($"x{factor}", r, r + room.Height * .17f, SKTextAlign.Center, font, Brush.Fill(Color.White));
    }, overhang: 14);
}
