/*
 * Builds a screen of small components without starting the game, and operates them with a
 * simulated finger. Each helper adds one part and returns what the steps need later. The chest and
 * the lantern report to a shared Keeper, whose fields the helpers fill before any step runs. The
 * goods are restocked by the steps and by the countdown's callback.
 */
using Tallowmere.Progress.Items;
using Tallowmere.UI;
using Tallowmere.UI.Elements;
using Tallowmere.UI.Pictures;
using Tallowmere.UI.Widgets;
using Tallowmere.Util;
using Tallowmere.Util.Scenes;
using Vessel;
using Vessel.Drawing;
using Vessel.Input;
using Vessel.UI;

namespace VisualTests.Shell;

/// <summary>Small components of screens in use: a countdown, an item list, a fitted picture, a state switch, a draggable object and a link.</summary>
public sealed class Controls : VisualScene
{
    protected override Sprite? Backdrop => Town.Low;

    /// <summary>Opens and closes the chest with a short text, and moves the lantern when it is dragged.</summary>
    public sealed class Keeper : Component
    {
        /// <summary>
        /// Both fields are filled while the screen is built, and must be set before a press or a
        /// drag arrives.
        /// </summary>
        public StateSwitch? Chest;
        public Transform? Lantern;

        public void OnOpen()
        {
            // The state changes first, so the text below is chosen by the new state: a shut chest
            // becomes open and shows the moths.
            Chest!.State = Chest.State == "Open" ? "Shut" : "Open";
            var flyout = Content.Template(FlyoutTemplate.Path)!.Clone(Object).Get<BasicFlyoutTextController>()!;
            flyout.Transform.Position = Chest.Transform.Position;
            // The flyout destroys its own object when it has ended, so repeated presses leave none
            // behind.
            flyout.Setup(Chest.State == "Open" ? "Nothing but moths" : "Shut again", ended => ended.Object.Destroy(), FlyoutGroup.None);
        }

        /// <summary>
        /// The pointer's place is converted into the coordinates of the lantern's parent, because
        /// LocalPosition is relative to it.
        /// </summary>
        public void OnDrag(PointerEvent e) => Lantern!.LocalPosition = new(e.PlaceIn(Lantern.Parent!), 0);
    }

    protected override void Build()
    {
        Templates.AddFrom(typeof(Art).Assembly);
        var finger = Finger.In(Scene);
        var keeper = Screen.Add<Keeper>();

        Title("Odds and ends");
        var timer = Timer();
        var (shelf, goods) = Goods();
        View();
        var open = Chest(keeper);
        Lantern(keeper);
        Terms();

        // 3602 seconds are one hour and two seconds, so the display drops below a full hour after
        // two seconds.
        timer.Setup(TimeStamp.Now + TimeSpan.FromSeconds(3602), () => Stock(goods, 5));
        Stock(goods, 8);
        Step("open the chest", () => finger.Tap(open), .6);
        Step("drag the lantern", () => finger.Drag(keeper.Lantern!.Object, default, new(-260, 60)), .8);
        Step("a little later", () => { }, 2);
        Step("fewer goods on a narrower shelf", () =>
        {
            Stock(goods, 5);
            // Four columns need 900 units and no longer fit into 620, so the grid is adjusted
            // again after the width has changed.
            shelf.SetWidth(620);
            shelf.Object.Get<GridAdjuster>()!.Adjust();
        });
        // An end time of now lets the countdown finish at once, and its callback leaves two goods.
        Step("time is up", () => timer.Setup(TimeStamp.Now, () => Stock(goods, 2)));
    }

    /// <summary>Adds a title and its shadow, whose texts are set together.</summary>
    void Title(string text)
    {
        // Both texts start empty. The labels are assigned before Text is set, which then fills the
        // shadow and the word together.
        var title = Screen.Box("Title", 0, 850, 1000, 120);
        var shadow = title.Fill("Shadow").ShowText("", Theme.Title, Theme.Shadow.WithAlpha(.6f), Theme.Serif);
        shadow.Transform.AnchoredPosition = new(0, -6);
        var word = title.Fill("Word").ShowText("", Theme.Title, Theme.Cream, Theme.Serif);
        title.Add<MultiTextController>(t => t.labels = [shadow, word]).Text = text;
    }

    CountdownTimerController Timer()
    {
        var chip = Screen.Box("Timer", 0, 740, 300, 72).Show(Art.Glass(36));
        // At 45 degrees a second, the hourglass needs eight seconds for a full turn.
        chip.Icon("hourglass", -96, 0, 44, Theme.Cream).Add<RotateIconInterval>(r => (r.IntervalDegrees, r.SecondsInterval) = (45, 1));
        var text = chip.Box("Left", 30, 0, 190, 60).ShowText("", Theme.Label, Theme.Cream);
        return chip.Add<CountdownTimerController>(t => t._timerText = text);
    }

