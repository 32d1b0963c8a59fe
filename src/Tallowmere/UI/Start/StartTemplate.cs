/*
 * Builds the start screen as one tree of objects. Make creates the screen with its
 * LoadingController and StartAnimation, then adds the layers from back to front, from the town to
 * the play button. Lights spreads candles, eyes and sparks over the screen itself and two groups,
 * dark and bright. Bar and Play store the parts that change later in fields of the two components,
 * which must therefore exist first.
 */
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.UI.Start;

/// <summary>Builds the start screen: the town seen from a roof, the cat, and the progress bar or the play button.</summary>
static class StartTemplate
{
    /// <summary>Creates the start screen. It exists once and is not cloned from a template, which would delay the first frame.</summary>
    public static LoadingController Make()
    {
        var screen = new SceneObject("LoadingScreen");
        screen.Transform.Stretch();
        screen.Add<CanvasGroup>();
        var controller = screen.Add<LoadingController>(static c => c.HudVisibility = 0);
        var look = controller._animation = screen.Add<StartAnimation>();

        var windows = Wide(screen, "Town").Show(Town.Low, catches: true).Fill("Windows");
        windows.Add<Mask>();   // hides the windows beyond the edge when the screen slides away
        // TownWindows adds its pictures below this object, and so under the mask, all unlit. It
        // relates their x to this object's width: a window in the middle lights up between .475
        // and .525 of the progress.
        look._windows = windows.Add<TownWindows>();
        Sky(screen);
        // The upper edge is 960 - 310 - 240 = 410 below the top of a canvas 1920 high, which is
        // StartArt.TitleTop. StartArt.Wick assumes this place, so moving only the title would part
        // the flames from their letters.
        screen.Box("Title", 0, 310, 1080, 480).Show(StartArt.Title);
        screen.Box("Ribbon", 0, 14, 580, 82).Show(Art.Ribbon).Fill("Words").ShowText("A town that spells", 44, Theme.InkBrown, Theme.Serif);
        screen.Cat(-325, -358, .84f);
        // The next statement lowers the upper edge to 480 below the middle; the lower edge stays
        // at the bottom of the window, whatever its height.
        var roof = Wide(screen, "Ground").Fill("Roof").Show(StartArt.Roof);
        (roof.Transform.AnchorMax, roof.Transform.OffsetMax) = (new(1, .5f), new(0, -StartArt.RoofTop));
        (look._dark, look._bright) = (screen.Fill("Dark").Add<CanvasGroup>(), screen.Fill("Bright").Add<CanvasGroup>());
        Lights(screen, look._dark.Object, look._bright.Object);
        Bar(screen, controller, look);
        Play(screen, controller, look);
        // Bar and Play assign the two containers, so this has to follow them.
        controller._progressContainer.SetActive(false);   // the screen is visible before it is initialised
        controller._buttonContainer.SetActive(false);
        return controller;
    }

    /// <summary>Adds an object that is as wide as the window, and slides away with the screen.</summary>
    static SceneObject Wide(SceneObject screen, string name)
    {
        var view = screen.Fill(name);
        view.Add<FillsView>(static v => v.KeepsPlace = true);
        return view;
    }

    static void Sky(SceneObject screen)
    {
        screen.Box("Moonlight", 260, 630, 1040, 1040).Show(Art.Glow, Color.Hex("#ffe9b8").WithAlpha(.3f));
        screen.Box("Moon", 260, 630, 300, 300).Show(StartArt.Moon);
        screen.Box("Witch", 243, 655, 265, 188).Show(StartArt.Witch).Add<Sway>(static s => (s.Reach, s.Turn, s.Seconds) = (new(10, 7), 2, 7));
    }

