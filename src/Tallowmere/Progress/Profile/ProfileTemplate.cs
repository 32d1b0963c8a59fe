/*
 * Builds the profile dialog from back to front, and connects its pictures, texts and button to the
 * controller. Plate makes two overlapping texts, one for the current name and one for the previous
 * name. The controller only writes the current one; Nameplate compares it with the last name it
 * saw in each update, and starts the animation when they differ.
 */
using SkiaSharp;
using Tallowmere.UI;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;

namespace Tallowmere.Progress.Profile;

/// <summary>Builds the profile popup: a painting on the candlemaker's wall, with the player's name on its plate.</summary>
static class ProfileTemplate
{
    static readonly Sprite wall = Rooms.Wall(Color.Hex("#2c1738"), Color.Hex("#6a3a3c"), lamp: (200, 1000));

    /// <summary>
    /// Painted from back to front: soft shadow, a dark edge 10 lower that gives the frame its
    /// thickness, the gold, a light rim and the dark inner ground. That ground measures 752 by 872
    /// (840 and 960 less 44 on each side), so 10 units of it stay visible around the canvas of 732
    /// by 852. The overhang gives the shadow room outside the frame.
    /// </summary>
    static readonly Sprite gilding = new(840, 960, static (canvas, size) =>
    {
        var all = SKRect.Create(size);
        canvas.Soft(SKRect.Create(0, 24, size.Width, size.Height), 90, Theme.Shadow.WithAlpha(.85f), 34);
        canvas.Block(SKRect.Create(0, 10, size.Width, size.Height), 90, Theme.GoldEdge, Theme.GoldEdge);
        canvas.Block(all, 90, Color.Hex("#ffe9a8"), Color.Hex("#d98a2c"));
        canvas.Rim(SKRect.Inflate(all, -5, -5), 86, Color.White.WithAlpha(.6f), 5);
        canvas.Block(SKRect.Inflate(all, -44, -44), 56, Theme.GoldEdge, Theme.GoldEdge);
    }, overhang: 110);

    /// <summary>The shadow of the frame on the painting.</summary>
    static readonly Sprite shade = new(732, 852, static (canvas, size) => canvas.Hollow(SKRect.Create(size), 48, Theme.Shadow.WithAlpha(.6f), 22, down: 14));

    [Template("Prefabs/UICommon/Dialogs/ProfileDialog")]
    static SceneObject ProfileDialog()
    {
        var controller = PopupFrame.Place<ProfilePopupController>("Profile");
        var popup = controller.Object;
        controller.HudVisibility = 0;

        popup.Fill("Wall").Show(wall, catches: true).Add<FillsView>();
        var frame = popup.Box("Frame", 0, 230, 840, 960).Show(gilding);
        var canvas = frame.Box("Canvas", 0, 0, 732, 852);
        // Rounds the picture's corners with the same radius, 48, as the shade that is laid over
        // it.
        canvas.Add<Mask>(static m => m.Radius = 48);
        var face = canvas.Fill("Face").Add<Picture>(static p => p.CatchesPointer = false);
        canvas.Fill("Shade").Show(shade);
        controller._profileIcon = frame.Add<ProfileIconController>(i => i._icon = face);
        Plate(popup, controller);

        controller.DialogContainer = frame.Transform;
        controller.Exit(398, 688);

        controller._randomButtonContainer = popup.BigButton("Another", "Another name", 0, -546, 620, 172);
        // Insets the word by 124 on the left, where the icon goes, and by 44 on the right. Without
        // wrapping it stays on one line in the narrower space.
        var words = controller._randomButtonContainer.Find("Word")!;
        (words.Transform.OffsetMin, words.Transform.OffsetMax) = (words.Transform.OffsetMin with { X = 124 }, words.Transform.OffsetMax with { X = -44 });
        words.Get<Text>()!.Wraps = false;
        controller._randomButtonContainer.Icon("rotate", 76, 10, 66, Theme.LitBrown).At(0, .5f);
        controller._randomButtonContainer.Press(controller, nameof(controller.OnRandomButton));
        Mantelpiece(popup);
        return popup;
    }

    static void Plate(SceneObject popup, ProfilePopupController controller)
    {
        const float width = 640, height = 130;
        var plate = popup.Box("Plate", 0, -253, 800, 170).Show(Art.Ribbon);
        var old = Name(plate.Box("Old", 0, 2, width, height));
        var window = plate.Box("Window", -width / 2, 2, width, height);
        // With the pivot on its left edge, at -320, the window grows only to the right when
        // Nameplate changes its width.
        window.Transform.Pivot = new(0, .5f);
        window.Add<Mask>();
        // Anchored to the window's left edge and offset by half the width, so the name stays
        // exactly over the old one while the window grows.
        var name = window.Box("Name", width / 2, 0, width, height).At(0, .5f);
        controller._nameText = Name(name);
        plate.Add<Nameplate>(n => (n._name, n._old, n._window) = (controller._nameText, old, window.Transform));

        static Text Name(SceneObject on)
        {
            var text = on.ShowText("", 92, Theme.InkBrown, Theme.Serif);
            // A name is shown as it is written, even if it contains something that looks like a
            // tag.
            text.ReadsTags = false;
            return text;
        }
    }

    static void Mantelpiece(SceneObject popup)
    {
        popup.Box("Shelf", 0, -867, 960, 34).Show(Rooms.Board);
        foreach (var (x, width, height, isLit, wax) in new[] { (-390, 66, 120, true, "#ffffff"), (-300, 50, 70, false, "#e6a8d0"), (310, 52, 84, false, "#c4aef0"), (394, 68, 140, true, "#ffffff") })
            popup.Candle(x, -850, width, height, isLit).Get<Picture>()!.Tint = Color.Hex(wax);
    }

    /// <summary>Animates a new name: it appears from left to right while the old one fades out.</summary>
    sealed class Nameplate : Component
    {
        [Cloned] internal Text _name = null!, _old = null!;
        [Cloned] internal Transform _window = null!;

        /// <summary>
        /// The name that the animation last reacted to; empty until the first one arrives.
        /// </summary>
        string shown = "";
        float written = 1;

        protected override void OnUpdate()
        {
            if (_name.Content != shown)
            {
                // The right side is read before anything is assigned, so the old text gets the
                // previous name. A change during the animation starts it again from 0.
                written = shown.Length == 0 ? 1 : 0;   // the first name appears without an animation
                (_old.Content, shown) = (shown, _name.Content);
            }
            // Unscaled time keeps the animation independent of the game's speed; the limit of 1
            // ends it after Theme.Slow.
            written = Math.Min(1, written + Scene.Clock.UnscaledDelta / Theme.Slow);
            _window.Size = _window.Size with { X = _name.Transform.Size.X * written };
            // The old name fades twice as fast as the new one appears: at a quarter, 160 of 640
            // units are uncovered and the old name is at half strength; from one half on it is
            // gone.
            _old.Tint = Theme.InkBrown.WithAlpha(Math.Max(0, 1 - 2 * written));
        }
    }
}