    (Transform Shelf, PrefabListController Goods) Goods()
    {
        // The card is not added to the screen: it serves as the template from which the list makes
        // its entries.
        var card = new SceneObject("Card").Show(Art.Strip);
        var icon = card.Box("Icon", 0, 28, 96, 96);
        icon.Add<Picture>(p => p.KeepsAspect = true);
        var amount = card.Box("Amount", 0, -60, 180, 60).ShowText("", Theme.Label, Theme.InkBrown);
        card.Add<ItemIconLabel>(l => (l._image, l._amount) = (icon.Get<Picture>(), amount));

        var sheet = Screen.Box("Sheet", 0, 400, 1000, 560).Show(Art.Sheet);
        var shelf = sheet.Box("Shelf", 0, 0, 920, 480);
        // Four cells of 210 with three gaps of 20 take 900 of the shelf's 920 units. Two rows with
        // a gap of 24 take 444 of 480, so eight goods fit.
        var grid = shelf.Add<GridLayout>(g => (g.CellSize, g.Spacing) = (new(210, 210), new(20, 24)));
        shelf.Add<GridAdjuster>(a => (a.Grid, a.PreferredColumns) = (grid, 4));
        return (shelf.Transform, shelf.Add<PrefabListController>(l => l._prefab = card));
    }

    /// <summary>
    /// Replaces all goods with the first ones of the icon list. The list has eight icons, so a
    /// higher count would run past its end.
    /// </summary>
    static void Stock(PrefabListController goods, int count)
    {
        string[] icons = ["flame", "star", "key", "owl", "potion", "quill", "lantern", "crown"];
        goods.ClearList();
        for (var i = 0; i < count; i++)
        {
            var card = goods.GetOrMake<ItemIconLabel>(i);
            var item = new Item { Icon = $"Icons/{icons[i]}", DefaultColor = i % 2 == 0 ? "#a8661c" : "#5b3f97" };
            // The fourth card shows a text instead of a number. The others count in twelves: 12,
            // 24, 36, then 60 and so on.
            if (i == 3) card.Setup(item, "the last");
            else card.Setup(item, (i + 1) * 12);
            card.Object.SetActive(true);
        }
    }

    /// <summary>Adds a wide picture in a high frame, where it keeps its proportions.</summary>
    void View()
    {
        var frame = Screen.Box("Frame", -260, -140, 360, 440);
        frame.Add<Mask>(m => m.Radius = 34);
        frame.Fill("View").Show(new Sprite(300, 200, static (canvas, size) =>
        {
            // The picture is drawn in units of 300 by 200 and scaled to the size asked for: at 600
            // by 400, each unit doubles.
            canvas.Scale(size.Width / 300, size.Height / 200);
            canvas.Wash(new(0, 0, 300, 200), (0, Theme.Violet), (1, Theme.Ember));
            canvas.DrawCircle(150, 80, 40, Brush.Fill(Theme.Parchment));
            // Five circles, centred at x = 0, 70, 140, 210 and 280, lie mostly below the picture.
            // With their centres at 240 and a radius of 80, they reach up to 160 and form hills
            // along the lower edge.
            for (var x = -50; x < 300; x += 70) canvas.DrawCircle(x + 50, 240, 80, Brush.Fill(Theme.Night));
        })).Add<ImageFit>();
    }

    /// <summary>
    /// Returns the button rather than the chest, because the button is what the finger taps.
    /// </summary>
    SceneObject Chest(Keeper keeper)
    {
        var chest = Screen.Box("Chest", 250, -60, 300, 260);
        SceneObject shut = chest.Icon("chest", 0, 0, 240, Theme.Rim), open = chest.Icon("chest-open", 0, 0, 240, Theme.GoldTop);
        // Both icons lie in the same place, and the switch chooses between them by name. The names
        // must match those that Keeper.OnOpen compares and sets.
        keeper.Chest = chest.Add<StateSwitch>(s => s._states = [new("Shut", shut), new("Open", open)]);
        keeper.Chest.State = "Shut";
        var button = Screen.BigButton("Open", "Open", 250, -250, 320, 120, Art.SageButton, Theme.Cream);
        button.Press(keeper, nameof(Keeper.OnOpen));
        return button;
    }

    void Lantern(Keeper keeper)
    {
        // The lantern must catch the pointer, or no drag would reach its handler.
        var lantern = Screen.Box("Lantern", 200, -520, 170, 176).Show(Art.Round(Theme.GoldTop, Theme.GoldLow), catches: true);
        lantern.Icon("lantern", 0, 4, 100, Theme.LitBrown);
        lantern.Add<DragHandler>().OnDragEvent.Bind(keeper, nameof(Keeper.OnDrag));
        keeper.Lantern = lantern.Transform;
    }

    void Terms()
    {
        var text = Screen.Box("Terms", 0, -800, 900, 120).ShowText(
            "Whoever buys here has read the <color=#b79bf2><link=https://tallowmere.example/terms>terms</link></color>, or says so.", Theme.Label, Theme.FaintCream, weight: 700);
        // The text has to receive presses itself for its link to be opened.
        text.CatchesPointer = true;
        text.Object.Add<OpenHyperlink>(l => l._text = text);
    }
}
