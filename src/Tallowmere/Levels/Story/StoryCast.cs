using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Levels.Story;

/// <summary>
/// The characters of the stories. Content refers to a character's template as "Prefabs/Story/NAME", and to the picture of their speech box as
/// "Speech/NAME". The seal on the box shows who is speaking.
/// </summary>
static class StoryCast
{
    static readonly (string Who, float Scale, string Seal, Color Top, Color Low)[] all =
    [
        ("witch", 1.42f, "moon", Color.Hex("#9a73de"), Color.Hex("#5a37a4")),
        ("ghost", 1.58f, "feather", Color.Hex("#7d9be8"), Color.Hex("#3b4f9c")),
        ("fox", 1.5f, "book", Color.Hex("#5fc4a0"), Color.Hex("#1f6f5a")),
        ("lamplighter", 1.5f, "lantern", Color.Hex("#f0b45e"), Color.Hex("#b0662a")),
        ("chandler", 1.5f, "candle", Color.Hex("#5fc0ba"), Color.Hex("#25625e")),
        ("baker", 1.5f, "flame", Color.Hex("#f49a78"), Color.Hex("#a83a33")),
        ("owl", 1.5f, "envelope", Color.Hex("#d9a06e"), Color.Hex("#7a4a2c")),
        ("apprentice", 1.5f, "broom", Color.Hex("#f0a26e"), Color.Hex("#a3512f")),
    ];

    public static void Register()
    {
        foreach (var (who, scale, seal, top, low) in all)
        {
            Templates.Add($"Prefabs/Story/{who}", () => Make(who, scale));
            Content.Add($"Speech/{who}", Speech(seal, top, low));
        }
    }

    /// <summary>Creates a character whose face is at the position of the object.</summary>
    static SceneObject Make(string who, float scale)
    {
        var place = new SceneObject(who);
        if (who == "lamplighter") CarryLamp(place);
        var looks = place.Box("Looks", 0, 0, 0, 0);
        if (who == "witch") looks.Transform.LocalScale = new(-1, 1, 1);   // mirrored, so that the tip of her hat does not cover the other character's words
        looks.Person("Person", who, 0, who == "witch" ? -70 : 0, scale).Object.Add<Sway>(static s => (s.Reach, s.Turn, s.Seconds) = (new(3, 4), .5f, 5));
        return place;
    }

    static void CarryLamp(SceneObject place)
    {
        place.Box("Light", 200, 280, 460, 460).Show(Art.Glow, Theme.Candle.WithAlpha(.55f));
        place.Box("Lamp", 200, -140, 70, 960).Show(StoryArt.Lamp);
    }

    /// <summary>A sheet with the speaker's seal on its corner.</summary>
    static Sprite Speech(string icon, Color top, Color low) => new(740, 250, (canvas, size) =>
    {
        Art.Sheet.PaintOn(canvas, SKRect.Create(size));
        Art.Round(top, low).PaintOn(canvas, SKRect.Create(16, -42, 96, 100));
        if (Content.Outline($"Icons/{icon}") is not { } sign) return;
        canvas.Translate(64 - 28, 6 - 28);
        canvas.Scale(56 / 512f);
        canvas.DrawPath(sign, Brush.Fill(Theme.Cream));
    }, overhang: 80);
}
