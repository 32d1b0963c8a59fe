/*
 * Builds the scene objects of the shop in code and hands the controllers references to the parts
 * that they change later. ShopDialog adds its layers from back to front, so the order of the calls
 * decides what covers what: wall, goods, keeper, worktop, shelves, edge shadow, awning, and last
 * the name and the back button. Shelf and Card each build a prefab, from which the list
 * controllers make the visible copies. Texts that depend on data start empty here and are filled
 * by ShopShelfController and ShopItemCardController.
 */
using Tallowmere.App.Tutorial;
using Tallowmere.HUD;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Progress.Shop;

/// <summary>Builds the shop: the candlemaker behind the counter, shelves that scroll in front of it, and an awning that stays in place.</summary>
static class ShopTemplate
{
    /// <summary>The distance from the upper edge of the screen to the edge of the worktop, below which the shelves scroll.</summary>
    const float Edge = 340;
    const float ScreenWidth = 1080;
    /// <summary>
    /// Three cards and two gaps take 3 * 312 + 2 * 22 = 980 units, which fits the screen width of
    /// 1080. Check this sum before changing a card's width, the gap or the number of columns.
    /// </summary>
    const float CardWidth = 312, CardHeight = 384;
    const float Gap = 22;   // between two cards

    [Template(HudIconTemplates.Shop)]
    static SceneObject ShopDialog()
    {
        var shop = PopupFrame.Place<ShopController>("Shop");
        var popup = shop.Object;

        popup.Fill("Wall").Show(ShopArt.Wall, catches: true).Add<FillsView>();
        var behind = popup.Upper("Behind the counter");
        Goods(behind);
        // Added after the goods and before the worktop, so that the keeper stands in front of the
        // candles but behind the counter.
        shop._keeper = behind.Person("Keeper", "chandler", 0, 490, 1.06f);
        shop._keeper.Object.Add<Sway>(static s => (s.Reach, s.Turn, s.Seconds) = (new(4, 2), .6f, 5));
        shop._shelfListController = Shelves(popup);

        var above = popup.Fill("Above");
        above.Add<FillsView>();
        // The width of 0 is no mistake in the making of a wide awning: the anchors set next span
        // the parent from left to right, and the width only adds to that. The centre at -155 with
        // a height of 310 puts the upper side at the anchor.
        var awning = above.Box("Awning", 0, -155, 0, 310).Show(ShopArt.Awning).MoveEdges(0, -TallWindow.Notch);
        (awning.Transform.AnchorMin, awning.Transform.AnchorMax) = (new(0, 1), new(1, 1));
        var front = popup.Upper("On the awning");
        front.Box("Name", 0, 716, 540, 96).Show(Art.Ribbon).Fill("Words", 12).ShowText("Wick & Wax", 56, Theme.InkBrown, Theme.Serif);

        var back = front.Box("Back", -448, 676, 108, 112).Show(Art.DuskRound, catches: true);
        back.Box("Sign", -3, 3, 52, 52).Show(Art.Back, Color.Hex("#fff4dc"));
        back.Press(shop, nameof(shop.OnCloseClicked)).Object.Add<AndroidBackButton>();
        return popup;
    }

    /// <summary>
    /// Puts two boards with four candles each behind the counter. The boards reach from 120 to 470
    /// on either side of the middle, which leaves the centre free for the keeper.
    /// </summary>
    static void Goods(SceneObject popup)
    {
        // The upper side of the boards, on which the candles stand: each board is 20 high with its
        // centre at 520, so it ends at 530.
        const float board = 530;
        foreach (var side in (ReadOnlySpan<int>)[-1, 1]) popup.Box("Board", side * 295, board - 10, 350, 20).Show(Rooms.Board);
        // The first row is written with float literals, which makes the whole array one of floats;
        // the whole numbers in the other rows are converted.
        foreach (var (x, height, isLit, wax) in new[]
        {
            (-420f, 54f, false, "#e6a8d0"), (-358, 58, true, "#ffffff"), (-296, 80, false, "#c4aef0"), (-234, 46, true, "#ffe0b0"),
            (236, 70, false, "#a9e0cc"), (298, 58, true, "#ffffff"), (360, 50, false, "#ffb8a8"), (422, 78, false, "#c4aef0"),
        })
            popup.Candle(x, board, 42, height, isLit).Get<Picture>()!.Tint = Color.Hex(wax);
    }

