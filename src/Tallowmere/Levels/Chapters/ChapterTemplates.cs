/*
 * Builds the objects of the chapter selection and connects them to the controllers that run it.
 * Make puts the screen together from back to front and stores its parts in the book controller.
 * EventPage and MakeButton are templates under the two public paths, and EventPage also calls
 * MakeButton itself, so a page comes with its button in place. Page and button each have a
 * StateSwitch over the same EventPageState names, so a new state needs an entry in both. Positions
 * count from the middle of the parent, with y upwards, and depend on the size constants.
 */
using SkiaSharp;
using Tallowmere.App.Tutorial;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Motion;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Popups;
using Tallowmere.UI.Start;
using Tallowmere.UI.Widgets;
using Vessel;
using Vessel.Drawing;
using Vessel.UI;

namespace Tallowmere.Levels.Chapters;

/// <summary>Builds the chapter selection, which looks like a book: each chapter has a page with its picture and a button over the lower edge.</summary>
static class ChapterTemplates
{
    public const string Page = "Prefabs/Events/EventPage", Button = "Prefabs/Events/EventButton";

    /// <summary>
    /// In a page of normal height the picture's centre lies 237 above the page's centre, so it
    /// spans from 228 below to 702 above, 28 short of the upper edge at 730.
    /// </summary>
    const float PageWidth = 820, PageHeight = 1460, PictureWidth = 764, PictureHeight = 930, PictureY = 237, MoreInTallWindow = 390;

    /// <summary>
    /// The 40 matches the mask radius of the frame in EventPage, so that the rim follows the
    /// rounded corners; change both together.
    /// </summary>
    static readonly Sprite pictureRim = new(PictureWidth, PictureHeight, static (canvas, size) => canvas.Rim(SKRect.Create(size), 40, Color.Hex("#b98742"), 6), overhang: 4);

    static readonly Sprite shade = new(720, 912, static (canvas, size) => canvas.Block(SKRect.Create(size), Theme.PanelRadius, Theme.Ink, Theme.Ink));

    /// <summary>Creates the screen. The game has a single instance, not clones of a template.</summary>
    public static EventCoordinationController Make(SceneObject parent, LoadingController title)
    {
        var screen = parent.Fill("Chapters");
        screen.Add<CanvasGroup>();
        var book = screen.Add<EventCoordinationController>(static b => (b.HudVisibility, b.OpenType) = (HudVisibilityOptions.Top, OpenTransition.FADE_IN));
        // Comes first because later children lie over earlier ones: the town, the neighbours, the
        // pages, then the arrows and the quit button.
        screen.Fill("Night").Show(Town.Late).Add<FillsView>(static v => v.KeepsPlace = true);

        var neighbours = book._neighbours = screen.Fill("Neighbours");
        (book.PreviousCard, book.NextCard) = (Neighbour(neighbours, -1), Neighbour(neighbours, 1));
        book.Content = screen.Fill("Pages");
        (book.LeftButton, book.RightButton) = (Arrow(screen, -1), Arrow(screen, 1));
        // The arrow is kept as its CanvasGroup, so the click is attached through the object that
        // holds it. The handler is passed by name, and nameof lets the compiler check that the
        // method exists.
        book.LeftButton.Object.Press(book, nameof(book.OnLeftArrowClick)).KeepLooks().SfxEtid = "";   // turning the page has its own sound
        book.RightButton.Object.Press(book, nameof(book.OnRightArrowClick)).KeepLooks().SfxEtid = "";
        StartTemplate.AddQuitButton(screen, title);
        return book;
    }

