/*
 * Assembles the full-screen level popup from pictures that are painted in code. The background
 * lies at the back, and the "News" group above it holds the star, the sparks, the confetti, the
 * headline, the rewards and the button. Children added later are drawn in front, so the order of
 * the calls decides what covers what. The level text and the reward card are handed to
 * LevelUpController, which fills the text and clones the card.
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

namespace Tallowmere.Progress;

/// <summary>Builds the popup for a new experience level: a star drops in while confetti falls.</summary>
static class LevelUpTemplate
{
    /// <summary>The background, which covers the whole screen. A single still picture, because it is drawn in every frame.</summary>
    static readonly Sprite evening = new(1080, 1920, static (canvas, size) =>
    {
        // The light centres on (540, 620), measured from the top. The star's centre, 360 above the
        // middle, is at 600, so the beams spread from behind it.
        var (x, y) = (size.Width / 2, size.Height / 2 - 340);
        canvas.Wash(SKRect.Create(size), (0, Color.Hex("#4a2a78")), (1, Color.Hex("#1a1030")));
        canvas.Beam(x, y, 1500, .42f);
        canvas.Shine(x, y, 900, Theme.Candle, .85f);
    });

    static readonly Sprite carvedFlame = new(84, 124, static (canvas, size) =>
    {
        // The shapes below are drawn in units of 84 by 124, so this fits them to a canvas of
        // another size.
        canvas.Scale(size.Width / 84, size.Height / 124);
        // Puts the origin at the foot of the flame, which rises to y = -122 and so ends 1 unit
        // below the top edge.
        canvas.Translate(43, 123);
        canvas.Draw("M0 0 C-34 0 -42 -30 -28 -58 C-18 -78 -4 -88 2 -122 C14 -92 40 -66 36 -34 C33 -10 20 0 0 0Z", Brush.Down(-122, 0, Color.Hex("#f0a03a"), Color.Hex("#b45f16")));
        // The inner flame starts 6 units above the foot and ends at -82, so the darker flame stays
        // visible around it.
        canvas.Draw("M0 -6 C-20 -6 -24 -24 -15 -42 C-8 -55 -2 -62 2 -82 C11 -62 24 -46 21 -24 C19 -11 11 -6 0 -6Z", Brush.Down(-82, -6, Color.Hex("#fff0a0"), Color.Hex("#ffc24a")));
    });

    /// <summary>
    /// White, so that the tint of each confetti emitter gives the paper its colour.
    /// </summary>
    static readonly Sprite paper = new(22, 12, static (canvas, size) => canvas.DrawRoundRect(SKRect.Create(size), 3, 3, Brush.Fill(Color.White)));

    [Template("Prefabs/UICommon/Dialogs/LevelUpDialog")]
    static SceneObject LevelUpDialog()
    {
        var controller = PopupFrame.Place<LevelUpController>("LevelUp");
        (controller.IsAutoPop, controller.FadeInSeconds) = (true, Theme.Usual);
        controller.Object.Fill("Evening").Show(evening, catches: true).Add<FillsView>();
        var popup = controller.Object.Fill("News");
        popup.Add<CanvasGroup>();
        popup.Add<PopIn>();

        var star = popup.Box("Star", 0, 360, 660, 660).Show(Things.Star);
        // As a child of the star, the flame moves with it when it slides in. Its size is about 2.3
        // times that of the sprite, which keeps the proportions.
        star.Box("Flame", 0, 0, 193, 285).Show(carvedFlame);
        star.Add<SlideIn>(static a => (a.Height, a.Seconds) = (1100, .7f));
        Sparks(popup);
        Confetti(popup);

        var band = popup.Box("Headline", 0, -126, 860, 200).Show(Art.Banner);
        controller._levelText = band.Box("Level", 0, 4, 800, 190).ShowText("", 150, Color.Hex("#fff4d8"), Theme.Serif);
        popup.Box("What it is", 0, -272, 800, 70).ShowText("Your own level", 50, Color.Hex("#fff4d8"), weight: 700);
        // This card is only the template: the controller's OnInit hides it, and Setup shows clones
        // of it.
        controller._rewardPrefab = Reward(popup);
        var on = popup.BigButton("On", "Lovely!", 0, -734, 600, 188);
        Shine.On(on);
        on.Press(controller, nameof(controller.OnCloseClicked)).Object.Add<AndroidBackButton>();
        on.Add<EnterButton>();
        return controller.Object;
    }

    static ItemIconLabel Reward(SceneObject popup)
    {
        var row = popup.Box("Rewards", 0, -446, 1000, 232);
        // Three cards take 3 * 252 + 2 * 38 = 832 of the row's 1000 units; four would need 1122.
        row.Add<HorizontalLayout>(static l => (l.Spacing, l.Alignment) = (new(38, 0), Alignment.Center));
        var card = row.Box("Reward", 0, 0, 252, 232).Show(Cards.Plain);
        var icon = card.Box("Icon", 0, 30, 128, 128).ForPicture();
        var amount = card.Box("Amount", 0, -72, 220, 74).ShowText("", 58, Theme.InkBrown, Theme.Serif);
        return card.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount));
    }

    /// <summary>Adds the sparks that glimmer around the star.</summary>
    static void Sparks(SceneObject popup) => popup.Box("Sparks", 0, 320, 960, 1100).Add<Particles>(static p =>
    {
        p.Sprite = Art.Spark;
        p.Burst = 20;
        p.Rate = 14;
        p.Duration = 1;
        p.Loops = true;
        (p.Life, p.Speed, p.Direction, p.StartSize) = (new(1.5f, 3), new(8, 40), new(60, 120), new(.6f, 1.6f));
    });

    /// <summary>Adds confetti in five colours, which falls from above the screen, in front of the star and behind the headline.</summary>
    static void Confetti(SceneObject popup)
    {
        // A separate emitter for each colour, since a piece keeps one tint from start to end. The
        // strip is 40 high around y = 1000, so its lower edge at 980 is still above the top of a
        // 1920 high screen, at 960.
        foreach (var color in (ReadOnlySpan<string>)["#ff9a76", "#8fdcb0", "#ffe08a", "#b48cf0", "#5fe0cf"])
            popup.Box("Paper", 0, 1000, 1080, 40).Add<Particles>(p =>
            {
                // The directions from 250 to 290 spread around 270, which is straight down; those
                // of the sparks spread around 90, which is up.
                p.Sprite = paper;
                p.Burst = 5;
                p.Rate = 2.5f;
                p.Duration = 4;
                p.Loops = true;
                (p.Life, p.Speed, p.Direction, p.Gravity) = (new(5, 8), new(120, 260), new(250, 290), new(0, -40));
                (p.StartSize, p.EndSize, p.Spin) = (new(.9f, 1.8f), 1, new(-200, 200));
                (p.StartTint, p.EndTint) = (Color.Hex(color), Color.Hex(color));
            });
    }
}