    static PrefabListController Shelves(SceneObject popup)
    {
        // Turns Edge, a height above the middle of the canvas, into an offset from its upper side.
        // On a canvas 1920 units high, 340 - 960 gives -620.
        var fromTop = Edge - Canvas.Size.Y / 2;
        var front = popup.Fill("Front");
        front.Add<FillsView>();
        var worktop = front.Fill("Worktop").Show(ShopArt.Worktop, catches: true);
        worktop.MoveEdges(-TallWindow.Notch, 0).Transform.OffsetMax = new(0, fromTop);
        // The window for the shelves keeps a width of 1080 around the middle, while the worktop
        // behind it fills the view. It begins 16 units below the worktop's edge, so scrolled
        // shelves are cut off there.
        var window = popup.Fill("Shelves").MoveEdges(-TallWindow.Notch, 0);
        (window.Transform.AnchorMin, window.Transform.AnchorMax) = (new(.5f, 0), new(.5f, 1));
        (window.Transform.OffsetMin, window.Transform.OffsetMax) = (new(-ScreenWidth / 2, 0), new(ScreenWidth / 2, fromTop - 16));
        var view = window.Scroll();
        view.Content!.Object.Get<VerticalLayout>()!.Padding = new(0, 0, 0, 60);
        // Has to come after the scroll window, or the shelves would cover the shadow.
        EdgeShade(popup);
        return view.Content.Object.Add<PrefabListController>(static l => l._prefab = Shelf());
    }

    /// <summary>Adds the shadow of the worktop's edge, which lies over the scrolled shelves and is as wide as the window.</summary>
    static void EdgeShade(SceneObject popup)
    {
        var over = popup.Fill("Over");
        over.Add<FillsView>();
        // The centre lies 29 units below the worktop's edge and the height is 26, so the shadow
        // begins 16 units below the edge, exactly where the scroll window begins.
        var edge = over.Box("Edge", 0, Edge - 29 - Canvas.Size.Y / 2, 0, 26).Show(ShopArt.EdgeShade).KeepClear();
        (edge.Transform.AnchorMin, edge.Transform.AnchorMax) = (new(0, 1), new(1, 1));
    }

    /// <summary>
    /// Builds the prefab of a shelf as a column of head, empty notice, offers and board. The
    /// column's height follows from its content, since the number of offers is known only when the
    /// controller fills the shelf.
    /// </summary>
    static SceneObject Shelf()
    {
        var shelf = new SceneObject("Shelf");
        shelf.Transform.Size = new(ScreenWidth, 0);
        shelf.Add<VerticalLayout>(static l => l.FitsHeight = true);
        var head = shelf.Box("Head", 0, 0, ScreenWidth, 118);
        var title = head.Box("Title", -258, -4, 460, 80).ShowText("", 54, Theme.Cream, Theme.Serif);
        title.Alignment = Alignment.Left;
        var bare = shelf.Box("Bare", 0, 0, 900, 120).ShowText("Still being unpacked. Look in again later!", Theme.Body, Theme.Cream.WithAlpha(.75f), weight: 700);

        // The height of 0 grows with the rows of the grid: four offers need two rows, 2 * 384 + 22
        // = 790 units.
        var cards = shelf.Box("Offers", 0, 0, 3 * CardWidth + 2 * Gap, 0);
        cards.Add<GridLayout>(static g =>
        {
            g.Columns = 3;
            g.CellSize = new(CardWidth, CardHeight);
            g.Spacing = new(Gap);
            g.Alignment = Alignment.TopLeft;
            g.FitsHeight = true;
        });
        shelf.Box("Board", 0, 0, 1052, 24).Show(Rooms.Board);
        return shelf.Add<ShopShelfController>(s =>
        {
            (s._titleText, s._noItemsText) = (title, bare);
            s._cardPrefabListController = cards.Add<PrefabListController>(static l => l._prefab = Card());
            // Refresh runs in here because it stores its parts in the fields of the controller,
            // which must exist by then. It also adds its bar to the head, beside the title.
            s._focusElements = [Focus(cards, "shop_offers"), Focus(Refresh(head, s), "shop_refresh")];
        }).Object;
    }

    /// <summary>
    /// Makes an item a target for the tutorial. The id must not be empty, because the shelf's
    /// cleanup skips elements without one and would leave them registered.
    /// </summary>
    static FocusElement Focus(SceneObject item, string id)
    {
        item.Add<CanvasGroup>();
        return item.Add<FocusElement>(f => f.ElementId = id);
    }