    /// <summary>Adds the darkened picture of the previous (-1) or the next chapter (1) beside the page.</summary>
    static Picture Neighbour(SceneObject screen, int side)
    {
        // The card stands 820 to the side, as far as a page is wide. Its inner edge is at 820 -
        // 360 = 460 and the page ends at 410, so a gap of 50 remains.
        var card = screen.Box(side < 0 ? "Before" : "After", side * 820, 90, 720, 900).Show(Art.Sheet);
        var window = card.Box("Window", 0, 0, 672, 852);
        window.Add<Mask>(static m => m.Radius = 36);
        // The picture is larger than the window, 764 by 930 against 672 by 852, so the mask cuts
        // off 46 at the left and right and 39 at the top and bottom.
        var picture = window.Box("Picture", 0, 0, PictureWidth, PictureHeight).Show(ChapterArt.Lane);
        // Added after the window so that it darkens the picture and the card's border alike. Being
        // 12 higher than the card and moved 6 down, it meets the card's upper edge and reaches 12
        // past the lower one.
        card.Box("Shade", 0, -6, 720, 912).Show(shade, Color.White.WithAlpha(.55f));
        return picture.Get<Picture>()!;
    }

    /// <summary>
    /// Makes the button for the previous (-1) or the next page (1). At 466 with a width of 116, its
    /// inner edge is at 408, right at the page's edge of 410.
    /// </summary>
    static CanvasGroup Arrow(SceneObject screen, int side)
    {
        var arrow = screen.Box(side < 0 ? "Back" : "On", side * 466, 100, 116, 121).Show(Art.Round(Theme.GoldTop, Theme.GoldLow), catches: true);
        var sign = arrow.Box("Sign", side * 3, 3, 56, 56).Show(Art.Back, Theme.LitBrown);
        // Art.Back serves both directions; half a turn makes it point forward.
        if (side > 0) sign.Transform.LocalAngle = 180;
        return arrow.Add<CanvasGroup>();
    }

    /// <summary>
    /// Builds a page without a parent. The order of the children matters here as well: light,
    /// sheet, picture, rim, signs, and then the texts and the button.
    /// </summary>
    [Template(Page)]
    static SceneObject EventPage()
    {
        var page = new SceneObject("EventPage");
        (page.Transform.Size, page.Transform.AnchoredPosition) = (new(PageWidth, PageHeight), new(0, -20));
        // The extra 390 is split into 195 and -195, equal parts for the two opposite edges, so the
        // page's centre can stay where it is.
        page.MoveEdges(MoreInTallWindow / 2, -MoreInTallWindow / 2);
        page.Fill("Light", -150).Show(Art.Glow, Theme.Candle.WithAlpha(.3f));
        page.Fill("Sheet").Show(Art.Sheet, catches: true);
        var frame = PlaceOfPicture(page, "Frame");
        frame.Add<Mask>(static m => m.Radius = 40);
        // Lies behind the picture within the same mask, so it shows wherever the picture is
        // see-through.
        frame.Fill("Dark").Add<Picture>(static p => (p.Tint, p.CatchesPointer) = (Color.Hex("#1b1034"), false));
        var picture = frame.Fill("Picture").Show(ChapterArt.Lane).Get<Picture>()!;
        // A sibling of the frame and not its child, because the frame's mask would cut off the
        // part of the rim that hangs over the edge.
        PlaceOfPicture(page, "Rim").Show(pictureRim);
        var padlock = Sign(page, "padlock");
        var hourglass = Sign(page, "hourglass");

        // Two boxes of normal page height, one hung from the upper edge and one standing on the
        // lower edge. In a normal page both coincide with it; in a higher one they move apart, so
        // the countdown stays at the top and the title, rewards and button at the bottom. Their
        // children can therefore use the coordinates of a normal page.
        var (head, foot) = (page.Box("Head", 0, -PageHeight / 2, PageWidth, PageHeight).At(.5f, 1), page.Box("Foot", 0, PageHeight / 2, PageWidth, PageHeight).At(.5f, 0));
        return page.Add<EventPageController>(p =>
        {
            (p.CanvasGroup, p.Image) = (page.Add<CanvasGroup>(), picture);
            p.EventTitle = foot.Box("Title", 0, -312, PageWidth - 90, 100).ShowText("", 76, Theme.InkBrown, Theme.Serif);
            Countdown(head, p);
            Rewards(foot, p);
            var button = MakeButton();
            button.Transform.SetParent(foot.Transform, keepPlace: false);
            // Set after the parent, since it is relative to the foot. The button is 184 high and
            // the page ends at -730, so it covers -634 to -818 and lies across the edge.
            button.Transform.AnchoredPosition = new(0, -726);
            p.EventButtonController = button.Get<EventButtonController>()!;
            Notes(foot, p);
            // The two states in which the chapter cannot be played have a sign over the picture;
            // the other three are listed without an object.
            p.StateSwitch = page.Add<StateSwitch>(s => s._states =
            [
                new(nameof(EventPageState.Inactive), hourglass), new(nameof(EventPageState.Locked), padlock),
                new(nameof(EventPageState.Active)), new(nameof(EventPageState.ActiveCountdown)), new(nameof(EventPageState.CanAfford)),
            ]);
        }).Object;
    }

