/*
 * Shows the same sheet of items and marks twice, on paper above and on dark glass below, to
 * compare how they read on both. Rows places everything relative to the sheet it is given, so a
 * change there shows on both.
 */
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace VisualTests.Look;

/// <summary>The pictures of items, and the badges, chips and countdowns on them, on a light and a dark background.</summary>
public sealed class ThingsAndMarks : VisualScene
{
    static readonly string[] names =
        ["Coin", "Coins", "Hoard", "Gem", "Gems", "Star", "Wand", "Flask", "Bag", "Bomb", "Lightning", "Chest", "ChestOpen", "Present", "Key", "Hourglass", "Lantern", "Flame"];

    protected override void Build()
    {
        // Has to come before Rows, which looks the pictures up by name.
        Things.AddPictures();
        Rows(Box("Paper", 0, 480, 980, 840).Show(Art.Sheet));
        Rows(Box("Night", 0, -480, 980, 840).Show(Art.Glass(48)));
    }

    static void Rows(SceneObject sheet)
    {
        // Six to a row: Flask, at index 7, gets x = -375 + 150 = -225 and y = 310 - 150 = 160. The
        // 18 names fill three rows; another would land on the stone star.
        for (var i = 0; i < names.Length; i++)
            sheet.Box(names[i], -375 + i % 6 * 150, 310 - i / 6 * 150, 120, 120).Show(Sprite.At($"Things/{names[i]}"));
        sheet.Box("Stone", -375, -140, 120, 120).Show(Things.StoneStar);
        sheet.Box("Seal", -225, -140, 90, 90).Show(Marks.Seal);
        sheet.Badge("Badge", -90, -140).Content = "3";
        sheet.Stock("Stock", 0, -140).Content = "12";
        sheet.Countdown("Time left", 220, -140).Content = "5 h 12 m";
        sheet.Chip("Chip", "Opens at level 12", -150, -260, 460, "padlock");
        sheet.Chip("Gold", "Yours", 250, -260, 200, face: Marks.ChipOf(Theme.GoldTop, Theme.GoldLow), ink: Theme.LitBrown);
    }
}
