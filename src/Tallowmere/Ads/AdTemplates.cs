/*
 * Builds the object trees of a shop's ad, full screen and banner, and stores the parts that change
 * in the fields of a ShopAdView. Texts and pictures stay empty here until ShopAdView.Present fills
 * them from the ad's data. FullScreenAd calls its helpers from back to front, so the order of the
 * calls decides what covers what. BannerAd leaves _title, _all and _keeper null, and ShopAdView
 * takes a null _title or _all as the sign of a banner.
 */
using Quarro.Ads.Engine.Desktop;
using Tallowmere.UI;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Ads;

/// <summary>The templates of ads, into which <see cref="ShopAdView"/> fills the data of a shop.</summary>
static class AdTemplates
{
    [Template(AdView.FullScreen)]
    static SceneObject FullScreenAd()
    {
        var screen = new SceneObject("Ad");
        screen.Transform.Stretch();
        var view = screen.Add<ShopAdView>();
        view._all = screen.Add<CanvasGroup>();

        // The wall fills the screen and takes the presses for the whole ad, so the title and the
        // goods above it have CatchesPointer off to let presses through.
        var wall = screen.Fill("Wall");
        wall.Add<FillsView>();
        view._wall = wall.Add<Picture>();
        Pressable(wall, view, nameof(view.OnPressed));
        screen.Box("Light", -40, -60, 1800, 1800).Show(Art.Glow, Color.Hex("#ffb054").WithAlpha(.4f));

        view._title = screen.Box("Title", 0, 640, 1000, 170).Add<Picture>(static p => p.CatchesPointer = false);
        view._line = screen.Box("Line", 0, 540, 1000, 80).ShowText("", 50, Theme.Cream);
        Shelves(screen, view);

        // This point without a size lets the shopkeeper slide in as a group, and it is created
        // before the counter so that the counter covers their lower part.
        var behind = screen.Box("Behind the counter", 0, 0, 0, 0);
        behind.Add<SlideIn>(static a => a.Height = -360);
        view._keeper = behind.Person("Keeper", null, -40, -238, 1.8f);
        view._keeper.Object.Add<Sway>(static s => (s.Reach, s.Turn, s.Seconds) = (new(5, 3), .6f, 5));
        Counter(screen, view);
        Candle(screen, view);
        Reward(screen, view);

        screen.Box("Note", -448, -890, 88, 52).Show(Art.Glass(26)).Fill("Word").ShowText("Ad", Theme.Small, Theme.Cream);
        var close = screen.Box("Close", 448, 856, 112, 118);
        // The clear picture keeps the whole button pressable while ShowSecondsLeft swaps the two
        // faces, of which only one is active at a time.
        close.Add<Picture>(static p => p.Tint = Color.Clear);
        view._waits = close.Fill("Face").Show(Art.Round(Theme.EmberTop, Theme.EmberDeep));
        view._waits.Fill("Cross", 6).Show(Art.Cross);
        view._earned = close.Fill("Earned").Show(Art.Round(Color.Hex("#8fdcb0"), Theme.SageLow));
        view._earned.Box("Tick", 0, 4, 62, 62).Show(Art.Tick);
        view._earned.Add<CanvasGroup>();
        view._earned.Add<PopIn>();
        view._earned.SetActive(false);
        Pressable(close, view, nameof(view.OnClosed));
        return screen;
    }

    static void Shelves(SceneObject screen, ShopAdView view)
    {
        screen.Box("Shelf", -335, 336, 330, 26).Show(Rooms.Board);
        screen.Box("Shelf", 330, 336, 340, 26).Show(Rooms.Board);
        // Present fills these children by index and hides those left over, so goods after the
        // fifth are not shown. Two stand on the left shelf and three on the right. A ware's lower
        // edge is at 433 - 96 = 337, and its drawing starts about 10 higher, close to the shelf's
        // top at 349.
        view._goods = screen.Box("Goods", 0, 0, 0, 0);
        foreach (var x in (float[])[-412, -264, 222, 330, 438])
            view._goods.Box("Ware", x, 433, 192, 192).Add<Picture>(static p => p.CatchesPointer = false);
    }

    static void Counter(SceneObject screen, ShopAdView view)
    {
        var counter = screen.Fill("Counter");
        counter.Add<FillsView>();
        Rooms.AddCounter(counter);
        view._steam = screen.Box("Steam", -300, -430, 200, 240);
        view._steam.Show(ShopArt.Steam).Add<Sway>(static s => (s.Reach, s.Stretch, s.Seconds) = (new(7, 4), .08f, 4));
        view._pride = screen.Box("Pride", -304, -510, 470, 470).Add<Picture>(static p => p.CatchesPointer = false);
    }