    /// <summary>Adds an object that fills the area of the page's picture, which becomes higher in a tall window.</summary>
    static SceneObject PlaceOfPicture(SceneObject page, string name)
    {
        // Anchored to both the lower and the upper edge, with fixed margins of 730 + 237 - 465 =
        // 502 below and 28 above. A page of 1460 gives the picture 930, and one of 1850 gives it
        // 1320. Frame and rim both come from here, so they stay in line.
        var place = page.Fill(name);
        (place.Transform.AnchorMin, place.Transform.AnchorMax) = (new(.5f, 0), new(.5f, 1));
        (place.Transform.OffsetMin, place.Transform.OffsetMax) =
            (new(-PictureWidth / 2, PageHeight / 2 + PictureY - PictureHeight / 2), new(PictureWidth / 2, PictureY + PictureHeight / 2 - PageHeight / 2));
        return place;
    }

    /// <summary>Adds a round icon that lies on the darkened picture of a chapter that cannot be played.</summary>
    static SceneObject Sign(SceneObject page, string icon)
    {
        // Can use a fixed y because the picture's centre stays 237 above the page's centre at any
        // height: its margins do not change, and (502 - 28) / 2 = 237.
        var glass = page.Box(icon, 0, PictureY, 220, 229).Show(Art.Round(Theme.Dim, Theme.DimLow));
        glass.Icon(icon, 0, 5, 116, Theme.FaintCream);
        return glass;
    }

    static void Countdown(SceneObject page, EventPageController controller)
    {
        // The width of 0 is only a start, as Chip makes the layout fit its contents. The chip lies
        // inside the picture, from 600 to 674 under an upper edge at 702.
        var chip = Chip(page.Box("Time", 0, 637, 0, 74), Marks.ChipGlass, "hourglass", Theme.Cream, out controller.CountdownText);
        // A second text after the one from Chip, so that the caption and the running time can
        // change separately.
        var left = Word(chip, Theme.Cream);
        controller.CountdownTimer = chip.Add<CountdownTimerController>(t => t._timerText = left);
    }

