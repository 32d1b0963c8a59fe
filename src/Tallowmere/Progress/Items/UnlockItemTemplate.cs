/*
 * Assembles the unlock popup and hands its texts and its picture to UnlockItemController. The
 * texts start empty, because the controller's Setup fills them once an item is known. In the
 * window on the left, the layers are added from back to front: wash, rays, glow, item, sparks.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Progress.Items;

/// <summary>Builds the popup for an unlocked item: its picture with rays of light on the left, its name and description on the right.</summary>
static class UnlockItemTemplate
{
    static readonly Sprite dusk = new(320, 500, static (canvas, size) => canvas.Wash(SKRect.Create(size), (0, Color.Hex("#6b4a9c")), (1, Color.Hex("#3a2460"))));

    [Template("Prefabs/UICommon/Dialogs/UnlockItemDialog")]
    static SceneObject UnlockItemDialog()
    {
        var popup = PopupFrame.Popup<UnlockItemController>("UnlockItem", 900, 540, out var sheet);
        (popup.HudVisibility, popup.IsAutoPop) = (HudVisibilityOptions.Top, true);
        // Positions are centres: this spans -430 to -110, and the texts, 470 wide around 161,
        // begin at -74.
        var window = sheet.Box("Window", -270, 0, 320, 500);
        // The rays and the glow are larger than the window, so the mask has to trim them to its
        // rounded shape.
        window.Add<Mask>(static m => m.Radius = 34);
        window.Fill("Dusk").Show(dusk);
        // The window's diagonal is about 594, so a square of 600 still covers its corners at
        // whatever angle the rays stand.
        window.Box("Rays", 0, 0, 600, 600).Show(Beams.Turning).Add<Sway>(static s => (s.Turn, s.Seconds) = (11, 40));
        window.Box("Light", 0, 0, 520, 520).Show(Art.Glow, Theme.Candle.WithAlpha(.8f));
        popup._itemIcon = window.Box("Item", 0, 0, 250, 250).ForPicture();
        window.Box("Sparks", 0, 0, 240, 300).Add<Particles>(static p =>
        {
            p.Sprite = Art.Spark;
            p.Rate = 6;
            p.Duration = 1;
            p.Loops = true;
            p.CatchesPointer = false;
            (p.Life, p.Speed, p.Direction, p.StartSize) = (new(.8f, 2), new(10, 50), new(60, 120), new(.3f, .8f));
        });

        popup._title = sheet.Ribbon("");
        popup._itemName = sheet.Box("Name", 161, 139, 470, 84).ShowText("", 68, Theme.InkBrown, Theme.Serif);
        popup._itemDescription = sheet.Box("Description", 161, 30, 470, 130).ShowText("", 40, Theme.FaintBrown, weight: 700);
        popup._where = sheet.Box("Where", 161, -77, 470, 56).ShowText("", 40, Theme.InkBrown, weight: 700);
        popup._itemName.Alignment = popup._itemDescription.Alignment = popup._where.Alignment = Alignment.Left;
        var on = sheet.BigButton("On", "Wonderful", 161, -184, 470, 116);
        // The button calls the handler by name; nameof makes the compiler notice if the method is
        // renamed.
        on.Press(popup, nameof(popup.OnCloseClicked)).Object.Add<AndroidBackButton>();
        on.Add<EnterButton>();
        return popup.Object;
    }
}