    /// <summary>The candle that shows the remaining time. It sinks into its holder as it burns.</summary>
    static void Candle(SceneObject screen, ShopAdView view)
    {
        const float x = 384, foot = -652;
        var middle = foot + ShopArt.CandleHeight / 2;
        screen.Box("Before", x, middle, ShopArt.CandleWidth, ShopArt.CandleHeight).Show(ShopArt.CandleOutline);
        screen.Box("Holder", x, foot - 4, 208, 56).Show(ShopArt.Holder);

        // The mask's lower edge is exactly at the foot: -372 + 200 - 960 / 2 = -652.
        // ShowSecondsLeft moves the wax down, by 280 at half time, and the mask hides what sinks
        // below the foot. The extra 400 above leave room for the flame.
        var window = screen.Box("Window", x, middle + 200, 500, ShopArt.CandleHeight + 400);
        window.Add<Mask>();
        view._wax = window.Box("Burning", 0, 0, 500, ShopArt.CandleHeight + 400).Transform;
        var candle = view._wax.Object.Candle(0, -(ShopArt.CandleHeight + 400) / 2, ShopArt.CandleWidth, ShopArt.CandleHeight, isLit: true);
        view._flame = candle.Find("Flame");
        view._smoke = screen.Box("Smoke", x, foot + 90, 60, 180).Show(ShopArt.Steam);
        view._smoke.SetActive(false);
        // The number belongs to the screen and not to the wax, so it stays in place while the
        // candle sinks behind it.
        view._secondsText = screen.Box("Seconds", x, foot + 66, 100, 110).ShowText("", 84, Theme.LitBrown, Theme.Serif);
    }

    static void Reward(SceneObject screen, ShopAdView view)
    {
        view._reward = screen.Box("Reward", -75, 860, 850, 96).Show(Art.Glass(48));
        view._reward.Icon("present", -369, 0, 52, Theme.GoldTop);
        view._rewardText = view._reward.Box("Words", 30, 0, 710, 70).ShowText("", 38, Theme.Cream);
        view._rewardText.Alignment = Alignment.Left;
    }

    /// <summary>A banner with the same shop, but without its keeper.</summary>
    [Template(AdView.Banner)]
    static SceneObject BannerAd()
    {
        var strip = new SceneObject("Banner");
        strip.Transform.Size = new(1000, 168);
        strip.Transform.AnchoredPosition = new(0, -850);
        var view = strip.Add<ShopAdView>();
        view._wall = strip.Add<Picture>();
        Pressable(strip, view, nameof(view.OnPressed));

        var corner = strip.Fill("Picture", 6);
        corner.Add<Mask>(static m => m.Radius = 26);
        corner.Box("Light", -370, 0, 520, 520).Show(Art.Glow, Color.Hex("#ffb054").WithAlpha(.6f));
        view._steam = corner.Box("Steam", -368, 42, 76, 84).Show(ShopArt.Steam);
        view._steam.Add<Sway>(static s => (s.Reach, s.Seconds) = (new(4, 2), 4));
        view._pride = corner.Box("Pride", -368, 3, 164, 164).Add<Picture>(static p => p.CatchesPointer = false);

        view._name = strip.Box("Name", 62, 28, 560, 84).ShowText("", 66, Color.Hex("#fff4d8"), Theme.Serif);
        view._line = strip.Box("Line", 62, -38, 560, 56).ShowText("", 38, Color.Hex("#ffe2b8"));
        view._name.Alignment = view._line.Alignment = Alignment.Left;
        strip.Box("Note", 434, 40, 80, 46).Show(Art.Glass(23)).Fill("Word").ShowText("Ad", 26, Theme.Cream);
        return strip;
    }

    /// <summary>Adds an engine button. The game can disable its own buttons, but not this one, so an ad can always be closed.</summary>
    static void Pressable(SceneObject item, ShopAdView view, string operation) => item.Add<Button>(b =>
    {
        // The operation is bound by name, so it must be a method of the view. The four looks are
        // equal, which keeps the color the same in each state, and only the close button gets a
        // dip other than 1.
        b.Clicked.Bind(view, operation);
        (b.Looks, b.Dip) = (new(Color.White, Color.White, Color.White, Color.White), operation == nameof(view.OnClosed) ? .95f : 1);
    });
}