    static void Rewards(SceneObject page, EventPageController controller)
    {
        var rewards = controller.RewardsContainer = page.Fill("Rewards");
        controller.RewardsTitle = rewards.Box("Words", 0, -384, 700, 54).ShowText("", 36, Theme.FaintBrown, weight: 700);
        // The card gets no parent: it is the pattern that the row's list controller receives as
        // its prefab. Its ItemIconLabel holds the icon and the amount, so each entry can be filled
        // through that one component.
        var card = new SceneObject("Reward").Show(Cards.Plain);
        card.Transform.Size = new(188, 162);
        var icon = card.Box("Icon", 0, 22, 84, 84).ForPicture();
        var amount = card.Box("Amount", 0, -48, 170, 50).ShowText("", 40, Theme.InkBrown);
        card.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon, amount));
        // Three cards with their gaps take 3 * 188 + 2 * 30 = 624 of the 760.
        var row = rewards.Box("Row", 0, -507, 760, 162);
        row.Add<HorizontalLayout>(static l => l.Spacing = new(30, 0));
        controller.RewardList = row.Add<PrefabListController>(l => l._prefab = card);
    }

    /// <summary>Adds the notes below the button: why the chapter is locked, and that it is completed.</summary>
    static void Notes(SceneObject page, EventPageController controller)
    {
        // Starts at -828, 10 below the button, and so lies outside a page of normal height. The
        // layout places the two labels side by side.
        var notes = page.Box("Notes", 0, -860, 1000, 64);
        notes.Add<HorizontalLayout>(static l => l.Spacing = new(20, 0));
        controller.LockedTextContainer = Chip(notes.Box("Locked", 0, 0, 0, 64), Marks.ChipGlass, null, Theme.Cream, out controller.LockedText);
        controller.EventPageIndicator = Chip(notes.Box("Done", 0, 0, 0, 64), Marks.ChipOf(Theme.Sage, Theme.SageLow), "check", Color.White, out var done);
        done.Content = "Told to the end";
    }

    /// <summary>Turns an object into a label, with an icon if one is given, that is as wide as its contents.</summary>
    static SceneObject Chip(SceneObject chip, Sprite face, string? icon, Color ink, out Text words)
    {
        // Every measure below is a share of this height, so the object needs its height before the
        // call. At 74 the icon is about 46, the gap 14.8 and the padding at each end 33.3.
        var height = chip.Transform.Size.Y;
        chip.Show(face);
        chip.Add<HorizontalLayout>(l => (l.FitsWidth, l.SizesChildren, l.Spacing, l.Padding) = (true, true, new(height * .2f, 0), new(height * .45f, height * .45f, 0, 0)));
        // The layout sizes its children, so the icon states its own width and height. It is added
        // before the words and so stands in front of them.
        if (icon is not null) chip.Icon(icon, 0, 0, height * .62f, ink).Add<LayoutElement>(e => (e.Width, e.Height) = (height * .62f, height * .62f));
        words = Word(chip, ink);
        return chip;
    }

    /// <summary>
    /// Adds a text that gets its letter size from the label's height, 40.7 for a height of 74. The
    /// box has no width of its own and must not wrap; the label's layout gives it room.
    /// </summary>
    static Text Word(SceneObject chip, Color ink)
    {
        var text = chip.Box("Words", 0, 0, 0, 0).ShowText("", chip.Transform.Size.Y * .55f, ink);
        (text.Wraps, text.SmallestSize) = (false, 0);
        return text;
    }

    /// <summary>
    /// Stacks three faces of the same size in one place: play, buy and locked. The StateSwitch
    /// names the face for each state, and the object itself keeps the size and the controller.
    /// </summary>
    [Template(Button)]
    static SceneObject MakeButton()
    {
        var button = new SceneObject("EventButton");
        button.Transform.Size = new(540, 184);
        var controller = button.Add<EventButtonController>();
        var play = button.BigButton("Play", "Play", 0, 0, 540, 184);
        Shine.On(play);
        var buy = button.PriceButton("Buy", 0, 0, 540, 184, out controller.CostButtonLabel);
        // Play and buy call the same OnClick, so the controller has to tell from its state what a
        // click means. The locked face gets no handler here.
        foreach (var face in new[] { play, buy }) face.Press(controller, nameof(controller.OnClick));
        play.Add<EnterButton>();
        var locked = button.LockedButton("Locked", "Locked", 0, 0, 540, 184);
        controller.FocusElement = button.Add<FocusElement>(static f => f.ElementId = "event_button");
        // Five states share three faces: Inactive and Locked use the locked one, Active and
        // ActiveCountdown use play, and CanAfford uses buy.
        controller.StateSwitch = button.Add<StateSwitch>(s => s._states =
        [
            new(nameof(EventPageState.Inactive), locked), new(nameof(EventPageState.Locked), locked),
            new(nameof(EventPageState.Active), play), new(nameof(EventPageState.ActiveCountdown), play), new(nameof(EventPageState.CanAfford), buy),
        ]);
        return button;
    }
}