    /// <summary>Adds the time until new offers, and the button that gets them earlier. Returns the button.</summary>
    static SceneObject Refresh(SceneObject head, ShopShelfController shelf)
    {
        // The two nested objects are switched separately: the bar depends on whether refreshing is
        // allowed and the shelf has offers, the content on whether the shelf has a refresh price.
        var bar = shelf._refreshBar = head.Fill("Fresh");
        var all = shelf._refreshContainer = bar.Fill("All");
        var time = all.Chip("Time", "", 58, 4, 352, "hourglass", height: 62);
        shelf._refershCountdownTimerController = time.Object.Add<CountdownTimerController>(c => (c._timerText, c._before) = (time, "New in "));

        var button = shelf._refreshButton = all.Box("Refresh", 378, 0, 224, 92);
        // Invisible itself; the visible faces are the two children below, of which the controller
        // shows one at most. If both ads and coins are allowed, the ad wins.
        button.Add<Picture>(static p => p.Tint = Color.Clear);
        var coins = shelf._refreshButtonCoinsContainer = button.Fill("For coins").Show(Art.PaperButton);
        var coin = coins.Box("Coin", -16, 4, 50, 50).ForPicture();
        var price = coins.Box("Price", 52, 5, 84, 66).ShowText("", 46, Theme.InkBrown, Theme.Serif);
        shelf._refreshItemIconLabel = coins.Add<ItemIconLabel>(l => (l._image, l._amount) = (coin, price));
        var ad = shelf._refreshButtonAdsContainer = button.Fill("For an ad").Show(Art.SageButton);
        ad.Icon("play", -44, 5, 34, Theme.Cream);
        ad.Box("Word", 30, 5, 110, 66).ShowText("Free", 42, Theme.Cream, Theme.Serif).Relief = Theme.Shadow.WithAlpha(.3f);
        // A child of the button rather than of a face, so it stays when the faces change. It
        // sticks out 28 units to the left: -106 - 34 is -140, and the button ends at -112.
        button.Box("Turn", -106, 6, 68, 71).Show(Art.Round(Color.Hex("#8fdcb0"), Color.Hex("#3f9a74"))).Icon("rotate", 0, 2, 38, Color.Hex("#fff4dc"));
        return button.Press(shelf, nameof(shelf.OnRefreshClick)).Object;
    }

    static SceneObject Card()
    {
        var card = new SceneObject("Offer").Show(Cards.Plain, catches: true);
        card.Transform.Size = new(CardWidth, CardHeight);
        card.Box("Niche", 0, 57, 280, 238).Show(ShopArt.Niche);
        // Has the same place as the niche but is a separate object, so that the layout arranges
        // only icon and amount. They need 158 + 2 + 62 = 222 of the 238 units.
        var thing = card.Box("Thing", 0, 57, 280, 238);
        thing.Add<VerticalLayout>(static l => l.Spacing = new(0, 2));
        var icon = thing.Box("Icon", 0, 0, 158, 158).ForPicture();
        var amount = thing.Box("Amount", 0, 0, 260, 62).ShowText("", 48, Color.White);
        amount.Edge = Color.Hex("#24123c");
        var label = thing.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount));

        // Shown instead of the price button: the shade covers the niche, and the seal takes the
        // button's place.
        var bought = card.Fill("Bought");
        bought.Box("Shade", 0, 57, 280, 238).Show(ShopArt.NicheShade);
        bought.Box("Seal", 0, -124, 92, 92).Show(Marks.Seal);
        var buy = card.PriceButton("Buy", 0, -126, 272, 100, out var cost, Art.PaperButton);
        // Hangs over the card's upper right corner, before the tilt by 22 units to the side and 30
        // upwards. It is added after the shade, so the discount stays readable on a bought offer.
        var burst = card.Box("Reduced", 112, 160, 132, 124).Show(ShopArt.Burst);
        burst.Transform.LocalAngle = -10;
        var discount = burst.Box("By", 0, 3, 104, 50).ShowText("", 36, Color.White);

        return card.Add<ShopItemCardController>(c =>
        {
            (c._itemIconLabel, c._costIconLabel, c._priceFace) = (label, cost, buy.Get<Picture>());
            (c._buyButtonContainer, c._checkmarkContainer, c._discountContainer, c._discountText) = (buy, bought, burst, discount);
            buy.Press(c, nameof(c.OnClickBuy));
            card.Press(c, nameof(c.OnClick)).KeepLooks().Dip = 1;
        }).Object;
    }
}