    static void Lights(SceneObject always, SceneObject dark, SceneObject bright)
    {
        for (var i = 0; i < 2; i++)
        {
            var (x, y) = StartArt.Wick(i);
            (i == 0 ? always : bright).Burn(x, y, 117);
        }
        // Position and scale repeat those of the cat in Make; they must change together.
        dark.CatEyes(areOpen: false, -325, -358, .84f);
        bright.CatEyes(areOpen: true, -325, -358, .84f);
        always.Candle(260, -522, 58, 120, isLit: true);
        // Both groups hold these candles at the same places, unlit in dark and lit in bright, so
        // that a change of group seems to light them.
        foreach (var (x, y, width, height) in new[] { (336f, -518f, 44f, 78f), (404, -516, 52, 150) })
        {
            dark.Candle(x, y, width, height, isLit: false);
            bright.Candle(x, y, width, height, isLit: true);
        }
        // The fixed seed repeats the same pattern at each start; another draw inside the loop
        // would move the later sparks.
        var random = new Random(4);
        for (var i = 0; i < 26; i++)
        {
            var (x, y, size) = (random.NextSingle() * 960 - 480, 60 - random.NextSingle() * 520, 16 + random.NextSingle() * 60);
            var spark = (i < 12 ? always : bright).Box("Spark", x, y, size, size).Show(Art.Spark);
            spark.Add<Sway>(s => (s.Reach, s.Seconds, s.Phase) = (new(26, 18), 9, random.NextSingle()));
        }
    }

    static void Bar(SceneObject screen, LoadingController controller, StartAnimation look)
    {
        var bar = screen.Box("Progress", 0, -754, 820, 148).Show(Art.Glass(74));
        controller._progressDescription = bar.Box("What", -70, 26, 560, 60).ShowText("", 40, Theme.Cream);
        controller._progressDescription.Alignment = Alignment.Left;
        controller._progressText = bar.Box("How far", 264, 26, 180, 60).ShowText("", 44, Theme.Gold);
        controller._progressText.Alignment = Alignment.Right;

        bar.Box("Groove", 0, -31, 716, 30).Show(Art.Groove);
        // Leaves a rim of 4 of the groove on each side; the radius is half the height, for round
        // ends.
        var window = bar.Box("Window", 0, -31, 708, 22);
        window.Add<Mask>(static m => m.Radius = 11);
        controller._progressFill = window.Fill("Ahead").Show(Art.GrooveFill, Color.White.WithAlpha(.2f)).Get<Picture>()!;
        // Starts one full width to the left, where the mask hides it. Moved right by 708 times the
        // progress, it shows that share: at one half, x is -354 and its end is in the middle.
        look._burnt = window.Box("Burnt", -708, 0, 708, 22).Show(Art.GrooveFill).Transform;
        // Belongs to the bar and not to the window, whose mask would cut the flame off.
        look._flame = bar.Burn(-360, -38, 55).Transform;
        (look._progress, look._bar, controller._progressContainer) = (controller._progressFill, bar, bar);
    }

    static void Play(SceneObject screen, LoadingController controller, StartAnimation look)
    {
        var play = screen.Box("Start", 0, -758, 620, 204);
        play.Box("Light", 0, 0, 1240, 1240).Show(Art.Glow, Theme.Candle.WithAlpha(.3f));
        var button = play.BigButton("Play", "Play", 0, 0, 620, 204);
        controller.text = button.GetBelow<Text>()!;
        controller.text.Size = 104;
        Shine.On(button);
        controller.button = button.Press(controller, nameof(controller.ClickPlay));
        button.Add<EnterButton>();
        (look._play, controller._buttonContainer) = (play, play);
        // Added to the screen and not to the play container, because Make deactivates that one and
        // the key with it.
        AddQuitButton(screen, controller);
    }

    /// <summary>Adds an invisible button with which the back key asks whether to quit the game, for screens from which the player cannot go back to another one.</summary>
    internal static SceneObject AddQuitButton(SceneObject screen, LoadingController title)
    {
        var key = screen.Fill("Quit");
        key.Press(title, nameof(title.TryCloseApp)).Object.Add<AndroidBackButton>();
        return key;
    }
}
